#pragma once

#include <tcl.h>

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <unordered_map>

#include "platform/Export.h"

namespace bindings {

// A session's Tcl command for its messages.
struct MessageCommand {
    std::string words;
    Tcl_Interp* interp;  // that named it; null once that is gone
    Tcl_ThreadId thread;
    bool isFailureTold = false;
};

}  // namespace bindings

// What the command packages share. Interpreters and the commands that run belong to a thread, and so does
// what is said of them here.
class DORVEL_API PelTcl_Globals {
public:
    PelTcl_Globals() = delete;

    // Where messages of no session go: the interpreter of this thread that loaded the JTAG package last. Null
    // before that, and once it is gone.
    static thread_local Tcl_Interp* globalInterp;

    // The subcommands of the JTAG package, by keys such as "tap_navigate".
    static std::unordered_map<std::string, Tcl_ObjCmdProc*>* subcommands;

    // The sessions that scripts have created, on any thread. While several use them, only the functions below
    // may touch this map.
    static std::map<std::uint32_t, bindings::MessageCommand>* messageRouterMap;

    // The Tcl command that gets the progress of the command that this thread runs, the interpreter that named
    // it, and whether the session knows already that it fails. Null for none, and for the `globalInterp`. Not
    // owned.
    static thread_local char* progressCallBackFunc;
    static thread_local Tcl_Interp* progressInterp;
    static thread_local bool isProgressFailureTold;

    // Scripts know a session as this text with its handle behind it, in decimal.
    static const char* HANDLE_PREFIX;
};

// Makes the two maps, which then live as long as the process. Further calls do nothing.
DORVEL_API void PelTcl_Globals_Init();

namespace bindings {

// Makes the interpreter the `globalInterp` until it is deleted, its thread ends or another one takes its
// place.
void adoptInterpreter(Tcl_Interp* interp);

// Whether other threads have adopted interpreters. Each may be creating or destroying a session, of which
// nothing is known here but whose messages come already, or still, on all threads.
bool othersHaveInterpreters();

// The messages of the session go to this command from now on.
void setMessageCommand(std::uint32_t session, const char* words, Tcl_Interp* interp);
void forgetMessageCommand(std::uint32_t session);

// Nothing for a session that no script has created.
std::optional<MessageCommand> messageCommandOf(std::uint32_t session);

// Whether this is the first time that the session's command is said to fail.
bool isFirstFailureOf(std::uint32_t session);

}  // namespace bindings

namespace PelRT {

// For callers that need a function to read registers with where there are none: every register holds 1, and
// the answer is 0.
DORVEL_API int Pel_registerRead(int, unsigned int* value, char*, unsigned int);

}  // namespace PelRT
