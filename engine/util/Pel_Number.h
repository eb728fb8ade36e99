#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/Export.h"

namespace PelRT {

// Two's-complement integer of any fixed width. What does not fit is cut off at the top.
//
// Texts are in one of these formats; printed numbers are filled to the width, decimal ones are not.
//     b B  binary     d D i I  signed decimal      x X  hexadecimal, lower or upper case
//     o O  octal      u U      unsigned decimal    s S  one character a byte, filled with blanks
class DORVEL_API Pel_Number {
public:
    static constexpr std::uint32_t WORD_BASE = 65536;
    static constexpr std::uint32_t WORD_LENGTH = 16;

    // Makes the number 0 with this width, which is at least one bit.
    explicit Pel_Number(std::uint64_t bitWidth);
    Pel_Number& operator=(const Pel_Number&) = default;
    ~Pel_Number() = default;

    void setToZero();
    bool isZero() const;
    bool isNegative() const;
    void negate();

    // Reads the number from a text. False, and the number 0, when a digit does not belong to the format.
    // Characters that are no digits are skipped; a '-' anywhere negates.
    bool set(char format, std::string_view text);
    // The number as a text; "bad format for number" for a letter that is no format.
    std::string toString(char format) const;

    // The number as the raw value of a reading: reading = number * scale + offset.
    // Readings that have no number (infinite, or any with scale 0) give 0.
    void setFloat(std::string_view text, double scale, double offset);
    std::string toFloatString(double scale, double offset, std::uint32_t precision) const;

private:
    Pel_Number(const Pel_Number&) = default;

    void cutToWidth() { words_.back() &= topWordMask_; }
    void shiftInDigit(std::uint32_t base, std::uint32_t digit);
    std::uint32_t divideBy(std::uint32_t divisor);

    std::uint64_t bitWidth_;
    std::uint16_t topWordMask_;         // the bits of the top word that belong to the number
    std::vector<std::uint16_t> words_;  // least significant first
};

}  // namespace PelRT
