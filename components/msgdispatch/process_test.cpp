// The message dispatcher in the life of a process: loaded with the first library that needs it, gone with the
// last.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <cstdio>
#include <future>
#include <sstream>
#include <string>
#include <thread>

#include "foundation/portability/messages/Port_MsgDispatcher.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/messages/Port_MsgManDefault.h"
#include "tests/support/TestFolder.h"

namespace {

// The status is the exit code the shell hands on, so 7 for a program that ends with exit(7).
struct Outcome {
    std::string output;
    int status;
};

// Runs a command of the shell, with the test programs on its path; the output is that of both standard
// streams.
Outcome run(const std::string& command) {
    // The assignment to PATH is a statement of its own, so a command may begin with further
    // assignments, as XML_MSG_FILE=... does below.
    std::FILE* const pipe = ::popen(("PATH='" TEST_PROGRAMS "':$PATH; " + command + " 2>&1").c_str(), "r");
    std::string output;
    // An int tells EOF from the byte 0xFF. Reading up to the end before pclose() keeps the program
    // from blocking on a full pipe.
    for (int c; (c = std::fgetc(pipe)) != EOF;) output += static_cast<char>(c);
    return {output, WEXITSTATUS(::pclose(pipe))};
}

TEST(MessageProcess, BringsMessagesOfEachTypeToTheConsole) {
    const Outcome program = run("EveryMessage");
    // The internal and the fatal message name their place: 11 and 12 are the lines of
    // EveryMessage.cpp that issue them, so a line added above them there breaks this test.
    const std::string source = "Pel:components/msgdispatch/testing/programs/EveryMessage.cpp:";
    EXPECT_EQ(program.output,
              "status 1\n"
              "DEBUG - debug 2\n"
              "INFO:Pel - info 3\n"
              "WARNING:Pel - warning 4\n"
              "ERROR:Pel - error 5\n"
              "INTERNAL_ERROR:" +
                  source +
                  "11:12.1 - internal 6\n"
                  "FATAL_ERROR:" +
                  source + "12:12.1 - fatal 7\n");
    // The first argument of issueFatal() becomes the exit code.
    EXPECT_EQ(program.status, 7);
}

TEST(MessageProcess, HasOneDispatcherThatEverybodyReleasesOnce) {
    // The final 1 is the reference that the dispatcher keeps to itself; one that somebody forgets
    // to release would make it 2.
    EXPECT_EQ(run("CountReferences").output, "one\n1 at the end\n");
}

TEST(MessageProcess, EndsWellWhileThreadsIssueMessages) {
    const platform::TestFolder folder;
    const Outcome program = run("TalkToTheEnd " + folder / "log");
    EXPECT_EQ(program.status, 0);
    std::istringstream lines(program.output);
    int count = 0;
    for (std::string line; std::getline(lines, line); ++count) {
        // The expression must match the whole line, so a line that is cut off or mixed from two
        // threads fails. The first number is one of the eight threads, the second its running
        // count.
        EXPECT_THAT(line, testing::MatchesRegex("WARNING:Pel - [0-7]\\.[0-9]+"));
    }
    // The program leaves main() when 500 warnings are counted, so at least that many must have
    // come out.
    EXPECT_GE(count, 500);
    const std::string log = folder.read("log");
    // The end tag has to follow a complete message directly, so neither a message cut short nor a
    // second end tag passes.
    EXPECT_THAT(log, testing::EndsWith("</arg></msg>\n\n</messages>\n\n")) << "closed, and once";
    EXPECT_EQ(run("xmllint --noout --schema \"$DORVEL_SOURCE/data/data/xml/Portability/xmlmsg.xsd\" " +
                  folder / "log")
                  .status,
              0);
}

// Its name takes the place of "Pel" in the output, which tells its lines from those of the manager
// that is there anyway.
class SecondManager : public Port_MsgManDefault {
public:
    SecondManager() : Port_MsgManDefault("Second") {}
};

TEST(MessageProcessDeathTest, EndsAfterAFatalMessageThatAllManagersHaveSeen) {
    // In this style the child starts the test program anew and runs this test up to the statement
    // in question, instead of going on from a fork of a process that may have threads.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto fail = [] {
        SecondManager second;
        Port_MsgDispatcher::addMsgMan(&second);
        Port_MsgDispatcher::setAbort([] { std::fputs("first\n", stderr); });
        Port_MsgDispatcher::setAbort([] { std::fputs("last\n", stderr); });
        std::atexit([] { std::fputs("exit\n", stderr); });
        PORT_MESSAGE("Pel").issueUserFatal(42, "over");
    };
    // The pattern fixes the order: both managers write, then the functions given to setAbort()
    // run, the latest first, and the exit handlers come last.
    EXPECT_EXIT(fail(), testing::ExitedWithCode(42),
                "^ERROR:Pel - over\nERROR:Second - over\nlast\nfirst\nexit\n");
    // With this variable the exit code stays 42 but the exit handlers are skipped: the $ right
    // behind "first" leaves no room for "exit".
    setenv("DOR_DROPCORE", "1", 1);
    EXPECT_EXIT(fail(), testing::ExitedWithCode(42), "last\nfirst\n$");
    // Without a fatal message before it, abort() ends with 0. The empty pattern accepts any
    // output.
    EXPECT_EXIT(Port_MsgDispatcher::abort(), testing::ExitedWithCode(0), "");
    unsetenv("DOR_DROPCORE");
}

TEST(MessageProcessDeathTest, EndsWhenTidyingUpIsFatalToo) {
    const auto fail = [] {
        Port_MsgDispatcher::setAbort([] { std::fputs("first\n", stderr); });
        // This one runs first, being set last, and issues a second fatal message from within the
        // handling of the first.
        Port_MsgDispatcher::setAbort([] { PORT_MESSAGE("Pel").issueUserFatal(43, "again"); });
        PORT_MESSAGE("Pel").issueUserFatal(42, "over");
    };
    // The second message decides the exit code, and the function still outstanding runs once:
    // nothing may follow "first".
    EXPECT_EXIT(fail(), testing::ExitedWithCode(43), "^ERROR:Pel - over\nERROR:Pel - again\nfirst\n$");
}

TEST(MessageProcessDeathTest, EndsThoughAManagerNeverComesBack) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    class Stuck : public Port_MsgManDefault {
    public:
        Stuck() : Port_MsgManDefault(nullptr) {}
        // Signals that the thread has arrived, then waits for a promise that nobody fulfils. A
        // second message would throw at set_value(), so this manager can take just one.
        void msgWrite(MsgType, const wchar_t*) override {
            std::promise<void> never;
            entered.set_value();
            never.get_future().wait();
        }
        std::promise<void> entered;
    };
    const auto end = [] {
        auto* const stuck = new Stuck;
        Port_MsgDispatcher::addMsgMan(stuck);
        std::thread([] { PORT_MESSAGE("Pel").issueStatus("for ever"); }).detach();
        // Without this wait the process could end before the thread is inside msgWrite(), and the
        // test would prove nothing.
        stuck->entered.get_future().wait();
        std::exit(7);
    };
    // An ending that waited for the thread would hang here instead of giving 7.
    EXPECT_EXIT(end(), testing::ExitedWithCode(7), "");
}

TEST(MessageProcess, TurnsOnWhatTheEnvironmentAsksFor) {
    const platform::TestFolder folder;
    const std::string filter =
        folder.write("a.filter", "<filters><type_filter task=\"tessel\" type=\"info\"/></filters>");
    // The shell can't assign to a name with a blank and an asterisk in it, so env puts that
    // variable into the environment.
    const std::string command = "XML_MSG_FILE=" + folder / "log" + " XML_FILTER_FILE=" + filter +
                                " env 'FILTER_APP_char *=tessel' EveryMessage";
    EXPECT_THAT(run(command).output, testing::Not(testing::HasSubstr("INFO")));
    // The filter takes the message from the console, not from the log, where it is marked as
    // filtered.
    EXPECT_THAT(folder.read("log"),
                testing::HasSubstr("type=\"info\" file=\"Pel\" num=\"0\" filtered=\"1\" delta=\"new\" "));
    EXPECT_THAT(folder.read("log"), testing::EndsWith("</msg>\n\n</messages>\n\n")) << "closed";
    std::string deep;
    // Well-formed, but 2000 elements deep, which puts a reader that recurses to the test.
    for (int i = 0; i < 2000; ++i) deep = "<a>" + deep + "</a>";
    for (const std::string& damaged : {std::string("no XML"), deep}) {
        folder.write("log", damaged);
        EXPECT_THAT(run(command).output, testing::StartsWith("WARNING:UtilitiesC - The data file <" +
                                                             folder / "log" + ":1> is corrupt"));
    }
}

}  // namespace
