#include "tcl/bindings/jtag/runtime/Callbacks.h"

#include <algorithm>
#include <cstdio>
#include <string>

#include "engine/api/PelJtag.h"
#include "tcl/bindings/jtag/runtime/PelTcl_Globals.h"
#include "tcl/bindings/jtag/runtime/Values.h"

using namespace bindings;

namespace {

constexpr struct Prefix {
    std::uint32_t type;
    const char* text;
} kPrefixes[] = {
    {PEL_MSG_ERROR, "Error:"},
    {PEL_MSG_WARNING, "Warning:"},
    {PEL_MSG_STATUS, "Status:"},
    {PEL_MSG_INFO, "Info:"},
};

int silences = 0;

// A deleted interpreter may still wait for its running commands to end.
Tcl_Interp* ifLiving(Tcl_Interp* interp) { return interp && !Tcl_InterpDeleted(interp) ? interp : nullptr; }
Tcl_Interp* interpreterFor(std::uint32_t session) {
    Tcl_Interp* const own = ifLiving(interpreterOf(session));
    return own ? own : ifLiving(PelTcl_Globals::globalInterp);
}

// Runs the words of `prefix`, with the arguments behind them, in the middle of another command. The result
// as an integer; 0 when it is none, and after an error.
int interject(Tcl_Interp* interp, const char* prefix, std::initializer_list<Tcl_Obj*> arguments) {
    const HeldValue tail = hold(newList(arguments));
    const HeldValue command = hold(newText(prefix));
    if (Tcl_ListObjAppendList(nullptr, command.get(), tail.get()) != TCL_OK) return 0;

    Tcl_Preserve(interp);  // the command may delete it
    const Tcl_InterpState interrupted = Tcl_SaveInterpState(interp, TCL_OK);
    int answer = 0;
    if (Tcl_EvalObjEx(interp, command.get(), TCL_EVAL_DIRECT) == TCL_ERROR ||
        Tcl_GetIntFromObj(nullptr, Tcl_GetObjResult(interp), &answer) != TCL_OK) {
        answer = 0;
    }
    Tcl_RestoreInterpState(interp, interrupted);
    Tcl_Release(interp);
    return answer;
}

std::string lineFor(std::uint32_t type, const std::string& text) {
    if (type == PEL_MSG_DEBUG) return {};
    const auto prefix = std::ranges::find(kPrefixes, type, &Prefix::type);
    return prefix == std::end(kPrefixes) ? text : prefix->text + text;
}

// Empty when the session has none.
std::string routerOf(std::uint32_t handle) {
    const auto* const routers = PelTcl_Globals::messageRouterMap;
    return routers && routers->contains(handle) ? routers->at(handle) : std::string();
}

}  // namespace

Silence::Silence() { ++silences; }
Silence::~Silence() { --silences; }

void default_messageRouter(unsigned int handle, unsigned int msgType, const char* msg) {
    if (silences > 0) return;
    const std::string line = lineFor(msgType, msg ? msg : "");
    if (Tcl_Interp* const interp = interpreterFor(handle)) {
        interject(interp, "puts", {newText(line)});
    } else {
        std::puts(line.c_str());
        std::fflush(stdout);  // Tcl writes past this buffer
    }
}

void messageRouter(unsigned int handle, unsigned int msgType, const char* msg) {
    if (silences > 0) return;
    const std::string router = routerOf(handle);  // a copy: the router may destroy its session
    Tcl_Interp* const interp = interpreterFor(handle);
    if (!interp || (router.empty() && handle == 0)) {
        default_messageRouter(handle, msgType, msg);
    } else if (router.empty()) {
        default_messageRouter(handle, PEL_MSG_ERROR, "messageRouterFn is not set correctly.\n");
    } else {
        interject(interp, router.c_str(), {newSession(handle), newNumber(msgType), newText(msg ? msg : "")});
    }
}

int progressCallBack(unsigned int handle, unsigned int total, unsigned int current, unsigned int phase) {
    if (!PelTcl_Globals::progressCallBackFunc) return 1;
    Tcl_Interp* const interp = ifLiving(PelTcl_Globals::progressInterp ? PelTcl_Globals::progressInterp
                                                                       : PelTcl_Globals::globalInterp);
    if (!interp) return 0;
    return interject(interp, PelTcl_Globals::progressCallBackFunc,
                     {newSession(handle), newNumber(total), newNumber(current), newNumber(phase)});
}
