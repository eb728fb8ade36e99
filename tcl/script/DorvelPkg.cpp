#include "tcl/script/DorvelPkg.h"

#include <tcl.h>

#include <cstdio>
#include <string>

#include "foundation/portability/Port_StartUp.h"
#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "tcl/script/detail/Failures.h"
#include "tcl/script/detail/InterpHandles.h"
#include "tcl/script/handles/PtrHandleBase.h"
#include "tcl/script/tasks/TaskFiles.h"
#include "tcl/text/Text.h"

namespace Script {
namespace {

constexpr char kPackage[] = "dorvel", kVersion[] = "1.1", kOldestTcl[] = "8.4";

// Lets the command that a wrapper replaced do the work, without a frame on the C stack: a coroutine may yield
// in the body of a loop.
int callSaved(void* name, Tcl_Interp* interp, int objc, Tcl_Obj* const objv[]) {
    const TclObject& saved = *static_cast<TclObject*>(name);
    const Tcl_Command command = Tcl_GetCommandFromObj(interp, saved);
    if (command) return Tcl_NRCmdSwap(interp, command, objc, objv, TCL_EVAL_NOERR);
    Tcl_SetObjResult(interp, Tcl_ObjPrintf("invalid command name \"%s\"", Tcl_GetString(saved)));
    return TCL_ERROR;
}

int putsCommand(void* saved, Tcl_Interp* interp, int objc, Tcl_Obj* const objv[]) {
    PtrHandleBase* const handle = InterpHandles::find(interp, objv[objc - 1]);
    if (!handle) return callSaved(saved, interp, objc, objv);
    Tcl_Obj* const command = Tcl_NewListObj(objc - 1, objv);
    Tcl_ListObjAppendElement(nullptr, command, tcl::newText(handle->GetString()));
    return Tcl_NREvalObj(interp, command, 0);
}

int foreachCommand(void* saved, Tcl_Interp* interp, int objc, Tcl_Obj* const objv[]) {
    if (objc < 4 || !InterpHandles::find(interp, objv[objc - 2])) return callSaved(saved, interp, objc, objv);
    Tcl_Obj* const command = Tcl_NewListObj(objc, objv);
    Tcl_Obj* const collection = Tcl_NewStringObj("::dorvel::collection", -1);
    Tcl_ListObjReplace(nullptr, command, 0, 0, 1, &collection);
    return Tcl_NREvalObj(interp, command, TCL_EVAL_GLOBAL);
}

// Each interpreter keeps its own command, under another name. One that it doesn't have gets no wrapper.
template <Tcl_ObjCmdProc* wrapper>
void wrap(Tcl_Interp* interp, const char* name) {
    const TclObject saved = String("::Dorvel::saved", name).c_str();
    TclObject words[] = {"rename", name, saved};
    if (Tcl_EvalObjEx(interp, TclObject(std::size(words), words), TCL_EVAL_GLOBAL) != TCL_OK) return;
    Tcl_NRCreateCommand(
        interp, name,
        [](void* data, Tcl_Interp* caller, int objc, Tcl_Obj* const objv[]) {
            return Tcl_NRCallObjProc(caller, wrapper, data, objc, objv);
        },
        wrapper, new TclObject(saved), [](void* data) { delete static_cast<TclObject*>(data); });
}

int plainPuts(void*, Tcl_Interp* interp, int objc, Tcl_Obj* const objv[]) {
    if (objc < 2) {
        Tcl_WrongNumArgs(interp, 1, objv, "?string? ?string? ?string? ...");
        return TCL_ERROR;
    }
    std::string text;
    for (int i = 1; i < objc; ++i) text += tcl::toUtf8(objv[i]);
    // At once: Tcl's own output passes this buffer.
    if (std::fwrite(text.data(), 1, text.size(), stdout) == text.size() && std::fflush(stdout) != EOF)
        return TCL_OK;
    Tcl_SetObjResult(interp, Tcl_ObjPrintf("error writing \"stdout\": %s", Tcl_PosixError(interp)));
    return TCL_ERROR;
}

bool runTaskScript(Tcl_Interp* interp) {
    const String script = findInstalled("bin/scripts", {"dorvel-tasks.tcl"});
    if (script.empty() || evalFile(interp, script.c_str()) != TCL_ERROR) return true;
    PORT_MESSAGE("Scripting")
        .issueError(
            "An error has occured in initializing the Tcl scripting system. The Dorvel Tcl commands may not "
            "be functional. Please update the Dorvel tool installation. The following scripting error was "
            "reported: '%s'.\n",
            tcl::resultOf(interp).c_str());
    return false;
}

int initialize(Tcl_Interp* interp) {
    SetInterp(interp);
    if (!Tcl_PkgPresent(interp, "Tcl", kOldestTcl, 0)) {
        PORT_MESSAGE("Scripting")
            .issueError("Cannot initialize version %s of the Tcl stubs library.\n", kOldestTcl);
        return TCL_ERROR;
    }
    if (Tcl_PkgPresent(interp, kPackage, kVersion, 0)) return TCL_OK;
    Tcl_EvalEx(interp, "namespace eval dorvel {}", -1, TCL_EVAL_GLOBAL);
    Tcl_SetVar(interp, "::dorvel::platform", Port_Env::GetPlatformPath(), 0);
    Tcl_EvalEx(interp, "namespace eval Dorvel {variable platform $::dorvel::platform}", -1, TCL_EVAL_GLOBAL);
    InitHandleTypes(interp);
    InterpHandles::attach(interp);
    if (!runTaskScript(interp)) return TCL_ERROR;
    wrap<putsCommand>(interp, "::puts");
    wrap<foreachCommand>(interp, "::foreach");
    Tcl_CreateObjCommand(interp, "::Dorvel::Puts", plainPuts, nullptr, nullptr);
    Tcl_ResetResult(interp);
    return Tcl_PkgProvide(interp, kPackage, kVersion);
}

}  // namespace
}  // namespace Script

int Dorvelpkg_Init(Tcl_Interp* interp) {
    return Script::withFailuresAsErrors(interp, [interp] { return Script::initialize(interp); });
}
