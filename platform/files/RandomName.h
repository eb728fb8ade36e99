#pragma once

#include <string>
#include <string_view>

namespace platform {

// `prefix` and 16 hexadecimal digits from the system's random generator: a name that nobody can
// guess beforehand, for files in folders that others may write to.
std::string randomName(std::string_view prefix);

}  // namespace platform
