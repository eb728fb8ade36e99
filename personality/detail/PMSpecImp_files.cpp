// Where the files of a module are.
#include "foundation/portability/components/PortDynamicLib.h"
#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/files/UT_DIR.h"
#include "foundation/portability/text/UT_STR.h"
#include "personality/detail/PMSpecImp.h"

namespace {

// The version that stands in the place of a '*', such as 2.7 of "libfoo2.7.so" for "libfoo*.so".
std::pair<int, int> versionIn(const std::string& name, std::size_t place) {
    char* end = nullptr;
    const int major = UT_STR::StrToINT32(name.c_str() + place, &end, 10);
    if (*end != '.' || !UT_STR::IsDigit(end[1])) return {major, 0};
    return {major, UT_STR::StrToINT32(end + 1, nullptr, 10)};
}

// The file of this name or, where there is a '*' in it, that of the highest version.
std::string findVersion(const std::string& folder, const std::string& pattern) {
    const std::size_t place = pattern.find('*');
    std::string best;
    const UT_DIR files(folder.c_str(), true);
    for (auto file = files.begin(pattern.c_str()); file != files.end(); ++file) {
        if (!UT_STR::IsDigit((*file)[place])) continue;  // another library whose name begins alike
        if (best.empty() || versionIn(*file, place) > versionIn(best, place)) best = *file;
    }
    return best.empty() ? best : folder + best;
}

}  // namespace

std::string PMSpecImp::get_levelname(int level, int index, int) const {
    if (level != 1 || index >= static_cast<int>(friends_.size())) return {};
    return index < 0 ? pm() : friends_[static_cast<std::size_t>(index)].name;
}

std::string PMSpecImp::find_datafile(int, const std::string& folder, const std::string& name, int) const {
    return Installation::findAndReport(folder + name);
}

std::string PMSpecImp::fileName(int level, const std::string& name, int internal_index) const {
    return name.starts_with('.') ? get_levelname(level, -1, internal_index) + name : name;
}

const InstalledModule& PMSpecImp::moduleFor(int level, int index) const {
    static const auto& none = *new InstalledModule;  // never destroyed: threads may still ask
    if (level == 0) return none;
    if (index < 0) return module_;
    return index < static_cast<int>(friends_.size()) ? friends_[static_cast<std::size_t>(index)] : none;
}

std::string PMSpecImp::GetDatafileName(int level, const std::string& name, bool search, int index) const {
    if (!Installation::staysInside(name)) return {};
    const std::string file = fileName(level, name, search ? 0 : -1);
    const std::string folder = moduleFor(level, index).folder() + "data/";
    if (!search) return Installation::inFirst(folder + file);
    std::string path = Installation::findAndReport(folder + file);
    if (!path.empty() || level == 0 || index != -1) return path;
    path = find_datafile(level, folder, name, 1);
    for (const InstalledModule& next : friends_) {
        if (path.empty()) path = find_datafile(level, next.folder() + "data/", name, 0);
    }
    return path.empty() ? Installation::findAndReport("/data/" + file) : path;
}

std::vector<std::string> PMSpecImp::getdatafiles(const std::string& name) const {
    if (!Installation::staysInside(name)) return {};
    const std::string file = name.starts_with('.') ? pm() + name : name;
    std::vector<std::string> files;
    const auto add = [&](const InstalledModule& module) {
        const std::string path = Installation::find(module.folder() + "data/" + file);
        if (!path.empty()) files.push_back(path);
    };
    add(module_);
    for (const InstalledModule& next : friends_) add(next);
    add({});
    return files;
}

std::string PMSpecImp::gethelpfilename(int level, const std::string& name, bool search, int index) const {
    if (!Installation::staysInside(name)) return {};
    const std::string file = fileName(level, name, 0);
    // Help is not kept in the unsupported area.
    const auto folderOf = [](const InstalledModule& module) { return InstalledModule{module.name}.folder(); };
    const std::string help = folderOf(moduleFor(level, index)) + "help/" + Port_Env::GetPlatformPath() + '/';
    const std::string folder = help + Port_Env::GetLang() + '/';
    std::string path = Installation::findAndReport(folder + file);
    if (!path.empty()) return path;
    if (!search) return Installation::inBase(folder + file);
    if (level != 0) {
        path = find_datafile(level, folder, name, 1);
        for (int i = 0; i < static_cast<int>(friends_.size()); ++i) {
            if (!path.empty() || i == index) continue;
            path = find_datafile(level, folderOf(moduleFor(level, i)) + "help/", name, 0);
        }
    }
    for (const std::string& other : {help + "usenglish/", std::string("/help/")}) {
        if (path.empty()) path = Installation::findAndReport(other + file);
    }
    return path;
}

std::string PMSpecImp::getexecfilename(int level, const std::string& name, bool search) const {
    if (!Installation::staysInside(name)) return {};
    const auto programOf = [&](const InstalledModule& module) {
        return InstalledModule{module.name}.folder() + "bin/" + Port_Env::GetPlatformPath() + '/' + name;
    };
    const std::string program = programOf(moduleFor(level, -1));
    std::string path = Installation::findAndReport(program);
    if (!path.empty()) return path;
    if (!search) return Installation::inBase(program);
    if (level == 0) return path;
    for (const InstalledModule& next : friends_) {
        if (path.empty()) path = Installation::find(programOf(next));
    }
    return path.empty() ? Installation::find(programOf({})) : path;
}

std::string PMSpecImp::getdllfilename(const std::string& name) const {
    if (!Installation::isPlainName(name)) return {};
    const std::string file = "lib" + name + PortDynamicLib::GetFileType();
    const auto findIn = [&](const InstalledModule& module) {
        const std::string folder = module.folder() + "lib/" + Port_Env::GetPlatformPath() + '/';
        const std::string path = Installation::find(folder + file);
        return path.empty() && file.find('*') != file.npos ? findVersion(Installation::inBase(folder), file)
                                                           : path;
    };
    std::string path = findIn(depth_ == 0 ? InstalledModule() : module_);
    for (const InstalledModule& next : friends_) {
        if (path.empty()) path = findIn(next);
    }
    return path.empty() ? findIn({}) : path;
}

const char* PMSpecImp::keep(const std::string& path) const {
    return path.empty() ? nullptr : paths_.insert(path).first->c_str();
}
