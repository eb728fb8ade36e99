// The package peljtagtcl: five commands with subcommands. It has to be loaded before the other packages.
#include <mutex>
#include <stdexcept>
#include <string>

#include "tcl/bindings/jtag/detail/Subcommands.h"
#include "tcl/bindings/jtag/runtime/PelTcl_Globals.h"

namespace bindings {
namespace {

constexpr struct Ensemble {
    const char* name;
    const char* keyPrefix;
    std::span<const Procedure> (*subcommands)();
} kEnsembles[] = {
    {"::pelorin::peljtag_session", "session_", sessionSubcommands},
    {"::pelorin::peljtag_target", "target_", targetSubcommands},
    {"::pelorin::peljtag_tap", "tap_", tapSubcommands},
    {"::pelorin::peljtag_file", "file_", fileSubcommands},
    {"::pelorin::peljtag_db", "db_", databaseSubcommands},
};

std::string keyOf(const Ensemble& ensemble, std::string_view subcommand) {
    return std::string(ensemble.keyPrefix).append(subcommand);
}

std::string_view nameOfSubcommand(const Command& command) {
    if (!command.subcommand.empty()) return command.subcommand;
    std::string_view words = command.usage;
    words.remove_prefix(words.find(' ') + 1);
    return words.substr(0, words.find(' '));
}

int dispatch(ClientData row, Tcl_Interp* interp, int objc, Tcl_Obj* const objv[]) try {
    const Ensemble& ensemble = *static_cast<const Ensemble*>(row);
    if (objc < 2) {
        Tcl_WrongNumArgs(interp, 0, objv, (std::string(ensemble.name) + " subcommand args...").c_str());
        return TCL_ERROR;
    }
    const char* const word = Tcl_GetString(objv[1]);
    const auto subcommand = PelTcl_Globals::subcommands->find(keyOf(ensemble, word));
    if (subcommand == PelTcl_Globals::subcommands->end()) {
        throw std::logic_error(std::string("Invalid subcommand to ") + ensemble.name + ", " + word + '\n');
    }
    return subcommand->second(nullptr, interp, objc, objv);
} catch (...) {
    return reportException(interp);
}

// They are the same in all interpreters, and threads that look for one don't wait for each other.
void registerSubcommands() {
    static std::once_flag once;
    std::call_once(once, [] {
        for (const Ensemble& ensemble : kEnsembles) {
            for (const auto& [command, function] : ensemble.subcommands()) {
                (*PelTcl_Globals::subcommands)[keyOf(ensemble, nameOfSubcommand(*command))] = function;
            }
        }
    });
}

}  // namespace
}  // namespace bindings

// Tcl's `load` makes the name of the function from that of the file.
extern "C" {

DORVEL_API int Peljtagtcl_Init(Tcl_Interp* interp) {
    using namespace bindings;
    PelTcl_Globals_Init();
    adoptInterpreter(interp);
    registerSubcommands();
    for (const Ensemble& ensemble : kEnsembles) {
        Tcl_CreateObjCommand(interp, ensemble.name, dispatch, const_cast<Ensemble*>(&ensemble), nullptr);
    }
    Tcl_SetVar(interp, "peltcl_version", packageVersion(), TCL_GLOBAL_ONLY);
    return providePackage(interp, "peljtagtcl", {});
}
DORVEL_API int Peljtagclienttcl_Init(Tcl_Interp* interp) { return Peljtagtcl_Init(interp); }
DORVEL_API int Peljtagdtcl_Init(Tcl_Interp* interp) { return Peljtagtcl_Init(interp); }
DORVEL_API int Peljtagclientdtcl_Init(Tcl_Interp* interp) { return Peljtagtcl_Init(interp); }
}
