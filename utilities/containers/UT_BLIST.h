#pragma once

#include <cstddef>
#include <cstdint>

#include "platform/Export.h"

// Pointers, never null, in the order in which they were appended: made for programs that hold millions of
// small lists, such as the pins of each block of a netlist. Elements live in blocks of a size that suits the
// list.
//
//     UT_BLIST pins(5);
//     pins.l_append(pin);
//     UT_BLIST_ITER next(&pins);
//     while (void* pin = next.l_next()) use(pin);
//
// UT_BLIST is for any number of elements and blocks of up to 65535, UT_BLISTS for 65535 elements in blocks of
// up to 255. What doesn't fit, and a list that is destroyed while an iterator is on it, ends the process
// with 19.
//
// One thread at a time uses a list and its iterators; different lists don't disturb each other.
template <class Count, class Size>
class DORVEL_API BlockList {
public:
    explicit BlockList(Size blockSize);
    ~BlockList();
    BlockList(const BlockList&) = delete;
    BlockList& operator=(const BlockList&) = delete;

    Count get_count() const { return count_; }
    void l_append(void* element);
    bool l_find(const void* element) const { return find(element); }
    // Takes out the first one of several equal elements. The list stays as large as it was.
    bool l_remove(const void* element);
    void clear();
    // Not available: says so and changes nothing.
    void compress();

    // Of all lists of this kind: how many there are, and the bytes that those made with new, their iterators
    // and all blocks take.
    static unsigned get_total_count();
    static unsigned get_total_mem();

    static void* operator new(std::size_t size);
    static void operator delete(void* list, std::size_t size);

private:
    template <class List>
    friend class BlockListIterator;
    // The block after this one, which the last one closes to a ring, and then its elements; null where there
    // is none.
    using Block = void**;

    static Block next(Block block) { return static_cast<Block>(block[0]); }
    Block first() const { return last_ ? next(last_) : nullptr; }
    std::size_t blockBytes() const { return (1 + std::size_t{blockSize_}) * sizeof(void*); }
    void addBlock();
    void** find(const void* element) const;
    void attachIterator();
    void detachIterator();

    Block last_ = nullptr;
    Count count_ = 0;
    Size blockSize_;
    Size iterators_ = 0;
};

// Elements that are appended or removed meanwhile are met or left out, as it comes.
template <class List>
class DORVEL_API BlockListIterator {
public:
    explicit BlockListIterator(List* list);
    ~BlockListIterator();
    BlockListIterator(const BlockListIterator&) = delete;
    BlockListIterator& operator=(const BlockListIterator&) = delete;

    // Null at the end; it goes on when there are more elements later. In a list that was empty from the
    // beginning that takes a reset() first.
    void* l_next();
    void reset();

    static void* operator new(std::size_t size);
    static void operator delete(void* iterator, std::size_t size);

private:
    List* list_;
    typename List::Block block_;
    decltype(List::blockSize_) index_ = 0;
};

using UT_BLIST = BlockList<std::uint32_t, std::uint16_t>;
using UT_BLISTS = BlockList<std::uint16_t, std::uint8_t>;
using UT_BLIST_ITER = BlockListIterator<UT_BLIST>;
using UT_BLISTS_ITER = BlockListIterator<UT_BLISTS>;

// The same for elements of one class:
//
//     using BLIST_PIN = BlockListOf<Pin, UT_BLIST>;
//     using BLIST_ITER_PIN = BlockListIteratorOf<Pin, UT_BLIST>;
template <class Element, class List>
class BlockListOf : public List {
public:
    using List::List;
    void l_append(Element* element) { List::l_append(element); }
    bool l_find(const Element* element) const { return List::l_find(element); }
    bool l_remove(const Element* element) { return List::l_remove(element); }
};
template <class Element, class List>
class BlockListIteratorOf : public BlockListIterator<List> {
public:
    explicit BlockListIteratorOf(BlockListOf<Element, List>* list) : BlockListIterator<List>(list) {}
    Element* l_next() { return static_cast<Element*>(BlockListIterator<List>::l_next()); }
};

extern template class BlockList<std::uint32_t, std::uint16_t>;
extern template class BlockList<std::uint16_t, std::uint8_t>;
extern template class BlockListIterator<UT_BLIST>;
extern template class BlockListIterator<UT_BLISTS>;
