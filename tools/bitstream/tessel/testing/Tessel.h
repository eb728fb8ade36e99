/*
 * Runs shell commands as child processes in a temporary folder and checks their exit code and
 * output. The helpers that run something all go through shell, and what one command leaves in the
 * folder is there for the next one of the same test, as well as for exists.
 */
#pragma once

#include <cstdlib>
#include <string>

#include "platform/process/ChildProcess.h"
#include "tools/bitstream/testing/Samples.h"

// A test that runs the installed programs in an empty folder.
class Tessel : public testing::Test {
protected:
    struct Outcome {
        int exitCode;
        std::string output;  // in one line
    };

    Outcome shell(const std::string& commands) const {
        // The argument after the script becomes $0, so the folder's path needs no escaping inside
        // it. If cd fails, && keeps the first command from starting.
        const std::string script = "cd \"$0\" && PATH=\"$DORVEL/bin/linux64:$PATH\" && " + commands;
        const auto child =
            platform::ChildProcess::start({"sh", "-c", script, folder.path()}, {.readOutput = true});
        child->wait(platform::ChildProcess::kForever);
        // When the shell itself ends by a signal the code is -1, which meets neither the 0 of
        // succeeds nor the 1 of expectRefusal.
        return {child->result().signal != 0 ? -1 : child->result().exitCode,
                samples::inOneLine(child->takeOutput())};
    }

    // What they print.
    std::string succeeds(const std::string& commands) const {
        const Outcome outcome = shell(commands);
        EXPECT_EQ(outcome.exitCode, 0) << commands << '\n' << outcome.output;
        return outcome.output;
    }
    std::string tessel(const std::string& switches) const { return succeeds("tessel " + switches); }

    void expectRefusal(const std::string& commands, const std::string& message) const {
        const Outcome outcome = shell(commands);
        EXPECT_EQ(outcome.exitCode, 1) << commands;
        EXPECT_THAT(outcome.output, testing::HasSubstr(message)) << commands;
    }

    bool exists(const std::string& name) const { return std::filesystem::exists(folder / name); }

    const platform::TestFolder folder;
};
