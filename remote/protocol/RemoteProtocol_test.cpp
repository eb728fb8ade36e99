/*
 * Pins down the packet format from both ends: some tests compare written packets with bytes
 * spelled out in hex, some read back what was written, and some feed cut or contradictory bytes to
 * the readers. A writer is started with beginRequest() or beginAnswer(), takes its arguments in
 * order and ends with finish(), whose parts joined() puts into one string. The last two tests
 * cover the descriptions of remote functions: where the length of an array stands and how many
 * bytes a count means.
 */
#include <gmock/gmock.h>

#include <string>

#include "remote/protocol/RemoteFunction.h"
#include "tests/support/remote/PacketText.h"

namespace remote {
namespace {

using Failure = ArgumentReader::Failure;

// Copies nothing, so the string has to outlive the span and whatever reads from it.
std::span<const std::uint8_t> asPacket(const std::string& bytes) {
    return {reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()};
}

// Each byte takes three characters, two digits and a space; the last one needs no space, so "01
// 01" gives two bytes.
std::string fromHex(std::string_view digits) {
    std::string bytes;
    for (std::size_t i = 0; i < digits.size(); i += 3) {
        bytes += static_cast<char>(std::stoi(std::string(digits.substr(i, 2)), nullptr, 16));
    }
    return bytes;
}

// The first number is the size of the whole packet, itself included: 16 bytes of numbers, 19 of
// the name, its zero byte, 4 for the argument count and 5 for the typed argument make 45, or 2d.
// The name's length, 14 or 20, includes the zero byte.
TEST(PacketWriter, WritesWhatOtherClientsAndServersWrite) {
    PacketWriter writer;
    writer.beginRequest(7, 0x10000, "PelJtag_target_lock");
    writer.u32(60000);
    EXPECT_EQ(joined(writer.finish()), fromHex("2d 00 00 00 07 00 00 00 00 00 01 00 14 00 00 00 ") +
                                           "PelJtag_target_lock" + fromHex("00 01 00 00 00 03 60 ea 00 00"));

    writer.beginAnswer(7, 0x10000, PEL_PACKET_REPLY);
    writer.u32(0x80000000);
    EXPECT_EQ(joined(writer.finish()),
              fromHex("19 00 00 00 07 00 00 00 00 00 01 00 ff 00 00 00 01 00 00 00 03 00 00 00 80"));

    writer.beginAnswer(7, 1, PEL_MSG_ERROR);
    writer.text("no");
    EXPECT_EQ(joined(writer.finish()),
              fromHex("1c 00 00 00 07 00 00 00 01 00 00 00 00 01 00 00 01 00 00 00 02 03 00 00 00 6e 6f 00"));
}

// The same four values give a count of 6 in a request and 4 in an answer.
TEST(PacketWriter, CountsTheLengthsOfArraysInRequestsOnly) {
    const std::uint8_t bytes[] = {1, 2};
    const std::uint32_t words[] = {3};
    PacketWriter writer;
    for (const bool isRequest : {true, false}) {
        if (isRequest) {
            writer.beginRequest(1, 1, "f");
        } else {
            writer.beginAnswer(1, 1, PEL_PACKET_REPLY);
        }
        writer.text("text");
        writer.bytes({}, PEL_ARG_HASH_MAP);
        writer.bytes(bytes);
        writer.words(words);
        const std::string packet = joined(writer.finish());
        const auto arguments =
            isRequest ? readRequest(asPacket(packet)).arguments : readAnswer(asPacket(packet)).arguments;
        EXPECT_EQ(arguments.count(), isRequest ? 6 : 4);
    }
}

TEST(Packet, BringsEveryTypeOfArgument) {
    const std::string large(200'000, 'x');
    const std::uint32_t words[] = {1, 0xFFFFFFFF};
    PacketWriter writer;
    writer.beginRequest(1, 2, "PelCore_getCoreCount");
    writer.u8(200);
    writer.borrowedBytes(asPacket(large));
    // This value, 1 << 63 and 0xFFFFFFFF have their highest bit set, so a reader that took them
    // for signed would show.
    writer.u32(0x80000001);
    writer.words(words);
    writer.u64(1ull << 63);
    writer.f64(-0.5);
    // An empty text and a null one must arrive as different things.
    writer.text("");
    writer.text(nullptr);
    writer.borrowedBytes(asPacket(large), PEL_ARG_VECTOR);
    const std::string packet = joined(writer.finish());
    EXPECT_EQ(packet.size(), writer.size());

    Request request = readRequest(asPacket(packet));
    EXPECT_FALSE(request.damaged);
    EXPECT_EQ(request.sequence, 1u);
    EXPECT_EQ(request.session, 2u);
    EXPECT_EQ(request.name, "PelCore_getCoreCount");
    ArgumentReader& in = request.arguments;
    EXPECT_EQ(in.u8(), 200);
    EXPECT_EQ(in.bytes().size(), large.size());
    EXPECT_EQ(in.u32(), 0x80000001);
    EXPECT_THAT(in.words(), testing::ElementsAreArray(words));
    EXPECT_EQ(in.u64(), 1ull << 63);
    EXPECT_EQ(in.f64(), -0.5);
    EXPECT_STREQ(in.text(), "");
    EXPECT_EQ(in.text(), nullptr);
    EXPECT_EQ(in.nextType(), PEL_ARG_VECTOR);
    EXPECT_EQ(in.bytes(PEL_ARG_VECTOR).back(), 'x');
    EXPECT_EQ(in.failure(), Failure::None);
    // At the end nextType() gives 0 and leaves the failure alone; only the attempt to read sets
    // Missing.
    EXPECT_EQ(in.nextType(), 0);
    in.u8();
    EXPECT_EQ(in.failure(), Failure::Missing);
}

TEST(ArgumentReader, SaysWhatIsWrongWithAnArgument) {
    struct Case {
        const char* what;
        const char* bytes;
        std::uint32_t count;
        void (*read)(ArgumentReader&);
        Failure failure;
    };
    // The readers also check what a failed read returns: zero, an empty span or null.
    const auto u32 = [](ArgumentReader& in) { EXPECT_EQ(in.u32(), 0u); };
    const auto bytes = [](ArgumentReader& in) { EXPECT_TRUE(in.bytes().empty()); };
    const auto text = [](ArgumentReader& in) { EXPECT_EQ(in.text(), nullptr); };
    const auto words = [](ArgumentReader& in) { EXPECT_TRUE(in.words().empty()); };
    // The bytes start at an argument, without a packet header. In the last case the count is
    // 0x40000001: four times that is 0x100000004, which 32 bits would cut to 4, just the number of
    // bytes that follow.
    const Case cases[] = {
        {"more than the count says", "03 01 00 00 00", 0, u32, Failure::Missing},
        {"fewer than the count says", "", 1, u32, Failure::Missing},
        {"no conversion between types", "01 01", 1, u32, Failure::WrongType},
        {"cut number", "03 01 00 00", 1, u32, Failure::Damaged},
        {"cut length", "02 01 00", 1, bytes, Failure::Damaged},
        {"length beyond the packet", "02 ff ff ff ff 00", 1, bytes, Failure::Damaged},
        {"text without a zero byte", "02 01 00 00 00 61", 1, text, Failure::Damaged},
        {"four times the count wraps", "04 01 00 00 40 00 00 00 00", 1, words, Failure::Damaged},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.what);
        const std::string packet = fromHex(test.bytes);
        ArgumentReader in(platform::ByteReader(asPacket(packet)), test.count);
        test.read(in);
        EXPECT_EQ(in.failure(), test.failure);
    }
}

// Every shorter beginning of the packet must count as damaged. The sequence number is in bytes 4
// to 7, so it is known from 8 bytes on and is 0 before.
TEST(Request, EndsWithItsPacket) {
    PacketWriter writer;
    writer.beginRequest(7, 9, "name");
    const std::string packet = joined(writer.finish());
    for (std::size_t size = 0; size < packet.size(); ++size) {
        const Request request = readRequest(asPacket(packet).first(size));
        EXPECT_TRUE(request.damaged) << size;
        EXPECT_EQ(request.sequence, size < 8 ? 0u : 7u) << size;
    }
}

TEST(RemoteFunction, FindsTheLengthOfAnArray) {
    struct Case {
        const char* function;
        std::size_t array;
        std::size_t length;
    };
    // The length may stand before its array or after it, and one function can have several pairs.
    const Case cases[] = {
        {"PelJtag_target_open", 4, 3},         // the options have only their count before them
        {"PelJtag_target_sendCommand", 2, 3},  // data in
        {"PelJtag_target_sendCommand", 4, 5},  // data out
        {"PelJtag_tap_shiftChainDR", 5, 4},    // one count for all
        {"PelKnob_setPortBits", 2, 4},         // asynchronous
        {"PelKnob_setPortBits", 5, 7},         // synchronous
    };
    for (const Case& test : cases) {
        EXPECT_EQ(lengthOf(*findRemoteFunction(test.function), test.array), test.length) << test.function;
    }
    EXPECT_EQ(findRemoteFunction("peljtag_target_open"), nullptr);
}

TEST(RemoteFunction, CountsBytesBeyond32Bits) {
    // 0xFFFFFFFF bits round up to 0x20000000 bytes; adding 7 in 32 bits before dividing would wrap
    // and give 0.
    EXPECT_EQ(bytesOf(Parameter::BitsIn, 0xFFFFFFFF), 0x20000000u);
    EXPECT_EQ(bytesOf(Parameter::PatternsIn, 9), 32u);
    EXPECT_EQ(bytesOf(Parameter::WordsOut, 0x40000001), 0x100000004u);
    EXPECT_EQ(bytesOf(Parameter::Buffer, 7), 7u);
}

}  // namespace
}  // namespace remote
