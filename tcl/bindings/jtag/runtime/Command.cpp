#include "tcl/bindings/jtag/runtime/Command.h"

#include <exception>
#include <string>

#include "engine/util/Version.h"

namespace bindings {

int reportException(Tcl_Interp* interp) {
    try {
        throw;
    } catch (const EngineFailure& failure) {
        failure.setErrorCode(interp);  // which need not be the one that gets the callbacks
        Tcl_SetObjResult(interp, newText(failure.what()));
    } catch (const std::exception& error) {
        Tcl_SetObjResult(interp, newText(error.what()));
    }
    return TCL_ERROR;
}

int run(const Command& command, int nameWords, Tcl_Interp* interp, int objc, Tcl_Obj* const objv[]) try {
    const Action& action = command.action;
    Invocation invocation(interp, {objv, static_cast<std::size_t>(objc)}, command.usage,
                          {nameWords, action.requiredWords, action.optionalWords});
    action.run(invocation);
    invocation.giveResults();
    return TCL_OK;
} catch (...) {
    return reportException(interp);
}

const char* packageVersion() {
    static const std::string version =
        std::string("Pel Tcl ") + PelRT::getVersionNumber() + " - " + PelRT::getBuildNumber();
    return version.c_str();
}

int providePackage(Tcl_Interp* interp, const char* name, std::span<const Procedure> commands) {
    for (const auto& [command, function] : commands) {
        const std::string_view usage = command->usage;
        const std::string commandName(usage.substr(0, usage.find(' ')));
        Tcl_CreateObjCommand(interp, commandName.c_str(), function, nullptr, nullptr);
    }
    // Tcl takes a version that is no number once, and complains of it when the package comes again.
    Tcl_PkgProvide(interp, name, packageVersion());
    Tcl_ResetResult(interp);
    return TCL_OK;
}

}  // namespace bindings
