/*
 * Carries a check value over register writes, either by a table-driven CRC or by a 22-bit sum that
 * shifts once a word. RunningCheck::feed chooses by kind_ and stores the result in value_, so
 * words fed in several calls to one address give the same as in one call. The CRC tables are built
 * at the first use of a CRC and shared by all checks.
 */
#include "tools/memmerge/check/RunningCheck.h"

#include <array>

namespace memmerge {
namespace {

// Steps of a CRC by whole words. A step is linear, so four words can be taken at a time, each through
// tables of what it does to the value that many words later.
class Crc {
public:
    Crc(std::uint32_t polynomial, unsigned addressBits) : polynomial_(polynomial), addressBits_(addressBits) {
        for (unsigned byte = 0; byte < 4; ++byte) {
            for (std::uint32_t bits = 0; bits < 256; ++bits) {
                // One write is 32 word bits and then the address bits. Each further table is the
                // one before it moved on by one more write.
                std::uint32_t value = advance(bits << 8 * byte, 32 + addressBits);
                for (Step& step : steps_) {
                    step[byte][bits] = value;
                    value = advance(value, 32 + addressBits);
                }
            }
        }
    }

    std::uint32_t feed(std::uint32_t value, std::uint32_t address,
                       std::span<const std::uint32_t> words) const {
        const std::uint32_t ofAddress = advance(address & ((1u << addressBits_) - 1), addressBits_);
        // The address is the same for all four writes of a round, so its share is worked out once:
        // the first write's share still has three writes to pass, the last one's none.
        const std::uint32_t ofFourAddresses =
            ofAddress ^ after<1>(ofAddress) ^ after<2>(ofAddress) ^ after<3>(ofAddress);
        for (; words.size() >= 4; words = words.subspan(4)) {
            value = after<4>(value ^ words[0]) ^ after<3>(words[1]) ^ after<2>(words[2]) ^
                    after<1>(words[3]) ^ ofFourAddresses;
        }
        for (const std::uint32_t word : words) value = after<1>(value ^ word) ^ ofAddress;
        return value;
    }

private:
    using Step = std::array<std::array<std::uint32_t, 256>, 4>;  // by each byte of the value

    std::uint32_t advance(std::uint32_t value, unsigned bits) const {
        // The lowest bit leaves first, so the polynomial must be given with its bits reversed:
        // 8005 as 0xA001.
        for (unsigned i = 0; i < bits; ++i) value = value >> 1 ^ (value & 1 ? polynomial_ : 0);
        return value;
    }
    template <unsigned Words>
    std::uint32_t after(std::uint32_t value) const {
        const Step& step = steps_[Words - 1];
        return step[0][value & 0xFF] ^ step[1][value >> 8 & 0xFF] ^ step[2][value >> 16 & 0xFF] ^
               step[3][value >> 24];
    }

    std::uint32_t polynomial_;
    unsigned addressBits_;
    std::array<Step, 4> steps_;
};

const Crc& crcOf(RunningCheck::Kind kind) {
    // Kind is the index, so the order must follow the enum. Sum22 has no entry and must not get
    // here.
    static const Crc crcs[] = {{0xA001, 4}, {0xA001, 5}, {0x82F63B78, 5}};
    return crcs[static_cast<std::size_t>(kind)];
}

std::uint32_t sum22(std::uint32_t value, std::uint32_t address, std::span<const std::uint32_t> words) {
    for (const std::uint32_t word : words) {
        // Address 5 and word 7 give 0x50007. Higher bits of either are dropped, which keeps the
        // value within 22 bits.
        const std::uint32_t fed = (address & 0x3F) << 16 | (word & 0xFFFF);
        value = (value << 1 & 0x3FFFFF) ^ fed ^ (value >> 21 & 1 ? 0x9081 : 0);
    }
    return value;
}

}  // namespace

void RunningCheck::feed(std::uint32_t address, std::span<const std::uint32_t> words) {
    value_ = kind_ == Kind::Sum22 ? sum22(value_, address, words) : crcOf(kind_).feed(value_, address, words);
}

}  // namespace memmerge
