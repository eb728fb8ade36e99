#pragma once

#include "tools/memmerge/engine/options/CmdOptions.h"
#include "tools/memmerge/engine/text/TokenStream.h"

// The language of "-mf": memory maps in statements of one letter, which are compiled into BMM text. The
// manual has its grammar.
namespace memmerge {

// Reads the statements behind the present token, up to the next option. What they define is known to later
// "-mf" options of this record, unless they fail.
void compileBmmInfo(TokenStream& in, CmdOptionsType& options);

// Makes address spaces of the joins, and forgets all definitions but the memory types.
void finishBmmInfo(CmdOptionsType& options);

}  // namespace memmerge
