#include "platform/files/FileContent.h"

#include <filesystem>
#include <fstream>

namespace platform {

std::optional<std::string> fileContent(const std::string& path, std::uint64_t limit) {
    std::error_code error;
    if (!std::filesystem::is_regular_file(path, error)) return std::nullopt;
    // The size of the file that is open: another one may take its place under this name.
    std::ifstream file(path, std::ios::binary | std::ios::ate);
    const std::streamoff size = file.tellg();
    if (size < 0 || static_cast<std::uint64_t>(size) > limit) return std::nullopt;
    std::string content(static_cast<std::size_t>(size), '\0');
    if (!file.seekg(0).read(content.data(), size)) return std::nullopt;
    return content;
}

}  // namespace platform
