#include "tools/bitstream/bitfile/ChainPackets.h"

#include <initializer_list>

#include "tools/bitstream/bits/BS_BITSTREAM.h"
#include "tools/bitstream/detail/Messages.h"

namespace bitimage {
namespace {

constexpr std::uint32_t kShutDown = 0xB, kResetCheck = 0x7, kStart = 0x5, kDesynchronise = 0xD;

// Packets of 32-bit words.
namespace wide {
constexpr int kWordBits = 32;
constexpr std::uint32_t kSynchronise = 0xAA995566, kCommand = 0x30008001, kLongCount = 0x50000000;
constexpr std::uint32_t kSerialOutput = 0x30010000, kTornel5Output = 0x3001E000, kBrisca3eOutput = 0x30024000;
constexpr std::int64_t kMostWords = 0x7FFFFFF, kMostTornelWords = 0xFFFFF;
}  // namespace wide

// Packets of 16-bit words.
namespace narrow {
constexpr int kWordBits = 16;
constexpr std::uint32_t kSynchronise = 0xAA99, kCommand = 0x30A1;
constexpr std::uint32_t kSerialOutput = 0x5120, kParallelOutput = 0x5240;
constexpr std::int64_t kMostWords = 0xFFFFFFF;
}  // namespace narrow

class PacketWriter {
public:
    PacketWriter(BS_BITSTREAM& stream, int wordBits) : stream_(stream), wordBits_(wordBits) {}

    void words(std::initializer_list<std::uint32_t> words) {
        for (const std::uint32_t word : words) stream_.addvalue(word, wordBits_);
    }
    void zeros(int words) { stream_.addbits(0, words * wordBits_); }
    // In whole words.
    void data(const BS_BITSTREAM& bits) {
        const std::int64_t padding = wordsOf(bits) * wordBits_ - bits.getnumbits();
        stream_.addstream(&bits);
        stream_.addbits(0, padding);
    }

    // For the header of a packet with these bits and words of padding.
    std::uint32_t count(const BS_BITSTREAM& bits, int padding, std::int64_t most) const {
        const std::int64_t count = wordsOf(bits) + padding;
        if (count <= most) return static_cast<std::uint32_t>(count);
        BS_MESSAGE.issueUserFatal(
            kFailure,
            "Maximum packet length of %d words exceed for device chain.  The chain will "
            "need to be split into multiple chains.\n",
            most);
    }

private:
    std::int64_t wordsOf(const BS_BITSTREAM& bits) const {
        return (bits.getnumbits() + wordBits_ - 1) / wordBits_;
    }

    BS_BITSTREAM& stream_;
    const int wordBits_;
};

void passOnNarrow(BS_BITSTREAM& stream, const BS_BITSTREAM& rest, BS_CHAINTYPE type) {
    using namespace narrow;
    PacketWriter out(stream, kWordBits);
    const int padding = type == BS_CHAIN_PLAIN ? 4 : 2;
    const std::uint32_t count = out.count(rest, padding, kMostWords);
    out.words({kSynchronise, kCommand, kShutDown});
    out.zeros(4);
    out.words({type == BS_CHAIN_BPI_PARALLEL ? kParallelOutput : kSerialOutput, count >> kWordBits, count});
    out.data(rest);
    out.zeros(padding);
    out.words({kCommand, kStart, kCommand, kDesynchronise});
    out.zeros(4);
}

std::uint32_t wideOutputHeader(FAMILY family, bool parallel) {
    if (!parallel) return wide::kSerialOutput;
    if (family == FAMILY_TORNEL5) return wide::kTornel5Output;
    if (family == FAMILY_BRISCA3E) return wide::kBrisca3eOutput;
    BS_MESSAGE.issueFatal(kFailure,
                          "Unknown device family encountered while creating BPI parallel daisy chain.\n");
}

// The first family passes data on without being stopped for it.
void passOnWide(BS_BITSTREAM& stream, FAMILY family, const BS_BITSTREAM& rest, bool parallel) {
    using namespace wide;
    PacketWriter out(stream, kWordBits);
    const bool isStopped = family != FAMILY_TORNEL;
    const int padding = isStopped ? 4 : 2;
    const std::uint32_t count = out.count(rest, padding, isStopped ? kMostWords : kMostTornelWords);
    if (isStopped) {
        out.words({kSynchronise, kCommand, kShutDown, kCommand, kResetCheck});
        out.zeros(2);
    }
    out.words({wideOutputHeader(family, parallel), kLongCount | count});
    if (parallel) out.zeros(padding);
    out.data(rest);
    if (!parallel) out.zeros(padding);
    if (isStopped) {
        out.words({kCommand, kStart, kCommand, kDesynchronise});
        out.zeros(4);
    }
}

}  // namespace

void passOn(BS_BITSTREAM& stream, FAMILY family, const BS_BITSTREAM& rest, BS_CHAINTYPE type) {
    if (&stream == &rest) return passOn(stream, family, BS_BITSTREAM(rest), type);
    if (family == FAMILY_BRISCA3A) {
        passOnNarrow(stream, rest, type);
    } else if (family >= FAMILY_TORNEL && family <= FAMILY_TORNEL5) {
        passOnWide(stream, family, rest, type == BS_CHAIN_BPI_PARALLEL);
    } else {
        stream.addstream(&rest);
    }
}

}  // namespace bitimage
