#include "utilities/containers/UT_BASE_ARRAY.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <vector>

#include "foundation/portability/memory/dor_malloc.h"
#include "foundation/portability/messages/Port_MsgManData.h"

namespace {

constexpr std::size_t kSmallestGrowth = 40;  // bytes

std::size_t growthOf(int elementSize, int growth) {
    const auto size = static_cast<std::size_t>(std::max(elementSize, 1));
    const auto wanted = static_cast<std::size_t>(std::max(growth, 0));
    return size * wanted < kSmallestGrowth ? std::max<std::size_t>(kSmallestGrowth / size, 1) : wanted;
}

}  // namespace

UT_BASE_ARRAY::UT_BASE_ARRAY(int elementSize, int growth, unsigned char clear)
    : elementSize_(static_cast<std::size_t>(std::max(elementSize, 1))),
      growth_(growthOf(elementSize, growth)),
      clear_(clear) {}

UT_BASE_ARRAY::~UT_BASE_ARRAY() = default;

void UT_BASE_ARRAY::reserve(std::size_t count) {
    makeRoom(std::min<std::size_t>(count, std::numeric_limits<int>::max()));
}

void UT_BASE_ARRAY::extend(int index, const char* complaint) {
    if (index < 0 || index == std::numeric_limits<int>::max()) {
        PORT_MESSAGE("Utilities").issueFatal(19, complaint);
    }
    reserve(static_cast<std::size_t>(index) + 1);
    count_ = index + 1;
}

void UT_BASE_ARRAY::a_sort(Compare compare, int lo, int hi) {
    if (count_ == 0) return;
    if (hi == -1) hi = count_ - 1;
    qsort(lo, hi, compare);
    for (int i = lo + 1; i <= hi; ++i) {
        if (compare(getaddr(i - 1), getaddr(i)) > 0) {
            PORT_MESSAGE("Utilities").issueFatal(19, "Sort produced an unsorted list.\n");
        }
    }
}

void UT_BASE_ARRAY::qsort(int lo, int hi, Compare compare) {
    if (lo >= hi) return;
    testaddr(lo);
    testaddr(hi);
    const auto count = static_cast<std::size_t>(hi - lo) + 1;
    std::vector<char> copies(bytesOf(count));
    std::vector<const char*> order;
    order.reserve(count);
    for (std::size_t i = 0; i < count; ++i) {
        char* const copy = copies.data() + bytesOf(i);
        std::memcpy(copy, getaddr(lo + static_cast<int>(i)), elementSize_);
        order.push_back(copy);
    }
    std::ranges::stable_sort(order, [=](const char* a, const char* b) { return compare(a, b) < 0; });
    for (const char* element : order) std::memcpy(getaddr(lo++), element, elementSize_);
}

int UT_BASE_ARRAY::lowerBound(const void* key, Compare compare) {
    int lo = 0;
    for (int hi = count_; lo < hi;) {
        const int middle = lo + (hi - lo) / 2;
        if (compare(key, getaddr(middle)) > 0) {
            lo = middle + 1;
        } else {
            hi = middle;
        }
    }
    return lo;
}

int UT_BASE_ARRAY::a_bsearch(const void* key, Compare compare) {
    const int index = lowerBound(key, compare);
    return index < count_ && compare(key, getaddr(index)) == 0 ? index : -1;
}

void UT_BASE_ARRAY::a_sortadd(const void* key, Compare compare) {
    const auto* const bytes = static_cast<const char*>(key);
    const std::vector<char> copy(bytes, bytes + elementSize_);  // the key may be an element, which moves
    const int index = lowerBound(key, compare);
    a_shift(index, 1);
    std::memcpy(getaddr(index), copy.data(), elementSize_);
}

void UT_BASE_ARRAY::a_shift(int index, int direction) {
    if (direction > 0 && index >= 0 && index <= count_) {
        const int behind = count_ - index;
        getaddr(count_);
        move(index, index + 1, behind);
    } else if (direction <= 0 && index >= 1 && index <= count_) {
        move(index, index - 1, count_ - index);
        a_resetnum(count_ - 1);
    }
}

void UT_BASE_ARRAY::a_resetnum(int count) {
    if (count > count_) getaddr(count - 1);
    for (int i = std::max(count, 0); clear_ && i < count_; ++i) clearmem(getaddr(i), elementSize_);
    count_ = std::max(count, 0);
}

void* UT_BASE_ARRAY::a_makearray() {
    if (count_ == 0) return nullptr;
    auto* const copy = static_cast<char*>(dor_malloc(bytesOf(static_cast<std::size_t>(count_))));
    for (int i = 0; i < count_; ++i) {
        std::memcpy(copy + bytesOf(static_cast<std::size_t>(i)), getaddr(i), elementSize_);
    }
    return copy;
}

void UT_BASE_ARRAY::testaddr(int index) const {
    if (index >= 0 && index < count_) return;
    PORT_MESSAGE("Utilities").issueFatal(19, "Element out of range. Use expand.\n");
}

void UT_BASE_ARRAY::clearmem(void* elements, std::size_t bytes) const {
    if (clear_) std::memset(elements, 0, bytes);
}
