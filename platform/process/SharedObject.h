#pragma once

#include <cstddef>
#include <string>

#include "platform/files/Descriptor.h"

namespace platform {

// The file in memory that all programs of a user share under this name, and nobody else. It begins with
// `size` bytes that were zero at first, and outlives the programs. Not open when the system gives none; errno
// says why.
Descriptor openSharedObject(const std::string& name, std::size_t size);

}  // namespace platform
