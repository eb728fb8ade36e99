#include "foundation/portability/files/UT_FILEENCODE.h"

#include <gtest/gtest.h>

#include <string>

#include "tests/support/TestFolder.h"

namespace {

struct FileEncode : testing::Test {
    std::string contents() const { return folder_.read("file"); }

    const platform::TestFolder folder_;
    const std::string path_ = folder_ / "file";
};

TEST_F(FileEncode, ReadsLinesAndKeyedPieces) {
    char out[20];
    UT_FILEENCODE text;
    EXPECT_FALSE(text.rewind());
    ASSERT_TRUE(text.load(folder_.write("file", "a\r\n\n0123456789\nkey:value\nb").c_str()));
    EXPECT_EQ(text.readline(out, sizeof out), 1u);
    EXPECT_STREQ(out, "a");
    EXPECT_EQ(text.readline(out, sizeof out), 0u);
    EXPECT_FALSE(text.geteof());
    EXPECT_EQ(text.readline(out, 3), 3u);
    EXPECT_EQ(text.readline(out, sizeof out), 7u);
    EXPECT_STREQ(out, "3456789");

    const auto place = text.getfoffset();
    EXPECT_EQ(text.readkey(out, sizeof out, ":\n"), 4u);
    EXPECT_EQ(text.peek(out, sizeof out), 7u);
    EXPECT_EQ(text.readkey(out, sizeof out, ":\n"), 6u);
    EXPECT_EQ(std::string(out, 6), "value\n");
    EXPECT_EQ(text.readline(out, sizeof out), 1u);
    EXPECT_TRUE(text.geteof());
    EXPECT_EQ(text.readkey(out, sizeof out, ":"), 0u);
    EXPECT_EQ(text.readline(out, 0), 0u);

    EXPECT_TRUE(text.rewind());
    EXPECT_TRUE(text.setfoffset(place));
    EXPECT_FALSE(text.setfoffset(1000));
    EXPECT_EQ(text.readkey(out, 2, ":"), 2u);
}

TEST_F(FileEncode, HidesTextsInFilesTheSameWayForEver) {
    UT_FILEENCODE text;
    text.writeline("text");
    text.writeline("");
    text.writeline("more\n");
    ASSERT_TRUE(text.dump(path_.c_str(), true));
    EXPECT_EQ(contents(), "\x94\x6C\x07\x21\x55\xD9\x05\x53\x8A\x5B\xF9\x36\x74\xA2\x82");
    UT_FILEENCODE again;
    again.writeline("plain");
    ASSERT_TRUE(again.load(path_.c_str()));
    ASSERT_TRUE(again.dump(path_.c_str(), false));
    EXPECT_EQ(contents(), "plain\ntext\nmore\n");

    EXPECT_FALSE(again.load("/missing/file"));
    EXPECT_FALSE(again.load(folder_.write("cut container", "DvrV37EB").c_str()));
    EXPECT_FALSE(again.dump("/missing/file", true));
    EXPECT_FALSE(again.dump("/dev/full", true));
}

}  // namespace
