/*
 * Turns the text of a bitfile into the values that a download needs. parseBitfile finds the
 * elements' texts, and the functions here convert them, failing through expect where one is
 * missing or malformed. The result owns its bytes, while the document only points into the text.
 */
#include "hostaccess/scaniogx/bitfile/Bitfile.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "hostaccess/scaniogx/bitfile/Base64.h"
#include "hostaccess/scaniogx/bitfile/BitfileDocument.h"
#include "hostaccess/scaniogx/bitfile/XmlScanner.h"
#include "platform/bytes/HexDigits.h"
#include "platform/bytes/Letters.h"

namespace hostaccess {
namespace {

// Where the registers begin when the bitfile doesn't say.
constexpr std::string_view kTargetsWithBaseZero[] = {"HvScan-100", "HvScan-110", "HvScan-200", "HvScan-210"};
constexpr std::uint32_t kUsualBase = 0x8000;

// Decimal, behind white space and a sign, up to the first other character.
std::optional<std::uint32_t> numberIn(std::string_view text) {
    // Text of nothing but white space gives npos, which min turns into the whole length.
    text.remove_prefix(std::min(text.find_first_not_of(" \t\n\v\f\r"), text.size()));
    const bool isNegative = text.starts_with('-');
    if (isNegative || text.starts_with('+')) text.remove_prefix(1);
    std::uint32_t number = 0;
    // Fails without a digit, after a second sign, and for numbers above 32 bits.
    if (std::from_chars(text.data(), text.data() + text.size(), number).ec != std::errc()) return {};
    // Wraps around: "-4" becomes 0xFFFFFFFC, and added to a base of 0x8000 that gives 0x7FFC.
    return isNegative ? -number : number;
}

std::uint32_t readNumber(std::string_view text) {
    const std::optional<std::uint32_t> number = numberIn(text);
    expect(number.has_value());
    return *number;
}

bool readBoolean(std::string_view text) {
    if (text == "1" || platform::equalWithoutCase(text, "true")) return true;
    expect(text == "0" || platform::equalWithoutCase(text, "false"));
    return false;
}

// The first four words; there may be more.
std::array<std::uint32_t, 4> readSignature(std::string_view digits) {
    constexpr std::size_t kWordDigits = 8;
    std::array<std::uint32_t, 4> words{};
    // 32 or 40 digits pass, 36 or 24 don't.
    expect(digits.size() % kWordDigits == 0 && digits.size() >= words.size() * kWordDigits);
    // from_chars below would stop at a wrong digit without a word, as its result isn't looked at.
    expect(std::ranges::count(digits, platform::kNoHexDigit, platform::valueOfHexDigit) == 0);
    for (std::uint32_t& word : words) {
        std::from_chars(digits.data(), digits.data() + kWordDigits, word, 16);
        digits.remove_prefix(kWordDigits);
    }
    return words;
}

std::uint32_t baseAddress(const BitfileDocument& document) {
    const bool beginsAtZero = std::ranges::count(kTargetsWithBaseZero, document.targetClass) > 0;
    // A base address that is absent or can't be read is no error, unlike an offset: the target
    // class decides instead.
    return numberIn(document.baseAddress).value_or(beginsAtZero ? 0 : kUsualBase);
}

std::uint32_t addressOf(std::string_view name, const BitfileDocument& document) {
    const auto found = std::ranges::find(document.registers, name, &BitfileDocument::Register::name);
    expect(found != document.registers.end());
    // With the usual base, an offset of "4" gives 0x8004.
    return baseAddress(document) + readNumber(found->offset);
}

}  // namespace

Bitfile readBitfile(std::string_view text) {
    const BitfileDocument document = parseBitfile(text);
    // Holds also when the bitfile names no encoding, since the document starts out with this one.
    expect(document.encoding == "base64");
    return {.bitstream = decodeBase64(document.bitstream),
            .version = readNumber(document.bitstreamVersion),
            .autoRuns = readBoolean(document.autoRun),
            .signature = readSignature(document.signature),
            .resetAddress = addressOf("DiagramReset", document),
            .controlAddress = addressOf("ViControl", document),
            .signatureAddress = addressOf("ViSignature", document)};
}

}  // namespace hostaccess
