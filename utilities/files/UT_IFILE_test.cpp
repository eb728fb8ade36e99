/*
 * Writes small segmented files, loads them again and compares the segments and the messages with
 * what is expected. Most tests start from writeSample(), whose bytes some of them then cut or
 * change to see load() refuse them. Where a default handler ends the process, or closing is made
 * to fail, the code runs in a death test's child process. Modes with and without the file cache
 * are both tried where opening and closing matter.
 */
#include "utilities/files/UT_IFILE.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>

#include "tests/support/FailingClose.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestMessages.h"
#include "utilities/testing/TestReader.h"

namespace {

using testing::HasSubstr;

struct SegmentedFile : testing::Test {
    // The fast style forks and runs the statement at once, without starting the test program anew.
    static void SetUpTestSuite() { testing::FLAGS_gtest_death_test_style = "fast"; }

    void put(UT_IFILE& file, const char* name, int type, int data, const char* text) const {
        *file.putdataseg(name, type, data) << text;
        // Without the cache this also closes the file, so the next put() has to open it again.
        EXPECT_TRUE(file.enddataseg());
    }
    // "A", empty "B", and a longer "A" in place of the first one.
    std::string writeSample(bool cached = true) const {
        UT_IFILE file;
        file.setfilecache(cached);
        EXPECT_TRUE(file.create(path_.c_str()));
        // Has to follow create(), which sets both numbers to 0.
        file.setdataversion(3);
        file.setdatarevision(200);
        put(file, "A", 1, 7, "old");
        put(file, "B", 2, -1, "");
        put(file, "A", 1, 8, "fresh");
        EXPECT_TRUE(file.unload());
        // These are 172 bytes: 128 of header, 3 of "old", 5 of "fresh", and 2 entries of 18, each
        // a name with its zero and four numbers.
        return folder_.read("file");
    }
    std::string listed(UT_IFILE& file) const {
        std::string all;
        // getdataseg() doesn't touch the position of getnextseginfo(), so reading in between
        // doesn't disturb the loop.
        for (UT_IFILESEGINFO info; file.getnextseginfo(info);) {
            std::string text(static_cast<std::size_t>(info.getsize()), ' ');
            Port::Stream* const stream = file.getdataseg(info.getname(), info.gettype(), nullptr);
            stream->read(reinterpret_cast<unsigned char*>(text.data()), text.size());
            all += std::string(info.getname()) + ' ' + std::to_string(info.gettype()) + ' ' +
                   std::to_string(info.getdata()) + ' ' + text + '\n';
        }
        return all;
    }

    // Has to stand before path_, which is made from it.
    platform::TestFolder folder_;
    std::string path_ = folder_ / "file";
    Port::TestMessages messages_;
};

TEST_F(SegmentedFile, HoldsTheLatestOfEachSegment) {
    for (const bool cached : {true, false}) {
        writeSample(cached);
        EXPECT_EQ(readIndependently("segments", path_), "data 3 200\nA 1 8 fresh\nB 2 -1 \n");
        UT_IFILE file;
        file.setfilecache(cached);
        ASSERT_TRUE(file.load(path_.c_str()));
        EXPECT_EQ(file.getdatarevision(), 200);
        EXPECT_EQ(listed(file), "A 1 8 fresh\nB 2 -1 \n");
        EXPECT_EQ(file.getdataseg("A", 2, nullptr), nullptr);
        EXPECT_EQ(file.getdataseg("C", -1, nullptr), nullptr);
        // A loaded file takes no new segments.
        EXPECT_EQ(file.putdataseg("C", 0, 0), nullptr);
        EXPECT_TRUE(file.unload());
    }
    EXPECT_EQ(messages_.text(), "");
}

TEST_F(SegmentedFile, FindsSegmentsByIndexAndName) {
    writeSample();
    UT_IFILE file;
    file.load(path_.c_str());
    UT_IFILESEGINFO info;
    EXPECT_TRUE(file.getseginfo(0, info));
    // The search for index 0 left the position at 1, which is "B".
    EXPECT_TRUE(file.getnextseginfo(info));
    EXPECT_STREQ(info.getname(), "B");
    EXPECT_TRUE(file.getseginfo("A", info));
    // The length of "fresh"; the entry no longer knows the 3 bytes of "old".
    EXPECT_EQ(info.getsize(), 5);
    // There are two segments, as the second "A" took over the entry of the first, so 2 is the
    // first index out of range.
    EXPECT_FALSE(file.getseginfo(2, info));
    EXPECT_STREQ(info.getname(), "");
}

TEST_F(SegmentedFile, IsNotLoadedWhenDamaged) {
    const std::string whole = writeSample();
    const auto refuses = [&](const std::string& bytes) {
        folder_.write("file", bytes);
        UT_IFILE file;
        // After a refused load() no segment may be left over from the part of the directory that
        // could be read.
        return !file.load(path_.c_str()) && file.getnumsegs() == 0 && !file.getdataseg("A", -1, nullptr);
    };
    // The directory stands last, so even a file that lacks a single byte has an incomplete entry.
    for (std::size_t size = 1; size < whole.size(); ++size)
        EXPECT_TRUE(refuses(whole.substr(0, size))) << size;
    EXPECT_THAT(messages_.text(), HasSubstr("Cannot get version from file"));
    EXPECT_THAT(messages_.text(), HasSubstr("file\" is damaged"));

    // Bytes 6 to 9 of the header say where the directory begins. The last 18 bytes are the entry
    // of "B": its name at 18 from the end, where it begins at 16, its size at 12.
    const struct {
        std::size_t at;
        std::string bytes;
    } changes[] = {
        {6, {"\0\0\0\0", 4}},                        // the directory inside the header
        {6, "\xFF"},                                 // and before the file
        {whole.size() - 16, "\x7F"},                 // a segment behind the end of the file
        {whole.size() - 12, "\xFF"},                 // of negative size
        {whole.size() - 18, std::string(300, 'x')},  // with an endless name
    };
    for (const auto& [at, bytes] : changes) {
        EXPECT_TRUE(refuses(std::string(whole).replace(at, bytes.size(), bytes))) << at;
    }
    // The count 2 is stored as 00 02; with FF in front it reads as -254.
    EXPECT_EXIT(refuses(std::string(whole).replace(4, 1, "\xFF")), testing::ExitedWithCode(1),
                "numsegs=-254");
    EXPECT_EXIT(refuses(std::string(whole).replace(0, 1, "\1")), testing::ExitedWithCode(2),
                "Version 1 does not");
    // Another revision only brings a warning, so this file is loaded.
    EXPECT_FALSE(refuses(std::string(whole).replace(1, 1, "\3")));
    EXPECT_THAT(messages_.text(), HasSubstr("Revision 3 does not"));
}

TEST_F(SegmentedFile, LeavesItToHandlersWhatToDoWithForeignFiles) {
    // Both handlers return instead of ending the process, so load() itself has to answer false.
    struct Lenient : UT_IFILE {
        void version_mismatch(unsigned char version) override { found = version; }
        void openerror() override { found = -1; }
        int found = 0;
    } file;
    EXPECT_FALSE(file.load((folder_ / "missing").c_str()));
    EXPECT_EQ(file.found, -1);
    EXPECT_FALSE(file.load(folder_.write("file", "\1 another format").c_str()));
    EXPECT_EQ(file.found, 1);
    EXPECT_EXIT(UT_IFILE().load("/missing"), testing::ExitedWithCode(3), "\"/missing\" for input");
    EXPECT_EXIT(UT_IFILE().create("/missing/file"), testing::ExitedWithCode(4), "file\" for output");
}

TEST_F(SegmentedFile, SaysWhenItCannotBeWrittenWhole) {
    UT_IFILE file;
    // This device opens like a file but refuses every write for lack of space, which shows when
    // create() flushes the header.
    EXPECT_FALSE(file.create("/dev/full"));
    EXPECT_FALSE(file.unload());
    EXPECT_THAT(messages_.text(), HasSubstr("\"/dev/full\" can't be written: No space left on device."));

    file.create(path_.c_str());
    // One byte more than the longest name.
    EXPECT_EQ(file.putdataseg(std::string(256, 'n').c_str(), 0, 0), nullptr);
    Port::Stream* const stream = file.putdataseg("large", 0, 0);
    // One byte written here ends at 2147483648, one more than a signed number of 4 bytes holds.
    // The gap before it needn't take up disk space.
    stream->setfoffset(0x7FFFFFFF);
    stream->write('x');
    EXPECT_FALSE(file.enddataseg());
    EXPECT_THAT(messages_.text(), HasSubstr("it would be larger than 2 GB."));
    EXPECT_FALSE(file.unload());
    // The header was never written, so its zeros are read as version 0.
    EXPECT_EXIT(file.load(path_.c_str()), testing::ExitedWithCode(2), "Version 0");
}

TEST_F(SegmentedFile, SaysWhenOnlyTheCloseTellsOfALoss) {
    const auto isTold = [&](bool cached) {
        UT_IFILE file;
        file.setfilecache(cached);
        file.create(path_.c_str());
        *file.putdataseg("A", 1, 7) << "text";
        // With the cache enddataseg() doesn't close the file and succeeds, and only unload() meets
        // the failure. Without it enddataseg() fails already, and unload() then refuses to go on.
        return platform::letCloseFail() && file.enddataseg() == cached && !file.unload();
    };
    // The child process keeps the failing close away from the other tests.
    for (const bool cached : {true, false})
        EXPECT_EXIT(std::_Exit(isTold(cached) ? 0 : 1), testing::ExitedWithCode(0), "");
}

TEST_F(SegmentedFile, IsNotMixedWithAnotherOfItsName) {
    UT_IFILE reader, writer;
    reader.setfilecache(false);
    writer.setfilecache(false);
    writeSample();
    ASSERT_TRUE(reader.load(path_.c_str()));
    ASSERT_TRUE(writer.create(path_.c_str()));
    put(writer, "A", 1, 7, "first");
    // Replaces the content while both objects have the file closed, so each finds another state
    // when it opens it again.
    const std::string sample = writeSample(false);
    EXPECT_EQ(reader.getdataseg("A", 1, nullptr), nullptr);
    EXPECT_EQ(writer.putdataseg("B", 1, 7), nullptr);
    EXPECT_FALSE(writer.unload());
    // The refused unload() must not have put its directory or header into the other file.
    EXPECT_EQ(folder_.read("file"), sample);
    EXPECT_THAT(messages_.text(), HasSubstr("can't be read: it has been changed meanwhile."));
    EXPECT_THAT(messages_.text(), HasSubstr("can't be written: it has been changed meanwhile."));
}

TEST_F(SegmentedFile, EndsSegmentsByItself) {
    UT_IFILE file;
    file.create(path_.c_str());
    *file.putdataseg("A", 1, 7) << "one";
    *file.putdataseg("B", 2, 8) << "another";
    // putdataseg() has ended "A", and unload() ends "B".
    EXPECT_TRUE(file.unload());
    EXPECT_EQ(readIndependently("segments", path_), "data 0 0\nA 1 7 one\nB 2 8 another\n");
}

TEST_F(SegmentedFile, TellsOfForgottenCalls) {
    {
        // The inner block destroys the object before the messages are checked, since one of them
        // comes from the destructor.
        UT_IFILE file;
        EXPECT_FALSE(file.unload());
        file.create(path_.c_str());
        file.putdataseg("A", 0, 0);
        file.putdataseg("B", 0, 0)->write('b');
        // Gives up the unfinished file with a warning and drops its two segments.
        file.create(path_.c_str());
        EXPECT_EQ(file.getnumsegs(), 0);
    }
    for (const char* text :
         {"No file is open to unload.", "was not closed before file", "destroyed but file"}) {
        EXPECT_THAT(messages_.text(), HasSubstr(text));
    }
}

}  // namespace
