#include <new>

#include "tools/netlist/database/NetDb.h"

namespace {

void* allocate(std::size_t size, std::uint32_t& count) {
    void* const object = ::operator new(size, std::nothrow);
    if (!object) netlist::report(RN_NEW_FAILED);
    ++count;
    return object;
}

void release(void* object, std::uint32_t& count) {
    if (object) --count;
    ::operator delete(object);
}

}  // namespace

#define RN_COUNT(Class)                                                                 \
    void* Class::operator new(std::size_t size) { return allocate(size, total_count); } \
    void Class::operator delete(void* object) { release(object, total_count); }         \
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
