#pragma once

#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

// For unit tests: an installation of their own instead of the real one. It has two folders: what stands in
// "local" hides the same file of "base". A test program has it as soon as one of its sources includes this.
//
// Libraries read where the installation is when they are loaded, so the program begins anew with it. They
// also keep what they have read: each test runs in a process of its own, as ctest does it.
namespace TestInstallation {

constexpr char kVariable[] = "DORVEL_TEST_INSTALLATION";

inline std::string path(const std::string& file) { return std::getenv(kVariable) + ('/' + file); }

// Writes a file, with the folders it lies in, and answers its path.
inline std::string write(const std::string& file, const std::string& text) {
    std::filesystem::create_directories(std::filesystem::path(path(file)).parent_path());
    std::ofstream(path(file)) << text;
    return path(file);
}

[[gnu::constructor]] inline void beginWithIt(int, char** arguments, char**) {
    if (std::getenv(kVariable)) return;
    std::string folder = std::filesystem::temp_directory_path() / "installation.XXXXXX";
    ::setenv(kVariable, ::mkdtemp(folder.data()), 1);
    std::filesystem::create_directories(path("local"));
    std::filesystem::create_directories(path("base"));
    ::setenv("DORVEL", (path("local") + ';' + path("base")).c_str(), 1);
    ::setenv("PM_DEBUG_FILE", write("debug", "earlier").c_str(), 1);
    ::execv("/proc/self/exe", arguments);
}

// Deletes the installation with the process that began with it, not with those that tests split off.
inline const struct Cleaner {
    ~Cleaner() {
        if (::getpid() == owner) std::filesystem::remove_all(path(""));
    }
    const pid_t owner = ::getpid();
} cleaner;

}  // namespace TestInstallation
