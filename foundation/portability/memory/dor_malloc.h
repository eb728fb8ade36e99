#pragma once

#include <cstddef>

#include "platform/Export.h"

// The allocator behind records and buffers that cross an exported C boundary. None of these ever
// answers null: when memory runs out the process says so and ends with exit code 19.
// A size of 0 gives a block of its own, too.
extern "C" {
DORVEL_API void* dor_malloc(std::size_t size);
DORVEL_API void* dor_calloc(std::size_t count, std::size_t size);
DORVEL_API void* dor_realloc(void* block, std::size_t size);
DORVEL_API void dor_free(void* block);
}
