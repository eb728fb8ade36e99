#include "foundation/portability/memory/UT_PORT_DARRAY.h"

#include <algorithm>
#include <cstring>
#include <limits>

#include "foundation/portability/memory/dor_malloc.h"
#include "foundation/portability/messages/Port_MsgManData.h"

UT_PORT_DARRAY::UT_PORT_DARRAY(void** storage, int elementSize, int blockSize, bool clear)
    : storage_(storage),
      elementSize_(std::max(elementSize, 1)),
      blockSize_(std::max(blockSize, 1)),
      clear_(clear) {
    *storage_ = nullptr;
    reserve(blockSize_);
}

UT_PORT_DARRAY::UT_PORT_DARRAY(const UT_PORT_DARRAY&) {
    PORT_MESSAGE("Portability").issueFatal(1, "Copy constructor not allowed\n");
}

UT_PORT_DARRAY::~UT_PORT_DARRAY() {
    dor_free(*storage_);
    *storage_ = nullptr;
}

void* UT_PORT_DARRAY::getaddr(int index) {
    if (index < 0 || index == std::numeric_limits<int>::max()) {
        PORT_MESSAGE("Portability").issueFatal(19, "Bad index.\n");
    }
    if (index >= count_) a_resetnum(index + 1);
    return static_cast<char*>(*storage_) + index * elementSize_;
}

void UT_PORT_DARRAY::a_resetnum(int count) {
    if (count < 0) PORT_MESSAGE("Portability").issueFatal(19, "Bad index.\n");
    const auto wanted = static_cast<std::size_t>(count);
    if (wanted > capacity_) reserve(std::max(wanted, capacity_ + capacity_ / 2));
    if (clear_ && count < count_) clear(wanted, count_);
    count_ = count;
}

void UT_PORT_DARRAY::reserve(std::size_t count) {
    const std::size_t before = capacity_;
    capacity_ = (count + blockSize_ - 1) / blockSize_ * blockSize_;
    *storage_ = dor_realloc(*storage_, capacity_ * elementSize_);
    if (clear_) clear(before, capacity_);
}

void UT_PORT_DARRAY::clear(std::size_t from, std::size_t to) {
    std::memset(static_cast<char*>(*storage_) + from * elementSize_, 0, (to - from) * elementSize_);
}
