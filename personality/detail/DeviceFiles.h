#pragma once

#include <memory>
#include <string>
#include <vector>

// What the installation says of one device in files of its own. Each file is read once in the process; one
// that can't be read ends it with a message.
namespace DeviceTraits {

struct PkgInfo {
    bool loaded = false;  // false for a missing or empty file
    std::vector<std::string> names;
};
// The packages of a ".pkg" file. Restricted ones count only with DOR_RESTRICTED_PACKAGES in the environment.
// A missing file is looked for again the next time.
std::shared_ptr<const PkgInfo> GetPkgInfo(const std::string& path);

struct SpdInfo {
    bool loaded = false;
    bool minimum = false;  // the file has the mark "-0"
    bool is411 = false;    // or "-411"
    std::vector<std::string> names;
};
// The speed grades of a ".spd" file.
std::shared_ptr<const SpdInfo> GetSpdInfo(const std::string& path);

}  // namespace DeviceTraits
