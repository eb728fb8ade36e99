/*
 * Ties a native handle to the Tcl objects that stand for it. Construction enrols it under a new
 * identity and destruction withdraws it, so an object that is left over finds nothing.
 * PtrHandleType does the work on the objects, while the handle itself keeps only the native
 * pointer, the interpreter and its text.
 */
#include "tcl/script/handles/PtrHandleBase.h"

#include <tcl.h>

#include "tcl/script/detail/HandleText.h"
#include "tcl/script/detail/InterpHandles.h"
#include "tcl/script/detail/PtrHandleType.h"
#include "tcl/text/Text.h"

namespace Script {

PtrHandleBase::PtrHandleBase(void* ptr, Tcl_Interp* interp)
    : pointer_(ptr), interp_(interp), identity_(PtrHandleType::enrol(*this)) {
    InterpHandles::attach(interp);
}

PtrHandleBase::~PtrHandleBase() { PtrHandleType::withdraw(*this); }

// Identity and values stay as they are, so the Tcl objects of both handles go on leading to their
// own.
PtrHandleBase& PtrHandleBase::operator=(const PtrHandleBase& other) {
    pointer_ = other.pointer_;
    interp_ = other.interp_;
    return *this;
}

int PtrHandleBase::GetValue(void** out) const {
    *out = pointer_;
    return TCL_OK;
}

Tcl_Obj* PtrHandleBase::GetTclObj() const {
    return PtrHandleType::valueOf(const_cast<PtrHandleBase&>(*this));
}
void PtrHandleBase::SetPtr(Tcl_Obj* obj) { PtrHandleType::setValue(*this, obj); }

const char* PtrHandleBase::GetString() const {
    // Kept in the handle because the caller gets a bare pointer, which is good until the next call
    // or the handle's end.
    text_ = HandleText::shortFor(name_);
    return text_.c_str();
}

void PtrHandleBase::SetResult(Tcl_Interp* interp) {
    InterpHandles::giveTypesBack(interp);  // so that a loop that makes handles ends them, too
    Tcl_SetObjResult(interp, GetTclObj());
}

void PtrHandleBase::SetVariable(Tcl_Interp* interp, const char* name) {
    // Tcl frees an object that nobody holds when it refuses the variable, and with it this handle.
    Tcl_SetVar2Ex(interp, tcl::fromUtf8(name).c_str(), nullptr, GetTclObj(), 0);
}

PtrHandleBase* PtrHandleBase::GetPtr(Tcl_Obj* obj) { return PtrHandleType::handleOf(obj); }

PtrHandleBase* PtrHandleBase::GetHandleFromTclObj(Tcl_Obj* obj) {
    // An object of the handles' type is looked up by identity alone. Without an interpreter, a
    // short text may name a handle of any.
    return !obj || IsPtrHandleObj(obj) ? GetPtr(obj) : PtrHandleType::named(Tcl_GetString(obj), nullptr);
}

const Tcl_ObjType* GetPtrHandleObjType() { return &PtrHandleType::PtrHandleObjType; }
bool IsPtrHandleObj(Tcl_Obj* obj) { return obj && obj->typePtr == GetPtrHandleObjType(); }

}  // namespace Script
