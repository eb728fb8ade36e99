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
    // One that is made at its first use, with the installation's Tcl library and packages, and deleted with
    // the last copy. Where that fails the user is told why, and that operation fails; later ones use what
    // there is.
    Interp();
    // Somebody else's. Once he has deleted it, all operations fail.
    explicit Interp(Tcl_Interp* interp);

    // Evaluate a file and a text.
    int Eval(const String& fileName);
    int EvalCmd(const String& script);
    // Throws Port::Exception when there is none.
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

// The interpreter of Script::GetInterp(), for one thread at a time.
class DORVEL_API InterpSingleton {
public:
    // The same object for as long as that interpreter lives; empty before there is one.
    static std::shared_ptr<Interp> Get();
    // Gives the wrapper's interpreter to Script::SetInterp(). One that the wrapper owns alone ends with it.
    static void Set(std::unique_ptr<Interp> interp);
};

}  // namespace Script
