#include "engine/fpga/stream/Pel_BitStreamPacket.h"

#include <gtest/gtest.h>

#include <sstream>

#include "engine/util/Pel_ByteBuffer.h"

namespace PelRT {
namespace {

using Packet = Pel_BitStreamPacket;

constexpr std::uint32_t kWide = 5;
constexpr std::uint32_t kNarrow = 4;

// A stream as it is shifted, from the words of a configuration file. Blanks are left out.
std::string stream(std::string words) {
    std::erase(words, ' ');
    Pel_ByteBuffer bits = Pel_ByteBuffer::hex2BinReverse(words.c_str());
    return {bits.ptr(), bits.getSize()};
}
std::span<const std::uint8_t> bytes(const std::string& text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

struct Found {
    std::uint64_t position;
    Packet::Kind kind;
    std::int32_t address;
    std::uint32_t firstWord;
    bool operator==(const Found&) const = default;
};
void PrintTo(const Found& found, std::ostream* out) {
    *out << found.position << ": " << found.kind << ' ' << found.address << ' ' << found.firstWord;
}

TEST(BitStreamPacket, FindsThePacketsOfAStream) {
    struct Case {
        std::uint32_t algorithmId;
        const char* words;
        std::vector<Found> packets;
    };
    const Case cases[] = {
        {kWide,
         "FFFFFFFF AA995566 20000000 00000000 30008001 00000007",
         {{0, Packet::Dummy, -1, 0},
          {4, Packet::Sync, -1, 0},
          {8, Packet::Noop, -1, 0},
          {12, Packet::Noop, -1, 0},
          {16, Packet::Type1, 4, 7}}},
        {kWide,
         "30004000 50000002 12345678 9ABCDEF0 50000002 00000000",
         {{0, Packet::Type2, 2, 0x12345678}, {16, Packet::Unknown, -1, 0}, {20, Packet::Noop, -1, 0}}},
        {kNarrow,
         "FFFF AA99 5566 30C1 0012 2000 5566 5060 0000 0002 1234 5678 3261 0000 E000",
         {{0, Packet::Dummy, -1, 0},
          {2, Packet::Sync, -1, 0},
          {6, Packet::Type1, 6, 0x12},
          {10, Packet::Noop, -1, 0},
          {14, Packet::Type2, 3, 0x1234},
          {24, Packet::Type1, 19, 0},
          {28, Packet::Noop, -1, 0}}},
        // What a packet claims to hold behind the end of the stream.
        {kWide, "30004000 57FFFFFF 12345678", {{0, Packet::Type2, 2, 0x12345678}}},
        {kWide, "30008001", {{0, Packet::Type1, 4, 0}}},
        {kNarrow, "5060 FFFF FFFD 1234", {{0, Packet::Type2, 3, 0x1234}}},
        {kNarrow, "5060 FFFF FFFD", {{0, Packet::Type2, 3, 0}}},
        {kWide, "AA995566 FF", {{0, Packet::Sync, -1, 0}, {4, Packet::Noop, -1, 0}}},
        {kWide, "", {}},
    };
    for (const Case& test : cases) {
        const std::string data = stream(test.words);
        std::vector<Found> found;
        const auto packet = Packet::create(bytes(data), test.algorithmId);
        for (; !packet->isEnd(); packet->next()) {
            found.push_back({packet->getPosition(), packet->getType(), packet->getRegister(),
                             packet->getFirstDataWord()});
        }
        EXPECT_EQ(found, test.packets) << test.words;
    }
}

TEST(BitStreamPacket, PrintsStreams) {
    std::ostringstream wide;
    const std::string wideData =
        stream("FFFFFFFF AA995566 20000000 30008001 00000007 30004000 50000002 12345678 9ABCDEF0 E0000000");
    Packet::dumpStream(bytes(wideData), kWide, wide);
    EXPECT_EQ(wide.str(),
              "000,000: ffffffff  11111111111111111111111111111111 Dummy\n"
              "000,004: aa995566  10101010100110010101010101100110 Sync\n"
              "000,008: 20000000  00100000000000000000000000000000 Noop\n"
              "000,012: 30008001  00110000000000001000000000000001 Type1, CMD words:1\n"
              "000,016: 00000007  00000000000000000000000000000111 Data\n"
              "000,020: 30004000  00110000000000000100000000000000 Type1, FDRI words:0\n"
              "000,024: 50000002  01010000000000000000000000000010 Type2, words:2\n"
              "000,028: 12345678  00010010001101000101011001111000 Data\n"
              "000,036: e0000000  11100000000000000000000000000000 Unknown\n");

    std::ostringstream narrow;
    const std::string narrowData =
        stream("AA99 5566 3261 0001 5060 0000 0002 1234 5678") + std::string(12340, '\0');
    Packet::dumpStream(bytes(narrowData).first(18), kNarrow, narrow);
    EXPECT_EQ(narrow.str(),
              "\n000,000: aa99  1010101010011001 Sync\n"
              "\n000,004: 3261  0011001001100001 Type1, Unknown register data words:1"
              "\n000,006: 0001  0000000000000001 First data word\n"
              "\n000,008: 5060  0101000001100000 Type2, data words:2"
              "\n000,010: 0000  0000000000000000 Data word count MSW"
              "\n000,012: 0002  0000000000000010 Data word count LSW"
              "\n000,014: 1234  0001001000110100 First data word"
              "\n000,016: 5678  0101011001111000 2nd   data word\n");
    narrow.str("");
    Packet::dumpStream(bytes(narrowData), kNarrow, narrow);
    EXPECT_TRUE(narrow.str().ends_with("\n012,356: 0000  0000000000000000 NOOP\n"));
}

// Long packets hold them; the first word of the last one is a short packet to the same register.
TEST(BitStreamPacket, ExtractsFrames) {
    std::ostringstream wide, narrow;
    const std::string wideData = stream(
        "AA995566 30004001 11111111 30004000 50000002 12345678 9ABCDEF0 "
        "3000A000 50000001 22222222 30004000 50000009 0F1E2D3C");
    Packet::extractFrameData(bytes(wideData), kWide, wide);
    EXPECT_EQ(wide.str(), "\x12\x34\x56\x78\x9A\xBC\xDE\xF0\x0F\x1E\x2D\x3C");
    const std::string narrowData = stream("AA99 3061 1111 5060 0000 0001 1234 5060 FFFF FFFF 56");
    Packet::extractFrameData(bytes(narrowData), kNarrow, narrow);
    EXPECT_EQ(narrow.str(), "\x12\x34\x56");
}

}  // namespace
}  // namespace PelRT
