#pragma once

#include <tcl.h>

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <string_view>

#include "engine/api/PelContainer.h"
#include "engine/util/Pel_ByteBuffer.h"
#include "platform/Export.h"

// Values on their way to Tcl. As in Tcl's own interface, a new value has no reference yet.

// The number as decimal text.
DORVEL_API Tcl_Obj* Tcl_NewULongLongObj(unsigned long long value);

// Sets an element of the array for each entry of the map, which may be null; `clearFirst` unsets the variable
// before that. Inside a procedure its local array is meant. Throws std::logic_error with Tcl's words when an
// element can't be set.
DORVEL_API void Tcl_HashMap2TclArray(Tcl_Interp* interp, const char* arrayName, PEL_CSTR_HASH_MAP* map,
                                     bool clearFirst);

namespace bindings {

// One reference to a value.
struct DropReference {
    void operator()(Tcl_Obj* value) const { Tcl_DecrRefCount(value); }
};
using HeldValue = std::unique_ptr<Tcl_Obj, DropReference>;

inline HeldValue hold(Tcl_Obj* value) {
    Tcl_IncrRefCount(value);
    return HeldValue(value);
}

constexpr std::size_t bytesFor(std::size_t bitCount) { return (bitCount + 7) / 8; }

// Scripts see a number from 2^31 on as a negative one.
inline Tcl_Obj* newNumber(std::uint32_t number) { return Tcl_NewIntObj(static_cast<int>(number)); }

inline Tcl_Obj* newList(std::initializer_list<Tcl_Obj*> elements = {}) {
    return Tcl_NewListObj(static_cast<int>(elements.size()), elements.begin());
}
inline void append(Tcl_Obj* list, Tcl_Obj* element) { Tcl_ListObjAppendElement(nullptr, list, element); }

// Zero bytes are characters of the text like any other.
DORVEL_API Tcl_Obj* newText(std::string_view text);

// A text that stands in a buffer: up to the first zero byte, or all of it when there is none.
DORVEL_API Tcl_Obj* newTextIn(const char* buffer, std::size_t size);

// The text by which scripts know a session, such as "PelHandle65536".
DORVEL_API Tcl_Obj* newSession(std::uint32_t handle);

// Hexadecimal in upper case, with zeros in front up to `leastDigits`, which is 8 at most.
DORVEL_API Tcl_Obj* newHexNumber(std::uint32_t number, int leastDigits = 1);

// A bit vector in hexadecimal, with a digit for every four bits. The buffer has bytesFor(bitCount) bytes; the
// bits to spare in the last one are cleared.
DORVEL_API Tcl_Obj* newBits(PelRT::Pel_ByteBuffer& bits, std::size_t bitCount);

}  // namespace bindings
