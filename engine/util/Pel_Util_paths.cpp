#include <fcntl.h>
#include <pwd.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <mutex>

#include "engine/util/Pel_Exception.h"
#include "engine/util/Pel_StrTok.h"
#include "engine/util/Pel_Util.h"
#include "foundation/portability/Port_StartUp.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/files/Port_FileName.h"
#include "foundation/portability/files/UT_DIR.h"
#include "foundation/portstd/Letters.h"
#include "platform/process/DynamicLibrary.h"

namespace PelRT {
namespace {

const Port::FileInit fileInit;

constexpr int kHighestTempNumber = 32001;
constexpr char kLibraryExtension[] = ".so";

std::mutex userDataDirMutex;
std::string userDataDir;

// Empty when the variable is not set.
std::string environment(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

bool isSafeInFileName(char c) {
    const char letter = Port::lower(c);
    return (letter >= 'a' && letter <= 'z') || Port::isDigit(c) || c == '.' || c == '_' || c == '-';
}

std::string withSeparator(std::string path) {
    if (!path.ends_with('/') && !path.ends_with('\\')) path += '/';
    return path;
}

}  // namespace

std::int32_t Pel_Util::isDirectory(const std::string& path) { return Port::File::isdir(path); }

std::vector<std::string> Pel_Util::getDirectoryFileList(const std::string& directory, bool withDotNames) {
    const UT_DIR listing(directory.c_str(), !withDotNames);
    if (!listing.isvalid()) throw Pel_Exception("Could not open the directory: " + directory + "\n");
    std::vector<std::string> names;
    for (auto name = listing.begin(); name != listing.end(); ++name) names.emplace_back(*name);
    return names;
}

std::string Pel_Util::normalizePath(const std::string& path) {
    if (path.empty()) return path;
    // With a separator at its end the whole path is a folder, whatever its last step is.
    const std::string folder = withSeparator(path);
    std::string absolute(std::string_view(Port::FileName(folder.c_str()).GetAbsolutePath(false)));
    if (folder != path && absolute.size() > 1) absolute.pop_back();
    return absolute;
}

std::string Pel_Util::findLibInPath(const std::string& name) {
    const std::string file =
        name.find(kLibraryExtension) == std::string::npos ? name + kLibraryExtension : name;
    if (Port::File::canread("./" + file)) return ".";
    const std::string path = environment("PATH");
    if (path.empty()) throw Pel_Exception("PATH Environmental Variable not set.\n");
    Pel_StrTok folders(path.c_str(), ":", false, false, false);
    while (const char* folder = folders.getNext()) {
        if (Port::File::canread(std::string(folder) + '/' + file)) return folder;
    }
    throw Pel_Exception("Could not find " + name + " in path.\n");
}

std::string Pel_Util::getEngineLibDirPath(const std::string& name) {
    static const char here = 0;
    const std::string path = platform::libraryPathOf(&here);
    return path.empty() ? findLibInPath(name) : std::filesystem::path(path).parent_path().string();
}

void Pel_Util::setUserDataDirPath(const std::string& path) {
    const std::lock_guard lock(userDataDirMutex);
    userDataDir = path;
}

std::string Pel_Util::getDataDirPath() {
    std::string path = environment("DOR_PEL_DATADIR");
    if (path.empty()) {
        const std::lock_guard lock(userDataDirMutex);
        path = userDataDir;
    }
    if (path.empty()) path = getEngineLibDirPath("libPelJtag") + "/../../data/pel";
    return normalizePath(withSeparator(path));
}

std::string Pel_Util::getZalmetDataDirPath() {
    std::string path = environment("DOR_PEL_ZALMETDATADIR");
    if (path.empty()) path = getEngineLibDirPath("libPelCore") + "/../../data/pelorin";
    return normalizePath(withSeparator(path));
}

std::string Pel_Util::getHomePath() {
    for (const char* name : {"USERPROFILE", "HOME"}) {
        if (std::string path = environment(name); !path.empty()) return path;
    }
    char buffer[4096];
    passwd entry{};
    passwd* found = nullptr;
    if (getpwuid_r(getuid(), &entry, buffer, sizeof buffer, &found) == 0 && found && *found->pw_dir) {
        return found->pw_dir;
    }
    throw Pel_Exception("USERPROFILE Environmental Variable is not set Correctly.\n");
}

std::string Pel_Util::createDotPelorinDir() {
    const std::string path = getHomePath() + "/.pel";
    if (!Port::File::exist(path) && !Port::File::mkdir(path, false) && !Port::File::exist(path)) {
        throw Pel_Exception("Cannot create " + path + " directory, check the USERPROFILE variable.\n");
    }
    return path;
}

std::string Pel_Util::createDotPelorinTempFile(const std::string& name) {
    std::string safe = name.substr(name.find_last_of("/\\") + 1);
    std::erase_if(safe, [](char c) { return !isSafeInFileName(c); });

    const std::string base = createDotPelorinDir() + '/' + safe;
    for (int number = 0; number <= kHighestTempNumber; ++number) {
        const std::string path = base + std::to_string(number);
        const int file = open(path.c_str(), O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, 0600);
        if (file >= 0) {
            close(file);
            return path;
        }
        if (errno != EEXIST) throw Pel_Exception("Could not create temporary file: " + path + "\n");
    }
    throw Pel_Exception("Too many temporary files exist in the .pel directory with the name " + name + "\n");
}

}  // namespace PelRT
