#include <gtest/gtest.h>
#include <sys/wait.h>

#include <cstdio>
#include <string>

namespace {

struct Outcome {
    std::string output;
    int status;
};

// Runs a command of the shell; the output is that of both standard streams.
Outcome run(const std::string& command) {
    std::FILE* const pipe = ::popen((command + " 2>&1").c_str(), "r");
    std::string output;
    for (int c; (c = std::fgetc(pipe)) != EOF;) output += static_cast<char>(c);
    return {output, WEXITSTATUS(::pclose(pipe))};
}

TEST(MessageProgram, BringsMessagesOfEachTypeToTheConsole) {
    const Outcome program = run(TEST_PROGRAMS "/EveryMessage");
    const std::string source = "Pel:components/msgdispatch/test_programs/EveryMessage.cpp:";
    EXPECT_EQ(program.output,
              "status 1\n"
              "DEBUG - debug 2\n"
              "INFO:Pel - info 3\n"
              "WARNING:Pel - warning 4\n"
              "ERROR:Pel - error 5\n"
              "INTERNAL_ERROR:" + source + "11:12.1 - internal 6\n"
              "FATAL_ERROR:" + source + "12:12.1 - fatal 7\n");
    EXPECT_EQ(program.status, 7);
}

}  // namespace
