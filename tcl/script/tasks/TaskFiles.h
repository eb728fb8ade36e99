#pragma once

#include <cstdint>
#include <vector>

#include "tcl/script/values/TclObject.h"

class PortDynamicLib;

// Where the files of tasks lie in an installation. A task has a stub library, which declares its Tcl command,
// and a library or a script that carries it out. Every answer is empty for an unknown flavour.
namespace Script {

enum TaskFlavor : std::int32_t {
    //                  names begin with   stub in            implementation in    script in
    TaskFlavorGen,    // libGen            lib/linux64        lib/linux64          bin/scripts
    TaskFlavorAdv,    // libAdv            lib/linux64        dorvel/lib/linux64   dorvel/bin/scripts
    TaskFlavorSha,    // libSha            dorvel/lib/linux64 dorvel/lib/linux64   dorvel/bin/scripts
    TaskFlavorPlain,  // lib               dorvel/lib/linux64 dorvel/lib/linux64   dorvel/bin/scripts
};

// File names, such as "libGenRouteStub.so", "libGenRoute.so", and "Route.tcl" before "Route.tbc".
DORVEL_API String GetStubLibraryName(TaskFlavor flavor, const char* task);
DORVEL_API String GetImplLibraryName(TaskFlavor flavor, const char* task);
DORVEL_API std::vector<String> GetScriptExtension(TaskFlavor flavor);
DORVEL_API std::vector<String> GetScriptName(TaskFlavor flavor, const char* task);

// Folders, relative to an installation. `pm` is the module of a device family.
DORVEL_API String GetStubLibraryPath(TaskFlavor flavor);
DORVEL_API String GetImplLibraryPath(TaskFlavor flavor);
DORVEL_API String GetScriptPath(TaskFlavor flavor);
DORVEL_API String GetScriptPathPm(const char* pm, TaskFlavor flavor);

// The file in the first folder of the installation that has it; empty when none has.
String findInstalled(const String& folder, const std::vector<String>& names);
DORVEL_API String GetStubLibraryPathName(TaskFlavor flavor, const char* task);
DORVEL_API String GetImplLibraryPathName(TaskFlavor flavor, const char* task);
DORVEL_API String GetScriptPathName(TaskFlavor flavor, const char* task);
DORVEL_API String GetScriptPathNamePm(const char* pm, TaskFlavor flavor, const char* task);
DORVEL_API String GetInitScriptPathName();        // Tcl's own init.tcl
DORVEL_API String GetDorvelInitScriptPathName();  // bin/dorvel-init.tcl

// The library of this path, which is loaded by the first call and unloaded at the end of the process.
DORVEL_API PortDynamicLib* LoadLibrary(const char* path, const char* initEntry, const char* exitEntry);

// A new interpreter. Tcl reads and writes in the locale's encoding, also where nobody has told it of the
// program.
DORVEL_API Tcl_Interp* createInterp();
// Deletes an interpreter, after all that its scripts have printed has gone out.
DORVEL_API void deleteInterp(Tcl_Interp* interp);

// Evaluates a script as Tcl_EvalFile does. The path is taken as the file system spells it, whatever Tcl takes
// for the system's encoding.
DORVEL_API int evalFile(Tcl_Interp* interp, const char* path);
// Sets TCL_LIBRARY to the folder of GetInitScriptPathName(), if there is one.
DORVEL_API void useInstalledTclLibrary();
// Adds "dorvel/bin/" of each folder of the installation to auto_path. On failure the interpreter's result
// says why, and `failed` is the command.
DORVEL_API int addPackageFolders(Tcl_Interp* interp, String* failed = nullptr);

}  // namespace Script
