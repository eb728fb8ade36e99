#pragma once

#include <cstdint>

#include "tcl/script/handles/Handle.h"
#include "tcl/script/values/WeakInterp.h"

namespace Script {

// The base of handles that bring a native object to Tcl. The handle doesn't own that object. Make it with
// `new`: once its Tcl object is given to Tcl, that deletes the handle with the last value that stands for it.
//
// In Tcl it reads "PtrHandleBase@7", by a number that no other handle ever has, and works as a command: see
// Execute(). That text, and the longer "PtrHandleBase@7:<pointer>:<interpreter>", lead to the handle as long
// as it lives, but a text alone doesn't keep it alive. What Tcl has changed in place, or dropped while it was
// used as a list or the like, may have left such a text behind: then the handle ends with its interpreter.
class DORVEL_API PtrHandleBase : public Handle {
public:
    ~PtrHandleBase() override;

    // Puts the pointer to the native object into `out` and answers 0.
    int GetValue(void** out) const;
    // The handle's interpreter; null once that has been deleted.
    Tcl_Interp* GetTclInterp() const { return interp_.get(); }

    // A Tcl object that stands for the handle. Where it has none yet, that is a new one without a reference.
    Tcl_Obj* GetTclObj() const override;
    // Lets `obj` stand for the handle, whatever its value was.
    void SetPtr(Tcl_Obj* obj);
    const char* GetString() const override;
    void SetResult(Tcl_Interp* interp) override;
    void SetVariable(Tcl_Interp* interp, const char* name) override;

    // The living handle that an object of the handles' type stands for; null for all other objects.
    static PtrHandleBase* GetPtr(Tcl_Obj* obj);
    // The living handle that the object stands for, or that its text names; null when there is none.
    static PtrHandleBase* GetHandleFromTclObj(Tcl_Obj* obj);

protected:
    explicit PtrHandleBase(Tcl_Interp* interp = nullptr) : PtrHandleBase(nullptr, interp) {}
    PtrHandleBase(void* ptr, Tcl_Interp* interp);
    // A copy is for the same native object and interpreter, but has a Tcl object of its own.
    PtrHandleBase(const PtrHandleBase& other) : PtrHandleBase(other.pointer_, other.GetTclInterp()) {}
    PtrHandleBase& operator=(const PtrHandleBase& other);

private:
    friend class PtrHandleType;

    void* pointer_;
    WeakInterp interp_;
    const std::uint64_t identity_;
    std::uint64_t name_ = identity_;  // the number in its text
    Tcl_Obj* value_ = nullptr;
    int valueCount_ = 0;
    mutable String text_;
};

DORVEL_API const Tcl_ObjType* GetPtrHandleObjType();
DORVEL_API bool IsPtrHandleObj(Tcl_Obj* obj);

}  // namespace Script
