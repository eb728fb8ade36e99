#include "tcl/script/tasks/CommandLine.h"

#include <tcl.h>

#include <iostream>
#include <memory>

#include "foundation/portability/components/PortDynamicLib.h"
#include "foundation/portability/files/Port_Env.h"
#include "foundation/portstd/Port_Printf.h"
#include "tcl/script/detail/Failures.h"
#include "tcl/text/Text.h"

namespace Script {
namespace {

// Of the error that a script has just ended with, on a line of its own.
TclObject stackTrace(Tcl_Interp* interp) {
    const TclObject options = Tcl_GetReturnOptions(interp, TCL_ERROR);
    Tcl_Obj* trace = nullptr;
    Tcl_DictObjGet(nullptr, options, TclObject("-errorinfo"), &trace);
    return trace ? Tcl_ObjPrintf("\n%s", Tcl_GetString(trace)) : nullptr;
}

}  // namespace

void CommandLine::CatchPortException(Port::Exception& e) { AppendError(textOfException(e).c_str()); }
void CommandLine::CatchUnknownException() { AppendError(kUnknownException); }

void CommandLine::SetCppArgPtrs(void* result, void* const args[]) {
    if (!HasError()) args_->SetCppArgPtrs(result, args);
}

int CppCommandLine::CallImplementation() {
    if (HasError()) return TCL_ERROR;
    if (!entry_) {
        const String path = GetImplLibraryPathName(GetTaskFlavor(), GetTaskName());
        if (path.empty()) {
            throw Port::Exception(PORT_ORIGIN("Scripting"))
                .setDescription("Unable to find implementation library for task %s", GetTaskName());
        }
        entry_ = reinterpret_cast<void (*)()>(
            LoadLibrary(path.c_str(), nullptr, nullptr)->getEntryPoint(entryName_));
        if (!entry_) {
            throw Port::Exception(PORT_ORIGIN("Scripting"))
                .setDescription("The library %s has no function %s", path.c_str(), entryName_);
        }
    }
    call_(this, entry_);
    return HasError() ? TCL_ERROR : TCL_OK;
}

int TclCommandLine::CallImplementation() {
    if (HasError()) return TCL_ERROR;
    const String script = GetScriptPathName(GetTaskFlavor(), GetTaskName());
    if (script.empty()) {
        AppendError(Port::formatted("Cannot find script for task \"%s\".", GetTaskName()).c_str());
        return TCL_ERROR;
    }
    const std::unique_ptr<Tcl_Interp, void (*)(Tcl_Interp*)> interp(createInterp(), deleteInterp);
    if (!interp) AppendError("Unable to create interpreter.");
    if (!HasError()) prepare(interp.get());
    const TclObject trace = HasError() ? TclObject() : run(interp.get(), script);
    if (!HasError()) return TCL_OK;
    if (!GetFromCpp()) {
        GetTclCmdArgs()->SetTclErrorResult(GetError().c_str());
        if (trace) Tcl_AppendObjToErrorInfo(GetTclCmdArgs()->GetInterp(), trace);
    }
    return TCL_ERROR;
}

void TclCommandLine::prepare(Tcl_Interp* interp) {
    const String tclScript = GetInitScriptPathName(), ownScript = GetDorvelInitScriptPathName();
    if (tclScript.empty()) AppendError("Cannot find Tcl initialization script.");
    if (ownScript.empty()) AppendError("Cannot find Dorvel Tcl initialization script.");
    if (HasError()) return;
    std::cout << "Tcl Initialization script pathname = " << tclScript << std::endl;
    std::cout << "Dorvel Initialization script pathname = " << ownScript << std::endl;
    if (!Port_Env::GetEnv("TCL_LIBRARY")) useInstalledTclLibrary();

    const auto fail = [&](const char* format) {
        AppendError(Port::formatted(format, tcl::resultOf(interp).c_str()).c_str());
    };
    if (Tcl_Init(interp) != TCL_OK) return fail("Cannot source Tcl initialization script. Reason: %s.\n");
    if (evalFile(interp, ownScript.c_str()) != TCL_OK || addPackageFolders(interp) != TCL_OK) {
        fail("Cannot source Dorvel Tcl initialization script. Reason: %s.\n");
    }
}

TclObject TclCommandLine::run(Tcl_Interp* interp, const String& script) {
    TclObject trace;
    GetTclCmdArgs()->SetTclArgs(GetFromCpp(), interp);
    if (!HasError() && evalFile(interp, script.c_str()) != TCL_OK) {
        trace = stackTrace(interp);
        AppendError(Port::formatted("Error evaluating script \"%s\" for task \"%s\": \"%s\".", script.c_str(),
                                    GetTaskName(), tcl::resultOf(interp).c_str())
                        .c_str());
    }
    GetTclCmdArgs()->CopyBackTclArgs(GetFromCpp(), interp);
    return trace;
}

void TaskStub::SetTclArgs(int objc, Tcl_Obj* const objv[]) {
    selected_ = commandLines_[0];
    selected_->Select(true);
    selected_->SetTclArgs(objc, objv);
}

}  // namespace Script
