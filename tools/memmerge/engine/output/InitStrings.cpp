#include "tools/memmerge/engine/output/InitStrings.h"

#include "foundation/portstd/Port_Printf.h"
#include "platform/bytes/HexDigits.h"

namespace memmerge {
namespace {

constexpr std::size_t kStringBytes = 32;
constexpr std::size_t kStringBits = 8 * kStringBytes;

std::string formatInitString(std::span<const std::uint8_t> buffer, std::size_t number) {
    std::string digits(2 * kStringBytes, '0');
    auto digit = digits.rbegin();
    for (const std::uint8_t byte : buffer.subspan(number * kStringBytes, kStringBytes)) {
        *digit++ = platform::kUpperHexDigits[byte & 0xF];
        *digit++ = platform::kUpperHexDigits[byte >> 4];
    }
    return digits;
}

}  // namespace

std::string InitString::name() const {
    return Port::formatted(isParity ? "INITP_%02X" : "INIT_%02X", number);
}

std::size_t countInitStrings(const BitLaneType& lane) { return lane.memoryType->countedBits() / kStringBits; }

InitString initString(const BitLaneType& lane, std::size_t index) {
    const std::size_t dataStrings = lane.memoryType->dataBits / kStringBits;
    const bool isParity = index >= dataStrings;
    if (isParity) index -= dataStrings;
    if (!lane.content) return {isParity, index, std::string(2 * kStringBytes, '0')};
    return {isParity, index, formatInitString(isParity ? lane.content->parity : lane.content->data, index)};
}

std::string formatLocation(const BitLaneType& lane) {
    return std::string(lane.memoryType->siteName) + '_' + lane.locationText();
}

std::string formatLogicalType(const BitLaneType& lane) {
    return Port::formatted("%s_S%ld", std::string(lane.memoryType->name), lane.width());
}

}  // namespace memmerge
