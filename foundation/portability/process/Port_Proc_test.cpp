/*
 * Checks Process and Port_Process by running small real programs and comparing the output they
 * hand on, their statuses, exit codes and error messages. Notes and Collector record the calls by
 * which output arrives: Notes for Process, into a vector of the test, and Collector for
 * Port_Process, in its own members. Background runs are followed with waitFor, which polls a
 * condition and fails the test when it doesn't come true in time. Some tests change settings of
 * the whole process, such as the default stack size, and have to put them back.
 */
#include "foundation/portability/process/Port_Proc.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <pthread.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <string>
#include <thread>
#include <vector>

#include "foundation/portability/files/Port_Env.h"

namespace Port {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;

// Notes each call as "text", "text." for the last one, "-" and "-." without a text.
class Notes final : public ChildOutput {
public:
    // The vector is only borrowed and must outlive the run. `atEvent` may be left out;
    // HandleEvents then does nothing.
    explicit Notes(std::vector<std::string>* calls, std::function<void()> atEvent = {})
        : calls_(calls), atEvent_(std::move(atEvent)) {}
    bool HandleOutput(const char* text, bool last) override {
        calls_->push_back((text ? text : "-") + std::string(last ? "." : ""));
        return true;
    }
    void HandleEvents() override {
        if (atEvent_) atEvent_();
    }

private:
    std::vector<std::string>* calls_;
    std::function<void()> atEvent_;
};

// All that a command prints.
std::string outputOf(const char* command) {
    std::vector<std::string> calls;
    Process process;
    EXPECT_EQ(process.Run(command, std::make_unique<Notes>(&calls), 0, true, true, false),
              Process::PROCESS_OK);
    // With an interval of 0 the whole output is expected in a single call, which is also the last
    // one. That is why the expected texts of the cases below end in ".".
    EXPECT_EQ(calls.size(), 1U);
    return calls.front();
}

// Single quotes are plain characters, and neither `$HOME` nor `;` nor a quoted `>` is treated as a
// shell would treat it, while `|` and `>&2` do work. Of the output, zero bytes are dropped, and so
// is a carriage return that has something behind it: a, CR, b, CR, LF, c, CR arrives as "ab\nc\r",
// where only the CR at the very end is left.
TEST(Process, RunsTextsAsTheyAreMeant) {
    const struct {
        const char* command;
        const char* output;
    } cases[] = {
        {"printf [%s] a", "[a]."},
        {"printf \"a b\"c", "a bc."},
        {"printf 'a", "'a."},
        {"printf abc | tr b x", "axc."},
        {"printf abc >&2", "abc."},
        {"echo \"a > b\" $HOME;", "a > b $HOME;\n."},
        {"printf a\\rb\\r\\nc\\r", "ab\nc\r."},
        {"printf \\0a\\0b", "ab."},
    };
    for (const auto& run : cases) EXPECT_EQ(outputOf(run.command), run.output) << run.command;
}

// The count of 6 takes the place of a closing null. printf repeats "%s|" for each of the four
// arguments behind it, so the result shows the empty one as "||" and would show any that was
// split, expanded or lost.
TEST(Process, RunsListsExactlyAsTheyAre) {
    const char* const list[] = {"printf", "%s|", "a b", "", "*", "; exit"};
    std::vector<std::string> calls;
    EXPECT_EQ(Process().Run(6, list, std::make_unique<Notes>(&calls), 0, true, true, false),
              Process::PROCESS_OK);
    EXPECT_THAT(calls, ElementsAre("a b||*|; exit|."));
}

TEST(Process, HandsOnOutputAtEachInterval) {
    std::vector<std::string> calls;
    int events = 0;
    Process process;
    // The `|` in the shell comment at the end is what brings in a shell; a `;` alone would be
    // handed to printf as text. The sleep is longer than an interval, so calls without a text
    // follow "one" before the end.
    process.Run("printf one; sleep 0.1; exit 3 # |", std::make_unique<Notes>(&calls, [&] { ++events; }), 30,
                true, true, false);
    EXPECT_EQ(std::ranges::count(calls, "-"), events) << "at each interval one without a text";
    const auto text = std::ranges::find(calls, "one");
    // Has to end the test when "one" is missing, since the next line reads behind the place where
    // it was found.
    ASSERT_NE(text, calls.end());
    EXPECT_EQ(text[1], "-");
    EXPECT_EQ(calls.back(), "-.");
    EXPECT_EQ(process.GetChildRetcode(), 3);
    EXPECT_EQ(process.GetChildPID(), Process::InvalidProcess);
    EXPECT_FALSE(process.TerminateChildProc(true));
}

TEST(Process, TellsWhyNothingRan) {
    Process process;
    EXPECT_EQ(process.GetProcessErrmsg(), L"");
    EXPECT_EQ(process.ChildProcStatus(), Process::PROCESS_NOT_STARTED);
    // A command without words is refused before any start and has a status of its own. A program
    // that can't be found counts as a failed start, and the message puts its name before the
    // system's text.
    EXPECT_EQ(process.Run("", true, true), Process::PROCESS_BAD_COMMAND);
    EXPECT_EQ(process.GetProcessErrmsg(), L"Invalid command line.");
    EXPECT_EQ(process.Run("absent -x", true, true), Process::PROCESS_FAILED);
    EXPECT_EQ(process.GetProcessErrmsg(), L"absent: No such file or directory");
    EXPECT_EQ(process.ChildProcStatus(), Process::PROCESS_FAILED);
    EXPECT_EQ(process.GetChildPID(), Process::InvalidProcess);
}

TEST(Process, RunsNothingElseMeanwhile) {
    std::vector<std::string> calls;
    std::vector<Process::PROCESS_STATUS> others;
    Process process;
    // Called from HandleEvents while the outer Run of the same object is still at work. The inner
    // Run must answer PROCESS_RUNNING and leave the running child and its output alone.
    const auto runAnother = [&] { others.push_back(process.Run("true", true, true)); };
    EXPECT_EQ(process.Run("printf text", std::make_unique<Notes>(&calls, runAnother), 0, true, true, false),
              Process::PROCESS_OK);
    // Each() also holds for an empty list, so Not(IsEmpty()) makes sure that a second run was
    // tried at all.
    EXPECT_THAT(others,
                testing::AllOf(testing::Not(testing::IsEmpty()), testing::Each(Process::PROCESS_RUNNING)));
    EXPECT_THAT(calls, ElementsAre("text."));
    EXPECT_EQ(process.Run("true", true, true), Process::PROCESS_OK);
}

TEST(Process, InheritsTheEnvironmentWhileOthersChangeIt) {
    // Many variables, with a yield after each change, make it likely that a start falls into the
    // middle of a change.
    constexpr int kVariables = 100;
    const auto set = [](const char* value) {
        for (int i = 0; i < kVariables; ++i) {
            Port_Env::PutEnv(("PORT_PROC_TEST" + std::to_string(i) + '=' + value).c_str());
            std::this_thread::yield();
        }
    };
    std::atomic<bool> isOver = false;
    std::thread changing([&] {
        while (!isOver) {
            set("value");
            set("");
        }
    });
    for (int i = 0; i < 50; ++i) EXPECT_EQ(Process().Run("true", true, true), Process::PROCESS_OK);
    isOver = true;
    // The thread uses `isOver` and `set` from this stack, and destroying a std::thread that wasn't
    // joined ends the program.
    changing.join();
}

// Asks up to 500 times, 10 ms apart, so it gives up after about five seconds. The condition is
// asked once more at the end, so it must stay true once it has become true.
void waitFor(auto condition) {
    for (int i = 0; i < 500 && !condition(); ++i) std::this_thread::sleep_for(10ms);
    EXPECT_TRUE(condition());
}

TEST(Process, RunsInTheBackground) {
    std::vector<std::string> calls;
    {
        Process process;
        // `cat` goes on until its input is closed, so the child is sure to be running when the
        // second Run is refused.
        EXPECT_EQ(process.Run("cat", std::make_unique<Notes>(&calls), 0, false, true, true),
                  Process::PROCESS_RUNNING);
        EXPECT_EQ(process.Run("true", true, true), Process::PROCESS_RUNNING);
        EXPECT_EQ(process.WriteToChild("text", 4), 4);
        // Gives `cat` the end of its input; without it the child would not end and waitFor would
        // run out of time.
        process.CloseChildInput();
        waitFor([&] { return process.ChildProcStatus() != Process::PROCESS_RUNNING; });
        EXPECT_EQ(process.ChildProcStatus(), Process::PROCESS_OK);
        // A background child's id can still be asked for after its end, unlike that of a run that
        // was waited for.
        EXPECT_NE(process.GetChildPID(), Process::InvalidProcess);
        EXPECT_EQ(process.Run("sh -c \"exit 3\"", false, true), Process::PROCESS_RUNNING);
        EXPECT_EQ(process.WriteToChild("text", 4), -1);
        // An exit code other than 0 turns the status of a background run into PROCESS_FAILED, so
        // that is the status to wait for.
        waitFor([&] { return process.ChildProcStatus() == Process::PROCESS_FAILED; });
        EXPECT_EQ(process.GetChildRetcode(), 3);
    }
    EXPECT_THAT(calls, ElementsAre("text."));
}

// The same time limit shows in two ways. A run that is waited for comes back with PROCESS_OK and
// exit code 0, while a background run becomes PROCESS_FAILED with exit code 199.
TEST(Process, EndsWhatTakesTooLong) {
    Process process(50);
    EXPECT_EQ(process.Run("sleep 100", true, true), Process::PROCESS_OK);
    EXPECT_EQ(process.GetChildRetcode(), 0);
    EXPECT_EQ(process.Run("sleep 100", false, true), Process::PROCESS_RUNNING);
    waitFor([&] { return process.ChildProcStatus() == Process::PROCESS_FAILED; });
    EXPECT_EQ(process.GetChildRetcode(), 199);
}

TEST(Process, TakesAttachedProgramsAlong) {
    std::uint32_t attached, detached;
    {
        Process first, second;
        // The last argument decides what the destructor does: true takes the child along, false
        // leaves it running.
        first.Run("sleep 100", false, true);
        second.Run("sleep 1", false, false);
        attached = first.GetChildPID();
        detached = second.GetChildPID();
    }
    // Signal 0 sends nothing and only asks whether the id exists. A zombie's id still does, so the
    // attached child must be reaped, not just killed, by the end of the block.
    EXPECT_EQ(::kill(static_cast<pid_t>(attached), 0), -1);
    EXPECT_EQ(::kill(static_cast<pid_t>(detached), 0), 0);
    // The detached program ends by itself after a second. Its id must then vanish too, which it
    // would not if a zombie were left.
    waitFor([&] { return ::kill(static_cast<pid_t>(detached), 0) == -1; });
}

TEST(Process, IsTerminated) {
    Process process;
    process.Run("sleep 100", false, true);
    EXPECT_TRUE(process.TerminateChildProc(true));
    waitFor([&] { return process.ChildProcStatus() == Process::PROCESS_FAILED; });
    EXPECT_EQ(process.GetChildRetcode(), 199);

    // `$$` is the id of the shell itself, so the child ends by a signal and not by an exit code of
    // its own.
    process.Run("sh -c \"kill -INT $$\"", true, true);
    EXPECT_TRUE(Process::IsAbortExitCode(process.GetChildRetcode()));
    EXPECT_FALSE(Process::IsCrashExitCode(process.GetChildRetcode()));
    process.Run("sh -c \"kill -SEGV $$\"", true, true);
    EXPECT_TRUE(Process::IsCrashExitCode(process.GetChildRetcode()));
    // 199 is the exit code after TerminateChildProc, which must not pass for a crash.
    EXPECT_FALSE(Process::IsCrashExitCode(199));
}

TEST(Process, DoesNotRunUnwatched) {
    pthread_attr_t usual, huge;
    pthread_getattr_default_np(&usual);
    pthread_attr_init(&huge);
    // No thread can get a stack of 2^46 bytes, 64 TiB, so creating one with the default settings
    // fails. Run must then report a failure and leave no child running that nobody watches.
    pthread_attr_setstacksize(&huge, std::size_t{1} << 46);
    ASSERT_EQ(pthread_setattr_default_np(&huge), 0);
    std::vector<std::string> calls;
    Process process;
    EXPECT_EQ(process.Run("sleep 100", std::make_unique<Notes>(&calls), 0, false, true, false),
              Process::PROCESS_FAILED);
    // The default holds for the whole process, so later tests need the usual size back.
    pthread_setattr_default_np(&usual);
    EXPECT_EQ(process.ChildProcStatus(), Process::PROCESS_FAILED);
    EXPECT_EQ(process.GetChildPID(), Process::InvalidProcess);
}

// Joins the pieces of output into one text, with "." behind a last one, and keeps the number of
// calls and the longest piece. The text grows over several runs of the same object. Unlike Notes
// it relies on `output` not being null, and SetUserData must have been given the object itself.
class Collector final : public Port_Process {
public:
    using Port_Process::Port_Process;
    std::string text;
    int calls = 0;
    std::size_t longest = 0;

private:
    void DispatchOutput(const char* output, unsigned char last, void* userData) override {
        EXPECT_EQ(userData, this);
        longest = std::max(longest, std::strlen(output));
        text += output + std::string(last ? "." : "");
        ++calls;
    }
};

TEST(SimpleProcess, DispatchesOutput) {
    Collector process(0);
    process.SetUserData(&process);
    // CR LF becomes LF and the zero byte is dropped, as with Process, but a CR between other
    // characters stays here: "b\rc" arrives whole.
    EXPECT_EQ(process.Run("printf \"a\\r\\n\\0b\\rc\\r\""), Port_Process::PROCESS_OK);
    EXPECT_EQ(process.text, "a\nb\rc\r.");
    EXPECT_EQ(process.Run("sh -c \"exit 3\""), Port_Process::PROCESS_OK);
    EXPECT_EQ(process.GetChildRetcode(), 3);
    EXPECT_EQ(process.GetProcessID(), Port_Process::InvalidProcess);
    // A pipe needs a shell; Port_Process refuses what Process would run.
    EXPECT_EQ(process.Run("true | true"), Port_Process::PROCESS_BAD_COMMAND);
    EXPECT_EQ(process.Run("absent"), Port_Process::PROCESS_FAILED);
    EXPECT_EQ(process.GetProcessErrmsg(), L"absent: No such file or directory");
    // Only the first run printed something, so neither the silent program nor the two failures may
    // have dispatched anything.
    EXPECT_EQ(process.calls, 1);
}

TEST(SimpleProcessDeathTest, DispatchesSmallPiecesIfAsked) {
    // This style starts the test program afresh for the child, so the variable set in `run` is
    // there before the first run and doesn't reach the other tests.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto run = [] {
        setenv("DOR_LINUX_WINE", "1", 1);
        Collector process(0);
        process.SetUserData(&process);
        process.Run("seq 100000");
        // `seq 100000` prints 588,895 bytes, so pieces of at most 16384 take at least 36 calls.
        // The child can report only through its exit code.
        std::exit(process.longest <= 16384 && process.text.starts_with("1\n2\n") ? 0 : 1);
    };
    EXPECT_EXIT(run(), testing::ExitedWithCode(0), "");
}

}  // namespace
}  // namespace Port
