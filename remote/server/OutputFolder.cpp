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
    // The folder must be there: no link in a path is resolved behind a step that is missing.
    const fs::path named = folder_ / separated;
    const fs::path folder = fs::canonical(named.parent_path(), error);
    if (error) return std::nullopt;
    const fs::path file = fs::weakly_canonical(folder / named.filename(), error);
    if (error || !file.has_filename()) return std::nullopt;
    // A link that is left leads to something that isn't there yet, and opening a pipe can take for ever.
    const fs::file_type type = fs::symlink_status(file, error).type();
    if (type != fs::file_type::regular && type != fs::file_type::not_found) return std::nullopt;
    const auto [inFolder, inFile] = std::ranges::mismatch(folder_, file);
    if (inFolder != folder_.end() || inFile == file.end()) return std::nullopt;
    return file.string();
}
