#include "tools/memmerge/engine/output/InitStrings.h"

#include "foundation/portstd/Port_Printf.h"
#include "platform/bytes/HexDigits.h"

namespace memmerge {
namespace {

constexpr std::size_t kStringBytes = 32;
constexpr std::size_t kStringBits = 8 * kStringBytes;

std::string formatInitString(std::span<const std::uint8_t> buffer, std::size_t number) {
    std::string digits(2 * kStringBytes, '0');
    if (buffer.empty()) return digits;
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
    if (index < dataStrings) return {false, index, formatInitString(lane.data, index)};
    return {true, index - dataStrings, formatInitString(lane.parity, index - dataStrings)};
}

std::string formatLocation(const BitLaneType& lane) {
    return std::string(lane.memoryType->siteName) + '_' + lane.locationText();
}

std::string formatLogicalType(const BitLaneType& lane) {
    return Port::formatted("%s_S%ld", std::string(lane.memoryType->name), lane.width());
}

}  // namespace memmerge
