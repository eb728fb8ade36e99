#include "engine/util/Pel_NumberUtil.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <cstring>
#include <stdexcept>
#include <string_view>

#include "engine/util/detail/HexDigit.h"

namespace PelRT {
namespace {

bool bitOf(const unsigned char* data, std::int64_t bit) { return data[bit / 8] >> bit % 8 & 1; }

// The 64 lowest of `count` bits: bit i is `position` + i * `step`.
std::uint64_t gather(const unsigned char* data, std::int64_t position, std::int64_t step,
                     std::int64_t count) {
    std::uint64_t value = 0;
    for (std::int64_t i = 0; i < std::min<std::int64_t>(count, 64); ++i) {
        value |= std::uint64_t{bitOf(data, position + i * step)} << i;
    }
    return value;
}

bool isMissing(const char* text) { return !text || !*text; }

template <class... Format>
std::string& print(std::string& out, Format... format) {
    char text[400];  // the longest double has 309 digits before its point
    out.assign(text, std::to_chars(text, text + sizeof text, format...).ptr);
    return out;
}

}  // namespace

std::uint32_t Pel_NumberUtil::getBits(const unsigned char* data, std::int32_t high, std::int32_t low) {
    return static_cast<std::uint32_t>(getLongLongBits(data, high, low));
}

std::uint32_t Pel_NumberUtil::getLongBits(const unsigned char* data, std::int32_t high, std::int32_t low) {
    return getBits(data, high, low);
}

std::uint64_t Pel_NumberUtil::getLongLongBits(const unsigned char* data, std::int32_t high,
                                              std::int32_t low) {
    return gather(data, low, 1, std::int64_t{high} - low + 1);
}

std::uint64_t Pel_NumberUtil::getLongLongBitsDebug(const unsigned char* data, std::int32_t high,
                                                   std::int32_t low) {
    std::string text;
    for (std::int64_t bit = high; bit >= low; --bit) {
        text += bitOf(data, bit) ? '1' : '0';
        if ((high - bit) % 8 == 7) text += '\n';
    }
    std::puts(text.c_str());
    return getLongLongBits(data, high, low);
}

std::uint32_t Pel_NumberUtil::getReverseBits(const unsigned char* data, std::int32_t first,
                                             std::int32_t last) {
    return static_cast<std::uint32_t>(getReverseLongLongBits(data, first, last));
}

std::uint32_t Pel_NumberUtil::getReverseLongBits(const unsigned char* data, std::int32_t first,
                                                 std::int32_t last) {
    return getReverseBits(data, first, last);
}

std::uint64_t Pel_NumberUtil::getReverseLongLongBits(const unsigned char* data, std::int32_t first,
                                                     std::int32_t last) {
    return gather(data, last, -1, std::int64_t{last} - first + 1);
}

char Pel_NumberUtil::bin2Hex(std::uint32_t value) {
    return static_cast<char>(value < 10 ? value + '0' : value - 10 + 'A');
}

std::uint32_t Pel_NumberUtil::hex2Bin(char digit) {
    const auto code = static_cast<unsigned char>(digit);
    return code < 'A' ? code - std::uint32_t{'0'} : code - 'A' + 10u;
}

std::string& Pel_NumberUtil::bin2ReverseBinStr(const unsigned char* data, std::uint32_t bitCount,
                                               std::string& out) {
    out.clear();
    if (bitCount == 0) {
        throw std::logic_error("Internal error: bad bitCount value for Pel_NumberUtil::bin2ReverseBinStr");
    }
    if (!data) throw std::logic_error("Internal error: bad binArray in Pel_NumberUtil::bin2ReverseBinStr");
    out.resize(bitCount);
    for (std::uint32_t i = 0; i < bitCount; ++i) out[i] = bitOf(data, i) ? '1' : '0';
    return out;
}

void Pel_NumberUtil::reverseBinStr2Bin(const char* binStr, unsigned char* out) {
    if (!binStr) throw std::logic_error("Internal error: bad binStr in Pel_NumberUtil::reverseBinStr2Bin");
    if (!out) throw std::logic_error("Internal error: bad binArray in Pel_NumberUtil::reverseBinStr2Bin");
    const std::string_view bits = binStr;
    std::memset(out, 0, (bits.size() + 7) / 8);
    for (std::size_t i = 0; i < bits.size(); ++i) {
        if (bits[i] == '1') out[i / 8] = static_cast<unsigned char>(out[i / 8] | 1u << i % 8);
    }
}

std::string& Pel_NumberUtil::binStr2HexStr(const char* binStr, std::string& out) {
    if (isMissing(binStr)) {
        out.clear();
        throw std::logic_error("Internal error: bad binStr for Pel_NumberUtil::binStr2HexStr");
    }
    const std::string_view bits = binStr;
    std::string text;
    std::uint32_t digit = 0;
    for (std::size_t i = 0; i < bits.size(); ++i) {
        digit = digit << 1 | (bits[i] == '1');
        if ((bits.size() - i) % 4 == 1) text += bin2Hex(digit & 0xF);
    }
    return out = std::move(text);
}

std::string& Pel_NumberUtil::hexStr2BinStr(const char* hexStr, std::uint32_t bitCount, std::string& out) {
    if (isMissing(hexStr) || bitCount == 0) {
        out.clear();
        throw std::logic_error(isMissing(hexStr)
                                   ? "Internal error: bad hexStr for Pel_NumberUtil::hexStr2BinStr"
                                   : "Internal error: bad bitCount for Pel_NumberUtil::hexStr2BinStr");
    }
    const std::string_view digits = hexStr;
    std::string text(bitCount, '0');
    const std::size_t used = std::min<std::size_t>(bitCount, digits.size() * 4);
    for (std::size_t bit = 0; bit < used; ++bit) {
        const std::uint32_t digit = hex2Bin(digits[digits.size() - 1 - bit / 4]);
        if (digit >> bit % 4 & 1) text[bitCount - 1 - bit] = '1';
    }
    return out = std::move(text);
}

std::uint32_t Pel_NumberUtil::binStr2UInt(const char* binStr) {
    std::uint32_t value = 0;
    for (const char bit : std::string_view(binStr ? binStr : "")) value = value * 2 + (bit == '1');
    return value;
}

std::uint32_t Pel_NumberUtil::hexStr2UInt(const char* hexStr) {
    if (!hexStr) throw std::logic_error("Pel_NumberUtil::hexStr2UInt called with null ptr");
    return static_cast<std::uint32_t>(hexStr2ULL(hexStr));
}

std::uint64_t Pel_NumberUtil::hexStr2ULL(const std::string& text) {
    std::uint64_t value = 0;
    for (const char c : text) value = value * 16 + hexDigitValue(c);
    return value;
}

std::uint64_t Pel_NumberUtil::decStr2ULL(const std::string& text) {
    std::size_t i = std::min(text.find_first_not_of(" \t\n\v\f\r"), text.size());
    const bool negative = text[i] == '-';
    if (negative || text[i] == '+') ++i;
    std::uint64_t value = 0;
    for (; text[i] >= '0' && text[i] <= '9'; ++i) value = value * 10 + static_cast<unsigned>(text[i] - '0');
    return negative ? 0 - value : value;
}

std::string& Pel_NumberUtil::uInt2BinStr(std::uint32_t value, std::uint32_t bitCount, std::string& out) {
    out.clear();
    if (bitCount == 0 || bitCount > 32) {
        throw std::logic_error("Internal error: bad bitCount value for Pel_NumberUtil::uInt2BinStr");
    }
    while (bitCount-- > 0) out += value >> bitCount & 1 ? '1' : '0';
    return out;
}

std::string& Pel_NumberUtil::uInt2DecStr(std::uint32_t value, std::string& out) { return print(out, value); }

std::string& Pel_NumberUtil::uInt2HexStr(std::uint32_t value, std::uint32_t bitCount, std::string& out) {
    print(out, value, 16);
    const std::size_t digits = bitCount / 4 + (bitCount % 4 != 0);
    if (out.size() < digits) out.insert(0, digits - out.size(), '0');
    return out;
}

std::string& Pel_NumberUtil::uLL2DecStr(std::uint64_t value, std::string& out) {
    return print(out, static_cast<std::int64_t>(value));
}

std::string& Pel_NumberUtil::uLL2HexStr(std::uint64_t value, std::string& out) {
    return print(out, value, 16);
}

std::string& Pel_NumberUtil::double2Str(double value, std::string& out) {
    return print(out, value, std::chars_format::fixed, 6);
}

void Pel_NumberUtil::reverseStr(const char* source, std::uint32_t count, char* destination) {
    *std::reverse_copy(source, source + count, destination) = '\0';
}

}  // namespace PelRT
