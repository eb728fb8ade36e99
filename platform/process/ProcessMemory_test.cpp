#include "platform/process/ProcessMemory.h"

#include <gtest/gtest.h>
#include <sys/mman.h>

namespace platform {
namespace {

TEST(ProcessMemory, CountsWhatIsMapped) {
    constexpr std::uint64_t kSize = 256 << 20;
    const auto before = virtualMemoryInUse();
    void* block = mmap(nullptr, kSize, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    ASSERT_NE(block, MAP_FAILED);
    EXPECT_GE(virtualMemoryInUse(), before + kSize);
    munmap(block, kSize);
}

}  // namespace
}  // namespace platform
