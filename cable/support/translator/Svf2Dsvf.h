#pragma once

#include "platform/Export.h"

// Translates SVF files into one DSVF file. The arguments are those of a command line, whose first word is
// skipped:
//     svf2dsvf -d -fpga -i design.svf -o design.dsvf
// Without arguments it lists its options. It may ask on the standard streams before it replaces a file,
// unless -d or -c is given.
//
// Returns 1 when all is translated, and 0 when statements that it doesn't know were left out. A wrong command
// line, a damaged file and a full disk are explained in messages and thrown as
// DorCommNS::CardmateRuntimeException; what was written until then lacks the record that ends a DSVF file.
DORVEL_API int svf2DsvfInterface(int argc, const char* const* argv);
