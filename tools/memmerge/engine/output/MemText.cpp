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

// `putWord` appends the digits of the word with an index.
void writeLines(TextOutput& output, std::uint64_t address, std::uint64_t first, std::uint64_t count,
                std::uint64_t digits, std::uint64_t width, auto putWord) {
    constexpr std::size_t kIndent = 3;
    const std::uint64_t wordsPerLine =
        1 + std::min((kLineCharacters - 1) / (1 + digits), (kLineBits - 1) / width);
    std::string line(kIndent + wordsPerLine * (1 + digits) + 1, ' ');
    output.print("\n@%08lX\n", address);
    for (std::uint64_t index = first, end = first + count; index < end;) {
        char* out = line.data() + kIndent;
        for (const std::uint64_t lineEnd = std::min(end, index + wordsPerLine); index < lineEnd; ++index) {
            *out++ = ' ';
            out = putWord(out, index);
        }
        *out++ = '\n';
        output.write({line.data(), out});
    }
}

}  // namespace

void writeMemHeader(TextOutput& output, const char* commentPrefix, const char* title) {
    output.print("%s %s.\n%s\n", commentPrefix, title, commentPrefix);
    writeListingBanner(output, commentPrefix);
}

void writeMemData(TextOutput& output, std::uint64_t address, const MemWords& words, std::uint64_t first,
                  std::uint64_t count) {
    const std::uint64_t digits = digitsOf(words.parityWidth) + digitsOf(words.dataWidth);
    writeLines(output, address, first, count, digits, words.dataWidth, [&](char* out, std::uint64_t index) {
        out = putDigits(out, words.parity, index, words.parityWidth);
        return putDigits(out, words.data, index, words.dataWidth);
    });
}

void writeMemRow(TextOutput& output, std::uint64_t address, std::span<const std::uint8_t> row,
                 std::uint64_t width) {
    if (width % kDigitBits != 0) width = 8;  // blanks can stand between digits only
    const std::uint64_t digits = digitsOf(width);
    writeLines(output, address, 0, row.size() * 8 / width, digits, width,
               [&](char* out, std::uint64_t index) {
                   for (std::uint64_t digit = index * digits; digit < (index + 1) * digits; ++digit)
                       *out++ = platform::kUpperHexDigits[row[digit / 2] >> (digit % 2 == 0 ? 4 : 0) & 0xF];
                   return out;
               });
}

}  // namespace memmerge
