#include "utilities/UT_PTRFILE.h"

#include <utility>

#include "foundation/portability/Port_MsgManData.h"

UT_PTRFILE::UT_PTRFILE(Access access) : Stream(access) {}
UT_PTRFILE::~UT_PTRFILE() = default;

void UT_PTRFILE::writeptr(const void* object) {
    const auto next = static_cast<std::uint32_t>(numbers_.size() + 1);
    write(object ? numbers_.try_emplace(object, next).first->second : 0);
}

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
    for (std::size_t i = std::exchange(object.waiting, 0); i != 0; i = fields_[i].previous) {
        *std::exchange(fields_[i].field, nullptr) = address;
    }
}

void UT_PTRFILE::fixptr(void** field) {
    if (!*field) return;
    Object& object = objectOf(*field);
    if (object.address) {
        *field = object.address;
    } else {
        fields_.push_back({field, object.waiting});
        object.waiting = fields_.size() - 1;
    }
}

void* UT_PTRFILE::checkptrs() {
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
    checked_ = 0;
}
