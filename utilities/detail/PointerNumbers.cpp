/*
 * Numbers pointers through a hash table that steps on to the next place when one is taken.
 */
#include "utilities/detail/PointerNumbers.h"

#include <bit>
#include <utility>

std::uint32_t PointerNumbers::of(const void* pointer) {
    Entry* entry = &placeOf(pointer);
    // A null pointer marks a free place.
    if (entry->pointer) return entry->number;
    // Of 64 places 48 may be taken; the 49th pointer doubles the table, which moves the entries,
    // so its place is looked up anew.
    if (++count_ > entries_.size() / 4 * 3) {
        grow();
        entry = &placeOf(pointer);
    }
    *entry = {pointer, count_};
    return count_;
}

// The upper bits of the product depend on all bits of the address.
PointerNumbers::Entry& PointerNumbers::placeOf(const void* pointer) {
    constexpr std::uint64_t kGoldenRatio = 0x9E3779B97F4A7C15;
    const std::uint64_t mixed = reinterpret_cast<std::uintptr_t>(pointer) * kGoldenRatio;
    // For 64 places the shift is 57 + 1, which leaves 6 bits: 0 to 63.
    std::size_t i = mixed >> (std::countl_zero(entries_.size()) + 1);
    while (entries_[i].pointer && entries_[i].pointer != pointer) i = (i + 1) & (entries_.size() - 1);
    return entries_[i];
}

void PointerNumbers::grow() {
    const std::vector<Entry> before = std::exchange(entries_, std::vector<Entry>(2 * entries_.size()));
    for (const Entry& entry : before) {
        if (entry.pointer) placeOf(entry.pointer) = entry;
    }
}
