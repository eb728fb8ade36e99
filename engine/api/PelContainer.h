// Lists of texts, and texts by name: what functions with a variable number of values take and give.
//
// Create a container, hand its address to the engine function that fills or reads it, delete it. The
// containers are the caller's; no engine function frees one. The functions here take containers by value.
// Given one whose pointer is null they do nothing and answer 0 or null. Texts that they answer stay valid
// until their entry or the container changes. A container is used by one thread at a time.
//
// These functions are in the library PelCore, for clients of the debug server in PelJtagClient.
#ifndef PELCONTAINER_H
#define PELCONTAINER_H

#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif
#pragma GCC visibility push(default)

struct PelCstrHashMap;
struct PelCstrVector;

// Texts by name, in no order. Names are compared exactly.
typedef struct PEL_CSTR_HASH_MAP {
    struct PelCstrHashMap* container;
} PEL_CSTR_HASH_MAP;

// Texts in order.
typedef struct PEL_CSTR_VECTOR {
    struct PelCstrVector* container;
} PEL_CSTR_VECTOR;

PEL_CSTR_HASH_MAP PelContainer_hashmapCStr_new(void);
void PelContainer_hashmapCStr_delete(PEL_CSTR_HASH_MAP map);

PEL_CSTR_HASH_MAP PelContainer_hashmapCStr_copyConstructor(PEL_CSTR_HASH_MAP map);

// Deletes `destination` and answers a copy of `source` to be used in its place:
//     map = PelContainer_hashmapCStr_copyAssign(map, other);
PEL_CSTR_HASH_MAP PelContainer_hashmapCStr_copyAssign(PEL_CSTR_HASH_MAP destination,
                                                      PEL_CSTR_HASH_MAP source);

void PelContainer_hashmapCStr_clear(PEL_CSTR_HASH_MAP map);
uint32_t PelContainer_hashmapCStr_size(PEL_CSTR_HASH_MAP map);

// The text under this name; null when the name isn't there.
const char* PelContainer_hashmapCStr_getCStr(PEL_CSTR_HASH_MAP map, const char* key);
// Adds the name or replaces its text.
void PelContainer_hashmapCStr_setCStr(PEL_CSTR_HASH_MAP map, const char* key, const char* value);
void PelContainer_hashmapCStr_erase(PEL_CSTR_HASH_MAP map, const char* key);

// Walk through all entries: the first function begins, the second goes on, and both give null behind the last
// entry. Changing the map ends the walk.
void PelContainer_hashmapCStr_getFirstPair(PEL_CSTR_HASH_MAP map, const char** key, const char** value);
void PelContainer_hashmapCStr_getNextPair(PEL_CSTR_HASH_MAP map, const char** key, const char** value);

PEL_CSTR_VECTOR PelContainer_vectorCStr_new(void);
void PelContainer_vectorCStr_delete(PEL_CSTR_VECTOR vector);
PEL_CSTR_VECTOR PelContainer_vectorCStr_copyConstructor(PEL_CSTR_VECTOR vector);
// Deletes `destination` and answers a copy of `source` to be used in its place, as for the map.
PEL_CSTR_VECTOR PelContainer_vectorCStr_copyAssign(PEL_CSTR_VECTOR destination, PEL_CSTR_VECTOR source);

void PelContainer_vectorCStr_clear(PEL_CSTR_VECTOR vector);
uint32_t PelContainer_vectorCStr_size(PEL_CSTR_VECTOR vector);

// The text at this index, from 0 on; null behind the last one.
const char* PelContainer_vectorCStr_getCStr(PEL_CSTR_VECTOR vector, uint32_t index);
// Replaces the text at this index. Where the list is shorter, empty texts are added up to there.
void PelContainer_vectorCStr_setCStr(PEL_CSTR_VECTOR vector, uint32_t index, const char* text);
void PelContainer_vectorCStr_appendCStr(PEL_CSTR_VECTOR vector, const char* text);
// Removes the text at this index; those behind it move down by one.
void PelContainer_vectorCStr_erase(PEL_CSTR_VECTOR vector, uint32_t index);

#pragma GCC visibility pop
#ifdef __cplusplus
}
#endif

#endif
