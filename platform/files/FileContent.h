#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace platform {

// The bytes of a regular file of at most `limit` bytes; nothing for anything else, such as a folder.
std::optional<std::string> fileContent(const std::string& path, std::uint64_t limit);

}  // namespace platform
