#include "engine/util/Pel_Number.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "engine/util/detail/HexDigit.h"
#include "foundation/portability/text/UT_STR.h"
#include "platform/bytes/HexDigits.h"

namespace PelRT {
namespace {

struct Format {
    std::string_view letters;
    std::uint32_t base;
    std::uint32_t bitsPerDigit;  // 0: not filled
    char fill;
    bool isSigned;
};
constexpr Format kFormats[] = {
    {"bB", 2, 1, '0', false},  {"oO", 8, 3, '0', false},  {"dDiI", 10, 0, '0', true},
    {"uU", 10, 0, '0', false}, {"xX", 16, 4, '0', false}, {"sS", 256, 8, ' ', false},
};

const Format* formatOf(char letter) {
    for (const Format& format : kFormats) {
        if (format.letters.find(letter) != std::string_view::npos) return &format;
    }
    return nullptr;
}

bool isHexDigit(char c) { return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'F') || (c >= 'a' && c <= 'f'); }

}  // namespace

Pel_Number::Pel_Number(std::uint64_t bitWidth)
    : bitWidth_(std::max<std::uint64_t>(bitWidth, 1)),
      topWordMask_(
          static_cast<std::uint16_t>(0xFFFF >> (WORD_LENGTH - bitWidth_ % WORD_LENGTH) % WORD_LENGTH)),
      words_((bitWidth_ - 1) / WORD_LENGTH + 1) {}

void Pel_Number::setToZero() { std::fill(words_.begin(), words_.end(), std::uint16_t{0}); }

bool Pel_Number::isZero() const {
    return std::all_of(words_.begin(), words_.end(), [](std::uint16_t word) { return word == 0; });
}

bool Pel_Number::isNegative() const { return words_.back() >> (bitWidth_ - 1) % WORD_LENGTH & 1; }

void Pel_Number::negate() {
    std::uint32_t carry = 1;
    for (std::uint16_t& word : words_) {
        carry += static_cast<std::uint16_t>(~word);
        word = static_cast<std::uint16_t>(carry);
        carry >>= WORD_LENGTH;
    }
    cutToWidth();
}

bool Pel_Number::set(char letter, std::string_view text) {
    setToZero();
    const Format* const format = formatOf(letter);
    const std::uint32_t base = format ? format->base : 0;
    bool negative = false;
    for (const char c : text) {
        if (base != 256 && !isHexDigit(c)) {
            negative |= c == '-';
            continue;
        }
        const std::uint32_t digit = base == 256 ? static_cast<unsigned char>(c) : hexDigitValue(c);
        if (digit >= std::min(base, 128u)) {
            setToZero();
            return false;
        }
        shiftInDigit(base, digit);
    }
    if (negative) negate();
    return true;
}

void Pel_Number::shiftInDigit(std::uint32_t base, std::uint32_t digit) {
    for (std::uint16_t& word : words_) {
        digit += word * base;
        word = static_cast<std::uint16_t>(digit);
        digit >>= WORD_LENGTH;
    }
    cutToWidth();
}

// Leaves the quotient and returns the remainder.
std::uint32_t Pel_Number::divideBy(std::uint32_t divisor) {
    std::uint32_t remainder = 0;
    for (auto word = words_.rbegin(); word != words_.rend(); ++word) {
        const std::uint32_t part = remainder * WORD_BASE + *word;
        *word = static_cast<std::uint16_t>(part / divisor);
        remainder = part % divisor;
    }
    return remainder;
}

std::string Pel_Number::toString(char letter) const {
    const Format* const format = formatOf(letter);
    if (!format) return "bad format for number";

    Pel_Number rest(*this);
    const bool negative = format->isSigned && isNegative();
    if (negative) rest.negate();

    const std::string_view digits = letter == 'x' ? platform::kLowerHexDigits : platform::kUpperHexDigits;
    std::string text;
    do {
        const std::uint32_t digit = rest.divideBy(format->base);
        text += format->base == 256 ? static_cast<char>(digit) : digits[digit];
    } while (!rest.isZero());
    if (format->bitsPerDigit) {
        text.resize(std::max<std::size_t>(text.size(), (bitWidth_ - 1) / format->bitsPerDigit + 1),
                    format->fill);
    }
    if (negative) text += '-';
    std::reverse(text.begin(), text.end());
    return text;
}

void Pel_Number::setFloat(std::string_view text, double scale, double offset) {
    setToZero();
    const double value = std::trunc((UT_STR::AToF(std::string(text).c_str()) - offset) / scale);
    if (!std::isfinite(value)) return;
    double magnitude = std::fabs(value);
    for (std::uint16_t& word : words_) {
        word = static_cast<std::uint16_t>(std::fmod(magnitude, WORD_BASE));
        magnitude = std::trunc(magnitude / WORD_BASE);
    }
    cutToWidth();
    if (value < 0) negate();
}

std::string Pel_Number::toFloatString(double scale, double offset, std::uint32_t precision) const {
    Pel_Number magnitude(*this);
    if (isNegative()) {
        magnitude.negate();
        scale = -scale;
    }
    double value = 0;
    for (auto word = magnitude.words_.rbegin(); word != magnitude.words_.rend(); ++word) {
        value = value * WORD_BASE + *word;
    }
    constexpr std::uint32_t kLongestInteger = 320;
    char text[4000];
    const int decimals = static_cast<int>(std::min<std::uint32_t>(precision, sizeof text - kLongestInteger));
    return {text, std::to_chars(text, text + sizeof text, value * scale + offset, std::chars_format::fixed,
                                decimals)
                      .ptr};
}

}  // namespace PelRT
