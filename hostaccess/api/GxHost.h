// What HvScanio and HvScanioGx ask of the program that loads them, the graphical host: its strings and
// arrays, and four functions that the host defines and exports (link it with -rdynamic).
//
// The libraries look for a function by its name when they need it, so a program defines only those that its
// calls use. A call that misses one gives HVSCANIO_NOT_POSSIBLE.
#ifndef GXHOST_H
#define GXHOST_H

#include <stddef.h>
#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif
#pragma GCC visibility push(default)

// Strings and arrays belong to the host and are passed as handles. A handle points to the pointer to a block,
// so that the block can move when it is resized: (*array)->count.

typedef struct GxHostStringBlock {
    int32_t count;
    char elements[];  // need no zero byte at their end
} * *GxHostString;

typedef struct GxHostByteBlock {
    int32_t count;
    uint8_t elements[];
} * *GxHostByteArray;

typedef struct GxHostWordBlock {
    int32_t count;
    uint32_t elements[];
} * *GxHostWordArray;

typedef struct GxHostStringArrayBlock {
    int32_t count;
    GxHostString elements[];  // from byte 8 on
} * *GxHostStringArray;

// A handle to a new block of so many bytes, or null. Needed for lists of owner texts.
void** GxHost_newHandle(size_t size);

// Gives a handle back, with its block. Needed for lists of owner texts.
void GxHost_disposeHandle(void** handle);

enum GxHostElementType {
    GXHOST_UINT32 = 1,
    GXHOST_UINT64 = 2  // also handles
};

// Makes room for `count` elements behind the array's count, which it needn't set. `dimensions` is always 1.
// The block may move, or be null before, but *handle must stay. Answers 0, or an error code of the host's,
// which the libraries pass on as it is. Needed for block reads and for lists of owner texts.
int32_t GxHost_resizeArray(int32_t elementType, int32_t dimensions, void*** handle, int32_t count);

// Closes a reference and answers 0.
typedef int32_t (*GxHostCleanUp)(uint32_t reference);

enum GxHostCleanUpMode { GXHOST_CLEANUP_REMOVE = 0, GXHOST_CLEANUP_REGISTER = 2 };

// Registers a procedure that the host is to call when whoever opened the reference stops without closing it,
// or removes it again. Answers 1 on success. Removals also come from inside such a procedure, and for
// references that are still open when a library is unloaded or the process ends. Needed for HvScanio_Open,
// HvScanio_Close and for HvScanioGx.
int32_t GxHost_setCleanUp(GxHostCleanUp procedure, uint32_t reference, int32_t mode);

#pragma GCC visibility pop
#ifdef __cplusplus
}
#endif

#endif
