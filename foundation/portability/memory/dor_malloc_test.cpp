#include "foundation/portability/memory/dor_malloc.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <cstdint>
#include <cstring>

#include "platform/process/ProcessMemory.h"
#include "tests/support/TestConsole.h"

namespace {

TEST(CommonAllocator, AnswersABlockForEverySize) {
    void* empty = dor_malloc(0);
    EXPECT_NE(empty, nullptr);
    auto* grown = static_cast<char*>(dor_realloc(empty, 100));
    std::memset(grown, 'x', 100);
    grown = static_cast<char*>(dor_realloc(grown, 2));
    EXPECT_EQ(grown[1], 'x');
    void* none = dor_realloc(grown, 0);
    EXPECT_NE(none, nullptr);
    dor_free(none);
    dor_free(nullptr);
}

TEST(CommonAllocator, EndsTheProcessWhenMemoryRunsOut) {
    const auto message =
        "A Dorvel application has run out of memory, the current memory usage is:  [1-9][0-9]* kb";
    EXPECT_EXIT(dor_malloc(SIZE_MAX / 2), testing::ExitedWithCode(19), message);
    EXPECT_EXIT(dor_calloc(SIZE_MAX / 2, 4), testing::ExitedWithCode(19), message);
}

// The allocators of the sanitizers don't heed the limit.
#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)
TEST(CommonAllocator, KeepsMemoryForTheLastMessage) {
    const auto useItUp = [] {
        const TestConsole console;
        const rlim_t most = platform::virtualMemoryInUse() + (50 << 20);
        const rlimit limit{most, most};
        ::setrlimit(RLIMIT_AS, &limit);
        for (;;) dor_malloc(100);
    };
    EXPECT_EXIT(useItUp(), testing::ExitedWithCode(19),
                "^ERROR:Portability - A Dorvel application has run out of memory");
}
#endif

}  // namespace
