#pragma once

#include <utility>

#include "platform/Export.h"

class UT_NCH_NAME;

namespace netlist {

// A text in the environment's name cache, or none. Copying one costs no search. It must not outlive the
// environment; making one without an environment ends the process.
//
// The text stays where it is after its last holder has gone, until a design or a library is deleted.
class DORVEL_API Name {
public:
    Name() = default;
    Name(const char* text);  // null is none
    Name(const Name& other);
    Name(Name&& other) noexcept : record_(std::exchange(other.record_, nullptr)) {}
    ~Name();
    Name& operator=(Name other) noexcept {
        std::swap(record_, other.record_);
        return *this;
    }

    explicit operator bool() const { return record_ != nullptr; }
    bool operator==(const Name& other) const = default;  // with regard to case
    const char* text() const;                            // null for none
    const UT_NCH_NAME* record() const { return record_; }

    // Counts a use of the text, for the list of names in the file that is written next.
    void mark() const;

private:
    UT_NCH_NAME* record_ = nullptr;
};

// Where a missing name counts as the empty text.
inline const char* orEmpty(const char* text) { return text ? text : ""; }

}  // namespace netlist
