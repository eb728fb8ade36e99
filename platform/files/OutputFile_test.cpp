#include "platform/files/OutputFile.h"

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

#include "tests/support/FailingClose.h"
#include "tests/support/TestDisk.h"
#include "tests/support/TestFolder.h"

namespace platform {
namespace {

TEST(OutputFile, KeepsTheOrderOfSmallAndLargePieces) {
    const TestFolder folder;
    const std::string large(200'000, 'x');
    OutputFile file(folder.write("file", "old "), OutputFile::Start::AtItsEnd);
    for (const std::string& piece : {std::string("a"), large, std::string("b")}) file.write(piece);
    EXPECT_TRUE(file.flush());
    EXPECT_EQ(folder.read("file"), "old a" + large + "b");
}

TEST(OutputFile, TakesNothingMoreAfterAFailure) {
    const TestFolder folder;
    OutputFile file(folder.write("file", "old"), OutputFile::Start::Empty);
    {
        const FullDisk full(2);
        file.write("abc");
        EXPECT_FALSE(file.flush());
    }
    file.write("def");
    EXPECT_FALSE(file.flush());
    EXPECT_EQ(file.error(), EFBIG);
    EXPECT_EQ(folder.read("file"), "ab");
}

TEST(OutputFile, TellsWhatOnlyTheCloseTells) {
    const TestFolder folder;
    const auto writeAndClose = [&] {
        OutputFile file(folder / "file", OutputFile::Start::Empty);
        file.write("abc");
        return file.flush() && !file.close() && file.error() == ENOSPC;
    };
    EXPECT_TRUE(OutputFile(folder / "file", OutputFile::Start::Empty).close());
    EXPECT_EXIT(std::_Exit(letCloseFail() && writeAndClose() ? 0 : 1), testing::ExitedWithCode(0), "");
}

TEST(OutputFile, IsNoStandardStream) {
    const TestFolder folder;
    const auto isAboveThem = [&] {
        ::close(STDOUT_FILENO);
        const OutputFile file(folder / "file", OutputFile::Start::Empty);
        return file.isOpen() && ::fcntl(STDOUT_FILENO, F_GETFD) < 0;
    };
    EXPECT_EXIT(std::_Exit(isAboveThem() ? 0 : 1), testing::ExitedWithCode(0), "");
}

OutputFile opened(const std::string& path) {
    return OutputFile(path, OutputFile::Start::Empty, OutputFile::Links::Follow, OutputFile::Writers::One);
}

TEST(OutputFile, KeepsAFileForOneWriterWhenAsked) {
    const TestFolder folder;
    const std::string path = folder.write("file", "old and long");
    {
        OutputFile first = opened(path);
        first.write("new");
        EXPECT_TRUE(first.flush());
        const OutputFile second = opened(path);
        EXPECT_FALSE(second.isOpen());
        EXPECT_EQ(second.error(), EBUSY);
        EXPECT_EQ(folder.read("file"), "new");
        EXPECT_TRUE(opened("/dev/null").isOpen() && opened("/dev/null").isOpen());
    }
    EXPECT_TRUE(opened(path).isOpen());
}

// Has inherited all that is open, until the object goes. One that is about to become another program has also
// what a forked child closes.
class Child {
public:
    explicit Child(pid_t (*fork)()) : id_(fork()) {
        while (id_ == 0) ::pause();
    }
    ~Child() {
        ::kill(id_, SIGKILL);
        ::waitpid(id_, nullptr, 0);
    }
    Child(const Child&) = delete;

private:
    pid_t id_;
};

TEST(OutputFile, IsFreeAgainWithItsProcessWhateverChildrenHaveOpen) {
    const TestFolder folder;
    const std::string path = folder / "file";
    for (pid_t (*const fork)() : {&::fork, &::_Fork}) {
        OutputFile file = opened(path);
        const Child child(fork);
        EXPECT_EXIT(std::_Exit(file.close() && !opened(path).isOpen() ? 0 : 1), testing::ExitedWithCode(0),
                    "");
        EXPECT_FALSE(opened(path).isOpen());
        EXPECT_TRUE(file.close());
        EXPECT_TRUE(opened(path).isOpen());
    }
}

TEST(OutputFile, IsFreeAgainWhenItsProcessHasEndedBeforeAChild) {
    const TestFolder folder;
    int ends[2];
    char byte = 0;
    ASSERT_EQ(::socketpair(AF_UNIX, SOCK_STREAM, 0, ends), 0);
    const pid_t parent = ::fork();
    if (parent == 0) {
        ::close(ends[0]);
        const OutputFile file = opened(folder / "file");
        // The child tells that it is there, and stays until the test is over.
        if (::fork() == 0) static_cast<void>(writeAll(ends[1], &byte, 1) && readSome(ends[1], &byte, 1));
        ::_exit(file.isOpen() ? 0 : 1);
    }
    ::close(ends[1]);
    int status = -1;
    EXPECT_EQ(::waitpid(parent, &status, 0), parent);
    EXPECT_EQ(status, 0);
    EXPECT_EQ(readSome(ends[0], &byte, 1), 1);
    EXPECT_TRUE(opened(folder / "file").isOpen());
    ::close(ends[0]);
}

TEST(OutputFile, LeavesToTheParentWhatThatHasGathered) {
    const TestFolder folder;
    OutputFile file(folder / "file", OutputFile::Start::Empty);
    file.write("parent ");
    const auto writeInChild = [&] {
        file.write("child ");
        return file.close();
    };
    EXPECT_EXIT(std::_Exit(writeInChild() ? 0 : 1), testing::ExitedWithCode(0), "");
    EXPECT_TRUE(file.close());
    EXPECT_EQ(folder.read("file"), "child parent ");
}

TEST(OutputFile, RefusesALinkWhenAsked) {
    const TestFolder folder;
    std::filesystem::create_symlink(folder.write("victim", "precious"), folder / "link");
    EXPECT_FALSE(OutputFile(folder / "link", OutputFile::Start::Empty, OutputFile::Links::Refuse).isOpen());
    EXPECT_EQ(folder.read("victim"), "precious");
}

}  // namespace
}  // namespace platform
