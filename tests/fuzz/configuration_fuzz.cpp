/*
 * Sends damaged bytes through three readers of configuration files, and through the dump and the
 * frame extraction of a packet stream. The seeds come from sample designs and short literal texts,
 * and the readers take the bytes from memory. What they produce is dropped: only coming back
 * counts.
 */
#include <sstream>

#include "engine/fpga/stream/ConfigFiles.h"
#include "engine/fpga/stream/Pel_BitStreamPacket.h"
#include "tests/board/configuration/SampleDesign.h"
#include "tests/fuzz/formats.h"

namespace {

using namespace PelRT;

std::span<const std::uint8_t> asBytes(std::string_view text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

template <class Bytes>
std::string asText(const Bytes& bytes) {
    return {bytes.begin(), bytes.end()};
}

constexpr std::uint32_t kWidePackets = 5, kNarrowPackets = 7;

}  // namespace

std::vector<std::string> configurationSeeds() {
    return {asText(board::sampleBitFile(*board::findDeviceType("4tlx25"), 1)),
            ":020000040000FA\n:020000020001F9\n:04000005123456780A\n:0400000012345678E8\n:00000001FF\n",
            "Design: sample\nBits: 64\n10101010100110010101010101100110\n00110000000000001000000000000001\n"};
}

void readConfiguration(std::string_view bytes, const char*) {
    constexpr std::uint64_t kMostImageBytes = 1 << 20;
    // Each input goes to all three readers, whichever of them its seed was made for. The plus
    // turns the lambda into a function pointer, so that the list has one element type.
    for (Pel_ByteBuffer (*const read)(std::span<const std::uint8_t>) :
         {readBitFile, readRbtFile,
          +[](std::span<const std::uint8_t> file) { return readMcsFile(file, kMostImageBytes); }}) {
        try {
            // Caught inside the loop, so that a refusal by one reader doesn't keep the bytes from
            // the next.
            read(asBytes(bytes));
        } catch (const ConfigFileError&) {
        }
    }
}

std::vector<std::string> packetSeeds() {
    std::vector<std::string> seeds;
    for (const char* const device : {"4tlx25", "6blx45t"}) {
        const auto file = board::sampleStream(*board::findDeviceType(device), 1);
        Pel_ByteBuffer stream(file.data(), file.size(), 0, 0);
        // Turns 0x01 into 0x80, for instance. readPackets passes its bytes on as they are, so the
        // seeds have to be swapped here.
        stream.swapBitOrderWithinEachByte();
        seeds.emplace_back(stream.ptr(), stream.getSize());
    }
    return seeds;
}

void readPackets(std::string_view bytes, const char*) {
    for (const std::uint32_t algorithm : {kWidePackets, kNarrowPackets}) {
        std::ostringstream out;
        Pel_BitStreamPacket::dumpStream(asBytes(bytes), algorithm, out);
        Pel_BitStreamPacket::extractFrameData(asBytes(bytes), algorithm, out);
    }
}
