/*
 * Builds the text of single commands: the name, the bit count and, in brackets, the value in hex
 * with its topmost byte first. Nothing is kept between calls, and topMask() keeps bits beyond the
 * length out of the first byte.
 */
#include "cable/plugins/svffile/SvfText.h"

#include "platform/bytes/BitCopy.h"
#include "platform/bytes/HexDigits.h"

namespace PelPluginInterface {
namespace {

constexpr std::string_view kLineEnd = "\r\n";

void appendByte(std::string& text, std::uint32_t byte) {
    platform::appendHexByte(text, static_cast<std::uint8_t>(byte), platform::kLowerHexDigits);
}

std::string begin(std::string_view command, std::uint32_t bits) {
    return std::string(command) + " " + std::to_string(bits);
}

// The bits of the topmost byte that belong to a value of this length.
std::uint32_t topMask(std::uint32_t bits) { return bits % 8 == 0 ? 0xFF : (1u << (bits % 8)) - 1; }

}  // namespace

std::string svfPadding(std::string_view command, std::uint32_t bits, bool ones) {
    std::string text = begin(command, bits);
    if (bits > 0) {
        text += " TDI (";
        // For 10 ones the top byte holds two bits, 03, and one full byte follows: 03ff.
        appendByte(text, ones ? topMask(bits) : 0);
        text.append((platform::bytesOfBits(bits) - 1) * 2, ones ? 'f' : '0');
        text += ')';
    }
    return text.append(";").append(kLineEnd);
}

std::string svfScan(std::string_view command, std::uint32_t bits, const std::uint8_t* data) {
    constexpr std::uint32_t kBytesOfFirstLine = 20;
    constexpr std::uint32_t kBytesOfLine = 36;
    const std::uint64_t size = platform::bytesOfBits(bits);
    std::string text = begin(command, bits) + " TDI (";
    text.reserve(text.size() + size * 2 + size / kBytesOfLine * kLineEnd.size() + 8);
    std::uint32_t room = kBytesOfFirstLine;
    std::uint32_t mask = topMask(bits);
    // Tested before it is decremented, so the unsigned index runs from size - 1 to 0 without
    // wrapping. The mask applies to the topmost byte only.
    for (std::uint64_t i = size; i-- > 0; mask = 0xFF) {
        appendByte(text, data[i] & mask);
        if (--room > 0) continue;
        text += kLineEnd;
        room = kBytesOfLine;
    }
    return text.append(");").append(kLineEnd);
}

}  // namespace PelPluginInterface
