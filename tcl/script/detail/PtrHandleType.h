#pragma once

#include <tcl.h>

#include <cstdint>

#include "tcl/script/detail/HandleText.h"
#include "tcl/script/handles/PtrHandleBase.h"

namespace Script {

// The Tcl side of pointer handles. Any number of Tcl objects may stand for a handle, but only one owns it.
// They all find it by its identity in the table of living handles, so none is left pointing at a dead one.
class PtrHandleType {
public:
    static const Tcl_ObjType PtrHandleObjType;

    // The table, for any thread. enrol() answers the handle's identity.
    static std::uint64_t enrol(PtrHandleBase& handle);
    static void withdraw(PtrHandleBase& handle);
    static PtrHandleBase* find(std::uint64_t identity);

    // Lets an object stand for the handle, in place of its value.
    static void bind(Tcl_Obj* obj, const PtrHandleBase& handle);
    static std::uint64_t identityOf(const Tcl_Obj* obj);
    // The owner before goes on standing for the handle, or is freed if nobody holds it.
    static void setOwner(PtrHandleBase& handle, Tcl_Obj* obj);
    // Takes away what its interpreter has of it.
    static void leaveInterpreter(PtrHandleBase& handle);

    // The handle that an object stands for, also by its long text; the object is then bound again.
    static PtrHandleBase* recover(Tcl_Obj* obj);
    // The same, but of the objects with a long text only for the owner: another one may be a list whose
    // single element is the handle.
    static PtrHandleBase* recoverOwner(Tcl_Obj* obj);

private:
    struct Unowned;

    static void FreePtrHandleIntRep(Tcl_Obj* obj);
    static void DupPtrHandleIntRep(Tcl_Obj* source, Tcl_Obj* copy);
    static void UpdatePtrHandleString(Tcl_Obj* obj);
    static int SetPtrHandleFromAny(Tcl_Interp* interp, Tcl_Obj* obj);
    static int HandleCommandProc(void*, Tcl_Interp* interp, int objc, Tcl_Obj* const objv[]);

    static HandleText textOf(const PtrHandleBase& handle);
    static PtrHandleBase* namedByLongText(const Tcl_Obj* obj);
    static void flip(Tcl_Obj* obj, PtrHandleBase& handle);
    static void offerCommand(PtrHandleBase& handle, const std::string& name);
    static void release(PtrHandleBase* handle);
};

}  // namespace Script
