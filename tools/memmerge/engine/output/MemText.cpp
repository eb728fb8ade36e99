#include "tools/memmerge/engine/output/MemText.h"

#include "platform/bytes/HexDigits.h"
#include "tools/memmerge/engine/data/BitFields.h"

namespace memmerge {
namespace {

// The word that reaches either is the last of its line.
constexpr std::uint64_t kLineCharacters = 128, kLineBits = 256;
constexpr std::uint64_t kDigitBits = 4;

std::uint64_t digitsOf(std::uint64_t width) { return (width + kDigitBits - 1) / kDigitBits; }

char* putDigits(char* out, std::span<const std::uint8_t> bytes, std::uint64_t index, std::uint64_t width) {
    for (std::uint64_t digit = digitsOf(width); digit-- > 0;) {
        const auto count = static_cast<unsigned>(std::min(kDigitBits, width - digit * kDigitBits));
        *out++ = platform::kUpperHexDigits[readBits<BitOrder::LowFirst>(
            bytes, index * width + digit * kDigitBits, count)];
    }
    return out;
}

}  // namespace

void writeMemHeader(TextOutput& output, const char* commentPrefix, const char* title) {
    output.print("%s %s.\n%s\n", commentPrefix, title, commentPrefix);
    writeListingBanner(output, commentPrefix);
}

void writeMemData(TextOutput& output, std::uint64_t address, const MemWords& words, std::uint64_t first,
                  std::uint64_t count) {
    constexpr std::size_t kIndent = 3;
    const std::uint64_t wordCharacters = 1 + digitsOf(words.parityWidth) + digitsOf(words.dataWidth);
    const std::uint64_t wordsPerLine =
        1 + std::min((kLineCharacters - 1) / wordCharacters, (kLineBits - 1) / words.dataWidth);
    std::string line(kIndent + wordsPerLine * wordCharacters + 1, ' ');
    output.print("\n@%08lX\n", address);
    for (std::uint64_t index = first, end = first + count; index < end;) {
        char* out = line.data() + kIndent;
        for (const std::uint64_t lineEnd = std::min(end, index + wordsPerLine); index < lineEnd; ++index) {
            *out++ = ' ';
            out = putDigits(out, words.parity, index, words.parityWidth);
            out = putDigits(out, words.data, index, words.dataWidth);
        }
        *out++ = '\n';
        output.write({line.data(), out});
    }
}

}  // namespace memmerge
