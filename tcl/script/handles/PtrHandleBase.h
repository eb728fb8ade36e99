#pragma once

#include <cstdint>

#include "tcl/script/handles/Handle.h"
#include "tcl/script/values/WeakInterp.h"

namespace Script {

// The base of handles that bring a native object to Tcl. The handle doesn't own that object. Make it with
// `new`: once its Tcl object is given to Tcl, that deletes the handle when it ends.
//
// In Tcl it reads "PtrHandleBase@7", by a number that no other handle ever has, and works as a command: see
// Execute(). When a script uses the object as a list or a text, the handle lives on without it. The text
// becomes "PtrHandleBase@7:<pointer>:<interpreter>", which leads back to the handle whenever the framework
// meets it, and is the name of a command until the object has come back that way. A handle that nothing leads
// back to ends with its interpreter.
class DORVEL_API PtrHandleBase : public Handle {
public:
    ~PtrHandleBase() override;

    int GetValue(void** out) const;
    // Null after its end.
    Tcl_Interp* GetTclInterp() const { return interp_.get(); }

    // The object that owns the handle; a new one, without a reference, where it has none.
    Tcl_Obj* GetTclObj() const override;
    // Makes `obj` that object, whatever its value was.
    void SetPtr(Tcl_Obj* obj);
    const char* GetString() const override;
    void SetResult(Tcl_Interp* interp) override;
    void SetVariable(Tcl_Interp* interp, const char* name) override;

    // The living handle that an object of the handles' type stands for; null for all other objects.
    static PtrHandleBase* GetPtr(Tcl_Obj* obj);
    // The same, or the one that a text "PtrHandleBase@7" names.
    static PtrHandleBase* GetHandleFromTclObj(Tcl_Obj* obj);

protected:
    explicit PtrHandleBase(Tcl_Interp* interp = nullptr) : PtrHandleBase(nullptr, interp) {}
    PtrHandleBase(void* ptr, Tcl_Interp* interp);
    // These take the native object and the interpreter, and a new Tcl object.
    PtrHandleBase(const PtrHandleBase& other) : PtrHandleBase(other.pointer_, other.GetTclInterp()) {}
    PtrHandleBase& operator=(const PtrHandleBase& other);

private:
    friend class PtrHandleType;

    void* pointer_;
    WeakInterp interp_;
    const std::uint64_t identity_;
    mutable Tcl_Obj* owner_ = nullptr;
    // The owner that got another inner type and hasn't come back. Only to compare with: Tcl doesn't tell when
    // it ends. Meanwhile `owner_` is a stand-in, and the handle ends only with the later of the two.
    const Tcl_Obj* absentOwner_ = nullptr;
    mutable String text_;
    bool hasCommands_ = false;
    // What the text of its object was before it last became long. Tcl may still be reading that.
    char* formerText_ = nullptr;
};

DORVEL_API const Tcl_ObjType* GetPtrHandleObjType();
DORVEL_API bool IsPtrHandleObj(Tcl_Obj* obj);

}  // namespace Script
