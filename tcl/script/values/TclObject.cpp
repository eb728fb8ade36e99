#include "tcl/script/values/TclObject.h"

#include <tcl.h>

#include "tcl/text/Text.h"

namespace Script {

TclObject::TclObject(Tcl_Obj* object) : object_(object) {
    if (object_) Tcl_IncrRefCount(object_);
}

TclObject::TclObject(const char* text) : TclObject(tcl::newText(text ? text : "")) {}

TclObject::TclObject(unsigned count, TclObject* const elements) : TclObject(Tcl_NewListObj(0, nullptr)) {
    for (unsigned i = 0; i < count; ++i) {
        Tcl_ListObjAppendElement(nullptr, object_, elements[i].object_ ? elements[i].object_ : Tcl_NewObj());
    }
}

TclObject::~TclObject() {
    if (object_) Tcl_DecrRefCount(object_);
}

String TclObject::text() const { return object_ ? tcl::textOf(object_).c_str() : ""; }

bool TclObject::ListObjectLength(unsigned& count) const {
    int length = 0;
    if (!object_ || Tcl_ListObjLength(nullptr, object_, &length) != TCL_OK) return false;
    count = static_cast<unsigned>(length);
    return true;
}

bool TclObject::ListObjectByIndex(unsigned index, TclObject& element) {
    unsigned count = 0;
    if (!ListObjectLength(count) || index >= count) return false;
    Tcl_Obj* found = nullptr;
    Tcl_ListObjIndex(nullptr, object_, static_cast<int>(index), &found);
    element = found;
    return true;
}

}  // namespace Script
