#include "tools/bitstream/generator/detail/Addresses.h"

#include <charconv>
#include <cstdlib>
#include <string>

#include "foundation/portstd/Port_Printf.h"
#include "tools/bitstream/detail/Messages.h"
#include "tools/bitstream/detail/Texts.h"
#include "tools/bitstream/prom/BS_PROM.h"

namespace bitimage {
namespace {

constexpr int kSegmentSize = 16;

std::string_view withoutPrefix(std::string_view text) {
    return beginsWithoutCase(text, "0x") ? text.substr(2) : text;
}

std::optional<std::int64_t> numberOf(std::string_view digits) {
    std::uint32_t number = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number, 16);
    if (error != std::errc() || end != digits.data() + digits.size()) return std::nullopt;
    return number;
}

std::int64_t scaleaddress(std::int64_t word, bool up, BS_DATAWIDTH width) {
    if (width == BS_WIDTH_16) {
        BS_MESSAGE.issueInfo(
            "The start address provided has been multiplied by a factor of 2 due to the use of the x16 data "
            "width\n");
    } else if (width == BS_WIDTH_32) {
        BS_MESSAGE.issueInfo(
            "The start address provided has been multiplied by a factor of 4 due to the use of the x32 data "
            "width\n");
    }
    return up ? word * width : (word + 1) * width - 1;
}

std::optional<std::int64_t> refuse(std::string_view text) {
    BS_MESSAGE.issueError("Invalid load address '%s'.\n", std::string(text));
    return std::nullopt;
}

std::optional<std::int64_t> checked(std::int64_t address, std::string_view text) {
    return address >= 0 && address <= BS_PROM::kLastAddress ? address : refuse(text);
}

}  // namespace

std::optional<std::int64_t> bitFileAddress(std::string_view text, bool up, BS_DATAWIDTH width) {
    if (text == "0") return 0;
    const std::size_t colon = text.find(':');
    const auto segment = colon == text.npos ? 0 : numberOf(withoutPrefix(text.substr(0, colon)));
    const auto offset = numberOf(withoutPrefix(colon == text.npos ? text : text.substr(colon + 1)));
    if (!segment || !offset) return refuse(text);
    return checked(*segment * kSegmentSize + scaleaddress(*offset, up, width), text);
}

std::optional<std::int64_t> dataFileAddress(std::string_view text, bool up, BS_DATAWIDTH width) {
    const std::string_view digits = withoutPrefix(text);
    const auto word = digits.empty() ? 0 : numberOf(digits);
    return word ? checked(scaleaddress(*word, up, width), digits) : refuse(digits);
}

std::optional<std::int64_t> checkedAddress(std::int64_t address) {
    return checked(address, Port::formatted(address < 0 ? "-%x" : "%x", std::abs(address)));
}

}  // namespace bitimage
