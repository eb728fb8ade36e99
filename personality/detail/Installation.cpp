#include "personality/detail/Installation.h"

#include <algorithm>

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/files/Port_PathList.h"
#include "foundation/portability/files/UT_DIR.h"

namespace {

// Folders of an installation that are no modules.
constexpr std::string_view kOtherFolders[] = {
    "3rdpartyinstalls", "Kemexamples", "MinGW", "Qt",  "X11R6",      "bin",      "data", "doc", "gnu", "help",
    "installer",        "java",        "lib",   "msg", "smartmodel", "tutorial", "vhdl"};

// Where modules lie.
const char* areaOf(bool isUnsupported) { return isUnsupported ? "/data/unsupported/" : "/"; }

}  // namespace

std::set<std::string> Installation::modules(bool isUnsupported) {
    std::set<std::string> modules;
    for (const auto& installation : Port::DorvelPath::GetInstance()) {
        const std::string area = std::string(installation) + areaOf(isUnsupported);
        const UT_DIR folders(area.c_str(), true);
        for (auto folder = folders.begin(); folder != folders.end(); ++folder) {
            const std::string name = *folder;
            if (std::ranges::find(kOtherFolders, name) == std::end(kOtherFolders) &&
                Port::File::exist(area + name + "/data/" + name + ".acd")) {
                modules.insert(name);
            }
        }
    }
    return modules;
}

std::string Installation::find(const std::string& file) {
    for (const auto& folder : Port::DorvelPath::GetInstance()) {
        const std::string path = std::string(folder) + file;
        if (Port::File::exist(path)) return path;
    }
    return {};
}

std::string Installation::findAndReport(const std::string& file) {
    const std::string path = find(file);
    const std::string installed = inBase(file);
    if (!path.empty() && path != installed) {
        Port_Env::IssueOverrideMessage(installed.c_str(), path.c_str(), "PMSPEC");
    }
    return path;
}

std::string Installation::inFirst(const std::string& file) {
    return std::string(*Port::DorvelPath::GetInstance().begin()) + file;
}

std::string Installation::inBase(const std::string& file) {
    return std::string(*Port::DorvelPath::GetInstance().last()) + file;
}

bool Installation::isPlainName(std::string_view name) {
    using namespace std::literals;
    return !name.empty() && name != "." && name != ".." && name.find_first_of("/\\\0"sv) == name.npos;
}

bool Installation::staysInside(std::string_view path) {
    if (path.find('\0') != path.npos) return false;
    while (!path.empty()) {
        const std::size_t end = std::min(path.find_first_of("/\\"), path.size());
        if (path.substr(0, end) == "..") return false;
        path.remove_prefix(std::min(end + 1, path.size()));
    }
    return true;
}

std::string InstalledModule::folder() const {
    if (name.empty()) return "/";
    return areaOf(isUnsupported) + name + '/';
}
