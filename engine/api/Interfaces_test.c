#include "PelContainer.h"
#include "PelCore.h"
#include "PelFpga.h"
#include "PelJtag.h"
#include "PelKbus.h"
#include "PelKnob.h"

#include <stddef.h>

// Programs, plug-ins and the debug server's clients copy this record byte by byte.
_Static_assert(sizeof(PelJtagTargetInfo) == 11268 && offsetof(PelJtagTargetInfo, target_flags) == 11264,
               "layout");
