#include "foundation/portability/streams/Port_ZipFile.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <minizip/zip.h>

#include <string>

#include "foundation/portability/streams/Port_FileDesc.h"
#include "tests/support/TestConsole.h"
#include "tests/support/TestFolder.h"

namespace {

using Port::FileDesc;
using Port::SeekType;
using Port::ZipFile;

class PortZipFile : public testing::Test {
protected:
    void SetUp() override {
        for (int i = 0; i < 1000; ++i) bytes_ += static_cast<char>(i % 251);
        const zipFile zip = zipOpen64(path_.c_str(), APPEND_STATUS_CREATE);
        zipOpenNewFileInZip64(zip, "Member", nullptr, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED, 6, 0);
        zipWriteInFileInZip(zip, bytes_.data(), 1000);
        zipCloseFileInZip(zip);
        zipClose(zip, nullptr);
        archive_ = ZipFile::GetInstance(path_.c_str());
        ASSERT_TRUE(archive_);
    }

    const platform::TestFolder folder_;
    const std::string path_ = folder_ / "a.zip";
    std::string bytes_;
    std::shared_ptr<ZipFile> archive_;
};

TEST_F(PortZipFile, IsSharedByAllWhoNameItAlike) {
    EXPECT_EQ(ZipFile::GetInstance(archive_->GetName()), archive_);
    EXPECT_NE(ZipFile::GetInstance((folder_ / "./a.zip").c_str()), archive_);
    EXPECT_FALSE(ZipFile::GetInstance(folder_.write("b.zip", "no archive").c_str()));
}

// Asks once more when all is gone that has come into being since the program began.
struct AtTheEnd {
    std::string path;
    ~AtTheEnd() {
        if (!path.empty() && !ZipFile::GetInstance(path.c_str())) std::_Exit(EXIT_FAILURE);
    }
} atTheEnd;

TEST_F(PortZipFile, IsOpenUntilTheProcessHasEnded) {
    EXPECT_EXIT((atTheEnd.path = path_, std::exit(EXIT_SUCCESS)), testing::ExitedWithCode(0), "");
}

TEST_F(PortZipFile, MovesWithinItsMember) {
    EXPECT_EQ(archive_->Seek(5, SeekType::SeekSet()), 0);
    EXPECT_FALSE(archive_->OpenFile("other"));
    EXPECT_TRUE(archive_->OpenFile("member"));
    EXPECT_EQ(archive_->SizeOf(), 1000u);
    const struct {
        std::int64_t offset;
        SeekType& origin;
        std::int64_t position;
    } moves[] = {
        {10, SeekType::SeekSet(), 10}, {5, SeekType::SeekCurr(), 15}, {-3, SeekType::SeekEnd(), 1000}};
    for (const auto& [offset, origin, position] : moves) {
        EXPECT_EQ(archive_->Seek(offset, origin), position);
        EXPECT_EQ(archive_->Tell(), position);
    }
    EXPECT_TRUE(archive_->CloseFile());
    EXPECT_FALSE(archive_->CloseFile());
}

TEST_F(PortZipFile, ReportsAMoveOutOfItsMember) {
    const TestConsole console;
    archive_->OpenFile("Member");
    testing::internal::CaptureStderr();
    EXPECT_EQ(archive_->Seek(2000, SeekType::SeekSet()), 1000);
    EXPECT_EQ(archive_->Seek(-1, SeekType::SeekSet()), 0);
    EXPECT_THAT(
        testing::internal::GetCapturedStderr(),
        testing::MatchesRegex(
            "ERROR:Portability - Seek Error : Requested Seek Type is not Valid \\(0x[0-9a-f]+\\)\n"
            "ERROR:Portability - Seek Error : Requested Offset = 2000, "
            "Does not Match New Offset = 1000\n"
            "ERROR:Portability - Seek Error : Requested Seek Type is not Valid \\(0x[0-9a-f]+\\)\n"
            "ERROR:Portability - Seek Error : Requested Offset = -1, Does not Match New Offset = 0\n"));
}

TEST_F(PortZipFile, ExtractsWhatIsLeftOfAMember) {
    const auto target = folder_ / "out";
    EXPECT_FALSE(archive_->ExtractFileAs(target.c_str()));
    EXPECT_EQ(folder_.size(), 1);
    archive_->OpenFile("Member");
    archive_->Seek(100, SeekType::SeekSet());
    EXPECT_FALSE(archive_->ExtractFileAs((folder_ / "missing/out").c_str()));
    EXPECT_TRUE(archive_->ExtractFileAs(target.c_str()));
    EXPECT_EQ(folder_.read("out"), bytes_.substr(100));

    namespace fs = std::filesystem;
    fs::permissions(target, fs::perms::owner_read | fs::perms::owner_write);
    fs::create_symlink(target, folder_ / "link");
    for (const char* const name : {"out", "link"}) {
        archive_->Seek(100, SeekType::SeekSet());
        EXPECT_TRUE(archive_->ExtractFileAs((folder_ / name).c_str()));
        EXPECT_EQ(fs::status(target).permissions(), fs::perms::owner_read | fs::perms::owner_write);
    }
    EXPECT_TRUE(fs::is_symlink(folder_ / "link"));

    std::string damaged = folder_.read("a.zip");
    damaged[200] ^= 1;
    const auto other = ZipFile::GetInstance(folder_.write("damaged.zip", damaged).c_str());
    ASSERT_TRUE(other->OpenFile("Member"));
    EXPECT_FALSE(other->ExtractFileAs(target.c_str()));
    EXPECT_EQ(folder_.read("out"), bytes_.substr(100)) << "the old file";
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
    EXPECT_EQ(copy.read(&byte, 1), 1);
    EXPECT_EQ(byte, 20);

    file = ::open(path_.c_str(), 0);
    EXPECT_FALSE(file.iszipfile());
    EXPECT_EQ(file.read(&byte, 1), 1);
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
