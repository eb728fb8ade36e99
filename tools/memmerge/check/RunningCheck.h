#pragma once

#include <cstdint>
#include <span>

namespace memmerge {

// The check that configuration logic keeps over every register write and that a stream's CRC writes must
// meet.
class RunningCheck {
public:
    // The CRCs take some bits of the register's address behind each word; they are reflected and end
    // without an inversion.
    enum class Kind : std::uint8_t {
        Crc16With4Bits,   // polynomial 8005
        Crc16With5Bits,   // the same
        Crc32cWith5Bits,  // polynomial 1EDC6F41
        Sum22,            // 22 bits, one step a word
    };

    constexpr explicit RunningCheck(Kind kind) : kind_(kind) {}

    void reset(std::uint32_t value = 0) { value_ = value; }
    void feed(std::uint32_t address, std::uint32_t word) { feed(address, {&word, 1}); }
    void feed(std::uint32_t address, std::span<const std::uint32_t> words);
    std::uint32_t value() const { return value_; }

private:
    Kind kind_;
    std::uint32_t value_ = 0;
};

}  // namespace memmerge
