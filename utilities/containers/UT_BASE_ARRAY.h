#pragma once

#include <cstddef>

#include "platform/Export.h"

// A growing array of plain elements whose size is known at run time only. It keeps a pointer of its user's
// directed at the elements, so that they can be read directly. A class for one type of element holds that
// pointer:
//
//     class DARRAY_INT : public UT_DARRAY {
//     public:
//         DARRAY_INT() : UT_DARRAY(&storage_, sizeof(int), 10, 0) {}
//         using UT_DARRAY::a_sort;
//         int* numbers() const { return static_cast<int*>(storage_); }
//     private:
//         void* storage_;  // without an initializer: the array has set it already
//     };
//
// UT_DARRAY keeps its elements in one piece, UT_BARRAY in blocks, so that they never move.
//
// An index that can't be one ends the process with 19. One thread at a time uses an array.
class DORVEL_API UT_BASE_ARRAY {
public:
    virtual ~UT_BASE_ARRAY();
    UT_BASE_ARRAY(const UT_BASE_ARRAY&) = delete;
    UT_BASE_ARRAY& operator=(const UT_BASE_ARRAY&) = delete;

    int getCount() const { return count_; }
    // The place of an element. An index from the count on makes the array that much longer.
    virtual void* getaddr(int index) = 0;
    // Makes room for so many elements.
    void reserve(std::size_t count);

protected:
    // Answers less than, equal to or greater than 0 as `a` sorts before, with or after `b`.
    using Compare = int (*)(const void* a, const void* b);

    // With `clear` new elements are zero. Room grows by `growth` elements or more.
    UT_BASE_ARRAY(int elementSize, int growth, unsigned char clear);

    // Sorts the elements from `lo` to `hi`, -1 for the last one, and keeps the order of equal ones.
    // An order that contradicts itself ends the process.
    void a_sort(Compare compare, int lo, int hi);
    void qsort(int lo, int hi, Compare compare);
    // In a sorted array: the first element that is equal to `key`, or -1.
    int a_bsearch(const void* key, Compare compare);
    // Adds a copy before the first element that doesn't sort before it.
    void a_sortadd(const void* key, Compare compare);
    // Makes room for a new element at `index` (`direction` 1), or takes out the element before it (0).
    void a_shift(int index, int direction);
    virtual void a_resetnum(int count);
    // The index of the element at an address, or -1.
    virtual int intgetindex(const void* address) const = 0;
    // All elements in one piece, which the caller frees with dor_free; null when there are none.
    void* a_makearray();
    // Ends the process when there is no such element.
    void testaddr(int index) const;

    // What the kinds of arrays do in their own way. move() takes elements to places that may overlap theirs.
    virtual void makeRoom(std::size_t count) = 0;
    virtual void move(int from, int to, int count) = 0;

    // For getaddr(): makes sure that the element exists. Ends the process with `complaint` when it can't.
    std::size_t include(int index, const char* complaint) {
        if (index < 0 || index >= count_) extend(index, complaint);
        return static_cast<std::size_t>(index);
    }
    void clearmem(void* elements, std::size_t bytes) const;
    std::size_t bytesOf(std::size_t count) const { return count * elementSize_; }

    const std::size_t elementSize_;
    const std::size_t growth_;
    const bool clear_;
    int count_ = 0;

private:
    void extend(int index, const char* complaint);
    int lowerBound(const void* key, Compare compare);
};
