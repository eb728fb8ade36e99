#include "tcl/script/handles/PtrHandleBase.h"

#include <tcl.h>

#include "tcl/script/detail/HandleText.h"
#include "tcl/script/detail/PtrHandleType.h"

namespace Script {

PtrHandleBase::PtrHandleBase(void* ptr, Tcl_Interp* interp)
    : pointer_(ptr), interp_(interp), identity_(PtrHandleType::enrol(*this)) {}

PtrHandleBase::~PtrHandleBase() { PtrHandleType::withdraw(*this); }

PtrHandleBase& PtrHandleBase::operator=(const PtrHandleBase& other) {
    if (this == &other) return *this;
    PtrHandleType::leaveInterpreter(*this);
    PtrHandleType::setOwner(*this, nullptr);
    pointer_ = other.pointer_;
    interp_ = other.interp_;
    return *this;
}

int PtrHandleBase::GetValue(void** out) const {
    *out = pointer_;
    return TCL_OK;
}

Tcl_Obj* PtrHandleBase::GetTclObj() const {
    if (!owner_) PtrHandleType::bind(owner_ = Tcl_NewObj(), *this);
    return owner_;
}

void PtrHandleBase::SetPtr(Tcl_Obj* obj) {
    if (GetPtr(obj) != this) PtrHandleType::bind(obj, *this);
    PtrHandleType::setOwner(*this, obj);
}

const char* PtrHandleBase::GetString() const {
    text_ = HandleText{identity_}.shortForm();
    return text_.c_str();
}

void PtrHandleBase::SetResult(Tcl_Interp* interp) { Tcl_SetObjResult(interp, GetTclObj()); }

void PtrHandleBase::SetVariable(Tcl_Interp* interp, const char* name) {
    // Tcl frees an object that nobody holds when it refuses the variable, and with it this handle.
    Tcl_SetVar2Ex(interp, name, nullptr, GetTclObj(), 0);
}

PtrHandleBase* PtrHandleBase::GetPtr(Tcl_Obj* obj) {
    return IsPtrHandleObj(obj) ? PtrHandleType::find(PtrHandleType::identityOf(obj)) : nullptr;
}

PtrHandleBase* PtrHandleBase::GetHandleFromTclObj(Tcl_Obj* obj) {
    if (!obj || IsPtrHandleObj(obj)) return GetPtr(obj);
    const auto text = HandleText::readShort(Tcl_GetString(obj));
    return text ? PtrHandleType::find(text->identity) : nullptr;
}

const Tcl_ObjType* GetPtrHandleObjType() { return &PtrHandleType::PtrHandleObjType; }
bool IsPtrHandleObj(Tcl_Obj* obj) { return obj && obj->typePtr == GetPtrHandleObjType(); }

}  // namespace Script
