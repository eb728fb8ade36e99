#pragma once

#include <cstddef>
#include <map>
#include <mutex>
#include <set>
#include <string>

#include "platform/Export.h"

// A pool behind UT_SM_SMALLMEM, which describes the operations.
class DORVEL_API UT_SM_SMALLMEM_IMP {
public:
    // Only with `release` is memory ever given back: on demand, at the end of the pool and, with
    // `releaseWhenEmpty`, as soon as no block is in use.
    UT_SM_SMALLMEM_IMP(int elementSize, bool release, bool releaseWhenEmpty, const char* name, int blockSize);
    ~UT_SM_SMALLMEM_IMP();
    UT_SM_SMALLMEM_IMP(const UT_SM_SMALLMEM_IMP&) = delete;
    UT_SM_SMALLMEM_IMP& operator=(const UT_SM_SMALLMEM_IMP&) = delete;

    void* getmem();
    void relmem(void* block);
    void releasememory(bool onlyWhenUnused);
    void printstats() const;

private:
    // What a free block and the head of a chunk hold.
    struct Link {
        Link* next;
    };

    static void push(Link*& list, void* memory);
    static void* pop(Link*& list);
    void addChunk();
    void freeChunks();
    void print() const;

    const std::string name_;
    const std::size_t elementSize_;
    const std::size_t chunkSize_;
    const bool release_;
    const bool releaseWhenEmpty_;

    mutable std::mutex lock_;  // guards what follows
    std::size_t active_ = 0;
    Link* free_ = nullptr;
    Link* chunks_ = nullptr;
};

// All pools of the process.
class DORVEL_API UT_SM_MNGR {
public:
    static constexpr int kLargestShared = 128;

    // Lives until the process ends, as shared pools do.
    static UT_SM_MNGR& getmemmngr();

    // The shared pool for blocks of up to `size` bytes, which is at most kLargestShared.
    UT_SM_SMALLMEM_IMP& getmemhandler(int size);

    void addactivehandler(const UT_SM_SMALLMEM_IMP* pool);
    void remactivehandler(const UT_SM_SMALLMEM_IMP* pool);
    // Count the clients; when the last one goes, the statistics are printed if they are on.
    void incnumimps();
    void decnumimps();
    void printstats() const;

private:
    mutable std::recursive_mutex lock_;         // a new pool registers itself
    std::map<int, UT_SM_SMALLMEM_IMP> shared_;  // by the size of their blocks
    std::set<const UT_SM_SMALLMEM_IMP*> pools_;
    int clients_ = 0;
};
