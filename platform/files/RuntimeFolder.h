#pragma once

#include <string>

namespace platform {

// The folder in which this user's programs keep their local sockets, made if need be: "dorvel" below
// XDG_RUNTIME_DIR, or else a folder among the temporary files. Empty when anybody else could get into it.
std::string privateRuntimeFolder();

}  // namespace platform
