#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

// The one folder in which clients can have files written.
class OutputFolder {
public:
    // A relative name counts from the working directory.
    explicit OutputFolder(const std::string& folder);

    // The full path of a file that a client names, relative to the folder or in full. Nothing when it would
    // lie elsewhere, also by way of a link, or in a folder that isn't there, and for what is no plain file.
    std::optional<std::string> find(std::string_view name) const;

    std::string path() const { return folder_.string(); }

private:
    std::filesystem::path folder_;
};
