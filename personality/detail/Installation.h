#pragma once

#include <set>
#include <string>
#include <string_view>

// Files along the folders of Port::DorvelPath. They are named from such a folder, "/tornel4/data/x.acd".
namespace Installation {

// The first one that exists; empty when there is none.
std::string find(const std::string& file);
// The same, and says so when a local file hides that of the base installation.
std::string findAndReport(const std::string& file);
// Where the file is or would be in the first folder, and in the base installation.
std::string inFirst(const std::string& file);
std::string inBase(const std::string& file);

// The names of all modules, supported ones or those of the unsupported area.
std::set<std::string> modules(bool isUnsupported);

// Whether a name from outside is the name of one file or folder and no path.
bool isPlainName(std::string_view name);
// Whether a path stays in its folder.
bool staysInside(std::string_view path);

}  // namespace Installation

// A personality module as it is installed.
struct InstalledModule {
    std::string name;
    bool isUnsupported = false;

    // "/tornel4/", or "/data/unsupported/tornel4/"; "/" without a name, for what belongs to no module.
    std::string folder() const;
};
