#pragma once

#include "platform/Export.h"

namespace Port {

// Shows an error of the start-up, before there is a message dispatcher, as it stands on standard error.
DORVEL_API void PrintError(const char* text);

}  // namespace Port
