#pragma once

#include <cstdlib>

class UT_SORT {
public:
    // Sorts `count` records of `size` bytes in place; equal ones may change their order. `compare` answers a
    // negative number, 0 or a positive one as its first record sorts before, with or after the second.
    // False when there is nothing to sort.
    static bool qsort(char* base, int count, int size, int (*compare)(const void*, const void*)) {
        if (count < 2) return false;
        std::qsort(base, count, size, compare);
        return true;
    }
};
