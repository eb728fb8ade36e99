#pragma once

#include <cstdint>
#include <string>

#include "platform/Export.h"

namespace PelRT {

// Conversions between
//   bit arrays    bytes whose bit n is bit n mod 8 of byte n div 8,
//   bit strings   text of '0' and '1', most significant bit first unless the name says "reverse",
//   hexadecimal   text, most significant digit first,
//   and numbers.
// A function with an output text replaces it and returns it. Missing texts and impossible bit counts throw
// std::logic_error where the comment says so; characters that are no digits are not refused.
class DORVEL_API Pel_NumberUtil {
public:
    Pel_NumberUtil() = delete;

    // Bits `high` to `low` of a bit array as a number; 0 when `high` is below `low`.
    static std::uint32_t getBits(const unsigned char* data, std::int32_t high, std::int32_t low);
    static std::uint32_t getLongBits(const unsigned char* data, std::int32_t high, std::int32_t low);
    static std::uint64_t getLongLongBits(const unsigned char* data, std::int32_t high, std::int32_t low);
    // Prints the bits to standard output as well.
    static std::uint64_t getLongLongBitsDebug(const unsigned char* data, std::int32_t high, std::int32_t low);
    // Bits `first` to `last` with bit `first` as the most significant one; 0 when `first` is above `last`.
    static std::uint32_t getReverseBits(const unsigned char* data, std::int32_t first, std::int32_t last);
    static std::uint32_t getReverseLongBits(const unsigned char* data, std::int32_t first, std::int32_t last);
    static std::uint64_t getReverseLongLongBits(const unsigned char* data, std::int32_t first,
                                                std::int32_t last);

    static char bin2Hex(std::uint32_t value);
    // The value of an upper-case digit. Lower-case ones give 42 to 47.
    static std::uint32_t hex2Bin(char digit);

    // Bit array to bit string and back, bit 0 first. Both throw on null, the first one on no bits.
    static std::string& bin2ReverseBinStr(const unsigned char* data, std::uint32_t bitCount,
                                          std::string& out);
    static void reverseBinStr2Bin(const char* binStr, unsigned char* out);

    // Between a bit string and hexadecimal. Both throw on a null or empty text, the second also when
    // `bitCount` is 0; it gives exactly `bitCount` characters.
    static std::string& binStr2HexStr(const char* binStr, std::string& out);
    static std::string& hexStr2BinStr(const char* hexStr, std::uint32_t bitCount, std::string& out);

    // The number that a text spells. An empty text gives 0; digits at the front that don't fit are lost. Of
    // these only hexStr2UInt throws on null.
    static std::uint32_t binStr2UInt(const char* binStr);
    static std::uint32_t hexStr2UInt(const char* hexStr);
    static std::uint64_t hexStr2ULL(const std::string& text);
    // The decimal integer, perhaps with a sign, that the text begins with; 0 when there is none.
    static std::uint64_t decStr2ULL(const std::string& text);

    // Gives a text of `bitCount` characters; throws unless these are 1 to 32.
    static std::string& uInt2BinStr(std::uint32_t value, std::uint32_t bitCount, std::string& out);
    static std::string& uInt2DecStr(std::uint32_t value, std::string& out);
    // Gives lower-case digits, with leading zeros for `bitCount` bits.
    static std::string& uInt2HexStr(std::uint32_t value, std::uint32_t bitCount, std::string& out);
    // Writes the value as a signed number.
    static std::string& uLL2DecStr(std::uint64_t value, std::string& out);
    // Gives lower-case digits without leading zeros.
    static std::string& uLL2HexStr(std::uint64_t value, std::string& out);
    // Writes the value with six decimals.
    static std::string& double2Str(double value, std::string& out);

    // Copies the first `count` characters in reverse order. `destination` needs room for them and the zero
    // byte.
    static void reverseStr(const char* source, std::uint32_t count, char* destination);
};

}  // namespace PelRT
