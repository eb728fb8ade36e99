#include "tcl/bindings/jtag/runtime/Callbacks.h"

#include <algorithm>
#include <cstdio>
#include <optional>
#include <string>
#include <utility>

#include "engine/api/PelJtag.h"
#include "tcl/bindings/jtag/runtime/PelTcl_Globals.h"
#include "tcl/bindings/jtag/runtime/Values.h"
#include "tcl/text/Text.h"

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

thread_local int silences = 0;

// A deleted interpreter may still wait for its running commands to end.
Tcl_Interp* ifLiving(Tcl_Interp* interp) { return interp && !Tcl_InterpDeleted(interp) ? interp : nullptr; }
Tcl_Interp* interpreterFor(const std::optional<MessageCommand>& command) {
    const bool isOfThisThread = command && command->thread == Tcl_GetCurrentThread();
    Tcl_Interp* const own = isOfThisThread ? ifLiving(command->interp) : nullptr;
    return own ? own : ifLiving(PelTcl_Globals::globalInterp);
}

// What came of a command.
struct Outcome {
    int code;
    HeldValue result;

    bool isError() const { return code == TCL_ERROR; }
    std::string text() const { return tcl::textOf(result.get()); }
};

// Runs the words of `prefix`, with the arguments behind them, in the middle of another command.
Outcome interject(Tcl_Interp* interp, const std::string& prefix, std::initializer_list<Tcl_Obj*> arguments) {
    const HeldValue tail = hold(newList(arguments));
    const HeldValue command = hold(newText(prefix));

    Tcl_Preserve(interp);  // the command may delete it
    const Tcl_InterpState interrupted = Tcl_SaveInterpState(interp, TCL_OK);
    int code = Tcl_ListObjAppendList(interp, command.get(), tail.get());
    if (code == TCL_OK) code = Tcl_EvalObjEx(interp, command.get(), TCL_EVAL_DIRECT);
    Outcome outcome{code, hold(Tcl_GetObjResult(interp))};
    Tcl_RestoreInterpState(interp, interrupted);
    Tcl_Release(interp);
    return outcome;
}

std::string lineFor(std::uint32_t type, const std::string& text) {
    if (type == PEL_MSG_DEBUG) return {};
    const auto prefix = std::ranges::find(kPrefixes, type, &Prefix::type);
    return prefix == std::end(kPrefixes) ? text : prefix->text + text;
}

void print(Tcl_Interp* interp, const std::string& line) {
    if (interp && !interject(interp, "puts", {newText(line)}).isError()) return;
    std::puts(line.c_str());
    std::fflush(stdout);  // Tcl writes past this buffer
}

}  // namespace

Silence::Silence() { ++silences; }
Silence::~Silence() { --silences; }

void default_messageRouter(unsigned int handle, unsigned int msgType, const char* msg) {
    if (silences == 0) print(interpreterFor(messageCommandOf(handle)), lineFor(msgType, msg ? msg : ""));
}

void messageRouter(unsigned int handle, unsigned int msgType, const char* msg) {
    if (silences > 0) return;
    const std::optional<MessageCommand> command = messageCommandOf(handle);
    const bool isOfOtherThread =
        command ? command->interp && command->thread != Tcl_GetCurrentThread() : othersHaveInterpreters();
    Tcl_Interp* const interp = interpreterFor(command);
    if (!interp || isOfOtherThread || (!command && handle == 0)) {
        return default_messageRouter(handle, msgType, msg);
    }
    if (!command || command->words.empty()) {
        return default_messageRouter(handle, PEL_MSG_ERROR, "messageRouterFn is not set correctly.\n");
    }
    const Outcome outcome =
        interject(interp, command->words, {newSession(handle), newNumber(msgType), newText(msg ? msg : "")});
    if (!outcome.isError()) return;
    if (isFirstFailureOf(handle)) {
        const std::string complaint =
            "The message command \"" + command->words + "\" failed: " + outcome.text() + '\n';
        default_messageRouter(handle, PEL_MSG_ERROR, complaint.c_str());
    }
    default_messageRouter(handle, msgType, msg);
}

int progressCallBack(unsigned int handle, unsigned int total, unsigned int current, unsigned int phase) {
    if (!PelTcl_Globals::progressCallBackFunc) return 1;
    Tcl_Interp* const interp = ifLiving(PelTcl_Globals::progressInterp ? PelTcl_Globals::progressInterp
                                                                       : PelTcl_Globals::globalInterp);
    const std::string words = PelTcl_Globals::progressCallBackFunc;
    std::string reason = "its interpreter was deleted";
    if (interp) {
        const Outcome outcome = interject(
            interp, words, {newSession(handle), newNumber(total), newNumber(current), newNumber(phase)});
        int answer = 0;
        if (!outcome.isError() && Tcl_GetIntFromObj(nullptr, outcome.result.get(), &answer) == TCL_OK) {
            return answer;
        }
        reason = outcome.isError() ? outcome.text() : "it returned \"" + outcome.text() + '"';
    }
    if (!std::exchange(PelTcl_Globals::isProgressFailureTold, true)) {
        const std::string complaint =
            "The progress command \"" + words + "\" failed: " + reason + ". It has to return 1.\n";
        PelJtag_session_sendMessage(handle, PEL_MSG_WARNING, complaint.c_str());
    }
    return 0;
}
