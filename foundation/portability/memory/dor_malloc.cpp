#include "foundation/portability/memory/dor_malloc.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <limits>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "platform/process/ProcessMemory.h"

namespace {

constexpr int kOutOfMemory = 19;

// Given back when memory runs out, so that the last message finds some.
std::atomic<void*> reserve = std::malloc(2 << 20);

[[noreturn]] void endWithoutMemory() {
    const auto used = static_cast<int>(
        std::min<std::uint64_t>(platform::virtualMemoryInUse() / 1024, std::numeric_limits<int>::max()));
    if (void* given = reserve.exchange(nullptr)) {
        std::free(given);
        try {
            PORT_MESSAGE("Portability")
                .issueUserFatal(
                    kOutOfMemory,
                    "A Dorvel application has run out of memory, the current memory usage is:  %d kb.\n",
                    used);
        } catch (...) {
            // Not even the message found memory.
        }
    }
    std::fprintf(stderr, "A Dorvel application has run out of memory, the current memory usage is:  %d kb\n",
                 used);
    std::_Exit(kOutOfMemory);
}

void* granted(void* block) {
    if (!block) endWithoutMemory();
    return block;
}

}  // namespace

// The system's allocator may answer null for a size of 0, or free the block.
void* dor_malloc(std::size_t size) { return granted(std::malloc(std::max<std::size_t>(size, 1))); }
void* dor_calloc(std::size_t count, std::size_t size) {
    return granted(count && size ? std::calloc(count, size) : std::calloc(1, 1));
}
void* dor_realloc(void* block, std::size_t size) {
    return granted(std::realloc(block, std::max<std::size_t>(size, 1)));
}
void dor_free(void* block) { std::free(block); }
