#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

// Numbers pointers 1, 2, 3 and so on in the order in which they are first asked for; none of them null.
//
// With millions of pointers most of the time goes into fetching memory. So there is one flat table, and the
// first place in it that is looked at is nearly always the right one or next to it.
class PointerNumbers {
public:
    std::uint32_t of(const void* pointer);

private:
    struct Entry {
        const void* pointer = nullptr;
        std::uint32_t number = 0;
    };

    // Where a pointer stands, or the free place for it.
    Entry& placeOf(const void* pointer);
    void grow();

    std::vector<Entry> entries_{64};  // a power of two, at least a quarter of them free
    std::uint32_t count_ = 0;
};
