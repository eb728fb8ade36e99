#include "foundation/portability/streams/Port_Stream.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <iomanip>
#include <string>

#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/text/Port_String.h"
#include "tests/support/TestFolder.h"

namespace {

using Port::Stream;

class PortStream : public testing::Test {
protected:
    std::string path(const char* name = "file") const { return folder_ / name; }
    std::string contents() const { return folder_.read("file"); }
    Stream reading(const std::string& contents) const {
        return Stream(folder_.write("file", contents).c_str(), Stream::Read);
    }

    const platform::TestFolder folder_;
};

std::string operator""_bytes(const char* text, std::size_t size) { return {text, size}; }

TEST_F(PortStream, StoresNumbersMostSignificantByteFirst) {
    {
        Stream file(path().c_str(), Stream::Write);
        file.writeint32(258);
        file.writedouble(1.0);
        file.writeshort(-2);
        file.write(std::int64_t{1});
        file.swrite(reinterpret_cast<const unsigned char*>("\1\2\3"), 3);
    }
    EXPECT_EQ(contents(), "\0\0\1\2\x3F\xF0\0\0\0\0\0\0\xFF\xFE\0\0\0\0\0\0\0\1\3\2\1"_bytes);

    Stream file(path().c_str(), Stream::Read);
    EXPECT_EQ(file.readint32(), 258);
    EXPECT_EQ(file.readdouble(), 1.0);
    EXPECT_EQ(file.readshort(), -2);
    EXPECT_EQ(file.readint64(), 1);
    unsigned char bytes[3];
    EXPECT_EQ(file.sread(bytes, 3), 3);
    EXPECT_EQ(std::string(bytes, bytes + 3), "\1\2\3");
}

TEST_F(PortStream, PutsAShortNumberAtTheLowEnd) {
    Stream file = reading("\1\2");
    EXPECT_EQ(file.readint32(), 258);
    EXPECT_TRUE(file.geteof());
    EXPECT_EQ(file.readint32(), 0);
    EXPECT_EQ(file.getsize(), -1) << "until it is moved";

    EXPECT_TRUE(file.seekstart());
    EXPECT_EQ(file.getsize(), 2);
    std::int32_t value = -1;
    EXPECT_EQ(file.readint32(&value), 2);
    EXPECT_EQ(value, static_cast<std::int32_t>(0xFFFF0102));
}

TEST_F(PortStream, PrintsTextAsTheManipulatorsSay) {
    {
        Stream file(path().c_str(), Stream::Write);
        file << "one\n"
             << 65 << 'A' << static_cast<unsigned char>('B') << std::int64_t{-1} << 0.5 << std::setw(5)
             << std::setfill('_') << std::setprecision(2) << 3.14159 << std::hex << static_cast<short>(-1)
             << reinterpret_cast<const void*>(0x1f) << Stream::endl;
        file.writeline("line");
        file.writewideline(L"\u00e4");
        file.writetoken("token");
        file.writestring("text");
    }
    EXPECT_EQ(contents(), "one\n65AB-10.5__3.1ffff1f\nline\n\xC3\xA4\ntoken text\0"_bytes);
}

TEST_F(PortStream, MovesAndLooksAhead) {
    Stream file = reading("abcdef");
    unsigned char ahead[10];
    EXPECT_EQ(file.skip(2), 2);
    EXPECT_EQ(file.peek(ahead, 10), 4);
    EXPECT_FALSE(file.geteof());
    EXPECT_EQ(file.peekkey(ahead, 3, "e"), 3);
    EXPECT_EQ(file.peekkey(ahead, 3, "z"), 4);
    EXPECT_EQ(file.peekstring(ahead, 4, "de"), 3);
    EXPECT_EQ(file.getfoffset(), 2);
    EXPECT_EQ(file.getsize(), 6);
    EXPECT_EQ(file.readchar(), 'c');

    EXPECT_TRUE(file.seekend());
    EXPECT_TRUE(file.geteof());
    EXPECT_EQ(file.getsize(), 6);
    EXPECT_EQ(file.getfoffset(), 6);
    EXPECT_TRUE(file.geteof()) << "questions change nothing";
    EXPECT_FALSE(file.setfoffset(-1));
    EXPECT_TRUE(file.geteof());
    EXPECT_TRUE(file.setfoffset(5));
    EXPECT_FALSE(file.setfoffset(-1));
    EXPECT_EQ(file.readchar(), 'f');
}

TEST_F(PortStream, ReadsLinesWithEitherEnd) {
    char line[4];
    Stream file = reading("abcdef\nx\r\n\r\ny");
    const std::pair<int, const char*> expected[] = {{3, "abc"}, {4, "def"}, {2, "x"},
                                                    {1, ""},    {1, "y"},   {0, "y"}};
    for (const auto& [count, text] : expected) {
        EXPECT_EQ(file.readline(line, sizeof line), count);
        EXPECT_STREQ(line, text);
    }

    Stream again = reading("\r\nab\0cd\nlast"_bytes);
    std::string text;
    EXPECT_EQ(again.readline(text), 0);
    EXPECT_FALSE(again.geteof());
    EXPECT_EQ(again.readline(text), 2);
    EXPECT_EQ(text, "ab");
    Port::StringBase<char> shared;
    EXPECT_EQ(again.readline(shared), 4);
    EXPECT_STREQ(shared.c_str(), "last");
    EXPECT_EQ(again.readline(text), 0);
    EXPECT_TRUE(again.geteof());
}

TEST_F(PortStream, ReadsStringsTokensAndKeyedPieces) {
    char text[4];
    std::string any;
    Stream strings = reading("hello\0\0again\0"_bytes);
    EXPECT_EQ(strings.readstring(text, sizeof text), 3);
    EXPECT_EQ(strings.readstring(text, sizeof text), 2);
    EXPECT_STREQ(text, "lo");
    EXPECT_EQ(strings.readstring(text, sizeof text), 0);
    EXPECT_EQ(strings.readstring(&any), 5);
    EXPECT_EQ(any, "again");

    Stream tokens = reading("  foo bar\r\nabcdef \v last");
    EXPECT_EQ(tokens.readtoken(text, sizeof text), 3);
    EXPECT_STREQ(text, "foo");
    EXPECT_EQ(tokens.readtoken(&any), 3);
    EXPECT_EQ(any, "bar");
    EXPECT_EQ(tokens.getfoffset(), 11);
    EXPECT_EQ(tokens.readtoken(text, sizeof text), 3);
    EXPECT_EQ(tokens.readtoken(text, sizeof text), 3);
    EXPECT_STREQ(text, "def");
    EXPECT_EQ(tokens.readtoken(&any), 4);
    EXPECT_EQ(any, "last");
    EXPECT_EQ(tokens.readtoken(&any), 0);

    unsigned char piece[10];
    Stream keyed = reading("ab;c");
    EXPECT_EQ(keyed.readkey(piece, sizeof piece, ",;"), 3);
    EXPECT_EQ(keyed.readkey(piece, sizeof piece, ",;"), 1);
    EXPECT_EQ(keyed.readkey(piece, sizeof piece, ",;"), 0);
}

TEST_F(PortStream, WorksOnADuplicateOfTheDescriptor) {
    const int descriptor = ::open(path().c_str(), O_CREAT | O_RDWR, 0600);
    Stream file(descriptor, Stream::Write, 0);
    EXPECT_EQ(file.geterror(), 0);
    ::close(descriptor);
    file << "still there";
    EXPECT_EQ(file.getfoffset(), 11);
    file.flush();
    EXPECT_EQ(file.geterror(), 0);
    EXPECT_EQ(contents(), "still there");
    EXPECT_EQ(Stream(1, Stream::Write, 0).getfid(), 1);
}

TEST_F(PortStream, ChoosesTheContainerByTheAccess) {
    const struct {
        Stream::Access access;
        const char* begin;
        const char* version;
    } cases[] = {
        {0x10, "DvrV33EB", "33"},     {0x22, "DvrV37EB", "37"},  {0x50, "DvrV37EB", "37"},
        {0x70, "DvrV38EB", "38"},     {0x80, "DvrV50EB", "50"},  {0x90, "DvrV60EB", "60"},
        {0xA0, "DvrV61EB", "61"},     {0xB0, "DvrV62EB", "62"},  {0xC0, "DvrV51EB", "51"},
        {0xD0, "DvrV64EB", "64"},     {0x108, "DvrV37EB", "37"}, {8, "DvrV37EB", "37"},
        {0x100002, "DvrV80EB", "80"}, {14, "DvrV37EB", "37"},    {0x32, "plain", "00"},
        {2, "plain", "00"},           {4, "plain", "00"},
    };
    for (const auto& [access, begin, version] : cases) {
        SCOPED_TRACE(access);
        std::filesystem::remove(path());
        Stream(path().c_str(), access) << "plain";
        EXPECT_TRUE(contents().starts_with(begin));
        Stream(path().c_str(), Stream::AppendCompressed) << " text";

        Stream file(path().c_str(), Stream::Read | Stream::Write);
        EXPECT_EQ(file.get_dp_version(), version);
        EXPECT_EQ(file.get_pak_version(), version[1]);
        EXPECT_EQ(file.is_compressed(), version != std::string("00"));
        std::string text;
        file.readline(text);
        EXPECT_EQ(text, "plain text");
    }
}

TEST_F(PortStream, CountsTheBytesOfAContainer) {
    Stream file(path().c_str(), Stream::Write | Stream::Version37);
    file.write(std::uint64_t{1});
    EXPECT_EQ(file.getfoffset(), 8);
    EXPECT_TRUE(file.setfoffset(0));
    file << "ab";
    EXPECT_EQ(file.getfoffset(), 10);
    EXPECT_EQ(Stream(path().c_str(), Stream::Read).getsize(), 10);
}

TEST_F(PortStream, ReadsPipes) {
    int ends[2];
    ASSERT_EQ(::pipe(ends), 0);
    ASSERT_EQ(::write(ends[1], "some text", 9), 9);
    ::close(ends[1]);
    Stream file(ends[0], Stream::Read, 0);
    ::close(ends[0]);
    unsigned char ahead[4];
    EXPECT_EQ(file.peek(ahead, 4), 4);
    EXPECT_EQ(file.getsize(), -1);
    EXPECT_TRUE(file.setfoffset(0));
    EXPECT_FALSE(file.setfoffset(100));
    std::string text;
    EXPECT_EQ(file.readline(text), 9);
    EXPECT_EQ(text, "some text");
}

// A signal that interrupts a waiting read; its handler brings what the read waits for.
class InterruptingWriter {
public:
    InterruptingWriter() {
        EXPECT_EQ(::pipe(ends), 0);
        struct sigaction brings {};
        brings.sa_handler = [](int) {
            [[maybe_unused]] const auto written = ::write(ends[1], "text", 4);
            ::close(ends[1]);
        };
        ::sigaction(SIGALRM, &brings, &before_);
        const itimerval soon{{}, {0, 20'000}};
        ::setitimer(ITIMER_REAL, &soon, nullptr);
    }
    ~InterruptingWriter() {
        ::close(ends[0]);
        ::sigaction(SIGALRM, &before_, nullptr);
    }
    InterruptingWriter(const InterruptingWriter&) = delete;

    static inline int ends[2];

private:
    struct sigaction before_;
};

TEST_F(PortStream, IsNotDisturbedBySignals) {
    for (const bool isStandardInput : {false, true}) {
        const InterruptingWriter writer;
        const int before = ::dup(STDIN_FILENO);
        if (isStandardInput) ::dup2(writer.ends[0], STDIN_FILENO);
        Stream file(isStandardInput ? STDIN_FILENO : writer.ends[0], Stream::Read, 0);
        std::string text;
        EXPECT_EQ(file.readline(text), 4);
        EXPECT_EQ(file.geterror(), 0);
        EXPECT_EQ(text, "text");
        ::dup2(before, STDIN_FILENO);
        ::close(before);
        std::clearerr(stdin);
    }
}

TEST_F(PortStream, LooksAheadInAPipeWhosePiecesArriveOneByOne) {
    int ends[2];
    ASSERT_EQ(::socketpair(AF_UNIX, SOCK_SEQPACKET, 0, ends), 0);
    for (const char* piece : {"he", "llo", " world"}) ::send(ends[1], piece, std::strlen(piece), 0);
    ::close(ends[1]);
    Stream file(ends[0], Stream::Read, 0);
    ::close(ends[0]);
    char ahead[7] = "";
    EXPECT_EQ(file.peek(reinterpret_cast<unsigned char*>(ahead), 6), 6);
    EXPECT_STREQ(ahead, "hello ");
    std::string text;
    EXPECT_EQ(file.readline(text), 11);
    EXPECT_EQ(text, "hello world");
}

TEST_F(PortStream, SharesOneStateBetweenCopies) {
    int destroyed = 0;
    Stream file = reading("abc");
    file.set_delete_observer([&](const Stream*) { return ++destroyed != 0; });
    {
        Stream copy(file);
        EXPECT_EQ(copy.readchar(), 'a');
        file.reset();
        EXPECT_TRUE(file.geteof());
        EXPECT_EQ(copy.readchar(), 'b');
    }
    EXPECT_EQ(destroyed, 1);
}

TEST_F(PortStream, ReportsWhatWentWrong) {
    Stream missing(path("missing").c_str(), Stream::Read);
    EXPECT_EQ(missing.geterror(), EIO);
    EXPECT_EQ(missing.readint32(), 0);

    // A write that was lost stays an error, whatever comes after it.
    Stream full("/dev/full", Stream::Write);
    full << "text";
    full.flush();
    EXPECT_EQ(full.geterror(), ENOSPC);
    full.clearerror();
    full << "more";
    EXPECT_EQ(full.geterror(), ENOSPC);

    // Asking for a position writes out a block of a container.
    Stream container("/dev/full", Stream::Compressed);
    container << "text";
    EXPECT_EQ(container.getfoffset(), -1);
    container.flush();
    EXPECT_EQ(container.geterror(), ENOSPC);

    // So does a read that failed.
    Stream(path().c_str(), Stream::Compressed) << "text";
    std::string damaged = contents();
    damaged.back() ^= 1;
    Stream unreadable = reading(damaged);
    EXPECT_EQ(unreadable.readint32(), 0);
    EXPECT_EQ(unreadable.geterror(), EIO);
    EXPECT_EQ(unreadable.readint32(), 0);
    EXPECT_EQ(unreadable.geterror(), EIO);
    EXPECT_FALSE(Port::File::close(&unreadable));

    // The wrong side does nothing, and is no error.
    Stream file = reading("abc");
    file << "text";
    EXPECT_EQ(file.geterror(), 0);
    EXPECT_EQ(contents(), "abc");
}

TEST(PortSeekType, IsOneOfThreeObjects) {
    using Port::SeekType;
    EXPECT_EQ(SeekType::SeekEnd().SeekToInt(), 2);
    EXPECT_TRUE(SeekType::IntToSeek(1).EqualTo(SeekType::SeekCurr()));
    EXPECT_EQ(SeekType().SeekToInt(), -1);
}

}  // namespace
