#pragma once

#include <memory>
#include <string>
#include <vector>

#include "tcl/script/values/TclObject.h"

namespace Script {

// A value on its way between Tcl and native code: an ordinary one (ValueHandles.h), or a native object
// (PtrHandleBase.h).
class DORVEL_API Handle {
public:
    // OnDuplicate tells a pointer handle that it was made for the copy of a Tcl object, OnRelease that its
    // Tcl object is about to delete it. This is where it takes and gives back its share of the native object.
    // Tcl may be in the middle of anything, so neither may run scripts.
    virtual void OnDuplicate() {}
    virtual void OnRelease() {}
    virtual ~Handle() = default;

    // Runs when a script uses a pointer handle as a command, with all the words, itself first. The default
    // prints them.
    virtual int Execute(int objc, Handle* const objv[], Tcl_Interp* interp);

    virtual Tcl_Obj* GetTclObj() const = 0;
    virtual const char* GetString() const = 0;
    virtual void SetResult(Tcl_Interp* interp) = 0;
    // A variable that can't be set is left alone, without an error.
    virtual void SetVariable(Tcl_Interp* interp, const char* name) = 0;

    // Puts the handle for a Tcl object into `out`. The answer is true for a new value handle, which the
    // caller deletes. It is false for the pointer handle that the object stands for, which stays Tcl's, and
    // when `out` is null: without an object, or before InitHandleTypes.
    static bool ManufactureHandle(Handle*& out, Tcl_Obj* obj, Tcl_Interp* interp);
    // The handles for the interpreter's result and for a variable, to be deleted as above when they are value
    // handles. The answer is null for a variable that doesn't exist. Take the result before
    // Tcl_GetStringResult makes a text of it, which ends a pointer handle that nothing else holds.
    static Handle* GetResult(Tcl_Interp* interp);
    static Handle* GetVariable(Tcl_Interp* interp, const char* name);
    // The handles for several objects. The caller deletes none of them: the elements own the value handles
    // and hold the Tcl objects of the others.
    static std::vector<std::shared_ptr<Handle>> ManufactureHandles(Tcl_Interp* interp,
                                                                   std::vector<Tcl_Obj*> objs);

protected:
    friend class TclObjMap;
    friend class PtrHandleType;

    Handle() = default;
    explicit Handle(Tcl_Interp*) {}
    Handle(const Handle&) = default;
    Handle& operator=(const Handle&) = default;

    // A new handle of the same class with its default value, for the caller to own.
    virtual Handle* CreateHandle(Tcl_Interp* interp) const = 0;
};

// The base of the value handles: one reference to a Tcl object, which copies share.
class DORVEL_API TclObjHandleBase : public Handle {
public:
    Tcl_Interp* GetTclInterp() const { return interp_; }
    Tcl_Obj* GetTclObj() const override { return object_; }
    const char* GetString() const override;
    void SetResult(Tcl_Interp* interp) override;
    void SetVariable(Tcl_Interp* interp, const char* name) override;
    void SetTclObj(Tcl_Obj* obj) { object_ = obj; }

protected:
    TclObjHandleBase() = default;
    explicit TclObjHandleBase(Tcl_Interp* interp) : interp_(interp) {}
    TclObjHandleBase(Tcl_Obj* obj, Tcl_Interp* interp) : object_(obj), interp_(interp) {}
    TclObjHandleBase(const TclObjHandleBase&) = default;
    TclObjHandleBase& operator=(const TclObjHandleBase&) = default;

private:
    TclObject object_;
    Tcl_Interp* interp_ = nullptr;
    mutable std::string text_;
};

// Makes the types of handles known, once for the process. Any thread may call these two.
DORVEL_API void InitHandleTypes(Tcl_Interp* interp);
// From now on Tcl objects of the same inner type as the prototype's get handles of its class. A type that has
// its class already keeps it, after an error message.
DORVEL_API void RegisterValueHandle(const TclObjHandleBase& prototype);

}  // namespace Script
