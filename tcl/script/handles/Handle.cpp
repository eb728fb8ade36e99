/*
 * Finds or makes the native handle for a Tcl object, and passes the values of handles back to Tcl.
 * An object that leads to a living pointer handle gets that one; for others a table maps the inner
 * type to a prototype, which creates a value handle that then shares the object. The table serves
 * the whole process: InitHandleTypes fills it once, RegisterValueHandle adds to it, and one lock
 * covers both lookups and additions. Which of the two ways a handle came decides who deletes it.
 */
#include "tcl/script/handles/Handle.h"

#include <tcl.h>

#include <mutex>
#include <utility>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/text/UT_STR.h"
#include "tcl/script/detail/InterpHandles.h"
#include "tcl/script/detail/PtrHandleType.h"
#include "tcl/script/handles/TclObjMap.h"
#include "tcl/script/handles/ValueHandles.h"
#include "tcl/text/Text.h"

namespace Script {
namespace {

struct HandleTypeMap {
    std::mutex mutex;
    TclObjMap prototypes;
};

// Never destroyed: Tcl may have ended by then.
HandleTypeMap& handleTypes() {
    static auto& types = *new HandleTypeMap;
    return types;
}

// The prototype filed without a type, that of plain strings, stands in for types that have none,
// so a dict is handed on as text. Before registration both lookups give null.
const TclObjHandleBase* prototypeFor(const Tcl_Obj* obj) {
    const std::lock_guard lock(handleTypes().mutex);
    const TclObjHandleBase* const prototype = handleTypes().prototypes.Get(obj->typePtr);
    return prototype ? prototype : handleTypes().prototypes.Get(nullptr);
}

// Tcl has one inner type for integers of 32 and of 64 bits.
bool needsWideHandle(const TclObjHandleBase* prototype, Tcl_Obj* obj) {
    // Only the class for int is in question here. 7 fits and keeps it; 1 << 40 is 1099511627776
    // and doesn't. A number that can't be read as 64 bits counts as not wide.
    std::int64_t value = 0;
    return dynamic_cast<const TclIntHandle*>(prototype) &&
           GetWideIntFromObj(nullptr, obj, &value) == TCL_OK && !std::in_range<int>(value);
}

Handle* handleFor(Tcl_Obj* obj, Tcl_Interp* interp) {
    Handle* handle = nullptr;
    Handle::ManufactureHandle(handle, obj, interp);
    return handle;
}

void registerTypes(Tcl_Interp* interp) {
    Tcl_RegisterObjType(GetPtrHandleObjType());
    RegisterValueHandle(TclIntHandle(interp));

    // Only the words for truth have an inner type of their own; 0 and 1 are integers.
    TclBoolHandle truth(interp);
    bool value = false;
    truth.SetTclObj(TclObject("true"));
    // Reading the word is what gives its object the boolean type. Without this the prototype would
    // be filed as a plain text.
    truth.GetValue(&value);
    RegisterValueHandle(truth);

    RegisterValueHandle(TclDoubleHandle(interp));
    RegisterValueHandle(TclStringHandle(interp));
    RegisterValueHandle(TclFsPathHandle(interp));

    // The empty list is a plain text.
    TclListHandle list(interp);
    const TclStringHandle element(interp);
    list.AppendElement(&element);
    RegisterValueHandle(list);
}

}  // namespace

int Handle::Execute(int objc, Handle* const objv[], Tcl_Interp*) {
    for (int i = 0; i < objc; ++i) UT_STR::Printf("%s ", objv[i] ? objv[i]->GetString() : "");
    return TCL_OK;
}

bool Handle::ManufactureHandle(Handle*& out, Tcl_Obj* obj, Tcl_Interp* interp) {
    // Asked first, and by text, so that an object which has lost the handles' type can still lead
    // to its handle.
    out = obj ? InterpHandles::findByText(interp, obj) : nullptr;
    if (out || !obj) return false;
    const TclObjHandleBase* const prototype = prototypeFor(obj);
    if (!prototype) return false;
    auto* const handle = needsWideHandle(prototype, obj)
                             ? new TclWideIntHandle(interp)
                             : static_cast<TclObjHandleBase*>(prototype->CreateHandle(interp));
    if (handle) handle->SetTclObj(obj);
    out = handle;
    return out != nullptr;
}

Handle* Handle::GetResult(Tcl_Interp* interp) { return handleFor(Tcl_GetObjResult(interp), interp); }

Handle* Handle::GetVariable(Tcl_Interp* interp, const char* name) {
    return handleFor(Tcl_GetVar2Ex(interp, tcl::fromUtf8(name).c_str(), nullptr, 0), interp);
}

std::vector<std::shared_ptr<Handle>> Handle::ManufactureHandles(Tcl_Interp* interp,
                                                                std::vector<Tcl_Obj*> objs) {
    std::vector<std::shared_ptr<Handle>> handles;
    for (Tcl_Obj* const obj : objs) {
        Handle* handle = nullptr;
        if (ManufactureHandle(handle, obj, interp)) {
            handles.emplace_back(handle);
        } else {
            auto* const pointer = static_cast<PtrHandleBase*>(handle);
            // The element points at the handle but owns only the kept Tcl object, so its end drops
            // a reference and doesn't delete the handle. Without a handle it equals null.
            handles.emplace_back(
                std::make_shared<TclObject>(pointer ? PtrHandleType::keep(*pointer) : TclObject()), handle);
        }
    }
    return handles;
}

const char* TclObjHandleBase::GetString() const { return object_ ? tcl::textOf(object_, text_) : ""; }

void TclObjHandleBase::SetResult(Tcl_Interp* interp) {
    Tcl_SetObjResult(interp, object_ ? object_ : TclObject(""));
}

void TclObjHandleBase::SetVariable(Tcl_Interp* interp, const char* name) {
    Tcl_SetVar2Ex(interp, tcl::fromUtf8(name).c_str(), nullptr, object_ ? object_ : TclObject(""), 0);
}

void InitHandleTypes(Tcl_Interp* interp) {
    static std::once_flag once;
    std::call_once(once, registerTypes, interp);
}

void RegisterValueHandle(const TclObjHandleBase& prototype) {
    const Tcl_ObjType* const type = prototype.GetTclObj() ? prototype.GetTclObj()->typePtr : nullptr;
    std::unique_lock lock(handleTypes().mutex);
    const int refusal = handleTypes().prototypes.Add(type, prototype);
    // The mutex can't be taken twice by one thread, so it is free before the message goes out,
    // whatever that leads to.
    lock.unlock();
    if (refusal == 0) return;
    PORT_MESSAGE("Scripting")
        .issueError(
            "While trying to add a wrapper for TCL type %s, an error occured: %d. This probably means that "
            "the TCL type has already been registered.\n",
            type ? type->name : "(none)", refusal);
}

}  // namespace Script
