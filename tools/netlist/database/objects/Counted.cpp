/*
 * Defines the operators and the counter that RN_COUNTED declares, for each class listed at the
 * end. Objects of exactly the class's size come from its own pool, others from the general heap.
 * allocate and release have to choose alike for one object, so both ask isPooled with the same
 * class and size.
 */
#include "tools/netlist/database/NetDb.h"
#include "tools/netlist/database/detail/ObjectPool.h"

namespace {

// The sanitizer can only watch over objects that are allocations of their own.
#ifdef __SANITIZE_ADDRESS__
constexpr bool kUsesPools = false;
#else
constexpr bool kUsesPools = true;
#endif

// Being constinit, a pool is ready before any constructor of a global object can ask it for
// memory.
template <class Class>
constinit netlist::ObjectPool<sizeof(Class)> poolOf;

// A class that a caller has derived may have another size.
template <class Class>
bool isPooled(std::size_t size) {
    return kUsesPools && size == sizeof(Class);
}

template <class Class>
void* allocate(std::size_t size) {
    // With nothrow the heap reports failure by null, so one test serves both sources.
    void* const object = isPooled<Class>(size) ? poolOf<Class>.take() : ::operator new(size, std::nothrow);
    if (!object) netlist::report(RN_NEW_FAILED);
    ++Class::total_count;
    return object;
}

template <class Class>
void release(void* object, std::size_t size) {
    // Deleting null must not lower the count.
    if (!object) return;
    --Class::total_count;
    isPooled<Class>(size) ? poolOf<Class>.giveBack(object) : ::operator delete(object);
}

}  // namespace

#define RN_COUNT(Class)                                                                           \
    void* Class::operator new(std::size_t size) { return allocate<Class>(size); }                 \
    void Class::operator delete(void* object, std::size_t size) { release<Class>(object, size); } \
    std::uint32_t Class::total_count = 0

RN_COUNT(RN_LIBRARY);
RN_COUNT(RN_DESIGN);
RN_COUNT(RN_NETWORK);
RN_COUNT(RN_SIGNAL);
RN_COUNT(RN_MAPSIGNAL);
RN_COUNT(RN_LOGBLOCK);
RN_COUNT(RN_LOGPRIM);
RN_COUNT(RN_PHYSBLOCK);
RN_COUNT(RN_PHYSPRIM);
RN_COUNT(RN_PIN);
RN_COUNT(RN_PIN_PRIMITIVE);
RN_COUNT(RN_CONN);
RN_COUNT(RN_PROPERTY);
RN_COUNT(RN_PROPERTY_INTEGER);
RN_COUNT(RN_PROPERTY_FLOAT);
RN_COUNT(RN_PROPERTY_STRING);
RN_COUNT(RN_PROPERTY_OBJECT);
RN_COUNT(RN_PROPERTY_TIMING);
RN_COUNT(RN_PROPERTY_TIMINGSTR);
RN_COUNT(RN_PROPERTY_PINREF);
RN_COUNT(RN_PROPERTY_PARAMETER);
