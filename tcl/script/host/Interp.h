#pragma once

#include <memory>

#include "foundation/thread/Port_ThrThreadID.h"
#include "tcl/script/handles/Handle.h"

namespace Script {

// A Tcl interpreter for a native program. Copies share it, on one thread.
//
//     Script::Interp tcl;
//     if (tcl.EvalCmd("package require dorvel") != TCL_OK) show(Tcl_GetStringResult(tcl.GetInterp()));
class DORVEL_API Interp {
public:
    // Wraps a new interpreter, which is made at its first use, with the installation's Tcl library and
    // packages, and deleted with the last copy. When that fails the user is told why, and the operation that
    // needed it fails; later ones use what there is.
    Interp();
    // Wraps an interpreter that stays somebody else's. Once he has deleted it, all operations fail.
    explicit Interp(Tcl_Interp* interp);

    // These evaluate a file and a text. They answer what Tcl does, such as TCL_OK; the interpreter's result
    // holds the value or the reason.
    int Eval(const String& fileName);
    int EvalCmd(const String& script);
    // The wrapped interpreter. Throws Port::Exception when there is none.
    Tcl_Interp* GetInterp() const;
    // The thread that made the interpreter; null for somebody else's, and after a failure.
    const Port_ThrThreadID* GetThreadID() const;
    // Sets a global variable to the handle's object. A pointer handle then lives as long as that does.
    int SetVar2Handle(const String& name, std::unique_ptr<Handle> handle);

private:
    friend class InterpSingleton;
    class Shared;

    std::shared_ptr<Shared> shared_;
};

// The interpreter of Script::GetInterp() in a wrapper. One thread at a time may use it.
class DORVEL_API InterpSingleton {
public:
    // The wrapper, which is the same object for as long as that interpreter lives; empty before there is one.
    static std::shared_ptr<Interp> Get();
    // Hands the wrapper's interpreter to Script::SetInterp() and deletes the wrapper. An interpreter that
    // only this wrapper owns ends with it.
    static void Set(std::unique_ptr<Interp> interp);
};

}  // namespace Script
