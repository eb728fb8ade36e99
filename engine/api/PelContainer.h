// String containers in which engine functions take and return named texts.
#ifndef PELCONTAINER_H
#define PELCONTAINER_H

#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif
#pragma GCC visibility push(default)

struct PelCstrHashMap;
struct PelCstrVector;

typedef struct PEL_CSTR_HASH_MAP {
    struct PelCstrHashMap* container;
} PEL_CSTR_HASH_MAP;

typedef struct PEL_CSTR_VECTOR {
    struct PelCstrVector* container;
} PEL_CSTR_VECTOR;

PEL_CSTR_HASH_MAP PelContainer_hashmapCStr_new(void);
void PelContainer_hashmapCStr_delete(PEL_CSTR_HASH_MAP map);
PEL_CSTR_HASH_MAP PelContainer_hashmapCStr_copyConstructor(PEL_CSTR_HASH_MAP map);
PEL_CSTR_HASH_MAP PelContainer_hashmapCStr_copyAssign(PEL_CSTR_HASH_MAP destination, PEL_CSTR_HASH_MAP source);
void PelContainer_hashmapCStr_clear(PEL_CSTR_HASH_MAP map);
uint32_t PelContainer_hashmapCStr_size(PEL_CSTR_HASH_MAP map);
const char* PelContainer_hashmapCStr_getCStr(PEL_CSTR_HASH_MAP map, const char* key);
void PelContainer_hashmapCStr_setCStr(PEL_CSTR_HASH_MAP map, const char* key, const char* value);
void PelContainer_hashmapCStr_erase(PEL_CSTR_HASH_MAP map, const char* key);
void PelContainer_hashmapCStr_getFirstPair(PEL_CSTR_HASH_MAP map, const char** key, const char** value);
void PelContainer_hashmapCStr_getNextPair(PEL_CSTR_HASH_MAP map, const char** key, const char** value);

PEL_CSTR_VECTOR PelContainer_vectorCStr_new(void);
void PelContainer_vectorCStr_delete(PEL_CSTR_VECTOR vector);
PEL_CSTR_VECTOR PelContainer_vectorCStr_copyConstructor(PEL_CSTR_VECTOR vector);
PEL_CSTR_VECTOR PelContainer_vectorCStr_copyAssign(PEL_CSTR_VECTOR destination, PEL_CSTR_VECTOR source);
void PelContainer_vectorCStr_clear(PEL_CSTR_VECTOR vector);
uint32_t PelContainer_vectorCStr_size(PEL_CSTR_VECTOR vector);
const char* PelContainer_vectorCStr_getCStr(PEL_CSTR_VECTOR vector, uint32_t index);
void PelContainer_vectorCStr_setCStr(PEL_CSTR_VECTOR vector, uint32_t index, const char* text);
void PelContainer_vectorCStr_appendCStr(PEL_CSTR_VECTOR vector, const char* text);
void PelContainer_vectorCStr_erase(PEL_CSTR_VECTOR vector, uint32_t index);

#pragma GCC visibility pop
#ifdef __cplusplus
}
#endif

#endif
