/*
 * Holds the elements in one block that is reallocated in whole steps of growth. The caller's
 * pointer is the only record of where the block lies, so each address is worked out from it anew
 * and is stale once resize() has run.
 */
#include "utilities/containers/UT_DARRAY.h"

#include <algorithm>
#include <cstring>
#include <functional>

#include "foundation/portability/memory/dor_malloc.h"

UT_DARRAY::UT_DARRAY(void** storage, int elementSize, int growth, unsigned char clear)
    : UT_BASE_ARRAY(elementSize, growth, clear), storage_(storage) {
    *storage_ = nullptr;
    // dor_realloc() starts from the null pointer set above, and one step of growth is there from
    // the beginning.
    resize(growth_);
}

UT_DARRAY::~UT_DARRAY() {
    dor_free(*storage_);
    *storage_ = nullptr;
}

void* UT_DARRAY::getaddr(int index) { return at(include(index, "Bad index.\n")); }

// At least by half, so that it takes as long to add an element to a large array as to a small one.
void UT_DARRAY::makeRoom(std::size_t count) {
    // With a growth of 10 and a full capacity of 10, an 11th element asks for 15, which resize()
    // rounds up to 20.
    if (count > capacity_) resize(std::max(count, capacity_ + capacity_ / 2));
}

// To whole steps of growth.
void UT_DARRAY::resize(std::size_t count) {
    const std::size_t before = capacity_;
    // At least one step remains even for a count of 0. The growth is a divisor and must not be 0.
    capacity_ = std::max<std::size_t>((count + growth_ - 1) / growth_, 1) * growth_;
    *storage_ = dor_realloc(*storage_, bytesOf(capacity_));
    if (capacity_ > before) clearmem(at(before), bytesOf(capacity_ - before));
}

void UT_DARRAY::move(int from, int to, int count) {
    // The ranges may overlap, as when a gap is opened or closed. Elements are moved as raw bytes,
    // without constructors.
    std::memmove(at(static_cast<std::size_t>(to)), at(static_cast<std::size_t>(from)),
                 bytesOf(static_cast<std::size_t>(count)));
}

void UT_DARRAY::a_resetnum(int count) {
    UT_BASE_ARRAY::a_resetnum(count);
    const auto needed = static_cast<std::size_t>(count_);
    // With a growth of 10 and a capacity of 40, a count of 20 shrinks the block to 20, while 21
    // leaves it alone.
    if (needed <= capacity_ / 2 && capacity_ > growth_) resize(needed);
}

int UT_DARRAY::intgetindex(const void* address) const {
    // std::less orders even pointers that do not belong to the same block, for which a plain <
    // promises nothing.
    const std::less<const void*> before;
    if (before(address, at(0)) || !before(address, at(capacity_))) return -1;
    const auto distance = static_cast<std::size_t>(static_cast<const char*>(address) - at(0));
    return distance % elementSize_ == 0 ? static_cast<int>(distance / elementSize_) : -1;
}
