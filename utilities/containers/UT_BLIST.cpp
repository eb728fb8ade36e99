/*
 * Keeps the blocks of a list in a ring and only a pointer to the last one, whose link leads to the
 * first, so both ends are at hand. A null slot is a free one: l_remove leaves gaps that walking
 * skips. Iterators register with their list, which then empties its blocks instead of freeing them
 * and refuses to be destroyed. Lists and iterators made with new come from pools, and totals are
 * shared by all lists of a kind.
 */
#include "utilities/containers/UT_BLIST.h"

#include <algorithm>
#include <atomic>
#include <new>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "utilities/detail/SharedPool.h"

namespace {

// The members of UT_BLIST fill the 16 bytes exactly (8 + 4 + 2 + 2), so one more would break this.
// Those of UT_BLISTS take 12, rounded up to 16.
static_assert(sizeof(UT_BLIST) == 16 && sizeof(UT_BLISTS) == 16, "netlists hold them by the million");

struct Totals {
    std::atomic<unsigned> lists = 0;
    std::atomic<std::size_t> memory = 0;
};
// One for each kind of list. constinit makes them ready before static lists are constructed, and
// they are atomic because lists in different threads change them.
template <class List>
constinit Totals totalsOf;

struct PoolShape {
    unsigned slotsPerBlock;
    const char* className;
};
template <class Object>
constexpr PoolShape kPoolShape;
template <>
constexpr PoolShape kPoolShape<UT_BLIST> = {800, "UT_BLIST"};
template <>
constexpr PoolShape kPoolShape<UT_BLISTS> = {3000, "UT_BLISTS"};
template <>
constexpr PoolShape kPoolShape<UT_BLIST_ITER> = {5, "UT_BLIST_ITER"};
template <>
constexpr PoolShape kPoolShape<UT_BLISTS_ITER> = {5, "UT_BLISTS_ITER"};

// Never destroyed: lists may outlive all other static objects.
template <class Object>
SharedPool& poolOf() {
    constexpr PoolShape shape = kPoolShape<Object>;
    static auto& pool = *new SharedPool(sizeof(Object), shape.slotsPerBlock, shape.className);
    return pool;
}

[[noreturn]] void refuse(const char* reason) { PORT_MESSAGE("Utilities").issueFatal(19, reason); }

}  // namespace

// A block size of 0 becomes 1, as l_append would otherwise write behind a block without slots.
template <class Count, class Size>
BlockList<Count, Size>::BlockList(Size blockSize) : blockSize_(std::max<Size>(blockSize, 1)) {
    ++totalsOf<BlockList>.lists;
}

template <class Count, class Size>
BlockList<Count, Size>::~BlockList() {
    if (iterators_ > 0) refuse("Cannot destroy list with iterators.\n");
    clear();
    --totalsOf<BlockList>.lists;
}

template <class Count, class Size>
void BlockList<Count, Size>::l_append(void* element) {
    if (!element) return;
    // Count wraps to 0 when it is full: for a UT_BLISTS at element 65536.
    if (++count_ == 0) refuse("Maximum element count exceeded.\n");
    // Looks from the end of the last block for its last element. The new one goes behind it, so
    // free slots at the end are used again, but gaps before other elements are not, which keeps
    // the order. Slot 0 is the link, so elements lie at 1 to blockSize_.
    std::size_t used = last_ ? blockSize_ : 0;
    while (used > 0 && !last_[used]) --used;
    if (!last_ || used == blockSize_) {
        addBlock();
        used = 0;
    }
    last_[used + 1] = element;
}

template <class Count, class Size>
void BlockList<Count, Size>::addBlock() {
    const Block block = new (std::nothrow) void*[1 + std::size_t{blockSize_}]();
    if (!block) refuse("UT_BLIST:New failed.\n");
    // The new block takes over the link to the first one, or points to itself when it is alone.
    // This must happen before the old last block is linked to it.
    block[0] = last_ ? last_[0] : block;
    if (last_) last_[0] = block;
    last_ = block;
    totalsOf<BlockList>.memory += blockBytes();
}

template <class Count, class Size>
void** BlockList<Count, Size>::find(const void* element) const {
    // Null marks a free slot, so a search for it would find a gap.
    if (!element || !last_) return nullptr;
    Block block = last_;
    do {
        // Stepping on before looking makes the search start at the first block, so it finds the
        // earliest of equal elements.
        block = next(block);
        void** const end = block + 1 + blockSize_;
        void** const found = std::find(block + 1, end, element);
        if (found != end) return found;
    } while (block != last_);
    return nullptr;
}

template <class Count, class Size>
bool BlockList<Count, Size>::l_remove(const void* element) {
    void** const place = find(element);
    if (!place) return false;
    *place = nullptr;
    --count_;
    return true;
}

// Iterators need the blocks that they stand on.
template <class Count, class Size>
void BlockList<Count, Size>::clear() {
    count_ = 0;
    if (!last_) return;
    Block block = first();
    for (bool isLast = false; !isLast;) {
        // This and the following block must be read before the block is deleted.
        isLast = block == last_;
        const Block following = next(block);
        if (iterators_ > 0) {
            std::fill_n(block + 1, blockSize_, nullptr);
        } else {
            delete[] block;
            totalsOf<BlockList>.memory -= blockBytes();
        }
        block = following;
    }
    // With iterators the emptied ring stays. l_append then starts at the front of the last block,
    // and the blocks before it stay empty until a clear() without iterators frees them.
    if (iterators_ == 0) last_ = nullptr;
}

template <class Count, class Size>
void BlockList<Count, Size>::compress() {
    constexpr bool isSmall = sizeof(Count) == 2;
    if (iterators_ > 0) {
        refuse(isSmall ? "Cannot compress lists with iterators.\n"
                       : "Cannot compress list with iterators.\n");
    }
    PORT_MESSAGE("Utilities").issueInternal("List compression not yet implemented.\n");
}

template <class Count, class Size>
void BlockList<Count, Size>::attachIterator() {
    if (++iterators_ == 0) refuse("Maximum iterator count exceeded.\n");
}

template <class Count, class Size>
void BlockList<Count, Size>::detachIterator() {
    if (iterators_-- == 0) refuse("Iterator count underflow.\n");
}

template <class Count, class Size>
unsigned BlockList<Count, Size>::get_total_count() {
    return totalsOf<BlockList>.lists;
}

template <class Count, class Size>
unsigned BlockList<Count, Size>::get_total_mem() {
    return static_cast<unsigned>(totalsOf<BlockList>.memory);
}

template <class Count, class Size>
void* BlockList<Count, Size>::operator new(std::size_t size) {
    totalsOf<BlockList>.memory += size;
    // Slots of the pool have room for a plain list only, so a larger derived class goes to the
    // heap. operator delete makes the same choice from the same size.
    return size > sizeof(BlockList) ? ::operator new(size) : poolOf<BlockList>().take();
}

template <class Count, class Size>
void BlockList<Count, Size>::operator delete(void* list, std::size_t size) {
    totalsOf<BlockList>.memory -= size;
    if (size > sizeof(BlockList)) return ::operator delete(list);
    poolOf<BlockList>().giveBack(list);
}

template <class List>
BlockListIterator<List>::BlockListIterator(List* list) : list_(list), block_(list->first()) {
    list_->attachIterator();
}

template <class List>
BlockListIterator<List>::~BlockListIterator() {
    list_->detachIterator();
}

template <class List>
void BlockListIterator<List>::reset() {
    block_ = list_->first();
    index_ = 0;
}

template <class List>
void* BlockListIterator<List>::l_next() {
    while (block_) {
        // index_ is the slot of the element returned last, or 0 before the first one, so counting
        // up before reading also skips the link.
        for (std::size_t i = index_; i < list_->blockSize_;) {
            if (void* const element = block_[++i]) {
                index_ = static_cast<decltype(index_)>(i);
                return element;
            }
        }
        // Stays on the last block with index_ unchanged, so a later call finds what has been
        // appended behind it since.
        if (block_ == list_->last_) break;
        block_ = List::next(block_);
        index_ = 0;
    }
    return nullptr;
}

template <class List>
void* BlockListIterator<List>::operator new(std::size_t size) {
    totalsOf<List>.memory += size;
    return size > sizeof(BlockListIterator) ? ::operator new(size) : poolOf<BlockListIterator>().take();
}

template <class List>
void BlockListIterator<List>::operator delete(void* iterator, std::size_t size) {
    totalsOf<List>.memory -= size;
    if (size > sizeof(BlockListIterator)) return ::operator delete(iterator);
    poolOf<BlockListIterator>().giveBack(iterator);
}

// The members are defined only in this file, so another pair of Count and Size would need its own
// line here, and its own pool shape.
template class BlockList<std::uint32_t, std::uint16_t>;
template class BlockList<std::uint16_t, std::uint8_t>;
template class BlockListIterator<UT_BLIST>;
template class BlockListIterator<UT_BLISTS>;
