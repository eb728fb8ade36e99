#include "platform/process/ChildProcess.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <cstdlib>
#include <sstream>
#include <thread>

#include "platform/process/ProcessTree.h"

namespace platform {
namespace {

using namespace std::chrono_literals;
using Event = ChildProcess::Event;

std::unique_ptr<ChildProcess> shell(const std::string& script, ChildProcess::Streams streams = {}) {
    return ChildProcess::start({"sh", "-c", script}, streams);
}

TEST(ChildProcess, GetsExactlyItsArguments) {
    const auto child =
        ChildProcess::start({"printf", "%s|", "a b", "", "; exit 3", "\"$HOME\" >x"}, {.readOutput = true});
    ASSERT_TRUE(child);
    EXPECT_EQ(child->wait(ChildProcess::kForever), Event::Ended);
    EXPECT_EQ(child->takeOutput(), "a b||; exit 3|\"$HOME\" >x|");
}

TEST(ChildProcess, TellsHowItEnded) {
    const struct {
        const char* script;
        int exitCode, signal;
    } cases[] = {{"exit 3", 3, 0}, {"kill -TERM $$", 0, SIGTERM}, {"kill -PIPE $$", 0, SIGPIPE}};
    const auto before = std::signal(SIGPIPE, SIG_IGN);  // which is this program's affair
    for (const auto& expected : cases) {
        const auto child = shell(expected.script);
        EXPECT_EQ(child->wait(ChildProcess::kForever), Event::Ended);
        EXPECT_EQ(child->result().exitCode, expected.exitCode);
        EXPECT_EQ(child->result().signal, expected.signal);
        EXPECT_FALSE(child->end());
    }
    std::signal(SIGPIPE, before);
    EXPECT_FALSE(ChildProcess::start({"/absent"}, {}));
    EXPECT_EQ(errno, ENOENT);
    EXPECT_FALSE(ChildProcess::start({}, {}));
}

TEST(ChildProcess, TellsHowItEndedAlsoWhereThatIsIgnored) {
    std::signal(SIGCHLD, SIG_IGN);
    const auto child = shell("grep -q 'SigIgn:.*00000$' /proc/self/status && exit 7");
    const pid_t own = ::fork();  // which the program doesn't want to hear of
    if (own == 0) ::_exit(0);
    EXPECT_EQ(child->wait(ChildProcess::kForever), Event::Ended);
    EXPECT_EQ(child->result().exitCode, 7);
    EXPECT_EQ(child->result().error, 0);
    for (int i = 0; i < 500 && ::kill(own, 0) == 0; ++i) std::this_thread::sleep_for(10ms);
    EXPECT_EQ(::kill(own, 0), -1);
    EXPECT_EQ(std::signal(SIGCHLD, SIG_DFL), SIG_IGN);
}

TEST(ChildProcess, LeavesItToTheProgramToIgnoreItsOthers) {
    std::signal(SIGCHLD, SIG_IGN);
    const auto child = shell("read end; exit 7", {.writeInput = true});
    std::thread waiting([&] { EXPECT_EQ(child->wait(ChildProcess::kForever), Event::Ended); });
    const pid_t own = ::fork();
    if (own == 0) ::_exit(0);
    for (int i = 0; i < 500 && ::kill(own, 0) == 0; ++i) std::this_thread::sleep_for(10ms);
    EXPECT_EQ(::kill(own, 0), -1) << "while the other one runs";
    child->closeInput();
    waiting.join();
    EXPECT_EQ(child->result().exitCode, 7);
    EXPECT_EQ(std::signal(SIGCHLD, SIG_DFL), SIG_IGN);
}

TEST(ChildProcess, LeavesTheOthersToAHandlerThatTheProgramHasSetSince) {
    std::signal(SIGCHLD, SIG_IGN);
    const auto child = shell("read end", {.writeInput = true});
    struct sigaction handling {};
    handling.sa_handler = [](int) {};
    ::sigfillset(&handling.sa_mask);
    ::sigaction(SIGCHLD, &handling, nullptr);
    const pid_t own = ::fork();
    if (own == 0) ::_exit(5);
    siginfo_t end{};
    EXPECT_EQ(::waitid(P_PID, static_cast<id_t>(own), &end, WEXITED | WNOWAIT), 0);
    EXPECT_EQ(child->wait(0ms), Event::TimeOver);
    int status = 0;
    EXPECT_EQ(::waitpid(own, &status, 0), own);
    EXPECT_EQ(WEXITSTATUS(status), 5);
    child->closeInput();
    EXPECT_EQ(child->wait(ChildProcess::kForever), Event::Ended);
    std::signal(SIGCHLD, SIG_DFL);
}

TEST(ChildProcess, ChangesNoSignalForAServer) {
    std::signal(SIGCHLD, SIG_IGN);
    const auto server = shell("read end", {.writeInput = true, .isServer = true});
    EXPECT_EQ(std::signal(SIGCHLD, SIG_IGN), SIG_IGN);
    server->closeInput();
    EXPECT_EQ(server->wait(ChildProcess::kForever), Event::Ended);
    EXPECT_EQ(server->result().error, ECHILD) << "which is no success";
    EXPECT_FALSE(server->end());
    std::signal(SIGCHLD, SIG_DFL);
}

TEST(ChildProcess, NeverWaitsForItsOutputToBeRead) {
    const auto child = shell("head -c 20000000 /dev/zero; echo end >&2", {.readOutput = true});
    EXPECT_EQ(child->wait(ChildProcess::kForever, 1000), Event::Output);
    const std::size_t first = child->takeOutput().size();
    EXPECT_GE(first, 1000U);
    EXPECT_EQ(child->wait(ChildProcess::kForever), Event::Ended);
    EXPECT_EQ(first + child->takeOutput().size(), 20000004U);
}

TEST(ChildProcess, ReadsWhatItIsSent) {
    const std::string text(5000000, 'x');
    const auto child = shell("cat", {.readOutput = true, .writeInput = true});
    EXPECT_EQ(child->writeInput(text.data(), text.size()), text.size()) << "while it prints as much";
    child->closeInput();
    EXPECT_EQ(child->wait(ChildProcess::kForever), Event::Ended);
    EXPECT_EQ(child->takeOutput(), text);
    EXPECT_EQ(child->writeInput("x", 1), 0U);

    const auto deaf = shell("exec sleep 10 <&-", {.writeInput = true});
    EXPECT_LT(deaf->writeInput(text.data(), text.size()), text.size());
    EXPECT_TRUE(deaf->end());
}

TEST(ChildProcess, IsWaitedForWithALimit) {
    const auto child = shell("exec sleep 10", {.readOutput = true});
    EXPECT_EQ(child->wait(20ms), Event::TimeOver);
    std::thread other([&] { child->wake(); });
    EXPECT_EQ(child->wait(ChildProcess::kForever), Event::Woken);
    other.join();
    EXPECT_TRUE(child->end());
    EXPECT_EQ(child->wait(ChildProcess::kForever), Event::Ended);
    EXPECT_EQ(child->result().signal, SIGKILL);
}

void endFamily() {
    // One has left the family's group, the other has lost its parent.
    const auto child =
        shell("setsid sleep 100 & echo $!; (sleep 100 & echo $!); echo; wait", {.readOutput = true});
    std::string ids;
    while (ids.find("\n\n") == ids.npos) {
        child->wait(ChildProcess::kForever, 1);
        ids += child->takeOutput();
    }
    int first = 0, second = 0;
    std::istringstream(ids) >> first >> second;
    EXPECT_TRUE(isRunning(first) && isRunning(second));
    EXPECT_TRUE(child->endWithDescendants());
    EXPECT_EQ(child->wait(ChildProcess::kForever), Event::Ended);
    EXPECT_FALSE(child->endWithDescendants());
    for (int i = 0; i < 100 && (isRunning(first) || isRunning(second)); ++i)
        std::this_thread::sleep_for(10ms);
    EXPECT_FALSE(isRunning(first) || isRunning(second));
}

TEST(ChildProcessDeathTest, EndsWithAllThatItStarted) {
    const auto withoutTerminal = [] {
        ::setsid();
        endFamily();
        std::exit(testing::Test::HasFailure());
    };
    EXPECT_EXIT(withoutTerminal(), testing::ExitedWithCode(0), "");
}

TEST(ProcessTree, CountsNobodyAsRunningWhoHasEnded) {
    const pid_t child = ::fork();
    if (child == 0) ::_exit(0);
    siginfo_t outcome;
    ASSERT_EQ(::waitid(P_PID, child, &outcome, WEXITED | WNOWAIT), 0);
    EXPECT_FALSE(isRunning(child)) << "although its id is still taken";
    ASSERT_EQ(::waitpid(child, nullptr, 0), child);
    EXPECT_FALSE(isRunning(child));
    EXPECT_TRUE(isRunning(::getpid()));
}

TEST(ChildProcess, LeavesNothingBehindWhenNobodyWaits) {
    const int id = static_cast<int>(shell("sleep 0.02")->id());
    for (int i = 0; i < 100 && ::kill(id, 0) == 0; ++i) std::this_thread::sleep_for(10ms);
    EXPECT_EQ(::kill(id, 0), -1);
}

}  // namespace
}  // namespace platform
