#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "foundation/portability/streams/Port_Stream.h"
#include "platform/Export.h"

class PointerNumbers;

// A stream for objects that point at each other. In the file each pointer is a number of 4 bytes: 0 for null,
// and 1, 2, 3 and so on for the objects in the order in which they are first mentioned. Each object writes
// its own pointer too, so that a reader learns which object has which number.
//
//     UT_PTRFILE file(Port::Stream::Write);
//     Port::File::open(path, &file, true);
//     file.writeptr(object);
//     file.writeptr(object->parent);
//
//     UT_PTRFILE file(Port::Stream::Read);
//     Port::File::open(path, &file, false);
//     file.readptr(number);
//     file.registerptr(number, object);
//     file.readptr(object->parent);
//     file.fixptr(&object->parent);
//
// After the last object checkptrs() has to answer null, else the file lacks objects. Fields that still wait
// have to live until flush_fixtable(). One thread at a time uses a file.
class DORVEL_API UT_PTRFILE : public Port::Stream {
public:
    explicit UT_PTRFILE(Access access);
    UT_PTRFILE(const UT_PTRFILE&) = delete;
    ~UT_PTRFILE() override;

    void writeptr(const void* object);

    // The object's number, in place of its address. Answers how many bytes there were; fewer than 4 at the
    // end of the file.
    int readptr(void*& number);
    // Says where the object with this number lives now. Another address than before ends the process with 19.
    void registerptr(void* number, void* address);
    // Replaces the number in a field by the object's address: now, or when the object is registered.
    void fixptr(void** field);
    // A field that still waits for its object; the next call answers the next one, and null follows the last.
    void* checkptrs();
    // Forgets all objects and fields, before another file is read.
    void flush_fixtable();

private:
    struct Object {
        void* address = nullptr;
        std::size_t waiting = 0;  // the latest field that waits for it; 0 for none
    };
    struct WaitingField {
        void** field = nullptr;    // null when it waits no longer; then its place is free
        std::size_t previous = 0;  // that waits for the same object, or the next free place
    };

    Object& objectOf(const void* number);

    const std::unique_ptr<PointerNumbers> numbers_;  // of written objects

    std::vector<Object> objects_{1};                      // read ones, by their number
    std::unordered_map<std::uintptr_t, Object> further_;  // those whose number came too early
    std::vector<WaitingField> fields_{1};
    std::size_t freeField_ = 0;  // 0 for none
    std::size_t checked_ = 0;
};
