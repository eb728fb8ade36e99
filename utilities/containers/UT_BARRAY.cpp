#include "utilities/containers/UT_BARRAY.h"

#include <algorithm>
#include <cstring>
#include <functional>

#include "foundation/portability/memory/dor_malloc.h"

UT_BARRAY::UT_BARRAY(void*** table, int elementSize, int growth, unsigned char clear)
    : UT_BASE_ARRAY(elementSize, growth, clear), table_(table) {
    *table_ = nullptr;
    makeRoom(1);
}

UT_BARRAY::~UT_BARRAY() {
    std::for_each_n(*table_, blocks_, dor_free);
    dor_free(*table_);
    *table_ = nullptr;
}

void* UT_BARRAY::getaddr(int index) {
    const std::size_t place = include(index, "Bad expand index.\n");
    return static_cast<char*>((*table_)[place / growth_]) + bytesOf(place % growth_);
}

void UT_BARRAY::makeRoom(std::size_t count) {
    const std::size_t wanted = (count + growth_ - 1) / growth_;
    if (wanted > tableSize_) {
        tableSize_ = std::max(wanted, tableSize_ + tableSize_ / 2);
        *table_ = static_cast<void**>(dor_realloc(*table_, tableSize_ * sizeof **table_));
    }
    for (; blocks_ < wanted; ++blocks_) {
        void* const block = dor_malloc(bytesOf(growth_));
        clearmem(block, bytesOf(growth_));
        (*table_)[blocks_] = block;
    }
}

void UT_BARRAY::move(int from, int to, int count) {
    for (int i = 0; i < count; ++i) {
        const int next = to < from ? i : count - 1 - i;
        std::memcpy(getaddr(to + next), getaddr(from + next), elementSize_);
    }
}

int UT_BARRAY::intgetindex(const void* address) const {
    const std::less<const void*> before;
    for (std::size_t block = 0; block * growth_ < static_cast<std::size_t>(count_); ++block) {
        const char* const start = static_cast<const char*>((*table_)[block]);
        if (before(address, start) || !before(address, start + bytesOf(growth_))) continue;
        const auto distance = static_cast<std::size_t>(static_cast<const char*>(address) - start);
        return static_cast<int>(block * growth_ + distance / elementSize_);
    }
    return -1;
}
