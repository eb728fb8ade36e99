#include <algorithm>
#include <charconv>
#include <cstring>
#include <string>
#include <string_view>

#include "engine/fpga/stream/ConfigFiles.h"
#include "foundation/portstd/Letters.h"

namespace PelRT {
namespace {

constexpr std::uint64_t kMostHeaderLines = 50;

// The number behind "Bits:" in one of the first lines; `text` then begins behind that line, `line` is its
// number. Without such a line, in a short text, there are none.
std::uint64_t readBitCount(std::string_view& text, std::uint64_t& line) {
    constexpr std::string_view kKey = "bits:";
    while (!text.empty()) {
        if (++line > kMostHeaderLines) {
            throw ConfigFileError("rbt", line, "Cannot find 'bit count' declaration.");
        }
        const std::size_t end = std::min(text.find('\n'), text.size());
        const std::string_view header = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        const auto key = std::search(header.begin(), header.end(), kKey.begin(), kKey.end(),
                                     [](char a, char b) { return Port::lower(a) == b; });
        if (key == header.end()) continue;
        const char* digits = &*key + kKey.size();
        const char* const last = header.data() + header.size();
        while (digits < last && (*digits == ' ' || *digits == '\t')) ++digits;
        if (digits < last && *digits == '+') ++digits;
        std::int64_t bits = 0;
        const auto result = std::from_chars(digits, last, bits);
        if (result.ec == std::errc::result_out_of_range || bits < 0) {
            throw ConfigFileError("rbt", line, "Bad 'bit count'.");
        }
        return static_cast<std::uint64_t>(bits);
    }
    return 0;
}

constexpr std::uint64_t kEighthOfOnes = 0x0101010101010101;

// Eight characters at once when each is a '0' or a '1', the first one in the lowest bit.
bool takeByte(const char* characters, std::uint8_t& bits) {
    std::uint64_t word;
    std::memcpy(&word, characters, sizeof word);
    if ((word & ~kEighthOfOnes) != '0' * kEighthOfOnes) return false;
    // The multiplication brings the lowest bit of character i to bit 56 + i.
    bits = static_cast<std::uint8_t>((word & kEighthOfOnes) * 0x0102040810204080 >> 56);
    return true;
}

bool isBlankOrControl(char c) { return static_cast<unsigned char>(c) <= ' ' || c == '\x7F'; }

}  // namespace

Pel_ByteBuffer readRbtFile(std::span<const std::uint8_t> file) {
    std::string_view text(reinterpret_cast<const char*>(file.data()), file.size());
    text = text.substr(0, text.find('\0'));
    std::uint64_t line = 0;
    const std::uint64_t bits = readBitCount(text, line);
    const std::uint64_t bytes = bits / 8 + (bits % 8 != 0);
    text = text.substr(0, text.find_first_of("\x1A\xFF"));

    // A file that declares more than it holds gets no memory for it.
    Pel_ByteBuffer data(std::min<std::uint64_t>(bytes, text.size() / 8), kSpareBytes, 0);
    std::uint8_t* const out = data.uPtr();
    std::uint64_t stored = 0;
    const auto store = [&](unsigned byte) {
        if (stored == bytes) {
            throw ConfigFileError("rbt", line, "More data bits in file than declared in header");
        }
        out[stored++] = static_cast<std::uint8_t>(byte);
    };
    unsigned byte = 0, count = 0;  // of bits that don't stand in one piece
    for (std::size_t i = 0; i < text.size();) {
        std::uint8_t whole = 0;
        if (count == 0 && text.size() - i >= 8 && takeByte(text.data() + i, whole)) {
            store(whole);
            i += 8;
            continue;
        }
        const char c = text[i++];
        if (c == '0' || c == '1') {
            byte |= static_cast<unsigned>(c - '0') << count++;
        } else if (c == '\n') {
            ++line;
        } else if (!isBlankOrControl(c)) {
            throw ConfigFileError("rbt", line, std::string("Bad Syntax at char'") + c + "'.");
        }
        if (count == 8) {
            store(byte);
            byte = count = 0;
        }
    }
    if (stored < bytes) throw ConfigFileError("rbt", line, "Unexpectant end-of-file.");
    return data;
}

}  // namespace PelRT
