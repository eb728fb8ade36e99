/*
 * Checks how paths lead to files or zip members, and how members are read, sought and checked for
 * damage. Each test has a folder of its own, in which the fixture builds archives with minizip.
 * Damaged archives are made by overwriting bytes of a finished one.
 */
#include "foundation/streams/file_source.h"

#include <gtest/gtest.h>
#include <minizip/zip.h>

#include <cerrno>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "foundation/streams/ZipArchive.h"
#include "foundation/streams/chain_builders.h"
#include "tests/support/TestFolder.h"

namespace {

using ksl::iostreams::device::file_source;
constexpr int kReading = std::ios::in | std::ios::binary;

class FileSource : public testing::Test {
protected:
    void archive(const std::string& path, const std::string& member, const std::string& bytes,
                 int level = 6) const {
        const zipFile zip = zipOpen64((folder_ / path).c_str(), APPEND_STATUS_CREATE);
        // Level 0 stores the bytes as they are, so a test can find them in the archive and a
        // change to them doesn't disturb unpacking.
        const int method = level == 0 ? 0 : Z_DEFLATED;
        zipOpenNewFileInZip64(zip, member.c_str(), nullptr, nullptr, 0, nullptr, 0, nullptr, method, level,
                              0);
        zipWriteInFileInZip(zip, bytes.data(), static_cast<unsigned>(bytes.size()));
        zipCloseFileInZip(zip);
        zipClose(zip, nullptr);
    }
    std::string read(const std::string& path) const {
        file_source source((folder_ / path).c_str(), kReading);
        std::string text;
        char piece[100];
        // read() answers -1 both at the end and on an error; errno, cleared here, tells a test
        // which it was.
        errno = 0;
        for (std::streamsize count; (count = source.read(piece, sizeof piece)) > 0;)
            text.append(piece, count);
        return text;
    }
    bool isInZip(const std::string& path) const { return file_source::is_in_zip((folder_ / path).c_str()); }

    const platform::TestFolder folder_;
};

TEST_F(FileSource, FindsMembersOfTheArchiveBesideAMissingFolder) {
    archive("parts.zip", "parts/sub/a.dat", "member");
    EXPECT_EQ(read("parts/sub/a.dat"), "member");
    // Both slashes part folders, other/.. cancels out though neither folder exists, and the case
    // of the member's letters doesn't matter.
    EXPECT_EQ(read("parts\\other/..\\sub\\A.DAT"), "member");
    EXPECT_TRUE(isInZip("parts/sub/a.dat"));
    EXPECT_FALSE(isInZip("parts/sub/b.dat"));

    // Only the nearest archive counts, and none beside a folder that exists.
    std::filesystem::create_directory(folder_ / "parts");
    archive("parts/sub.zip", "sub/b.dat", "nearest");
    EXPECT_EQ(read("parts/sub/b.dat"), "nearest");
    // a.dat is only in parts.zip, which doesn't count now that the folder parts exists.
    EXPECT_FALSE(isInZip("parts/sub/a.dat"));

    folder_.write("parts/sub/b.dat", "file");
    EXPECT_EQ(read("parts/sub/b.dat"), "file");
    EXPECT_FALSE(isInZip("parts/sub/b.dat"));
}

TEST_F(FileSource, MovesWithinAMember) {
    std::string bytes;
    // The pattern repeats after 251 bytes, so landing a few bytes off shows: byte 700 is 198 and
    // byte 701 is 199.
    for (int i = 0; i < 1000; ++i) bytes += static_cast<char>(i % 251);
    archive("a.zip", "a/file", bytes);
    file_source source((folder_ / "a/file").c_str(), kReading);
    // Each row starts where the one before it ended: 700 from the current position is 700 because
    // the row before stopped at 0.
    const struct {
        std::streamoff offset;
        std::ios::seekdir way;
        std::streamoff position;
    } moves[] = {{0, std::ios::end, 1000}, {5, std::ios::beg, 5},     {2000, std::ios::beg, 1000},
                 {-1, std::ios::beg, 0},   {700, std::ios::cur, 700}, {-10, std::ios::end, 990}};
    for (const auto& [offset, way, position] : moves) {
        EXPECT_EQ(source.seek(offset, way), position);
        char byte = 0;
        EXPECT_EQ(source.read(&byte, 1), position == 1000 ? -1 : 1);
        EXPECT_EQ(byte, position == 1000 ? 0 : bytes[static_cast<std::size_t>(position)]);
        // Reading the byte has moved the source on by one, which would shift the next relative
        // row.
        source.seek(position, std::ios::beg);
    }
}

TEST_F(FileSource, GivesWhatStandsBeforeADamageInTheArchive) {
    std::string text;
    // Digits of squares don't pack down to a small size, so place 30000 of the archive lies inside
    // the member at both levels.
    for (int i = 0; text.size() < 100000; ++i) text += std::to_string(i * i);
    for (const int level : {0, 6}) {
        archive("a.zip", "a/file", text, level);
        std::fstream zip(folder_ / "a.zip", std::ios::in | std::ios::out | std::ios::binary);
        zip.seekp(30000) << std::string(20, '\xFF');
        zip.close();
        const auto bytes = read("a/file");
        EXPECT_EQ(errno, EIO);
        // Stored, the damage begins a little under 30000 bytes into the text, and packed it comes
        // later still, so the first 20000 bytes stand before it.
        EXPECT_EQ(bytes.substr(0, 20000), text.substr(0, 20000));
    }
}

TEST_F(FileSource, GivesTheEndOfAMemberOnlyWhenItsSumIsRight) {
    archive("a.zip", "a/file", "member", 0);
    std::string zip = folder_.read("a.zip");
    // The sum in the archive still belongs to the old bytes.
    zip[zip.find("member")] = 'M';
    folder_.write("a.zip", zip);
    file_source source((folder_ / "a/file").c_str(), kReading);
    char bytes[6];
    // Asking for exactly the six bytes reaches the end of the member, so the wrong sum is noticed
    // in this very call and no count is given.
    EXPECT_EQ(source.read(bytes, sizeof bytes), -1);
    EXPECT_EQ(errno, EIO);
}

TEST_F(FileSource, ReadsAContainerInAnArchive) {
    using namespace ksl::iostreams;
    const std::string text(150000, 'x');
    // The stream is a temporary and goes at the end of this statement, so the file is finished
    // before it is packed.
    filtering_stream<output>((folder_ / "file").c_str(), dp_version50(std::ios::out)) << text;
    archive("a.zip", "a/file", folder_.read("file"));
    filtering_stream<input> stream((folder_ / "a/file").c_str(), dp_autodetect(kReading));
    EXPECT_EQ(stream.tag(), "DvrV50EB");
    EXPECT_TRUE(std::string(std::istreambuf_iterator<char>(stream), {}) == text);
}

}  // namespace
