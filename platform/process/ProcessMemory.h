#pragma once

#include <cstdint>

namespace platform {

// Bytes of address space that the process uses; 0 when the system doesn't tell. Allocates nothing.
std::uint64_t virtualMemoryInUse();

}  // namespace platform
