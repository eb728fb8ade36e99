#pragma once

#include <utility>

#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

struct Tcl_Interp;
struct Tcl_Obj;
struct Tcl_ObjType;

// The framework that binds native code to Tcl. Like Tcl's own objects, all of it belongs to the thread of the
// interpreter that it is used with. Where an operation answers an int, that is TCL_OK (0) or TCL_ERROR (1).
namespace Script {

using String = Port::StringBase<char>;

// Holds one reference to a Tcl object, or nothing.
class DORVEL_API TclObject {
public:
    TclObject() = default;
    TclObject(Tcl_Obj* object);
    // A new text.
    TclObject(const char* text);
    // A new list; a holder of nothing gives an empty element.
    TclObject(unsigned count, TclObject* const elements);
    TclObject(const TclObject& other) : TclObject(other.object_) {}
    TclObject(TclObject&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    TclObject& operator=(TclObject other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }
    ~TclObject();

    operator Tcl_Obj*() const { return object_; }
    // Empty for nothing.
    String text() const;

    // False, and the output as it was, when this is no list or has no such element.
    bool ListObjectLength(unsigned& count) const;
    bool ListObjectByIndex(unsigned index, TclObject& element);

private:
    Tcl_Obj* object_ = nullptr;
};

}  // namespace Script
