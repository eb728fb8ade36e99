/*
 * Checks containers through the public streams: writes them with the builders of a table, reads
 * them back with dp_autodetect, and looks at the stored bytes in between. The tests share a
 * fixture that holds one file in a folder; they fill it directly or through a writer, then compare
 * what a reader gives and the errno it leaves. Damage is made by changing bytes of a stored
 * container, at places worked out from its 24-character headers.
 */
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>
#include <zlib.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <iterator>
#include <random>
#include <string>
#include <vector>

#include "foundation/streams/chain_builders.h"
#include "foundation/streams/key_file.h"
#include "tests/support/TestDisk.h"
#include "tests/support/TestFolder.h"

namespace {

using namespace ksl::iostreams;
using Input = filtering_stream<input>;
using Output = filtering_stream<output>;

constexpr int kReading = std::ios::in | std::ios::binary;
constexpr int kWriting = std::ios::out | std::ios::binary | std::ios::trunc;
constexpr int kAppending = std::ios::out | std::ios::binary | std::ios::app | std::ios::ate;

class Container : public testing::Test {
protected:
    void store(const std::string& bytes) const { folder_.write("file", bytes); }
    std::string stored() const { return folder_.read("file"); }
    void write(const Output::builder& build, const std::string& text) const {
        // The stream ends with this method, which writes its last block, so stored() may be called
        // right afterwards.
        Output stream(path_.c_str(), build);
        stream << text;
    }
    // What a reader gets; errno tells how it ended.
    std::string read() const {
        // A reader that succeeds need not touch errno, so an older error would look like damage.
        errno = 0;
        Input stream(path_.c_str(), dp_autodetect(kReading));
        return {std::istreambuf_iterator<char>(stream), {}};
    }
    // The header fields of the blocks: tag, plain length, stored length.
    std::vector<std::string> headers() const {
        std::vector<std::string> result;
        const std::string file = stored();
        for (std::size_t at = 0; at < file.size();) {
            result.push_back(file.substr(at, 24));
            // Steps over the header and the payload, whose length stands in hexadecimal at 16.
            // This holds for undamaged containers only, as stoul throws on a field without digits.
            at += 24 + std::stoul(file.substr(at + 16, 8), nullptr, 16);
        }
        return result;
    }

    // Has to stand before path_, which is built from it.
    const platform::TestFolder folder_;
    const std::string path_ = folder_ / "file";
};

// Text that compresses a little, so that blocks differ in size.
std::string someText(std::size_t size) {
    // The fixed seed makes a shorter text the beginning of a longer one, and two calls with one
    // size give the same text.
    std::minstd_rand random(7);
    std::string text(size, ' ');
    // Sixteen letters carry four bits each, so zlib packs them to roughly half.
    for (char& c : text) c = static_cast<char>('a' + random() % 16);
    return text;
}

// The tag that the file must begin with, beside the builder that writes it. The tests of round
// trips, of a full disk and of missing keys run over this table, so a new version added here is
// covered by all three.
const std::pair<const char*, Output::builder> kWriters[] = {
    {"DvrV33EB", dp_version33(kWriting)},      {"DvrV37EB", dp_version37(kWriting)},
    {"DvrV38EB", dp_version38(kWriting)},      {"DvrV50EB", dp_version50(kWriting)},
    {"DvrV51EB", dp_version51(kWriting)},      {"DvrV60EB", dp_version60(kWriting)},
    {"DvrV61EB", dp_version61(kWriting)},      {"DvrV62EB", dp_version62(kWriting)},
    {"DvrV64EB", dp_version64(kWriting)},      {"DvrV80EB", dp_version80(kWriting)},
    {"DvrVHYEB", dp_hybrid_version(kWriting)},
};

// Reads pieces from everywhere, also on both sides of where a block or a buffer ends.
void expectPiecesOf(const std::string& text, Input& stream) {
    std::minstd_rand random(1);
    // Single bytes around 64000, where a block ends, and around 65536, with moves back as well as
    // forward.
    std::vector<std::size_t> places = {0, 63999, 64001, 64000, 63999, 0, 65535, 65537, 65536, 65535};
    for (int i = 0; i < 20; ++i) places.push_back(random() % text.size());
    for (std::size_t i = 0; i < places.size(); ++i) {
        // The random places get up to 70000 bytes, more than one block holds, so a read may run
        // across one or two cuts.
        std::string piece(i < 10 ? 1 : 1 + random() % 70000, '\0');
        // A read that met the end leaves the stream failed, and the next read would then give
        // nothing.
        stream.clear();
        stream.seekg(places[i]).read(piece.data(), piece.size());
        piece.resize(stream.gcount());
        ASSERT_EQ(piece, text.substr(places[i], piece.size())) << places[i];
    }
}

TEST_F(Container, GivesBackWhatEveryVersionStored) {
    // Three full blocks and a rest: 3 * 64000 + 8001.
    const std::string text = someText(200001);
    for (const auto& [tag, writer] : kWriters) {
        SCOPED_TRACE(tag);
        write(writer, text);
        EXPECT_EQ(stored().substr(0, 8), tag);
        EXPECT_EQ(stored().find(text.substr(0, 20)), std::string::npos);

        Input stream(path_.c_str(), dp_autodetect(kReading));
        EXPECT_EQ(stream.tag(), tag);
        // The end is counted in plain bytes, not in bytes of the file.
        EXPECT_EQ(stream.seekg(0, std::ios::end).tellg(), 200001);
        expectPiecesOf(text, stream);
        stream.clear();
        stream.seekg(0);
        EXPECT_TRUE(std::string(std::istreambuf_iterator<char>(stream), {}) == text);

        // Appended data continues the same version, also by descriptor.
        const int descriptor = ::open(path_.c_str(), O_WRONLY | O_APPEND);
        {
            // The inner scope ends the stream before the descriptor is closed, as its destructor
            // may still have a block to write.
            Output more(descriptor, dp_autodetect(kAppending));
            EXPECT_EQ(more.tellp(), 200001);
            more << "more";
            // Asking for the position flushes, so these four bytes become a block of their own.
            EXPECT_EQ(more.tellp(), 200005);
        }
        ::close(descriptor);
        write(dp_autodetect(kAppending), "!");
        EXPECT_TRUE(read() == text + "more!");
    }
}

TEST_F(Container, IsReadLikeAPlainFile) {
    const std::string text = someText(200001);
    store(text);
    Input stream(path_.c_str(), dp_autodetect(kReading));
    expectPiecesOf(text, stream);
}

TEST_F(Container, IsWhatOtherProgramsReadAndWrite) {
    const std::string script = "\"$DORVEL_SOURCE/foundation/streams/testing/container.py\"";
    const auto convert = [&](const char* how, const char* from, const char* to) {
        // The shell fills in DORVEL_SOURCE, which has to be set where the tests run. The blanks
        // around the command word come with how.
        return std::system(("python3 " + script + how + folder_ / from + ' ' + folder_ / to).c_str());
    };
    const std::string text = someText(200001);
    write(dp_version37(kWriting), text);
    ASSERT_EQ(convert(" unpack ", "file", "plain"), 0);
    EXPECT_TRUE(folder_.read("plain") == text);
    ASSERT_EQ(convert(" pack ", "plain", "file"), 0);
    EXPECT_TRUE(read() == text);
}

TEST_F(Container, CutsBlocksAtTheirSizeAndAtEveryFlush) {
    // fa00 is 64000. One byte more opens a second block, an exact multiple leaves no empty block
    // behind, and no data at all gives a file without any header.
    const struct {
        std::size_t size;
        std::vector<std::string> plainLengths;
    } cases[] = {
        {0, {}},
        {1, {"       1"}},
        {64000, {"    fa00"}},
        {64001, {"    fa00", "       1"}},
        {128000, {"    fa00", "    fa00"}},
    };
    for (const auto& [size, expected] : cases) {
        write(dp_version37(kWriting), someText(size));
        std::vector<std::string> lengths;
        for (const auto& header : headers()) {
            EXPECT_EQ(header.substr(0, 8), "DvrV37EB");
            lengths.push_back(header.substr(8, 8));
        }
        EXPECT_EQ(lengths, expected);
    }

    {
        Output stream(path_.c_str(), dp_version37(kWriting));
        // The flush closes a block of 10 bytes long before it is full; the destructor writes the
        // other 5.
        stream << "0123456789" << std::flush << "01234";
    }
    ASSERT_EQ(headers().size(), 2u);
    EXPECT_EQ(headers()[1].substr(8, 8), "       5");
}

TEST_F(Container, ReadsOlderTagsAndLeavesOtherFilesAlone) {
    write(dp_version37(kWriting), "text");
    const std::string file = stored();
    // Only the tag is exchanged over the same payload, so these tags must lead to the same stages
    // as DvrV37EB.
    for (const char* tag : {"DvrV37DB", "DvrV32DB", "DvrV34EB", "DvrV35EB", "DvrV36EB"}) {
        store(tag + file.substr(8));
        EXPECT_EQ(read(), "text") << tag;
    }
    // An unknown version, a tag cut short and ordinary text all count as plain: every byte is
    // given back, the would-be header included, and appending adds bare bytes.
    for (const std::string& plain :
         {"DvrV39EB" + file.substr(8), std::string("DvrV37"), std::string("plain text")}) {
        store(plain);
        EXPECT_EQ(read(), plain);
        write(dp_autodetect(kAppending), "more");
        EXPECT_EQ(stored(), plain + "more");
    }
}

// The longest that compressed records become: bytes that can't be packed.
TEST_F(Container, ReadsTheLongestRecord) {
    std::minstd_rand random(5);
    // This is kPlainLimit, the greatest plain length that BlockLengths::of lets pass.
    std::string plain(64854, '\0');
    for (char& c : plain) c = static_cast<char>(random() >> 8);
    std::string packed(compressBound(plain.size()), '\0');
    uLongf size = packed.size();
    compress2(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(plain.data()),
              plain.size(), 9);
    char header[25];
    // Three fields of eight characters and the closing zero fill the 25 bytes; %8x puts the blanks
    // on the left, as the format wants.
    std::snprintf(header, sizeof header, "DvrV32DB%8x%8x", 64854u, static_cast<unsigned>(size));
    // Makes sure that the case is the intended one, with a payload longer than its plain data.
    EXPECT_GT(size, 64854u);
    store(header + packed.substr(0, size));
    EXPECT_TRUE(read() == plain);
}

TEST_F(Container, AnswersQuestionsAboutFiles) {
    write(dp_version61(kWriting), "text");
    const int descriptor = ::open(path_.c_str(), O_RDONLY);
    ::lseek(descriptor, 5, SEEK_SET);
    // The descriptor stands at 5, inside the tag, so the answers have to come from the file's
    // start and still leave the position at 5.
    EXPECT_TRUE(dp::is_dp_format(descriptor));
    EXPECT_TRUE(dp::is_encrypted(descriptor));
    EXPECT_EQ(dp::get_version(descriptor), "6.1");
    EXPECT_EQ(::lseek(descriptor, 0, SEEK_CUR), 5);
    ::close(descriptor);
    // A tag without any block is enough for an answer.
    store("DvrV32DB");
    EXPECT_FALSE(dp::is_encrypted(path_.c_str()));
    store("text");
    EXPECT_FALSE(dp::is_dp_format(path_.c_str()));
    EXPECT_EQ(dp::get_version(path_.c_str()), "");
}

TEST_F(Container, GivesWhatStandsBeforeADamageAndThenAnError) {
    const std::string text = someText(150000);
    write(dp_version37(kWriting), text);
    const std::string file = stored();
    // Where the second header begins. Its plain length stands 8 behind this place and its stored
    // length 16 behind.
    const std::size_t second = 24 + std::stoul(file.substr(16, 8), nullptr, 16);
    // Overwrites as many bytes as it is given, so nothing behind them moves.
    const auto changed = [&](std::size_t at, const std::string& bytes) {
        return std::string(file).replace(at, bytes.size(), bytes);
    };
    // A block is given whole or not at all, so damage in the second leaves 64000 bytes and damage
    // in the first none. The length -18 is -24 in hexadecimal: added to the 24 of the header it
    // would be a step of nothing, and a reader that took it would never get on.
    const struct {
        const char* name;
        std::string bytes;
        std::size_t readable;
    } cases[] = {
        {"cut in a payload", file.substr(0, second + 5000), 64000},
        {"cut in a header", file.substr(0, second + 10), 64000},
        {"changed payload", changed(second + 2000, "damage"), 64000},
        {"plain length too small", changed(second + 8, "    fa01"), 64000},
        {"plain length of 4 GB", changed(second + 8, "ffffffff"), 64000},
        {"negative stored length", changed(second + 16, "     -18"), 64000},
        {"stored length of 4 GB", changed(second + 16, "fffffff0"), 64000},
        {"no stored length", changed(second + 16, "        "), 64000},
        {"first block damaged", changed(100, "damage"), 0},
        {"only a tag", "DvrV37EB", 0},
    };
    for (const auto& damaged : cases) {
        SCOPED_TRACE(damaged.name);
        store(damaged.bytes);
        EXPECT_TRUE(read() == text.substr(0, damaged.readable));
        EXPECT_EQ(errno, EIO);
    }

    // A move beyond a damaged block finds the rest.
    store(changed(second + 2000, "damage"));
    Input stream(path_.c_str(), dp_autodetect(kReading));
    // The third block starts at 128000. Only the payload of the second was changed, so its header
    // still tells where the third lies.
    stream.seekg(130000);
    EXPECT_TRUE(std::string(std::istreambuf_iterator<char>(stream), {}) == text.substr(130000));

    // This tag allows a first block with plain length 0, so the header passes; the useless key
    // behind it has to show at opening, before any read.
    store("DvrVHYEB       0       8 garbage");
    EXPECT_FALSE(Input(path_.c_str(), dp_autodetect(kReading)).good());
    store("DvrV50EB       8       8 garbage");
    EXPECT_EQ(read(), "") << "less than the cipher needs to begin";
    EXPECT_EQ(errno, EIO);

    // Nobody could read what is appended behind a cut block.
    for (const std::size_t size : {second + 10, second + 5000}) {
        store(file.substr(0, size));
        EXPECT_FALSE(Output(path_.c_str(), dp_autodetect(kAppending)).good());
        EXPECT_EQ(stored().size(), size);
    }
}

TEST_F(Container, LosesNothingSilentlyToABitInAHeader) {
    for (const Output::builder& writer :
         {Output::builder(dp_version37(kWriting)), Output::builder(dp_hybrid_version(kWriting))}) {
        Output(path_.c_str(), writer) << "1" << std::flush << "twenty" << std::flush << "3";
        const std::string file = stored();
        std::size_t start = 0;
        for (const std::string& header : headers()) {
            // Begins behind the tag, since a changed tag may turn the file into a plain one. That
            // leaves 128 bits in each header.
            for (std::size_t bit = 8 * 8; bit < 8 * header.size(); ++bit) {
                std::string damaged = file;
                // Binds as damaged ^ (1 << (bit % 8)): exactly one bit changes.
                damaged[start + bit / 8] = static_cast<char>(damaged[start + bit / 8] ^ 1 << bit % 8);
                store(damaged);
                Input stream(path_.c_str(), dp_autodetect(kReading));
                // A refusal to open is not silent, so it is as good as an error.
                if (!stream) continue;
                errno = 0;
                const std::string text(std::istreambuf_iterator<char>(stream), {});
                // Some changes do no harm: a blank right before the first digit that becomes 0
                // leaves the number as it was.
                EXPECT_TRUE(text == "1twenty3" || errno == EIO) << header << ' ' << bit;
            }
            start += header.size() + std::stoul(header.substr(16), nullptr, 16);
        }
    }
}

// Neither can go back to the first bytes, and the second gives one piece at a time.
TEST_F(Container, IsNotTakenForAPlainFileInAPipe) {
    write(dp_version37(kWriting), "text");
    const struct {
        std::vector<std::string> pieces;
        int error;
    } cases[] = {
        {{stored()}, ESPIPE},
        {{"Dv", "rV37", stored().substr(6)}, ESPIPE},
        {{"Dv", "rV39EB", " text"}, 0},
        {{"Dvr"}, 0},
        {{"text"}, 0},
    };
    for (const auto& [pieces, error] : cases) {
        int ends[2];
        // This kind of socket keeps the bounds of messages, so one read gives at most one piece
        // and a tag may arrive in parts.
        ASSERT_EQ(::socketpair(AF_UNIX, SOCK_SEQPACKET, 0, ends), 0);
        std::string whole;
        for (const std::string& piece : pieces) {
            ASSERT_EQ(::send(ends[1], piece.data(), piece.size(), 0), static_cast<ssize_t>(piece.size()));
            whole += piece;
        }
        ::close(ends[1]);
        Input stream(ends[0], dp_autodetect(kReading));
        // Cleared after the opening, so what is compared below comes from reading.
        errno = 0;
        EXPECT_EQ(std::string(std::istreambuf_iterator<char>(stream), {}), error == 0 ? whole : "");
        EXPECT_EQ(errno, error);
        ::close(ends[0]);
    }
}

TEST_F(Container, IsNotTakenForAPlainFileWhenItCantBeRead) {
    const int unreadable = ::open("/proc/self/mem", O_RDWR);  // nothing lies at its start
    // A failure to read the tag must not pass for a file without one.
    EXPECT_FALSE(Input(unreadable, dp_autodetect(kReading)).good());
    ::close(unreadable);
}

TEST_F(Container, StaysAtTheEndUntilItIsMovedBack) {
    write(dp_version37(kWriting), "text");
    Input stream(path_.c_str(), dp_autodetect(kReading));
    // At the end, there again, and beyond it: the same answer for all three.
    for (const int position : {4, 4, 10}) {
        stream.clear();
        EXPECT_EQ(stream.seekg(position).get(), EOF);
    }
    stream.clear();
    EXPECT_EQ(stream.seekg(3).get(), 't');
    EXPECT_TRUE(stream.seekg(-1).fail());
}

TEST_F(Container, ReplacesALongerFileWhole) {
    store(std::string(1000, 'x'));
    // Opened without O_TRUNC, so the writer itself has to remove the old bytes. Any left behind
    // the new block would end the reading with EIO.
    const int descriptor = ::open(path_.c_str(), O_WRONLY);
    Output(descriptor, dp_version37(kWriting)) << "text";
    ::close(descriptor);
    EXPECT_EQ(read(), "text");
    EXPECT_EQ(errno, 0);

    store(std::string(1000, 'x'));
    write(dp_version37(std::ios::out), "text");
    EXPECT_EQ(read(), "text");
    EXPECT_EQ(errno, 0);
}

TEST_F(Container, GoesOnAfterTheDiskWasFull) {
    for (const auto& [tag, writer] : kWriters) {
        write(writer, "text");
        {
            // Room for a header and 6 bytes of payload: the block can be begun but not finished.
            const platform::FullDisk disk(stored().size() + 30);
            Output stream(path_.c_str(), dp_autodetect(kAppending));
            EXPECT_FALSE(stream << someText(1000) << std::flush);
            EXPECT_EQ(errno, EFBIG);
        }
        // Works only if the failed block left nothing behind, since a container with a cut block
        // can't be appended to.
        write(dp_autodetect(kAppending), " and more");
        EXPECT_EQ(read(), "text and more") << tag;
    }
}

TEST_F(Container, TouchesNothingWithoutItsKey) {
    store("important");
    for (const char* keys : {"/nowhere/keys", "/tmp"}) {
        ::setenv("DORVEL_KEYS", keys, 1);
        for (const auto& [tag, writer] : kWriters) {
            // This version is written without a key, so it would succeed and replace the file.
            if (tag == std::string("DvrV37EB")) continue;
            EXPECT_THROW(write(writer, "text"), key_error) << tag;
        }
    }
    ::unsetenv("DORVEL_KEYS");
    // The keys are looked up before the file is emptied.
    EXPECT_EQ(stored(), "important");
}

TEST_F(Container, HasOneChain) {
    // A builder is called with the file and the stream that it is to equip; a second chain for the
    // same stream is refused.
    const auto twice = [](const location& file, Input& stream) {
        basic_file{kReading}(file, stream);
        basic_file{kReading}(file, stream);
    };
    store("text");
    EXPECT_THROW(Input(path_.c_str(), twice), std::logic_error);
    EXPECT_THROW(Input(path_.c_str(), Input::builder()), std::bad_function_call);
}

}  // namespace
