#pragma once

#include <span>
#include <type_traits>

#include "tcl/script/handles/Handle.h"
#include "tcl/script/values/Conversions.h"

// The handles of ordinary Tcl values. Each is made with its kind's default or with a value; a path or a list
// shares the very object that it is given.
namespace Script {

template <class Value, auto make, auto defaultValue, auto set, auto read>
class DORVEL_API TclObjHandle : public TclObjHandleBase {
public:
    explicit TclObjHandle(Tcl_Interp* interp = nullptr) : TclObjHandle(defaultValue(), interp) {}
    TclObjHandle(Value value, Tcl_Interp* interp) : TclObjHandleBase(make(value), interp) {}

    // Puts the value into `value`. This fails, without a message, when the object can't be read as this kind;
    // paths and lists aren't checked.
    virtual int GetValue(Value* value) const {
        if constexpr (std::is_same_v<Value, TclObject>) {
            *value = GetTclObj();
            return 0;
        } else if constexpr (std::is_same_v<Value, char*>) {
            *value = const_cast<char*>(GetString());
            return 0;
        } else {
            return GetTclObj() ? read(nullptr, GetTclObj(), value) : 1;
        }
    }
};

class DORVEL_API TclIntHandle : public TclObjHandle<int, TclFunction::NewIntObj, DefaultIntVal,
                                                    TclFunction::SetIntObj, TclFunction::GetIntFromObj> {
public:
    using TclObjHandle::TclObjHandle;

protected:
    Handle* CreateHandle(Tcl_Interp* interp) const override { return new TclIntHandle(interp); }
};

class DORVEL_API TclBoolHandle
    : public TclObjHandle<bool, NewBoolObj, DefaultBoolVal, SetBoolObj, GetBoolFromObj> {
public:
    using TclObjHandle::TclObjHandle;

protected:
    Handle* CreateHandle(Tcl_Interp* interp) const override { return new TclBoolHandle(interp); }
};

class DORVEL_API TclDoubleHandle
    : public TclObjHandle<double, TclFunction::NewDoubleObj, DefaultDoubleVal, TclFunction::SetDoubleObj,
                          TclFunction::GetDoubleFromObj> {
public:
    using TclObjHandle::TclObjHandle;

protected:
    Handle* CreateHandle(Tcl_Interp* interp) const override { return new TclDoubleHandle(interp); }
};

class DORVEL_API TclWideIntHandle
    : public TclObjHandle<std::int64_t, NewWideIntObj, DefaultWideIntVal, SetWideIntObj, GetWideIntFromObj> {
public:
    using TclObjHandle::TclObjHandle;

protected:
    Handle* CreateHandle(Tcl_Interp* interp) const override { return new TclWideIntHandle(interp); }
};

class DORVEL_API TclStringHandle
    : public TclObjHandle<char*, NewStringObj, DefaultStringVal, SetStringObj, GetStringFromObj> {
public:
    using TclObjHandle::TclObjHandle;
    TclStringHandle(const char* value, Tcl_Interp* interp) : TclObjHandle(const_cast<char*>(value), interp) {}

protected:
    Handle* CreateHandle(Tcl_Interp* interp) const override { return new TclStringHandle(interp); }
};

class DORVEL_API TclFsPathHandle
    : public TclObjHandle<TclObject, NewFsPathObj, DefaultFsPathVal, SetFsPathObj, GetFsPathFromObj> {
public:
    using TclObjHandle::TclObjHandle;

protected:
    Handle* CreateHandle(Tcl_Interp* interp) const override { return new TclFsPathHandle(interp); }
};

// A list. Changes go to a copy when others hold the list, too. Indexes outside the list mean its ends. A null
// argument changes nothing; an object that is no list makes an operation fail.
class DORVEL_API TclListHandle
    : public TclObjHandle<TclObject, NewListObj, DefaultListVal, SetListObj, GetListFromObj> {
public:
    using TclObjHandle::TclObjHandle;

    int GetLength(unsigned& count) const;
    // Puts the handle of an element into `element`. The answer is 0 for a new value handle, which the caller
    // deletes, and 1 for a pointer handle, which stays Tcl's. Behind the end of the list it is 1, too, and
    // `element` is null.
    int GetElementByIndex(unsigned index, Handle*& element) const;

    int AppendElement(const Handle* element);
    int AppendList(const TclListHandle* list);
    int InsertElement(int index, const Handle* element);
    int InsertList(int index, const TclListHandle* list);
    int ReplaceElement(int index, const Handle* element);
    int ReplaceElements(int first, int count, const TclListHandle* list);
    int RemoveElements(int first, int count);

protected:
    Handle* CreateHandle(Tcl_Interp* interp) const override { return new TclListHandle(interp); }

private:
    int replace(int first, int count, const Handle* element);
    int splice(int first, int count, std::span<const TclObject> elements);
};

}  // namespace Script
