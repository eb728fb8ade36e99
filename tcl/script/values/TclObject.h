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
    // Makes a new Tcl object of the text.
    TclObject(const char* text);
    // Makes a new list of the elements. One that holds nothing gives an empty element.
    TclObject(unsigned count, TclObject* const elements);
    TclObject(const TclObject& other) : TclObject(other.object_) {}
    TclObject(TclObject&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    TclObject& operator=(TclObject other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }
    ~TclObject();

    operator Tcl_Obj*() const { return object_; }
    // The object's text; empty when this holds nothing.
    String text() const;

    // These give the length of a list, and one of its elements. When this is no list or has no such element,
    // the answer is false and the output stays as it was.
    bool ListObjectLength(unsigned& count) const;
    bool ListObjectByIndex(unsigned index, TclObject& element);

private:
    Tcl_Obj* object_ = nullptr;
};

}  // namespace Script
