#pragma once

#include <tcl.h>

#include <cstdint>
#include <string_view>

#include "tcl/script/handles/PtrHandleBase.h"

namespace Script {

// The Tcl side of pointer handles: the type of the Tcl objects that stand for them, which are their values. A
// handle may have any number of values and ends with the last one. They find it by its identity in the table
// of living handles, so none is left pointing at a dead one.
class PtrHandleType {
public:
    static const Tcl_ObjType PtrHandleObjType;

    // The table, for any thread. enrol() answers the handle's identity.
    static std::uint64_t enrol(PtrHandleBase& handle);
    static void withdraw(PtrHandleBase& handle);
    static PtrHandleBase* find(std::uint64_t identity);
    // The handle that the object is a value of; null for all other objects.
    static PtrHandleBase* handleOf(Tcl_Obj* obj) {
        return IsPtrHandleObj(obj) ? find(identityOf(obj)) : nullptr;
    }
    // The handle that a text names. With an interpreter, a short text only names that one's handles.
    static PtrHandleBase* named(std::string_view text, Tcl_Interp* interp);

    // The value that the handle hands out: a new one, without a reference, where it has none.
    static Tcl_Obj* valueOf(PtrHandleBase& handle);
    // Makes the object a value of the handle, and the one that it hands out.
    static void setValue(PtrHandleBase& handle, Tcl_Obj* obj);
    // The same for an object whose text names the handle. It keeps that text.
    static void adopt(PtrHandleBase& handle, Tcl_Obj* obj);

    // Keeps the handle alive. Holds nothing where Tcl hasn't got the handle yet: it would end with that.
    static TclObject keep(PtrHandleBase& handle);
    // Whether this is all that keeps the handle alive.
    static bool isLast(const PtrHandleBase& handle, const TclObject& kept);

    // For InterpHandles: lets an object that kept its text be a value again, and counts one less that it
    // can't follow.
    static void giveTypeBack(Tcl_Obj* obj, std::uint64_t identity);
    static void loseTrace(std::uint64_t identity);
    // Ends all handles that the interpreter has, whatever holds their values.
    static void releaseAll(Tcl_Interp* interp);

private:
    static void FreePtrHandleIntRep(Tcl_Obj* obj);
    static void DupPtrHandleIntRep(Tcl_Obj* source, Tcl_Obj* copy);
    static void UpdatePtrHandleString(Tcl_Obj* obj);
    static int SetPtrHandleFromAny(Tcl_Interp* interp, Tcl_Obj* obj);

    static std::uint64_t identityOf(const Tcl_Obj* obj) { return obj->internalRep.ptrAndLongRep.value; }
    static void giveType(Tcl_Obj* obj, const PtrHandleBase& handle);
    static bool isInTcl(const PtrHandleBase& handle);
    static void loseValue(PtrHandleBase& handle);
    static void release(PtrHandleBase& handle);
};

}  // namespace Script
