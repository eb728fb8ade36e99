#include "platform/process/LazyMemory.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

namespace platform {
namespace {

TEST(LazyMemory, TakesMemoryOnlyForWhatIsWritten) {
    const auto kilobytes = [] {
        rusage usage{};
        ::getrusage(RUSAGE_SELF, &usage);
        return usage.ru_maxrss;
    };
    const auto before = kilobytes();
    LazyMemory memory(1 << 30);
    ASSERT_EQ(memory.size(), 1u << 30);
    memory.data()[0] = memory.data()[memory.size() - 1] = 1;
    EXPECT_LT(kilobytes() - before, 100'000);
    memory = {};
    EXPECT_EQ(memory.data(), nullptr);
    EXPECT_EQ(LazyMemory(std::size_t{1} << 60).size(), 0u);
}

}  // namespace
}  // namespace platform
