#include "platform/process/LazyMemory.h"

#include <sys/mman.h>

namespace platform {

LazyMemory::LazyMemory(std::size_t size, Pieces pieces) {
    if (size == 0) return;
    constexpr int kFlags = MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE;
    void* const memory = ::mmap(nullptr, size, PROT_READ | PROT_WRITE, kFlags, -1, 0);
    if (memory == MAP_FAILED) return;
    if (pieces == Pieces::Large) ::madvise(memory, size, MADV_HUGEPAGE);
    data_ = static_cast<std::uint8_t*>(memory);
    size_ = size;
}

LazyMemory::~LazyMemory() {
    if (data_) ::munmap(data_, size_);
}

}  // namespace platform
