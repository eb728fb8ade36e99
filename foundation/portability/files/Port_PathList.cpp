/*
 * Builds two process-wide lists of folders from environment variables, each at its first use, and
 * hands out references to them. A GetInstance call goes to its SharedList, which runs the matching
 * find function under a mutex; that function splits the variables, normalizes each entry and keeps
 * it if it is an existing directory. Later changes of the variables don't show until the last
 * PathListInit is destroyed, which retires both lists.
 */
#include "foundation/portability/files/Port_PathList.h"

#include <atomic>
#include <cstdlib>
#include <filesystem>
#include <mutex>
#include <string>

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/messages/Port_PrintError.h"

namespace Port {
namespace {

using String = StringBase<char>;

// A list that is built at its first use. It needs no construction and no destruction, so it serves
// other static objects at any time.
class SharedList {
public:
    template <class Build>
    const PathList& get(Build build) {
        // This acquire pairs with the release store below: a thread that sees the pointer sees the
        // finished list as well.
        if (const PathList* list = list_.load(std::memory_order_acquire)) return *list;
        const std::lock_guard guard(building_);
        // Another thread may have built the list while this one waited for the mutex.
        if (!list_.load(std::memory_order_relaxed)) {
            list_.store(new PathList(build()), std::memory_order_release);
        }
        return *list_.load(std::memory_order_relaxed);
    }
    // The next user gets a new list. Other threads may still read the old one, so it stays until the next
    // time.
    void retire() { delete retired_.exchange(list_.exchange(nullptr)); }

private:
    std::atomic<const PathList*> list_ = nullptr;
    // Example: the first retire moves list A here; after list B is built, the second deletes A and
    // moves B here. A reference thus outlives one retire, but not two.
    std::atomic<const PathList*> retired_ = nullptr;
    std::mutex building_;
};

constinit SharedList installation;
constinit SharedList toolEnvironment;

enum class Missing { Skipped, Reported };

void addFolder(PathList& list, String entry, Missing missing) {
    normalize_path_entry(entry);
    if (is_existing_directory(entry)) {
        list.push_back(entry);
    } else if (missing == Missing::Reported) {
        PrintError(("The DORVEL directory \"" + std::string(entry) + "\" does not exist.\n").c_str());
    }
}

// The folders of a variable, separated by ';'.
void addFolders(PathList& list, const String& folders, Missing missing) {
    Port_Range token;
    while (folders.NextTokenRange(token, ";")) addFolder(list, folders.Extract(token), missing);
}

PathList findInstallation() {
    PathList list;
    const char* folders = Port_Env::GetEnv("DORVEL");
    // DORVEL alone decides whether there is an installation: DIVUDEVI without it gives an empty
    // list.
    if (!folders || !*folders) return list;
    if (const char* own = Port_Env::GetEnv("DIVUDEVI"); own && *own) addFolder(list, own, Missing::Skipped);
    addFolders(list, folders, Missing::Reported);
    return list;
}

PathList findToolEnvironment() {
    PathList list;
    if (const char* own = Port_Env::GetEnv("MYDORENV")) addFolder(list, own, Missing::Skipped);
    if (const char* folders = Port_Env::GetEnv("DORENV")) addFolders(list, folders, Missing::Skipped);
    return list;
}

// Not while the list is locked: the end of the process frees it.
[[noreturn]] void endWithoutInstallation() {
    // Reading DORVEL again tells an unset or empty variable (11) from one whose entries were all
    // turned down (13).
    const char* folders = Port_Env::GetEnv("DORVEL");
    if (!folders || !*folders) {
        PrintError("The DORVEL environment variable is not set or is empty.\n");
        std::exit(11);
    }
    PrintError((std::string("The DORVEL environment variable does not point to any directories.  "
                            "Current setting is DORVEL=\"") +
                folders + "\"\n")
                   .c_str());
    std::exit(13);
}

}  // namespace

const PathList& DorvelPath::GetInstance() {
    const PathList& list = installation.get(&findInstallation);
    if (list.size() == 0) endWithoutInstallation();
    return list;
}

const PathList& DorenvPath::GetInstance() { return toolEnvironment.get(&findToolEnvironment); }

constinit std::int32_t PathListInit::counter = 0;

PathListInit::~PathListInit() {
    if (--counter != 0) return;
    installation.retire();
    toolEnvironment.retire();
}

void normalize_path_entry(StringBase<char>& entry) {
    entry.Trim(" \t\r\n");
    entry.ReplaceChars('\\', '/');
    const bool absolute = entry[0] == '/';
    const std::string_view text = entry;
    // With slashes only, find_last_not_of gives npos, and npos + 1 wraps to 0: "///" becomes empty
    // here and "/" again on the next line.
    entry = text.substr(0, text.find_last_not_of('/') + 1);
    if (absolute && entry.empty()) entry = '/';
}

bool is_existing_directory(const StringBase<char>& entry) {
    const std::string_view path = entry;
    std::error_code ignored;
    // The error_code overload answers false where the other one would throw, such as for a folder
    // that may not be looked into.
    return path.find_first_not_of("/\\") != path.npos && std::filesystem::is_directory(path, ignored);
}

}  // namespace Port
