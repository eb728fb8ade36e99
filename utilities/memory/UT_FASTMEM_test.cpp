#include "utilities/memory/UT_FASTMEM.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <set>
#include <vector>

#include "tests/support/TestMessages.h"

namespace {

// Pools are switched on before the program starts, so these tests run in a program of their own.
struct ObjectPool : testing::Test {
    static void SetUpTestSuite() { testing::FLAGS_gtest_death_test_style = "threadsafe"; }
    static void TearDownTestSuite() { testing::FLAGS_gtest_death_test_style = "fast"; }
    ~ObjectPool() override { ::unsetenv("DOR_FST_MEMPOOL_ON"); }

    const int switchedOn_ = ::setenv("DOR_FST_MEMPOOL_ON", "", 1);
};

[[noreturn]] void takeShowAndExit(UT_FASTMEM pool, int take, int giveBack) {
    std::vector<void*> slots;
    for (int i = 0; i < take; ++i) slots.push_back(pool.getnewptr());
    for (int i = 0; i < giveBack; ++i) pool.dor_free(slots[i]);
    const Port::TestMessages messages;
    pool.dump();
    std::fputs(messages.text().c_str(), stderr);
    std::exit(0);
}

TEST_F(ObjectPool, TakesAndReleasesBlocksAsNeeded) {
    EXPECT_EXIT(takeShowAndExit({20, 4, "Thing"}, 5, 0), testing::ExitedWithCode(0),
                "classname  = Thing\n.*elem_size  = 24\n.*elem_cnt   = 4\n.*block_size = 96\n"
                "   Block 0:  num_used = 1\n   Block 1:  num_used = 4\n   Total used:  5 / 8 .62%.");
    EXPECT_EXIT(takeShowAndExit({8, 2, nullptr}, 5, 5), testing::ExitedWithCode(0),
                "classname  = NULL\n(.*\n){3}   Block 0:  num_used = 0\n   Total used:  0 / 2 ");
}

[[noreturn]] void takeManyAndExit() {
    UT_FASTMEM pool(16, 7, "");
    std::vector<void*> slots;
    for (unsigned i = 0; i < 5000; ++i) {
        slots.push_back(std::memset(pool.getnewptr(), 0xFF, 16));
        std::swap(slots.back(), slots[i * 7919 % slots.size()]);
        if (i % 3 != 0) continue;
        pool.dor_free(slots.back());
        slots.pop_back();
    }
    const bool distinct = std::set(slots.begin(), slots.end()).size() == slots.size();
    for (void* slot : slots) pool.dor_free(slot);
    std::exit(distinct ? 0 : 1);
}

TEST_F(ObjectPool, NeverGivesOneSlotTwice) { EXPECT_EXIT(takeManyAndExit(), testing::ExitedWithCode(0), ""); }

TEST_F(ObjectPool, RefusesForeignSlots) {
    int foreign;
    UT_FASTMEM pool(8, 0, "");
    EXPECT_EXIT(pool.dor_free(&foreign), testing::ExitedWithCode(19), "memory was not allocated");
    EXPECT_EXIT((pool.getnewptr(), pool.dor_free(&foreign)), testing::ExitedWithCode(19), "not in list");
}

TEST_F(ObjectPool, IsSwitchedOnByTheEnvironmentOfTheProgram) {
    ::unsetenv("DOR_FST_MEMPOOL_ON");
    const struct {
        const char *variable, *shown;
    } cases[] = {
        {"DOR_FST_MEMPOOL_ON", "num_used = 1"},
        {"DOR_MEMPOOL_ON", "num_used = 1"},
        {"DOR_SM_MEMPOOL_ON", "   No blocks allocated."},
    };
    for (const auto& [variable, shown] : cases) {
        ::setenv(variable, "0", 1);
        EXPECT_EXIT(takeShowAndExit({8, 2, ""}, 1, 0), testing::ExitedWithCode(0), shown) << variable;
        ::unsetenv(variable);
    }
}

TEST_F(ObjectPool, AllocatesEachSlotWhenItIsSwitchedOnTooLate) {
    const Port::TestMessages messages;
    UT_FASTMEM pool(20, 4, "Thing");
    pool.dor_free(pool.getnewptr());
    pool.dor_free(nullptr);
    UT_FASTMEM::report_usage();
    EXPECT_NE(messages.text().find("= Thing\n"), std::string::npos);
    EXPECT_NE(messages.text().find("   No blocks allocated.\n"), std::string::npos);
}

}  // namespace
