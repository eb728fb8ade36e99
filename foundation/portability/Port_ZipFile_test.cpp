/*
 * Exercises reading one member of a zip archive, both directly through ZipFile and through
 * FileDesc. The fixture writes a fresh archive for each of its tests, with a single deflated
 * member of 1000 known bytes, so that positions and contents can be checked against the same
 * pattern. The last test needs no archive and looks at a FileDesc that was given nothing.
 */
#include "foundation/portability/Port_ZipFile.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <minizip/zip.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "foundation/portability/Port_FileDesc.h"

namespace {

using Port::FileDesc;
using Port::SeekType;
using Port::ZipFile;

class PortZipFile : public testing::Test {
protected:
    void SetUp() override {
        // mkdtemp writes the folder's real name over the X's, so it needs a string of its own that
        // it may change.
        std::string folder = testing::TempDir() + "zip.XXXXXX";
        ASSERT_TRUE(::mkdtemp(folder.data()));
        folder_ = folder + '/';
        // Below 251 a byte equals its position, so a read at 20 must give 20.
        for (int i = 0; i < 1000; ++i) bytes_ += static_cast<char>(i % 251);
        const zipFile zip = zipOpen64((folder_ + "a.zip").c_str(), APPEND_STATUS_CREATE);
        zipOpenNewFileInZip64(zip, "Member", nullptr, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED, 6, 0);
        zipWriteInFileInZip(zip, bytes_.data(), 1000);
        zipCloseFileInZip(zip);
        // Closing writes the archive's directory, without which it could not be opened below.
        zipClose(zip, nullptr);
        archive_ = ZipFile::GetInstance((folder_ + "a.zip").c_str());
        ASSERT_TRUE(archive_);
    }
    void TearDown() override { std::filesystem::remove_all(folder_); }

    std::string folder_;
    std::string bytes_;
    std::shared_ptr<ZipFile> archive_;
};

TEST_F(PortZipFile, IsSharedByAllWhoNameItAlike) {
    EXPECT_EQ(ZipFile::GetInstance(archive_->GetName()), archive_);
    // The same file under another spelling of its path is a different instance.
    EXPECT_NE(ZipFile::GetInstance((folder_ + "./a.zip").c_str()), archive_);
    std::ofstream(folder_ + "b.zip") << "no archive";
    EXPECT_FALSE(ZipFile::GetInstance((folder_ + "b.zip").c_str()));
}

TEST_F(PortZipFile, MovesWithinItsMember) {
    // With no member open, a seek leaves the position at 0.
    EXPECT_EQ(archive_->Seek(5, SeekType::SeekSet()), 0);
    EXPECT_FALSE(archive_->OpenFile("other"));
    EXPECT_TRUE(archive_->OpenFile("member"));
    EXPECT_EQ(archive_->SizeOf(), 1000u);
    // The moves build on each other: 10, then 5 further is 15. Positions stay within 0 and 1000,
    // so 2000 ends at 1000 and -1 at 0.
    const struct {
        std::int64_t offset;
        SeekType& origin;
        std::int64_t position;
    } moves[] = {{10, SeekType::SeekSet(), 10},
                 {5, SeekType::SeekCurr(), 15},
                 {-3, SeekType::SeekEnd(), 1000},
                 {2000, SeekType::SeekSet(), 1000},
                 {-1, SeekType::SeekSet(), 0}};
    for (const auto& [offset, origin, position] : moves) {
        EXPECT_EQ(archive_->Seek(offset, origin), position);
        EXPECT_EQ(archive_->Tell(), position);
    }
    EXPECT_TRUE(archive_->CloseFile());
    EXPECT_FALSE(archive_->CloseFile());
}

TEST_F(PortZipFile, ExtractsWhatIsLeftOfAMember) {
    const auto target = folder_ + "out";
    EXPECT_FALSE(archive_->ExtractFileAs(target.c_str()));
    // A failed extraction without an open member must not leave an empty file behind.
    EXPECT_FALSE(std::filesystem::exists(target));
    archive_->OpenFile("Member");
    archive_->Seek(100, SeekType::SeekSet());
    // This failure must not use up the member: the next call still has to write the 900 bytes from
    // position 100 on.
    EXPECT_FALSE(archive_->ExtractFileAs((folder_ + "missing/out").c_str()));
    EXPECT_TRUE(archive_->ExtractFileAs(target.c_str()));
    std::ifstream file(target, std::ios::binary);
    EXPECT_EQ(std::string(std::istreambuf_iterator<char>(file), {}), bytes_.substr(100));
}

TEST_F(PortZipFile, ReadsThroughAFileDescAfterItWasClosedThere) {
    archive_->OpenFile("Member");
    FileDesc file(archive_);
    FileDesc copy = file;
    unsigned char byte = 0;
    EXPECT_EQ(static_cast<int>(file), 3430008);
    EXPECT_EQ(file.lseek(0, 2), 1000);
    EXPECT_EQ(file.lseek(20, 0), 20);
    EXPECT_EQ(file.write(&byte, 1), -1);
    EXPECT_EQ(file.close(), 0);
    // The copy goes on at position 20, where the other one had moved before it was closed.
    EXPECT_EQ(copy.read(&byte, 1), 1);
    EXPECT_EQ(byte, 20);

    const std::string path = folder_ + "a.zip";
    file = ::open(path.c_str(), 0);
    EXPECT_FALSE(file.iszipfile());
    EXPECT_EQ(file.read(&byte, 1), 1);
    // Now the archive's own raw bytes are read, and a zip file begins with "PK".
    EXPECT_EQ(byte, 'P');
    EXPECT_EQ(file.close(), 0);
    EXPECT_EQ(file.read(&byte, 1), -1);
}

TEST(PortFileDesc, HoldsNoFileAtFirst) {
    FileDesc file;
    EXPECT_EQ(static_cast<int>(file), -1);
    EXPECT_EQ(file.close(), 0);
}

}  // namespace
