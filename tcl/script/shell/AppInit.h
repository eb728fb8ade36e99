#pragma once

#include "tcl/script/values/TclObject.h"

namespace Script {

// Sets TCL_LIBRARY to the installation's Tcl library, if it has one.
DORVEL_API void SetTclLibraryPath();

// Prepares the shell's interpreter: Tcl's library, the installation's bin/dorvel-init.tcl, whose errors don't
// count, and ~/.tclshrc for an interactive session. At the exit all its namespaces are deleted.
DORVEL_API int AppInit(Tcl_Interp* interp);

}  // namespace Script
