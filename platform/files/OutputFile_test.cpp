#include "platform/files/OutputFile.h"

#include <gtest/gtest.h>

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

TEST(OutputFile, KeepsAFileForOneWriterWhenAsked) {
    const TestFolder folder;
    const auto opened = [](const std::string& path) {
        return OutputFile(path, OutputFile::Start::Empty, OutputFile::Links::Follow,
                          OutputFile::Writers::One);
    };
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

TEST(OutputFile, RefusesALinkWhenAsked) {
    const TestFolder folder;
    std::filesystem::create_symlink(folder.write("victim", "precious"), folder / "link");
    EXPECT_FALSE(OutputFile(folder / "link", OutputFile::Start::Empty, OutputFile::Links::Refuse).isOpen());
    EXPECT_EQ(folder.read("victim"), "precious");
}

}  // namespace
}  // namespace platform
