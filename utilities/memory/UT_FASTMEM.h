#pragma once

#include <cstddef>
#include <functional>
#include <list>
#include <map>

#include "platform/Export.h"

// Memory for the objects of one class that come by the million. Its slots are carved from large blocks, and a
// slot that was given back serves the next object.
//
// That is so when the environment asked for it before the program started (DOR_MEMPOOL_ON or
// DOR_FST_MEMPOOL_ON). Otherwise each slot is an allocation of its own.
//
// One thread at a time uses a pool.
class DORVEL_API UT_FASTMEM {
public:
    // The name, which may be null, is kept as a pointer.
    UT_FASTMEM(unsigned objectSize, unsigned slotsPerBlock, const char* className);
    // Takes the blocks away from objects that still live in them.
    ~UT_FASTMEM();
    UT_FASTMEM(const UT_FASTMEM&) = delete;
    UT_FASTMEM& operator=(const UT_FASTMEM&) = delete;

    void* getnewptr();
    // A block is released with its last slot, but for the pool's last block. A slot of another pool ends the
    // process; null does nothing.
    void dor_free(void* slot);

    // Shows how the blocks are used: of this pool, of all pools.
    void dump() const;
    static void report_usage();

    int fastmem_verify() const { return 0; }
    // Nothing depends on these levels.
    void set_debug_level(int) {}
    static void set_global_debug(int) {}

private:
    struct Block {
        std::byte* start;
        void* firstFree;  // each free slot holds the address of the next one
        std::size_t used;
        std::size_t begun;  // slots from here on were never used
    };
    using Blocks = std::list<Block>;

    void addBlock();
    void bringForwardBlockOf(const void* slot);
    bool isInFirstBlock(const void* slot) const;

    std::size_t slotSize_;
    std::size_t slotsPerBlock_;
    const char* className_;
    Blocks blocks_;  // full ones come last
    std::map<const void*, Blocks::iterator, std::greater<>> byAddress_;
};
