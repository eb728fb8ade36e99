#pragma once

#include <cstdio>

#include "platform/Export.h"

class Rnl_PropFilter;

// The parser of property filter files, which docs/netlists.md describes. Rnl_PropFilter drives it; there is
// one for the process.
//
// Errors are messages with the number of their line. The 20th of a file, and a token of 1023 characters, end
// the process with 2. Characters that begin no token are copied to standard output.

// The open file; null for standard input.
extern DORVEL_API std::FILE* RnlPropFilt_yyin;
// Every error sets it to 1. Nobody here clears it.
extern DORVEL_API int RnlPropFiltParserStatus;

// Has to be called before each file: begins with line 1 and no errors.
DORVEL_API void RnlPropFilt_yyinit();
// Checks the file. Answers 0 when it came to the end, 1 after a syntax error.
DORVEL_API int RnlPropFilt_yyparse();

namespace netlist {

// Checks the file in the same way, and gives the filter each statement as soon as it is complete.
int parseFilterFile(Rnl_PropFilter* filter);

}  // namespace netlist
