/*
 * Decodes base64 from XML text at two speeds. Whole groups of four digits go through
 * takeWholeGroups. At anything else, such as a line break, padding or a reference, decodeBase64
 * goes on by single characters until it stands between two bytes again.
 */
#include "hostaccess/scaniogx/bitfile/Base64.h"

#include <array>

#include "hostaccess/scaniogx/bitfile/XmlScanner.h"

namespace hostaccess {
namespace {

constexpr unsigned kDigitBits = 6, kGroupDigits = 4, kGroupBytes = 3;

// Negative, so that one test finds it in any place of a group.
constexpr std::int8_t kNoDigit = -1;

constexpr auto kDigitValues = [] {
    constexpr std::string_view kAlphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    std::array<std::int8_t, 256> values{};
    values.fill(kNoDigit);
    std::int8_t value = 0;
    for (const char digit : kAlphabet) values[static_cast<std::uint8_t>(digit)] = value++;
    return values;
}();

std::int32_t valueOf(char digit) { return kDigitValues[static_cast<std::uint8_t>(digit)]; }

// The fast way for nearly all of the text: takes groups of four digits for as long as nothing else comes.
std::uint8_t* takeWholeGroups(std::string_view* text, std::uint8_t* out) {
    std::string_view rest = *text;
    for (; rest.size() >= kGroupDigits; rest.remove_prefix(kGroupDigits)) {
        const std::int32_t group = valueOf(rest[0]) << 3 * kDigitBits | valueOf(rest[1]) << 2 * kDigitBits |
                                   valueOf(rest[2]) << kDigitBits | valueOf(rest[3]);
        // Four digits fill 24 bits and stay positive. A kNoDigit among them keeps its sign bit
        // through shift and OR.
        if (group < 0) break;
        *out++ = static_cast<std::uint8_t>(group >> 16);
        *out++ = static_cast<std::uint8_t>(group >> 8);
        *out++ = static_cast<std::uint8_t>(group);
    }
    *text = rest;
    return out;
}

char takeCharacter(std::string_view* text) {
    // The text must not be empty, since front() is evaluated even where a reference is found.
    const XmlReference reference = referenceAt(*text).value_or(XmlReference{1, text->front()});
    text->remove_prefix(reference.length);
    return reference.character;
}

}  // namespace

std::vector<std::uint8_t> decodeBase64(std::string_view text) {
    // Enough for any text: 7 digits give 5 bytes, and there is room for (7 / 4 + 1) * 3 = 6.
    std::vector<std::uint8_t> bytes((text.size() / kGroupDigits + 1) * kGroupBytes);
    std::uint8_t* out = bytes.data();
    std::uint32_t bits = 0;
    unsigned waitingBits = 0;
    for (;;) {
        // Bits left over would be lost in a whole group. Digit by digit their number goes 6, 4, 2,
        // 0, so the fast way is open again after four.
        if (waitingBits == 0) out = takeWholeGroups(&text, out);
        if (text.empty()) break;
        const std::int32_t value = valueOf(takeCharacter(&text));
        if (value == kNoDigit) continue;
        bits = bits << kDigitBits | static_cast<std::uint32_t>(value);
        waitingBits += kDigitBits;
        if (waitingBits < 8) continue;
        waitingBits -= 8;
        *out++ = static_cast<std::uint8_t>(bits >> waitingBits);
    }
    bytes.resize(static_cast<std::size_t>(out - bytes.data()));
    return bytes;
}

}  // namespace hostaccess
