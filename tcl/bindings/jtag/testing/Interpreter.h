#pragma once

#include <tcl.h>

#include <cstdlib>
#include <string>

#include "engine/api/PelJtag.h"
#include "tests/support/recorder/RecordedTarget.h"

extern "C" int Peljtagtcl_Init(Tcl_Interp* interp);

// An interpreter with the JTAG package, whose commands need no "::pelorin::". It finds the recording plug-in.
class Interpreter {
public:
    Interpreter() {
        setenv("DOR_PEL_PLUGIN_PATH", recorderPath().c_str(), 1);
        Tcl_FindExecutable(nullptr);
        interp_ = Tcl_CreateInterp();
        Tcl_Preserve(interp_);
        Peljtagtcl_Init(interp_);
        (*this)(
            "namespace path ::pelorin; proc hear {session type text} {lappend ::heard $session $type $text}");
    }
    ~Interpreter() {
        Tcl_DeleteInterp(interp_);
        Tcl_Release(interp_);
    }
    Interpreter(const Interpreter&) = delete;
    Interpreter& operator=(const Interpreter&) = delete;

    operator Tcl_Interp*() const { return interp_; }

    // The result of a script; that of an error with "! " in front.
    std::string operator()(const std::string& script) const {
        const bool hasFailed = Tcl_Eval(interp_, script.c_str()) != TCL_OK;
        return std::string(hasFailed ? "! " : "") + Tcl_GetStringResult(interp_);
    }

private:
    Tcl_Interp* interp_;
};

// The same with a session on the recording plug-in, which is locked. Scripts know the session as $s and find
// its messages in $heard.
class RecordedSession : public Interpreter {
public:
    RecordedSession() {
        const std::string name = (*this)("set s [peljtag_session create hear]");
        handle = static_cast<std::uint32_t>(std::stoul(name.substr(name.find_first_of("0123456789"))));
        (*this)("peljtag_target open $s recorder 0 " + cable.argument() + "; peljtag_target lock $s 0");
        (*this)("peljtag_tap autodetect_chain $s 0; set heard {}");
        cable.calls.clear();
    }
    ~RecordedSession() { PelJtag_session_destroy(handle); }

    RecordedTarget cable;
    std::uint32_t handle;
};
