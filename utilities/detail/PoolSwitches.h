#pragma once

// How memory for small objects is had. Without pools each object is an allocation of its own, so that memory
// checkers see every one.
//
// The environment decides when the library is loaded: a variable counts when it is set, to whatever value.
struct PoolSwitches {
    bool fixedSize;    // UT_FASTMEM: DOR_MEMPOOL_ON or DOR_FST_MEMPOOL_ON
    bool smallBlocks;  // UT_SM_SMALLMEM: DOR_MEMPOOL_ON or DOR_SM_MEMPOOL_ON
    bool statistics;   // UT_SM_SMALLMEM tells who asks for pools and how they were used: DOR_UT_SM_STATS

    static const PoolSwitches& get();
};
