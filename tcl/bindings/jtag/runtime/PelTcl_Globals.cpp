#include "tcl/bindings/jtag/runtime/PelTcl_Globals.h"

Tcl_Interp* PelTcl_Globals::globalInterp = nullptr;
std::unordered_map<std::string, Tcl_ObjCmdProc*>* PelTcl_Globals::subcommands = nullptr;
std::map<std::uint32_t, std::string>* PelTcl_Globals::messageRouterMap = nullptr;
char* PelTcl_Globals::progressCallBackFunc = nullptr;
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

void forgetInterpreter(ClientData, Tcl_Interp* interp) {
    if (PelTcl_Globals::globalInterp == interp) PelTcl_Globals::globalInterp = nullptr;
}

// The command `exit` leaves its interpreter standing, but no longer fit to run anything.
void forgetAnyInterpreter(ClientData) { PelTcl_Globals::globalInterp = nullptr; }

}  // namespace

void adoptInterpreter(Tcl_Interp* interp) {
    PelTcl_Globals::globalInterp = interp;
    Tcl_CallWhenDeleted(interp, forgetInterpreter, nullptr);
    Tcl_DeleteExitHandler(forgetAnyInterpreter, nullptr);  // one is enough
    Tcl_CreateExitHandler(forgetAnyInterpreter, nullptr);
}

}  // namespace bindings

int PelRT::Pel_registerRead(int, unsigned int* value, char*, unsigned int) {
    *value = 1;
    return 0;
}
