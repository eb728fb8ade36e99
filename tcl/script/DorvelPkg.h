#pragma once

#include "tcl/script/values/TclObject.h"

// Makes the package "dorvel" 1.1 present in an interpreter; Tcl's `load` calls it. The package has
//   ::dorvel::platform, ::Dorvel::platform   the platform's word
//   Dorvel::Puts text…                       prints without blanks and line end
//   puts                                     shows a pointer handle as it is now
//   foreach                                  has ::dorvel::collection walk a pointer handle
// and what bin/scripts/dorvel-tasks.tcl of the installation defines.
extern "C" DORVEL_API int Dorvelpkg_Init(Tcl_Interp* interp);
