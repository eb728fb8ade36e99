#pragma once

#include <pthread.h>

#include <type_traits>

#include "foundation/thread/Port_ThrException.h"
#include "platform/Export.h"

// One pointer for each thread, null until the thread sets it.
class DORVEL_API Port_ThrThreadDataHelper {
public:
    // A thread that ends with a pointer other than null hands it to `destroy` (may be null). The
    // helper's own end destroys no pointers. Throws Port_ThrException::ThreadDataNotCreated: a
    // process has room for about a thousand helpers.
    explicit Port_ThrThreadDataHelper(void (*destroy)(void*));
    ~Port_ThrThreadDataHelper();
    Port_ThrThreadDataHelper(const Port_ThrThreadDataHelper&) = delete;
    Port_ThrThreadDataHelper& operator=(const Port_ThrThreadDataHelper&) = delete;

    void* getData() const;
    Port::Thread::Error setData(const void* data);

private:
    pthread_key_t key_;
};

// Keeps pointers of one type: Port_ThrThreadData<Record*> record(&destroyRecord);
template <class Pointer>
class Port_ThrThreadData {
    static_assert(std::is_pointer_v<Pointer>);

public:
    explicit Port_ThrThreadData(void (*destroy)(void*)) : helper_(destroy) {}

    Pointer getData() const { return static_cast<Pointer>(helper_.getData()); }
    Port::Thread::Error setData(Pointer data) { return helper_.setData(data); }

private:
    Port_ThrThreadDataHelper helper_;
};
