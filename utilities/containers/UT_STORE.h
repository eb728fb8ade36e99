#pragma once

#include "platform/Export.h"

// A place for pointers that are found by a key.
class DORVEL_API UT_STORE {
public:
    virtual ~UT_STORE() = default;

    // Stores `data`, or the key itself when `data` is null.
    virtual bool s_add(void* key, void* data) = 0;
    // These answer null when there is nothing under the key.
    virtual void* s_find(void* key) = 0;
    virtual void* s_remove(void* key) = 0;
};
