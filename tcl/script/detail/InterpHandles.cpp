#include "tcl/script/detail/InterpHandles.h"

#include <limits>
#include <string_view>
#include <utility>

#include "tcl/script/detail/Attached.h"
#include "tcl/script/detail/Failures.h"
#include "tcl/script/detail/HandleText.h"
#include "tcl/script/detail/PtrHandleType.h"

// Exported by Tcl for packages that bring their own way to find commands; tcl.h leaves it out.
extern "C" void Tcl_AddInterpResolvers(Tcl_Interp* interp, const char* name,
                                       int (*findCommand)(Tcl_Interp*, const char*, Tcl_Namespace*, int,
                                                          Tcl_Command*),
                                       void* findVariable, void* findCompiledVariable);

// No handle has a Tcl command of its own. When a script calls one, Tcl looks for a command of its text, finds
// none and runs the handler for unknown commands, which is runUnknown(). On the way Tcl turns the called word
// into the name of a command. If that word was a list of the handle, and all that held it, the handle would
// end there; so noticeCommand(), which Tcl asks first, takes hold of it.
namespace Script {
namespace {

constexpr char kAttached[] = "dorvel::handles";

int execute(PtrHandleBase& handle, Tcl_Interp* interp, int objc, Tcl_Obj* const objv[]) {
    return withFailuresAsErrors(interp, [&] {
        const TclObject alive = PtrHandleType::keep(handle);
        const auto held = Handle::ManufactureHandles(interp, {objv + 1, objv + objc});
        std::vector<Handle*> words = {&handle};
        for (const auto& word : held) words.push_back(word.get());
        return handle.Execute(objc, words.data(), interp);
    });
}

int runFormerUnknown(Tcl_Interp* interp, Tcl_Obj* former, int objc, Tcl_Obj* const objv[]) {
    Tcl_Obj* handler = nullptr;
    if (!former || Tcl_ListObjIndex(nullptr, former, 0, &handler) != TCL_OK || !handler ||
        !Tcl_GetCommandFromObj(interp, handler)) {
        const char* const name = Tcl_GetString(objv[0]);
        Tcl_SetObjResult(interp, Tcl_ObjPrintf("invalid command name \"%s\"", name));
        Tcl_SetErrorCode(interp, "TCL", "LOOKUP", "COMMAND", name, nullptr);
        return TCL_ERROR;
    }
    Tcl_Obj* const command = Tcl_DuplicateObj(former);
    Tcl_ListObjReplace(nullptr, command, std::numeric_limits<int>::max(), 0, objc, objv);
    return Tcl_NREvalObj(interp, command, TCL_EVAL_NOERR);
}

std::string_view textOf(const Tcl_Obj* obj) { return {obj->bytes, static_cast<std::size_t>(obj->length)}; }

bool isList(const Tcl_Obj* obj) {
    static const Tcl_ObjType* const list = Tcl_GetObjType("list");
    return obj->typePtr == list;
}

// It reads as the handle does.
bool isListOfHandle(Tcl_Obj* obj) {
    Tcl_Obj* element = nullptr;
    return isList(obj) && Tcl_ListObjIndex(nullptr, obj, 0, &element) == TCL_OK && IsPtrHandleObj(element);
}

}  // namespace

InterpHandles* InterpHandles::of(Tcl_Interp* interp) {
    return interp ? static_cast<InterpHandles*>(Tcl_GetAssocData(interp, kAttached, nullptr)) : nullptr;
}

void InterpHandles::attach(Tcl_Interp* interp) {
    if (interp && !Tcl_InterpDeleted(interp) && !of(interp)) {
        attachedTo<InterpHandles>(interp, kAttached).install(interp);
    }
}

InterpHandles::~InterpHandles() {
    Tcl_DeleteThreadExitHandler(releaseAtExit, interp_);
    giveTypesBack();
    for (const std::uint64_t identity : lost_) PtrHandleType::loseTrace(identity);
}

// At the end of a thread or a process Tcl doesn't delete the interpreters.
void InterpHandles::releaseAtExit(void* interp) {
    PtrHandleType::releaseAll(static_cast<Tcl_Interp*>(interp));
}

void InterpHandles::install(Tcl_Interp* interp) {
    interp_ = interp;
    Tcl_CreateThreadExitHandler(releaseAtExit, interp);
    const Tcl_InterpState interrupted = Tcl_SaveInterpState(interp, TCL_OK);
    Tcl_AddInterpResolvers(interp, kAttached, noticeCommand, nullptr, nullptr);
    Tcl_NRCreateCommand(
        interp, "::Dorvel::unknown",
        [](void* data, Tcl_Interp* caller, int objc, Tcl_Obj* const objv[]) {
            return Tcl_NRCallObjProc(caller, runUnknown, data, objc, objv);
        },
        runUnknown, nullptr, nullptr);
    if (Tcl_EvalEx(interp, "namespace unknown", -1, TCL_EVAL_GLOBAL) == TCL_OK) {
        formerUnknown_ = Tcl_GetObjResult(interp);
    }
    Tcl_EvalEx(interp, "namespace unknown ::Dorvel::unknown", -1, TCL_EVAL_GLOBAL);
    Tcl_RestoreInterpState(interp, interrupted);
}

bool InterpHandles::keepConverted(Tcl_Interp* interp, Tcl_Obj* obj, std::uint64_t identity) {
    InterpHandles* const handles = of(interp);
    if (obj->refCount > 1) {
        if (handles) handles->converted_.push_back({obj, identity});
        return true;
    }
    // Tcl may be about to change an object with one holder in place, and doesn't expect a second. It doesn't
    // tell either what becomes of the text.
    if (PtrHandleType::named(textOf(obj), nullptr) != PtrHandleType::find(identity)) return false;
    if (handles) handles->lost_.push_back(identity);
    return true;
}

// The answer holds all of them. What nobody else holds ends with it, as a value of its handle.
std::vector<TclObject> InterpHandles::giveTypesBack() {
    std::vector<TclObject> held = std::exchange(noticed_, {});
    for (auto& [value, identity] : std::exchange(converted_, {})) {
        const bool isDropped = static_cast<Tcl_Obj*>(value)->refCount == 1;
        if (isDropped && isList(value)) {
            lost_.push_back(identity);  // its text may go on as an element of other lists
        } else {
            PtrHandleType::giveTypeBack(value, identity);
            held.push_back(std::move(value));
        }
    }
    return held;
}

void InterpHandles::giveTypesBack(Tcl_Interp* interp) {
    if (InterpHandles* const handles = of(interp)) handles->giveTypesBack();
}

PtrHandleBase* InterpHandles::find(Tcl_Interp* interp, Tcl_Obj* obj) {
    giveTypesBack(interp);
    return PtrHandleBase::GetPtr(obj);
}

PtrHandleBase* InterpHandles::findByText(Tcl_Interp* interp, Tcl_Obj* obj) {
    PtrHandleBase* const handle = find(interp, obj);
    // A number or a list that has no text yet was never a handle.
    if (handle || IsPtrHandleObj(obj) || !obj->bytes || isListOfHandle(obj)) return handle;
    return PtrHandleType::named(textOf(obj), interp);
}

int InterpHandles::noticeCommand(Tcl_Interp* interp, const char* name, Tcl_Namespace*, int, Tcl_Command*) {
    PtrHandleBase* const handle = PtrHandleType::named(HandleText::inCommand(name), interp);
    if (InterpHandles* const handles = handle ? of(interp) : nullptr) {
        std::vector<TclObject>& noticed = handles->noticed_;
        const TclObject value = PtrHandleType::keep(*handle);
        if (noticed.empty() || noticed.back() != value) noticed.push_back(value);
    }
    return TCL_CONTINUE;
}

PtrHandleBase* InterpHandles::findCalled(Tcl_Interp* interp, Tcl_Obj* word) {
    std::vector<TclObject> held = giveTypesBack();
    if (IsPtrHandleObj(word)) return PtrHandleBase::GetPtr(word);
    PtrHandleBase* const handle = PtrHandleType::named(HandleText::inCommand(Tcl_GetString(word)), interp);
    if (!handle) return nullptr;
    const TclObject value = PtrHandleType::keep(*handle);
    held.clear();
    if (PtrHandleType::isLast(*handle, value)) PtrHandleType::adopt(*handle, word);
    return handle;
}

int InterpHandles::runUnknown(void*, Tcl_Interp* interp, int objc, Tcl_Obj* const objv[]) {
    if (objc < 2) return TCL_OK;
    InterpHandles* const handles = of(interp);
    PtrHandleBase* const handle = handles ? handles->findCalled(interp, objv[1]) : nullptr;
    if (handle) return execute(*handle, interp, objc - 1, objv + 1);
    return runFormerUnknown(interp, handles ? handles->formerUnknown_ : TclObject(), objc - 1, objv + 1);
}

}  // namespace Script
