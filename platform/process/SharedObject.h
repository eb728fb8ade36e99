#pragma once

#include <string>

#include "platform/files/Descriptor.h"

namespace platform {

// The file in memory that all programs of a user share under this name, and nobody else. It is empty at first
// and outlives them. Not open when the system gives none.
Descriptor openSharedObject(const std::string& name);

}  // namespace platform
