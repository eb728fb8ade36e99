#pragma once

#include <vector>

#include "foundation/portability/messages/Port_Msg.h"
#include "foundation/portstd/Port_Printf.h"

// The arguments of one message as its format prints them; the first one is argument 1.
using MessageArguments = std::vector<Port::PrintedArgument>;

// The word for a type in filters and logs. What is no type counts as a status message there.
inline const char* typeName(Port::MsgType type) {
    const char* const name = Port::namesOf(type).name;
    return name ? name : "status";
}
