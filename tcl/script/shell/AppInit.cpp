#include "tcl/script/shell/AppInit.h"

#include <tcl.h>

#include "tcl/script/host/Interp.h"
#include "tcl/script/tasks/TaskFiles.h"
#include "tcl/script/values/WeakInterp.h"

namespace Script {
namespace {

// Tcl doesn't delete the interpreter at the exit, but handles and commands are to end while it works.
void deleteNamespaces(void* data) {
    const std::unique_ptr<WeakInterp> shell(static_cast<WeakInterp*>(data));
    if (shell->get()) Tcl_Eval(shell->get(), "catch {namespace delete ::}");
}

}  // namespace

void SetTclLibraryPath() { useInstalledTclLibrary(); }

int AppInit(Tcl_Interp* interp) {
    SetTclLibraryPath();
    if (Tcl_Init(interp) == TCL_ERROR) return TCL_ERROR;
    Tcl_SetVar(interp, "tcl_rcFileName", "~/.tclshrc", TCL_GLOBAL_ONLY);
    Tcl_CreateExitHandler(deleteNamespaces, new WeakInterp(interp));
    if (const String script = GetDorvelInitScriptPathName(); !script.empty())
        evalFile(interp, script.c_str());
    Tcl_ResetResult(interp);
    if (!InterpSingleton::Get()) InterpSingleton::Set(std::make_unique<Interp>(interp));
    return TCL_OK;
}

}  // namespace Script
