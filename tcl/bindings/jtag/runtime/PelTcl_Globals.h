#pragma once

#include <tcl.h>

#include <cstdint>
#include <map>
#include <string>
#include <unordered_map>

#include "platform/Export.h"

// What the command packages of a process share. Nothing guards it: the packages serve one interpreter, on
// that interpreter's thread.
class DORVEL_API PelTcl_Globals {
public:
    PelTcl_Globals() = delete;

    // Where messages of no session go: the interpreter that loaded the JTAG package last. Null before
    // that, and once it is gone.
    static Tcl_Interp* globalInterp;

    // The subcommands of the JTAG package, by keys such as "tap_navigate".
    static std::unordered_map<std::string, Tcl_ObjCmdProc*>* subcommands;

    // For each session the Tcl command that gets its messages.
    static std::map<std::uint32_t, std::string>* messageRouterMap;

    // The Tcl command that gets the progress of the running command, and the interpreter that named it. Null
    // for none, and for the `globalInterp`. Not owned.
    static char* progressCallBackFunc;
    static Tcl_Interp* progressInterp;

    // Scripts know a session as this text with its handle behind it, in decimal.
    static const char* HANDLE_PREFIX;
};

// Makes the two maps, which then live as long as the process. Further calls do nothing.
DORVEL_API void PelTcl_Globals_Init();

namespace bindings {

// Makes the interpreter the `globalInterp` until it is deleted, Tcl ends or another one takes its place.
void adoptInterpreter(Tcl_Interp* interp);

// The interpreter that created the session, and gets its messages. It is null once that is gone, and for
// unknown sessions.
Tcl_Interp* interpreterOf(std::uint32_t session);
void setInterpreterOf(std::uint32_t session, Tcl_Interp* interp);

}  // namespace bindings

namespace PelRT {

// For callers that need a function to read registers with where there are none: every register holds 1, and
// the answer is 0.
DORVEL_API int Pel_registerRead(int, unsigned int* value, char*, unsigned int);

}  // namespace PelRT
