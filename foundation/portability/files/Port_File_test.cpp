/*
 * Exercises File's streams from open to close: replacing and continuing files, containers,
 * archives, errors, temporary names and what happens when a process ends. Content is written
 * through a Stream and then read back from the disk by other means, so that a fault in the Stream
 * cannot hide itself. Buffered text reaches the file at a flush or close, and several tests depend
 * on the moment in between. Whatever needs a process to exit runs in a death test's child, which
 * begins with the parent's open streams and lists.
 */
#include "foundation/portability/files/Port_File.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>
#include <memory>

#include "tests/support/TestDisk.h"
#include "tests/support/TestFolder.h"

namespace Port {
namespace {

struct FileTest : testing::Test {
    // A failed ASSERT leaves only this helper; the calling test is marked as failed but goes on.
    void write(const std::string& path, const char* text, bool overwrite) {
        Stream* stream = File::open(path, Stream::Write, overwrite);
        ASSERT_TRUE(stream);
        *stream << text;
        ASSERT_TRUE(File::close(stream));
    }

    const platform::TestFolder folder_;
    // Only a name at first: the file appears when a test writes it.
    const std::string file_ = folder_ / "file";
};

TEST_F(FileTest, WritesOverAnOldFileOrBeginsANewOne) {
    folder_.write("file", "0123456789");
    // Without `overwrite` the old file stays and is written from its start, so the eight
    // characters behind "ab" survive.
    write(file_, "ab", false);
    EXPECT_EQ(folder_.read("file"), "ab23456789");

    // Opened before the replacement, this descriptor stays with the old file. Reading all ten
    // characters later proves that a new file took the name and the old one was not cut.
    const int reader = ::open(file_.c_str(), O_RDONLY);
    chmod(file_.c_str(), 0620);
    // Only root may give a file away. For others, -1 leaves the owner alone and the call still
    // succeeds.
    EXPECT_EQ(chown(file_.c_str(), geteuid() == 0 ? 1 : -1, -1), 0);
    struct stat before, after;
    ASSERT_EQ(stat(file_.c_str(), &before), 0);
    write(folder_.path() + "\\file", "new", true);
    EXPECT_EQ(folder_.read("file"), "new");
    char old[11] = {};
    EXPECT_EQ(::read(reader, old, 10), 10) << "who read the old file keeps it";
    ::close(reader);
    ASSERT_EQ(stat(file_.c_str(), &after), 0);
    EXPECT_EQ(after.st_mode, before.st_mode);
    EXPECT_EQ(after.st_uid, before.st_uid);
    // No helper file may remain beside the finished one.
    EXPECT_EQ(folder_.size(), 1);
}

TEST_F(FileTest, GivesTheNewFileItsNameAtOnce) {
    folder_.write("file", "old");
    Stream* const stream = File::open(file_, Stream::Write, true);
    *stream << "new";
    // Renames while the text is still unwritten. If the new file got its name only at close,
    // "file" would appear again and "final" would hold "old".
    EXPECT_TRUE(File::rename(file_, folder_ / "final"));
    EXPECT_TRUE(File::close(stream));
    EXPECT_EQ(folder_.read("final"), "new");
    EXPECT_FALSE(File::exist(file_));
}

TEST_F(FileTest, LeavesTheStreamsOfAParentToIt) {
    Stream* const stream = File::open(file_, Stream::Write, true);
    *stream << "once";
    // The child inherits the stream with "once" still in its buffer. If its exit wrote that out,
    // the parent's close would add the text a second time.
    EXPECT_EXIT(std::exit(0), testing::ExitedWithCode(0), "");
    EXPECT_TRUE(File::close(stream));
    EXPECT_EQ(folder_.read("file"), "once");
}

// Stands for a thread that reads while the process ends: what is registered before any library begins is
// called when all of them have ended.
Stream* readUntilTheEnd = nullptr;
void goOnReading(int, void*) {
    unsigned char byte = 0;
    // In a process that set no stream this returns and the exit status stays. Otherwise _exit
    // replaces the status with the result of the read.
    if (readUntilTheEnd) ::_exit(readUntilTheEnd->read(byte) > 0 && byte == 'x' ? 0 : 1);
}
// Exit handlers run in reverse order of registration, so the earliest one runs last. Nothing
// refers to this pointer, and `used` keeps it in the program.
[[gnu::used, gnu::section(".preinit_array")]] void (*const beforeAllLibraries)() = [] {
    ::on_exit(&goOnReading, nullptr);
};

TEST_F(FileTest, LeavesOpenWhatOthersReadAtTheEnd) {
    folder_.write("file", "x");
    // The status 2 is seen only if goOnReading did not run; 0 means that the stream could still be
    // read after the other exit handlers.
    EXPECT_EXIT((readUntilTheEnd = File::open(file_, Stream::Read, false), std::exit(2)),
                testing::ExitedWithCode(0), "");
}

TEST_F(FileTest, AppendsNothingOfACutContainer) {
    Stream* const stream = File::open(file_, Stream::Version37, true);
    for (const char* const block : {"first", "second"}) *stream << block << Stream::flush;
    ASSERT_TRUE(File::close(stream));
    // Only the last byte is lost, far behind the first flushed text. Even so, not even "first" may
    // reach the target.
    std::filesystem::resize_file(file_, std::filesystem::file_size(file_) - 1);
    EXPECT_FALSE(File::append(file_, folder_.write("target", "old")));
    EXPECT_EQ(folder_.read("target"), "old");
}

TEST_F(FileTest, WritesAContainerToAPipe) {
    ASSERT_EQ(mkfifo(file_.c_str(), 0600), 0);
    // The reader comes first, and without blocking: a plain open would wait for a writer that this
    // same thread has yet to open.
    const int reader = ::open(file_.c_str(), O_RDONLY | O_NONBLOCK);
    // A pipe cannot seek, so the container has to be written from front to back.
    Stream* const stream = File::open(file_, Stream::Version37, true);
    ASSERT_TRUE(stream);
    *stream << "text";
    EXPECT_TRUE(File::close(stream));
    ::close(reader);
}

TEST_F(FileTest, NeverReplacesADevice) {
    const std::string link = folder_ / "null";
    ASSERT_EQ(symlink("/dev/null", link.c_str()), 0);
    // Although `overwrite` asks for a new file, the text must go into the device behind the link.
    write(link, "gone", true);
    struct stat status;
    // lstat looks at the link itself, where stat would follow it to the device.
    ASSERT_EQ(lstat(link.c_str(), &status), 0);
    EXPECT_TRUE(S_ISLNK(status.st_mode));
}

TEST_F(FileTest, SaysWhyAFileCannotBeOpened) {
    folder_.write("protected", "x");
    // Replacing needs rights only on the folder, so a new file could take this name. The missing
    // write bit still has to forbid it.
    chmod((folder_ / "protected").c_str(), 0444);
    const struct {
        const char* name;
        Stream::Access access;
        int error;
    } cases[] = {
        {"absent", Stream::Read, File::kNoSuchFile},       {".", Stream::Read, File::kWrongKind},
        {"protected", Stream::Write, File::kWrongKind},    {"protected", Stream::Append, File::kWrongKind},
        {"absent/file", Stream::Write, File::kNoSuchFile},
    };
    for (const auto& [name, access, error] : cases) {
        // Makes sure that the error comes from this open and not from the previous case.
        File::clearerror();
        EXPECT_EQ(File::open(folder_ / name, access, true), nullptr) << name;
        EXPECT_EQ(File::geterror(), error) << name;
    }
    EXPECT_EQ(File::open(nullptr, Stream::Read, true), nullptr);
    EXPECT_EQ(folder_.read("protected"), "x");
}

TEST_F(FileTest, ReportsWhatDidNotReachTheFile) {
    // This device accepts being opened but fails each write with ENOSPC. The text waits in the
    // buffer, so the loss shows only at close.
    Stream* stream = File::open("/dev/full", Stream::Write, false);
    ASSERT_TRUE(stream);
    *stream << "lost";
    EXPECT_FALSE(File::close(stream));
    EXPECT_EQ(File::geterror(), ENOSPC);
}

TEST_F(FileTest, ShowsWhatWasFlushedAndTellsWhatWasLost) {
    folder_.write("file", "old");
    Stream* stream = File::open(file_, Stream::Write, true);
    *stream << "begun";
    // The name already belongs to the new, empty file, while "begun" is still in the buffer.
    EXPECT_EQ(folder_.read("file"), "");
    stream->flush();
    EXPECT_EQ(folder_.read("file"), "begun");
    *stream << " and finished";
    EXPECT_TRUE(File::close(stream));
    EXPECT_EQ(folder_.read("file"), "begun and finished");

    stream = File::open(file_, Stream::Write, true);
    {
        // The text has 22 characters and does not fit into 10. The close must happen inside this
        // block, while the limit holds, because that is when the text is written.
        const platform::FullDisk disk(10);
        *stream << "too much for this disk";
        EXPECT_FALSE(File::close(stream));
    }
    EXPECT_EQ(File::geterror(), EFBIG);
}

TEST_F(FileTest, LeavesStreamsToTheirOwners) {
    auto own = std::make_unique<Stream>(Stream::Write);
    // Given a stream that is not open yet, open uses it and answers the same pointer.
    EXPECT_EQ(File::open(file_, own.get(), true), own.get());
    *own << "text";
    // The stream is open by now, so the answer is a different one, and closing that must leave
    // `own` working.
    Stream* copy = File::open("ignored", own.get(), true);
    EXPECT_NE(copy, own.get());
    EXPECT_TRUE(File::close(copy));
    // The unique_ptr still owns the object; if close destroyed it, it would be deleted twice.
    EXPECT_TRUE(File::close(own.get())) << "written and let go, but not destroyed";
    EXPECT_EQ(own->getfid(), -1);
    EXPECT_EQ(folder_.read("file"), "text");
    EXPECT_FALSE(File::close(nullptr));

    delete File::open(file_, Stream::Read, false);  // allowed, and forgotten by the table
}

TEST_F(FileTest, KeepsClearOfTheStandardStreams) {
    EXPECT_EXIT(
        {
            ::close(0);
            Stream* stream = File::open(file_, Stream::Write, true);
            ::_exit(stream && stream->getfid() > 2 ? 0 : 1);
        },
        testing::ExitedWithCode(0), "");
}

TEST_F(FileTest, ReadsAndContinuesContainersLikeFiles) {
    folder_.write("file", std::string(1000, 'o'));
    // The old content is no container and cannot be continued, so even without `overwrite` nothing
    // of its 1000 characters remains.
    Stream* stream = File::open(file_, Stream::Version50, false);
    ASSERT_TRUE(stream);
    *stream << "first line\n";
    ASSERT_TRUE(File::close(stream));
    EXPECT_TRUE(File::appendline("second line", file_));
    EXPECT_TRUE(File::is_dp_format((folder_.path() + "\\file").c_str()));
    EXPECT_TRUE(File::is_dp_encrypted(file_.c_str()));
    EXPECT_EQ(File::get_dp_version(file_.c_str()), "5.0");
    // "first line" and "second line" with a line feed each make 11 + 12 = 23.
    EXPECT_EQ(File::getsize(file_), 23) << "of the plain text";

    const std::string plain = folder_ / "plain";
    EXPECT_TRUE(File::append(file_, plain));
    EXPECT_EQ(folder_.read("plain"), "first line\nsecond line\n");
}

TEST_F(FileTest, KeepsTheOldFileWhenTheNewOneHasNoKey) {
    folder_.write("file", "old");
    // Without a key the open has to fail before the old file gives up its name. The variable is
    // removed again for the tests that follow.
    setenv("DORVEL_KEYS", "/nowhere", 1);
    EXPECT_EQ(File::open(file_, Stream::Version50, true), nullptr);
    unsetenv("DORVEL_KEYS");
    EXPECT_EQ(folder_.read("file"), "old");
    EXPECT_EQ(folder_.size(), 1);
}

TEST_F(FileTest, ReadsAnArchiveInPlaceOfItsFolder) {
    folder_.write("data/parts/list.txt", "one\ntwo\n");
    // Packed from inside "data", the entries begin with "parts/". The folder is then removed, so
    // the lines can come only from the archive. Needs the zip program.
    const std::string zip = "cd " + folder_.path() + "/data && zip -qr parts.zip parts && rm -r parts";
    ASSERT_EQ(std::system(zip.c_str()), 0);

    Stream* stream = File::open(folder_ / "data\\parts\\list.txt", Stream::Read, false);
    ASSERT_TRUE(stream);
    std::string line;
    stream->readline(line);
    stream->readline(line);
    EXPECT_EQ(line, "two");
    // Going back to the start must also work inside the archive.
    EXPECT_TRUE(stream->seekstart());
    stream->readline(line);
    EXPECT_EQ(line, "one");
    EXPECT_TRUE(File::close(stream));
    EXPECT_EQ(File::open(folder_ / "data/parts/absent.txt", Stream::Read, false), nullptr);
    EXPECT_EQ(File::geterror(), File::kNoSuchFile);
}

TEST_F(FileTest, TellsTheSizeOfTheContent) {
    folder_.write("file", "12345");
    EXPECT_EQ(File::getsize(file_), 5);
    EXPECT_EQ(File::getsize_noopen(file_), 5);
    EXPECT_EQ(File::getsize_noopen(folder_.path()), -1);
    EXPECT_EQ(File::geterror(), File::kWrongKind);

    Stream* writing = File::open(file_, Stream::Write, false);
    *writing << "ab";
    // "ab" covers the first two of five characters, so the size stays 5. The "c" that follows must
    // land at the third place, which shows that asking did not move the position.
    EXPECT_EQ(File::getsize(file_, writing), 5);
    *writing << "c";
    EXPECT_TRUE(File::close(writing));
    EXPECT_EQ(folder_.read("file"), "abc45") << "the question moved the stream";
}

TEST_F(FileTest, DeletesOnlyItsOwnTemporaryFilesAtTheEnd) {
    const std::string kept = folder_.write("kept", "");
    folder_.write("file", "");
    File::addtmpnam(kept.c_str());
    // The child inherits the entry for "kept" and adds its own; at its exit only the file that it
    // added may go.
    EXPECT_EXIT((File::addtmpnam(file_.c_str()), std::exit(0)), testing::ExitedWithCode(0), "");
    EXPECT_FALSE(File::exist(file_));
    EXPECT_TRUE(File::exist(kept)) << "a child deleted its parent's file";
    // A forgotten entry would take one of the 128 places that a later test counts on.
    File::remtmpnam(kept.c_str());
}

TEST(TemporaryNames, LieInTheFirstFolderThatCanBeWritten) {
    // This style starts the program afresh for the child, which then sees the two variables set
    // below. A merely forked child would keep the folder already chosen.
    testing::FLAGS_gtest_death_test_style = "threadsafe";  // the folder is chosen when a program starts
    setenv("TEMP", "/nowhere", 1);
    setenv("TMP", "/var/tmp", 1);
    // The name goes to stderr because that is the output the pattern is matched against.
    EXPECT_EXIT((fputs(File::tmpnam(), stderr), std::exit(0)), testing::ExitedWithCode(0),
                "/var/tmp/dor_[0-9]+_[0-9a-f]+");
    unsetenv("TEMP");
    unsetenv("TMP");
}

TEST(TemporaryNames, WaitInNumbersOf128) {
    // The same name may be listed repeatedly, and each entry takes a place. Removing takes one
    // entry at a time, so 128 removals empty the list and the next one fails.
    for (int i = 0; i < 128; ++i) EXPECT_TRUE(File::addtmpnam("absent"));
    EXPECT_FALSE(File::addtmpnam("one more"));
    for (int i = 0; i < 128; ++i) EXPECT_TRUE(File::remtmpnam("absent"));
    EXPECT_FALSE(File::remtmpnam("absent"));
}

// Bound to the name of the test program: building it under another name breaks this test.
TEST(RunningProgram, KnowsItsFile) { EXPECT_EQ(File::get_exe_filename().GetBase(), "HostLayer_tests"); }

}  // namespace
}  // namespace Port
