#include "tcl/bindings/jtag/runtime/PelTcl_Globals.h"

Tcl_Interp* PelTcl_Globals::globalInterp = nullptr;
std::unordered_map<std::string, Tcl_ObjCmdProc*>* PelTcl_Globals::subcommands = nullptr;
std::map<std::uint32_t, std::string>* PelTcl_Globals::messageRouterMap = nullptr;
char* PelTcl_Globals::progressCallBackFunc = nullptr;
Tcl_Interp* PelTcl_Globals::progressInterp = nullptr;
const char* PelTcl_Globals::HANDLE_PREFIX = "PelHandle";

// The maps are never freed: sessions that end with the process still send messages.
void PelTcl_Globals_Init() {
    constexpr std::size_t kRoomForSubcommands = 100;
    if (PelTcl_Globals::subcommands) return;
    PelTcl_Globals::messageRouterMap = new std::map<std::uint32_t, std::string>;
    PelTcl_Globals::subcommands = new std::unordered_map<std::string, Tcl_ObjCmdProc*>(kRoomForSubcommands);
}

namespace bindings {
namespace {

// Never destroyed, like the other maps.
std::map<std::uint32_t, Tcl_Interp*>& sessionInterpreters() {
    static auto& interpreters = *new std::map<std::uint32_t, Tcl_Interp*>;
    return interpreters;
}

void forgetInterpreter(ClientData, Tcl_Interp* interp) {
    std::erase_if(sessionInterpreters(), [interp](const auto& entry) { return entry.second == interp; });
    if (PelTcl_Globals::globalInterp == interp) PelTcl_Globals::globalInterp = nullptr;
}

// The command `exit` leaves its interpreter standing, but no longer fit to run anything.
void forgetAnyInterpreter(ClientData) {
    sessionInterpreters().clear();
    PelTcl_Globals::globalInterp = nullptr;
}

}  // namespace

void adoptInterpreter(Tcl_Interp* interp) {
    PelTcl_Globals::globalInterp = interp;
    Tcl_CallWhenDeleted(interp, forgetInterpreter, nullptr);
    Tcl_DeleteExitHandler(forgetAnyInterpreter, nullptr);  // one is enough
    Tcl_CreateExitHandler(forgetAnyInterpreter, nullptr);
}

Tcl_Interp* interpreterOf(std::uint32_t session) {
    const auto found = sessionInterpreters().find(session);
    return found == sessionInterpreters().end() ? nullptr : found->second;
}

void setInterpreterOf(std::uint32_t session, Tcl_Interp* interp) {
    sessionInterpreters().erase(session);
    if (interp) sessionInterpreters().emplace(session, interp);
}

}  // namespace bindings

int PelRT::Pel_registerRead(int, unsigned int* value, char*, unsigned int) {
    *value = 1;
    return 0;
}
