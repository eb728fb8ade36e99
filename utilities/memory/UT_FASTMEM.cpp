/*
 * Hands out slots of one size, cut from larger blocks. Blocks with a free slot stand before the
 * full ones in blocks_, so getnewptr looks at the first block alone, and dor_free moves the block
 * of the returned slot to the front. With the fixedSize switch off, both pass straight through to
 * the general allocator. Each pool is also listed in a registry while it lives, from which
 * report_usage prints them all.
 */
#include "utilities/memory/UT_FASTMEM.h"

#include <algorithm>
#include <mutex>
#include <vector>

#include "foundation/portability/memory/dor_malloc.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "utilities/detail/PoolSwitches.h"

namespace {

struct Registry {
    std::mutex mutex;
    std::vector<const UT_FASTMEM*> pools;
};

// Never destroyed: pools may outlive all other static objects.
Registry& registry() {
    static auto& registry = *new Registry;
    return registry;
}

}  // namespace

// Sizes are rounded up to a multiple of 8, so 20 becomes 24, and are at least that of a pointer,
// because a free slot stores the link to the next one.
UT_FASTMEM::UT_FASTMEM(unsigned objectSize, unsigned slotsPerBlock, const char* className)
    : slotSize_(std::max<std::size_t>((std::size_t{objectSize} + 7) / 8 * 8, sizeof(void*))),
      slotsPerBlock_(std::max(slotsPerBlock, 1u)),
      className_(className) {
    const std::lock_guard guard(registry().mutex);
    registry().pools.push_back(this);
}

UT_FASTMEM::~UT_FASTMEM() {
    const std::lock_guard guard(registry().mutex);
    // Leaving the list under the lock keeps report_usage from reading a pool whose blocks are
    // being freed.
    std::erase(registry().pools, this);
    for (const Block& block : blocks_) ::dor_free(block.start);
}

void* UT_FASTMEM::getnewptr() {
    if (!PoolSwitches::get().fixedSize) return dor_malloc(slotSize_);
    if (blocks_.empty() || blocks_.front().used == slotsPerBlock_) addBlock();
    Block& block = blocks_.front();
    void* slot = block.firstFree;
    if (slot) {
        block.firstFree = *static_cast<void**>(slot);
    } else {
        // No freed slot is waiting, so begun equals used, which is below slotsPerBlock_ here, and
        // the new slot lies inside the block.
        slot = block.start + slotSize_ * block.begun++;
    }
    if (++block.used == slotsPerBlock_) blocks_.splice(blocks_.end(), blocks_, blocks_.begin());
    return slot;
}

void UT_FASTMEM::addBlock() {
    auto* const start = static_cast<std::byte*>(dor_malloc(slotSize_ * slotsPerBlock_));
    blocks_.push_front({start, nullptr, 0, 0});
    // List iterators survive splice, so this entry stays valid while the block moves.
    byAddress_[start] = blocks_.begin();
}

void UT_FASTMEM::dor_free(void* slot) {
    if (!slot) return;
    // The switch must stand as it did when the slot was obtained, or the slot goes back to the
    // wrong allocator.
    if (!PoolSwitches::get().fixedSize) return ::dor_free(slot);
    if (blocks_.empty()) {
        PORT_MESSAGE("Utilities").issueFatal(19, "Unable to free as memory was not allocated.\n");
    }
    if (!isInFirstBlock(slot)) bringForwardBlockOf(slot);
    Block& block = blocks_.front();
    *static_cast<void**>(slot) = block.firstFree;
    // The link overwrites the first bytes of the slot, so its content is lost from here on.
    block.firstFree = slot;
    // The last block stays even when empty, which spares a new one when a single object comes and
    // goes.
    if (--block.used > 0 || blocks_.size() == 1) return;
    // block refers into the list, so its start must be used before pop_front.
    byAddress_.erase(block.start);
    ::dor_free(block.start);
    blocks_.pop_front();
}

void UT_FASTMEM::bringForwardBlockOf(const void* slot) {
    const auto found = byAddress_.lower_bound(slot);  // the last block that begins before it
    if (found != byAddress_.end()) blocks_.splice(blocks_.begin(), blocks_, found->second);
    // The block found may end before the slot, so its range must still be checked.
    if (isInFirstBlock(slot)) return;
    PORT_MESSAGE("Utilities").issueFatal(19, "Tried to delete a pointer not in list.\n");
}

bool UT_FASTMEM::isInFirstBlock(const void* slot) const {
    const std::byte* const start = blocks_.front().start;
    // std::less orders pointers into unrelated blocks, for which a plain < promises no result.
    return !std::less<>()(slot, start) && std::less<>()(slot, start + slotSize_ * slotsPerBlock_);
}

void UT_FASTMEM::dump() const {
    const auto show = [](const char* format, auto... values) {
        PORT_MESSAGE("Utilities").issueStatus(format, values...);
    };
    show("UT_FASTMEM::classname  = %s\n", className_ ? className_ : "NULL");
    show("UT_FASTMEM::elem_size  = %d\n", slotSize_);
    show("UT_FASTMEM::elem_cnt   = %d\n", slotsPerBlock_);
    show("UT_FASTMEM::block_size = %d\n", slotSize_ * slotsPerBlock_);
    if (blocks_.empty()) return show("   No blocks allocated.\n");
    std::size_t used = 0;
    for (int number = 0; const Block& block : blocks_) {
        // The number is the present place in the list and changes as blocks move.
        show("   Block %d:  num_used = %d\n", number++, block.used);
        used += block.used;
    }
    const std::size_t capacity = slotsPerBlock_ * blocks_.size();
    // The percentage is rounded down: 3 of 8 shows 37.
    show("   Total used:  %d / %d (%d%%)\n", used, capacity, 100 * used / capacity);
}

void UT_FASTMEM::report_usage() {
    const std::lock_guard guard(registry().mutex);
    for (const UT_FASTMEM* pool : registry().pools) pool->dump();
}
