/*
 * Writes pointers as numbers and turns the numbers back into addresses on reading. A field whose
 * object isn't registered yet joins a list that starts at the object and runs through fields_ by
 * place; registerptr() fills in the whole list and frees its places for other fields. Entry 0 of
 * objects_ and of fields_ is reserved, so that 0 can mean null or none.
 */
#include "utilities/files/UT_PTRFILE.h"

#include "foundation/portability/messages/Port_MsgManData.h"
#include "utilities/detail/PointerNumbers.h"

UT_PTRFILE::UT_PTRFILE(Access access) : Stream(access), numbers_(std::make_unique<PointerNumbers>()) {}
UT_PTRFILE::~UT_PTRFILE() = default;

void UT_PTRFILE::writeptr(const void* object) { write(object ? numbers_->of(object) : 0); }

int UT_PTRFILE::readptr(void*& number) {
    std::uint32_t stored = 0;
    const int bytes = read(stored);
    number = reinterpret_cast<void*>(std::uintptr_t{stored});
    return bytes;
}

// Whoever reads every pointer of a file meets the numbers in order.
UT_PTRFILE::Object& UT_PTRFILE::objectOf(const void* number) {
    const auto index = reinterpret_cast<std::uintptr_t>(number);
    if (index < objects_.size()) return objects_[index];
    if (index > objects_.size()) return further_[index];
    // With numbers 0 to 2 in objects_, number 5 goes to further_ and moves over, with its waiting
    // fields, once 3 and 4 have been met.
    const auto known = further_.extract(index);
    return objects_.emplace_back(known ? known.mapped() : Object());
}

void UT_PTRFILE::registerptr(void* number, void* address) {
    Object& object = objectOf(number);
    if (object.address && object.address != address) {
        PORT_MESSAGE("Utilities")
            .issueFatal(19, "Pointer %llx already registered.\n",
                        reinterpret_cast<std::uintptr_t>(object.address));
    }
    object.address = address;
    while (const std::size_t place = object.waiting) {
        WaitingField& waiting = fields_[place];
        *waiting.field = address;
        object.waiting = waiting.previous;
        waiting = {nullptr, freeField_};
        freeField_ = place;
    }
}

void UT_PTRFILE::fixptr(void** field) {
    if (!*field) return;
    Object& object = objectOf(*field);
    if (object.address) {
        *field = object.address;
        return;
    }
    const std::size_t place = freeField_ ? freeField_ : fields_.size();
    if (place == fields_.size()) fields_.emplace_back();
    // A new place has 0 here, which leaves the list of free places empty as it was.
    freeField_ = fields_[place].previous;
    fields_[place] = {field, object.waiting};
    object.waiting = place;
}

void* UT_PTRFILE::checkptrs() {
    // Starts at place 1 and skips places that are free.
    while (++checked_ < fields_.size()) {
        if (void** const field = fields_[checked_].field) return field;
    }
    checked_ = 0;
    return nullptr;
}

void UT_PTRFILE::flush_fixtable() {
    objects_.assign(1, {});
    further_.clear();
    fields_.assign(1, {});
    freeField_ = 0;
    checked_ = 0;
}
