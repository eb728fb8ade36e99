#include "remote/server/OutputFolder.h"

#include <algorithm>

namespace fs = std::filesystem;

OutputFolder::OutputFolder(const std::string& folder) : folder_(fs::weakly_canonical(fs::absolute(folder))) {
    if (!folder_.has_filename()) folder_ = folder_.parent_path();
}

std::optional<std::string> OutputFolder::find(std::string_view name) const {
    std::string separated(name);
    std::ranges::replace(separated, '\\', '/');  // as the file functions of the system do
    std::error_code error;
    const fs::path file = fs::weakly_canonical(folder_ / separated, error);
    // A link that is left in the path leads to something that isn't there yet.
    if (error || !file.has_filename() || fs::is_symlink(fs::symlink_status(file, error))) return std::nullopt;
    const auto [inFolder, inFile] = std::ranges::mismatch(folder_, file);
    if (inFolder != folder_.end() || inFile == file.end()) return std::nullopt;
    return file.string();
}
