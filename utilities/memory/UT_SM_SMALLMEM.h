#pragma once

#include <memory>

#include "platform/Export.h"

class UT_SM_SMALLMEM_IMP;

// Blocks of memory for many small objects of one size, cut from larger chunks. Any thread may use any pool.
//
// A shared pool serves all who ask for blocks of its size, and keeps its memory for them. A private one gives
// its memory back when it ends, with all blocks that are still in use.
//
// Pools work only when DOR_MEMPOOL_ON or DOR_SM_MEMPOOL_ON is in the environment as the library is loaded;
// otherwise each block is an allocation of its own. With DOR_UT_SM_STATS they tell on standard error who asks
// for them and how they were used.
class DORVEL_API UT_SM_SMALLMEM {
public:
    // A shared pool, for up to 128 bytes, unless `privatePool` is set. `blockSize` is the size of a private
    // pool's chunks, -1 stands for 4000 bytes. The name, which may be null, is for the statistics.
    UT_SM_SMALLMEM(int elementSize, unsigned char privatePool, const char* clientName, int blockSize);
    // A private pool that also gives its memory back whenever no block is in use.
    UT_SM_SMALLMEM(int elementSize, const char* name, int blockSize);
    ~UT_SM_SMALLMEM();
    UT_SM_SMALLMEM(const UT_SM_SMALLMEM&) = delete;
    UT_SM_SMALLMEM& operator=(const UT_SM_SMALLMEM&) = delete;

    void* getmem();  // never null; aligned for types of up to 8 bytes
    void relmem(void* block);
    // Gives the memory of a private pool back, also that of blocks in use unless `onlyWhenUnused`.
    void releasememory(bool onlyWhenUnused);

    // One line on standard error for this pool, or for each one of the process.
    void printstats() const;
    static void printstatsallpools();

private:
    std::unique_ptr<UT_SM_SMALLMEM_IMP> own_;  // null when the pool is shared
    UT_SM_SMALLMEM_IMP& pool_;
};

// The pool of string objects: 16 bytes, shared.
extern DORVEL_API UT_SM_SMALLMEM ut_stringmem;
