/*
 * Keeps the table of run statistics in a file that several processes share. The constructor
 * settles the path once; an empty path makes reads give an empty table and updates fail. update()
 * reads, changes and replaces the file under a lock file beside it, while read() by itself takes
 * no lock.
 */
#include "components/runstats/RunStatsFile.h"

#include <cerrno>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <thread>

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/files/Port_Version.h"
#include "platform/files/FileLock.h"
#include "platform/files/FileReplacement.h"

namespace {

using std::chrono::steady_clock;
constexpr auto kLongestWait = std::chrono::seconds(3);
constexpr auto kBetweenAttempts = std::chrono::milliseconds(5);

// Empty when it can't be had.
std::string findFolder() {
    const char* const userData = Port_Env::GetEnv("APPDATA");
    const char* const installation = Port_Env::GetEnv("DORVEL");  // without it there is no release to ask for
    if (!userData || !*userData || !installation || !*installation) return {};
    std::filesystem::path folder = userData;
    const std::string release(Port::Version::getValue("version"));
    for (const std::string& name : {std::string("Dorvel"), std::string("Kem"), release.substr(0, 4)}) {
        folder /= name;
        std::error_code failed;
        std::filesystem::create_directory(folder, failed);
        // The folder may be there already or be made by another process meanwhile, so what counts
        // is that it exists now, not who created it.
        if (!std::filesystem::is_directory(folder, failed)) return {};
    }
    return folder;
}

}  // namespace

RunStatsFile::RunStatsFile() {
    const std::string folder = findFolder();
    if (!folder.empty()) path_ = folder + "/runstats";
}

std::optional<RunStatsTable> RunStatsFile::read() const {
    std::error_code unknown;
    // Only a file known to be absent gives an empty table; if that can't be found out, opening it
    // decides.
    if (path_.empty() || (!std::filesystem::exists(path_, unknown) && !unknown)) return RunStatsTable();
    std::ifstream file(path_, std::ios::binary);
    std::string text;
    std::getline(file, text, '\0');
    return file.is_open() && !file.bad() ? std::optional(tableFrom(text)) : std::nullopt;
}

bool RunStatsFile::update(const std::function<void(RunStatsTable&)>& change) const {
    if (path_.empty()) return false;
    const auto end = steady_clock::now() + kLongestWait;
    for (;;) {
        const platform::FileLock lock(path_ + ".lock", platform::FileLock::Wait::No);
        if (lock.isHeld()) {
            auto table = read();
            // Going on with an empty table would overwrite the counts of a file that merely can't
            // be read now.
            if (!table) return false;
            change(*table);
            return platform::replaceFile(path_, toText(*table));
        }
        // A program that locks by making a folder of this name leaves it behind when it is killed.
        if (errno == EISDIR && ::rmdir((path_ + ".lock").c_str()) == 0) continue;
        // EAGAIN means that another process holds the lock, and any other error ends the attempt
        // at once. At 5 ms a pause, three seconds allow some 600 attempts.
        if (errno != EAGAIN || steady_clock::now() >= end) return false;
        std::this_thread::sleep_for(kBetweenAttempts);
    }
}
