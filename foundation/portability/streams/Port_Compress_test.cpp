#include "foundation/portability/streams/Port_Compress.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <pthread.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <cstring>
#include <random>
#include <string>
#include <thread>

#include "foundation/portability/files/Port_File.h"
#include "platform/files/Descriptor.h"
#include "tests/support/TestConsole.h"
#include "tests/support/TestFolder.h"

namespace {

using Bytes = std::vector<unsigned char>;

const unsigned char* bytesOf(const std::string& text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}

std::string noise(std::size_t size) {
    std::mt19937 random;
    std::string text(size, 0);
    for (char& c : text) c = static_cast<char>(random());
    return text;
}

std::string pack(Port_Compress& compress, const std::string& text) {
    Bytes out(Port_Compress::GetSizeofCompressedBuffer(text.size(), 1, 1, compress.GetMimeFlag()));
    const auto size = compress.Compress(out.data(), out.size(), bytesOf(text), text.size());
    return {out.begin(), out.begin() + static_cast<std::ptrdiff_t>(size)};
}

std::string unpack(Port_Compress& compress, const std::string& record, std::size_t room) {
    Bytes out(room);
    const auto size = compress.UnCompress(out.data(), out.size(), bytesOf(record), record.size());
    return {out.begin(), out.begin() + static_cast<std::ptrdiff_t>(size)};
}

class RecordFile {
public:
    explicit RecordFile(const std::string& content = "")
        : path_(folder_.write("records", content)), descriptor_(::open(path_.c_str(), O_RDWR)) {}
    ~RecordFile() { ::close(descriptor_); }
    operator Port::FileDesc() const { return descriptor_; }
    std::string content() const { return folder_.read("records"); }
    const std::string& path() const { return path_; }

private:
    const platform::TestFolder folder_;
    const std::string path_;
    const int descriptor_;
};

TEST(CompressedRecords, ComeBackInEveryVersionAndForm) {
    const std::string text = "a text that is long enough for some blocks: " + noise(50);
    const struct {
        unsigned major, minor;
        bool hides;  // has a cipher
    } versions[] = {{3, 0, true}, {3, 1, true}, {3, 2, true}, {3, 5, false}, {3, 8, true}, {8, 0, true}};
    for (const auto& version : versions) {
        for (const int flags : {0, 1, 2, 3}) {
            Port_Compress writer;
            writer.SetVersion(version.major, version.minor);
            writer.SetCompressFlags(flags & 1, flags & 2);
            const std::string record = pack(writer, text);
            Port_Compress reader;
            EXPECT_EQ(unpack(reader, record, text.size()), text)
                << version.major << '.' << version.minor << flags;
            EXPECT_EQ(reader.GetMajorVersion(), version.major);
            EXPECT_EQ(reader.GetMinorVersion(), version.minor);
            reader.SetKey(bytesOf("0123456789abcdef"), 16);
            EXPECT_EQ(unpack(reader, record, text.size()) == text,
                      !(flags & 1) || !version.hides || version.major == 8);
        }
    }
}

TEST(CompressedRecords, OpenAlsoWhenTheyAreLongerThanThoseOfFiles) {
    const std::string text = noise(100'000);
    Port_Compress compress;
    compress.SetCompressFlags(1, 0);
    EXPECT_TRUE(unpack(compress, pack(compress, text), text.size()) == text);
}

TEST(CompressedRecords, BeginWithTheirHeader) {
    Port_Compress compress;
    EXPECT_EQ(pack(compress, "abc").substr(0, 16), "DvrV32DB       3");
    compress.SetCompressFlags(1, 1);
    EXPECT_EQ(pack(compress, "abc").substr(0, 8), "DvrV32EM");
    const struct {
        const char* header;
        const char* version;
    } cases[] = {{"DvrV30DB       3      1A", "3.0"},
                 {"DvrV80EM       3      1a", "8.0"},
                 {"\xC4\xF6\xF2\xD6\xB3\xB2"
                  "DB       3      1a",
                  "3.2"},
                 {"DvrV39DB       3      1a", ""},
                 {"DvrV81DB       3      1a", ""},
                 {"DvrX32DB       3      1a", ""}};
    for (const auto& [header, version] : cases) {
        char text[4];
        Port_Compress::GetVersion(bytesOf(header), text);
        EXPECT_STREQ(text, version) << header;
        EXPECT_EQ(Port_Compress::GetNumCompressedBytes(bytesOf(header)), *version ? 26U : 0U);
    }
}

TEST(CompressedRecords, HoldDataOfAnySizeInAFile) {
    for (const int flags : {0, 1, 2, 3}) {
        const std::string text = noise(200000);
        Port_Compress compress;
        compress.SetCompressFlags(flags & 1, flags & 2);
        const RecordFile file;
        const std::uint64_t written = compress.Write(file, bytesOf(text), text.size());
        EXPECT_EQ(written, file.content().size());
        EXPECT_EQ(Port_Compress::GetNumRecords(file), flags & 2 ? 6 : 4) << "less fits into a text";
        EXPECT_EQ(Port_Compress::GetNumUnCompressedBytes(Port::FileDesc(file)), text.size());
        EXPECT_EQ(Port_Compress::GetNumCompressedBytes(Port::FileDesc(file)), written);
        EXPECT_EQ(Port_Compress::IsMimeEncoded(file, 1), (flags & 2) != 0);

        Bytes out(text.size());
        Port::FileDesc(file).lseek(0, SEEK_SET);
        EXPECT_EQ(compress.Read(file, out.data(), out.size()), text.size());
        EXPECT_EQ(std::string(out.begin(), out.end()), text);
    }
}

TEST(CompressedRecords, AreContainersToStreams) {
    const std::string text = noise(70000);
    Port_Compress compress;
    const RecordFile file;
    compress.Write(file, bytesOf(text), text.size());
    Port::Stream* const stream = Port::File::open(file.path(), Port::Stream::Read, false);
    Bytes out(text.size());
    EXPECT_EQ(stream->read(out.data(), out.size()), static_cast<std::int64_t>(text.size()));
    EXPECT_EQ(std::string(out.begin(), out.end()), text);
    Port::File::close(stream);
}

TEST(CompressedRecords, WaitForMoreRoom) {
    Port_Compress compress;
    const RecordFile file;
    compress.Write(file, bytesOf("first"), 5);
    compress.Write(file, bytesOf("second"), 6);
    Port::FileDesc(file).lseek(0, SEEK_SET);
    unsigned char out[8];
    EXPECT_EQ(compress.Read(file, out, sizeof out), 5U);
    EXPECT_EQ(compress.Read(file, out, sizeof out), 6U);
    EXPECT_EQ(std::string(out, out + 6), "second");
}

TEST(CompressedRecords, SayWhatIsWrongWithThem) {
    const TestConsole console;
    Port_Compress compress;
    const std::string good = pack(compress, "abc");
    std::string changed = good;
    changed.back() ^= 1;
    const struct {
        const char* what;
        std::string content;
        std::int64_t records;
        const char* message;
    } cases[] = {
        {"empty", "", 0, ""},
        {"nothing in it", "DvrV32DB       0       0", 1, ""},
        {"10 bytes", good.substr(0, 10), -1, "Port_Compress::Read() : This is not a DORVEL ZIP file."},
        {"garbage behind", good + "garbage", -1, "Port_Compress::Read() : This is not a DORVEL ZIP file."},
        {"cut", good.substr(0, good.size() - 1), -1, "Port_Compress::Read() : Data corruption error."},
        {"longer than any record", "DvrV32DB       3   186a0" + std::string(100000, 'x'), -1,
         "Port_Compress::Read() : Data corruption error."},
        {"changed", changed, 1, "Port_Compress::UnCompress() : (Z_DATA_ERROR) input data was corrupted."},
    };
    for (const auto& damaged : cases) {
        const RecordFile file(damaged.content);
        EXPECT_EQ(Port_Compress::GetNumRecords(file), damaged.records) << damaged.what;
        Port::FileDesc(file).lseek(0, SEEK_SET);
        unsigned char out[100];
        testing::internal::CaptureStderr();
        EXPECT_EQ(compress.Read(file, out, sizeof out), 0U) << damaged.what;
        const std::string shown = testing::internal::GetCapturedStderr();
        EXPECT_NE(shown.find(damaged.message), shown.npos) << shown;
        EXPECT_EQ(shown.empty(), !*damaged.message) << shown;
    }
}

TEST(CompressedRecords, DoNotEndWhereTheFileCannotBeRead) {
    const TestConsole console;
    const platform::Descriptor folder(::open(".", O_RDONLY | O_CLOEXEC));
    unsigned char out[100];
    EXPECT_EQ(Port_Compress::GetNumRecords(folder.number()), -1);
    testing::internal::CaptureStderr();
    EXPECT_EQ(Port_Compress().Read(folder.number(), out, sizeof out), 0U);
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("The file can't be read."));
}

TEST(CompressedRecords, GoThroughAPipeWhateverSignalsArrive) {
    static std::atomic<int> signals = 0;
    struct sigaction before, counting = {};
    counting.sa_handler = [](int) { ++signals; };
    ASSERT_EQ(::sigaction(SIGUSR1, &counting, &before), 0);
    int ends[2];
    ASSERT_EQ(::pipe(ends), 0);
    const std::string sent = noise(200'000);
    std::string received(sent.size(), 0);
    std::thread reader([&, writer = ::pthread_self()] {
        // Long enough for the writer to wait: not all records fit into the pipe.
        for (; signals < 50; ::usleep(1000)) ::pthread_kill(writer, SIGUSR1);
        Port_Compress().Read(ends[0], reinterpret_cast<unsigned char*>(received.data()), received.size());
    });
    EXPECT_GT(Port_Compress().Write(ends[1], bytesOf(sent), sent.size()), sent.size());
    ::close(ends[1]);
    reader.join();
    ::close(ends[0]);
    ::sigaction(SIGUSR1, &before, nullptr);
    EXPECT_TRUE(received == sent);
}

TEST(CompressedRecords, KeepToTheirText) {
    Port_Compress compress;
    const struct {
        const char* plain;
        const char* text;
    } cases[] = {{"a", "YQ=="},
                 {"ab", "YWI="},
                 {"abc", "YWJj"},
                 {"\xFB\xFF\xBF"
                  "a",
                  "+/+/YQ=="}};
    for (const auto& [plain, text] : cases) {
        unsigned char out[16];
        const std::string bytes = plain;
        EXPECT_EQ(compress.MimeEncode(out, sizeof out, bytesOf(bytes), bytes.size()), std::strlen(text));
        EXPECT_STREQ(reinterpret_cast<char*>(out), text);
        EXPECT_EQ(compress.MimeDecode(out, sizeof out, bytesOf(text), std::strlen(text)), bytes.size());
        EXPECT_STREQ(reinterpret_cast<char*>(out), plain);
    }
    unsigned char out[5];
    EXPECT_EQ(compress.MimeDecode(out, 5, bytesOf("YWJjY"), 5), 3U) << "the last byte is incomplete";
    EXPECT_EQ(compress.MimeEncode(out, 5, bytesOf("abc"), 3), 0U) << "no room";
}

}  // namespace
