#pragma once

#include <cstddef>
#include <cstdint>

// Makes a class take the objects that are made with new from a pool of its own, and count those that live.
// Running out of memory is the status RN_NEW_FAILED. Counted.cpp has a line for each such class.
#define RN_COUNTED()                                               \
    static std::uint32_t total_count;                              \
    static std::uint32_t get_total_count() { return total_count; } \
    static void* operator new(std::size_t size);                   \
    static void operator delete(void* object, std::size_t size)
