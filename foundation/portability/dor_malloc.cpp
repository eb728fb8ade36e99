/*
 * Wraps the C heap functions so that the allocating ones never return null: when memory runs out,
 * present() prints a message and ends the program with status 19.
 */
#include "foundation/portability/dor_malloc.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

namespace {

void* present(void* block) {
    if (block) return block;
    std::fputs("A Dorvel application has run out of memory\n", stderr);
    std::exit(19);
}

}  // namespace

// malloc(0) may return null without any shortage, which present() would take for one, so the size
// is at least 1.
void* dor_malloc(std::size_t size) { return present(std::malloc(std::max<std::size_t>(size, 1))); }
void* dor_calloc(std::size_t count, std::size_t size) { return present(std::calloc(std::max<std::size_t>(count, 1), std::max<std::size_t>(size, 1))); }
void* dor_realloc(void* block, std::size_t size) { return present(std::realloc(block, std::max<std::size_t>(size, 1))); }
void dor_free(void* block) { std::free(block); }
