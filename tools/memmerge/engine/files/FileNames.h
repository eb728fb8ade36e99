#pragma once

#include <string>
#include <string_view>

namespace memmerge {

// A file's name in its parts. Backslashes count as separators.
struct fileSpecType {
    explicit fileSpecType(std::string_view path);

    std::string directory;  // with its last '/', or empty
    std::string baseName;   // a dot at the very end of the name belongs to it
    std::string extension;  // behind the last dot

    // The rule is an extension that replaces the name's own or, behind a '+', one for a name that has none.
    // The suffix goes before the dot.
    std::string compose(std::string_view rule, std::string_view suffix = {}) const;
};

// The same, with a warning when the name loses its extension.
std::string composeFileName(const std::string& name, std::string_view rule, std::string_view suffix = {});

}  // namespace memmerge
