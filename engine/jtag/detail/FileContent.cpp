/*
 * Reads a regular file whole, and answers nothing when it is larger than the limit or can't be
 * read to the size found.
 */
#include "engine/jtag/detail/FileContent.h"

#include <filesystem>
#include <fstream>

namespace PelRT {

std::optional<std::string> fileContent(const std::string& path, std::uint64_t limit) {
    std::error_code error;
    if (!std::filesystem::is_regular_file(path, error)) return std::nullopt;
    const std::uintmax_t size = std::filesystem::file_size(path, error);
    std::ifstream file(path, std::ios::binary);
    if (error || size > limit || !file) return std::nullopt;
    std::string content(size, '\0');
    file.read(content.data(), static_cast<std::streamsize>(size));
    // A file that shrank after its size was taken gives a short read, which fails here instead of
    // returning a tail of zeros.
    if (!file) return std::nullopt;
    return content;
}

}  // namespace PelRT
