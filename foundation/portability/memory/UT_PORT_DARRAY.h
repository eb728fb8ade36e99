#pragma once

#include <cstddef>

#include "platform/Export.h"

// A growing array of plain elements, whose size is known at run time only. The caller keeps a pointer
// and gives its address to the constructor; the array lets it point at the first element at all times.
//
//     void* numbers;
//     UT_PORT_DARRAY array(&numbers, sizeof(int), 10, true);
//     *static_cast<int*>(array.getaddr(0)) = 5;
class DORVEL_API UT_PORT_DARRAY {
public:
    // Room grows by whole blocks of `blockSize` elements. With `clear` new elements are zero.
    UT_PORT_DARRAY(void** storage, int elementSize, int blockSize, bool clear);
    // An array can't be copied: this ends the process with a message and exit code 1.
    UT_PORT_DARRAY(const UT_PORT_DARRAY&);
    UT_PORT_DARRAY& operator=(const UT_PORT_DARRAY&) = delete;
    ~UT_PORT_DARRAY();

    int getCount() const { return count_; }

    // The element's place. An index from the count on makes the array that much longer; a negative one
    // ends the process with a message and exit code 19.
    void* getaddr(int index);
    // Makes the array `count` elements long; those that remain keep their values.
    void a_resetnum(int count);

private:
    void reserve(std::size_t count);
    void clear(std::size_t from, std::size_t to);

    void** storage_ = nullptr;
    std::size_t elementSize_ = 1;
    std::size_t blockSize_ = 1;
    std::size_t capacity_ = 0;
    int count_ = 0;
    bool clear_ = false;
};
