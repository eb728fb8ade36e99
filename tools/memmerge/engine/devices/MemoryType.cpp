/*
 * Looks up memory types by name and tells the parity bits and the list of widths of a type.
 */
#include "tools/memmerge/engine/devices/MemoryType.h"

#include <algorithm>

#include "platform/bytes/Letters.h"

namespace memmerge {
namespace {

constexpr std::int64_t kBitsWithOneParityBit = 9;

// The order decides: a name is taken from the first list that has it, so RAMB16 comes from
// kTornel2.
constexpr std::span<const MEMORYType> kGeneralLists[] = {blockRams::kTornel, blockRams::kTornel2,
                                                         blockRams::kTornel5, blockRams::kSmall};

}  // namespace

std::optional<unsigned> MEMORYType::parityBitsAt(std::int64_t width) const {
    // Zeros fill the unused end of widths, so a width of 0 would be found there.
    if (width == 0 || std::ranges::count(widths, width) == 0) return std::nullopt;
    // Width 36 has 36 / 9 = 4 parity bits; 4 has none.
    return parityFlag && width % kBitsWithOneParityBit == 0 ? width / kBitsWithOneParityBit : 0;
}

std::string MEMORYType::widthsText() const {
    std::string text;
    for (const std::int32_t width : widths) {
        // The first 0 ends the list.
        if (width == 0) break;
        if (!text.empty()) text += isBlockRam() ? ", " : " ";
        text += std::to_string(width);
    }
    return text;
}

const MEMORYType* findMemoryTypeByName(std::span<const MEMORYType> types, std::string_view name) {
    const auto found = std::ranges::find_if(
        types, [name](const MEMORYType& type) { return platform::equalWithoutCase(type.name, name); });
    return found == types.end() ? nullptr : &*found;
}

const MEMORYType* findGeneralMemoryType(std::string_view name) {
    for (const auto types : kGeneralLists) {
        if (const MEMORYType* const type = findMemoryTypeByName(types, name)) return type;
    }
    return nullptr;
}

}  // namespace memmerge
