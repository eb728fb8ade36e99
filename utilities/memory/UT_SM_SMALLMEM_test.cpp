#include "utilities/memory/UT_SM_SMALLMEM.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "utilities/text/UT_STROBJ.h"

namespace {

// What the environment says is read when the library is loaded, so each case runs in a new process.
struct SmallBlocks : testing::Test {
    SmallBlocks() {
        GTEST_FLAG_SET(death_test_style, "threadsafe");
        forget();
    }
    ~SmallBlocks() override {
        forget();
        if (arePooled_) setenv("DOR_MEMPOOL_ON", "", 1);
    }

    static void forget() {
        for (const char* const variable : {"DOR_MEMPOOL_ON", "DOR_SM_MEMPOOL_ON", "DOR_UT_SM_STATS"}) {
            unsetenv(variable);
        }
    }

    static void expect(void (*use)(), const std::string& printed) {
        EXPECT_EXIT((use(), std::exit(testing::Test::HasFailure())), testing::ExitedWithCode(0), printed);
    }

    const bool arePooled_ = std::getenv("DOR_MEMPOOL_ON") != nullptr;
};

void usePrivatePool() {
    UT_SM_SMALLMEM pool(9, "own", -1);
    char* const first = static_cast<char*>(pool.getmem());
    char* const second = static_cast<char*>(pool.getmem());
    std::memset(second, 1, 16);
    pool.printstats();
    std::fprintf(stderr, "apart: %d\n", static_cast<int>(first - second));
    pool.releasememory(true);
    pool.relmem(nullptr);
    pool.relmem(first);
    pool.printstats();
    pool.relmem(second);
    pool.printstats();
}

TEST_F(SmallBlocks, AreCutFromChunks) {
    setenv("DOR_SM_MEMPOOL_ON", "", 1);
    expect(usePrivatePool,
           "SMEM own +\\(SZ:16 BLK:4008 ACT:2 FREE:248 TOTM:4000\\) \\(REL:TRUE  RELZ:TRUE\\)\n"
           "apart: 16\n"
           "SMEM own .*ACT:1 FREE:249.*\n"
           "SMEM own +\\(EMPTY\\)\n$");
}

TEST_F(SmallBlocks, AreAllocationsOfTheirOwnWithoutPools) {
    expect(usePrivatePool, "^SMEM own +\\(EMPTY\\)\napart: .*\nSMEM own +\\(EMPTY\\)\n");
}

TEST_F(SmallBlocks, ComeFromOnePoolForEachSize) {
    setenv("DOR_MEMPOOL_ON", "0", 1);
    setenv("DOR_UT_SM_STATS", "", 1);
    expect(
        [] {
            UT_SM_SMALLMEM a(17, false, "a", -1), b(24, false, nullptr, 5);
            a.getmem();
            b.getmem();
            b.releasememory(false);
            UT_SM_SMALLMEM::printstatsallpools();
        },
        "^SMEM: Shared 16 requested by UT_SM_SMALLMEM\n"
        "SMEM: Shared 17 requested by a\n"
        "SMEM: Shared 24 requested by Unknown client\n"
        "(.*\n)*SMEM SMMEMMGR:24 +\\(SZ:24 BLK:3992 ACT:2 FREE:164 TOTM:3984\\) \\(REL:FALSE  "
        "RELZ:FALSE\\)\n");
    EXPECT_EXIT(UT_SM_SMALLMEM(129, false, "large", -1), testing::ExitedWithCode(255),
                "SMALLMEM: elementsize too large.");
}

TEST_F(SmallBlocks, HaveRoomForLargeElements) {
    setenv("DOR_MEMPOOL_ON", "", 1);
    expect(
        [] {
            UT_SM_SMALLMEM pool(70'000, true, "large", 100);
            std::memset(pool.getmem(), 1, 70'000);
            pool.printstats();
            pool.releasememory(false);
            pool.printstats();
        },
        "SZ:70000 BLK:70008 ACT:1 FREE:0.*\nSMEM large +\\(EMPTY\\)\n");
}

TEST_F(SmallBlocks, ServeManyThreads) {
    setenv("DOR_MEMPOOL_ON", "", 1);
    expect(
        [] {
            std::vector<std::thread> threads;
            for (int i = 0; i < 4; ++i) {
                threads.emplace_back([i] {
                    for (int round = 0; round < 1000; ++round) {
                        UT_SM_SMALLMEM shared(16, false, "shared", -1), own(16, true, nullptr, -1);
                        void* const blocks[] = {shared.getmem(), own.getmem()};
                        const auto text = std::make_unique<UT_STROBJ>("text");
                        for (void* block : blocks) std::memset(block, i, 16);
                        EXPECT_STREQ(text->c_str(), "text");
                        shared.relmem(blocks[0]);
                    }
                });
            }
            for (auto& thread : threads) thread.join();
            ut_stringmem.printstats();
        },
        "ACT:0 ");
}

}  // namespace
