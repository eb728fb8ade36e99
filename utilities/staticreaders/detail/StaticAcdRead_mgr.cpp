/*
 * Keeps one list of parsed files for the process, so that readers with equal wishes can use the
 * same one. A reader asks find() first, and hands a file it had to parse itself to add(). Both
 * search through findLocked(), whose caller must hold mutex_.
 */
#include "utilities/staticreaders/detail/StaticAcdRead_mgr.h"

#include "foundation/portability/Port_StartUp.h"
#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/text/UT_STR.h"
#include "foundation/thread/Port_ThrGuard.h"

// Never destroyed: other threads may still read data while the process ends.
StaticAcdRead_mgr& StaticAcdRead_mgr::instance() {
    static auto& instance = *new StaticAcdRead_mgr;
    return instance;
}

StaticAcdRead_mgr::StaticAcdRead_mgr()
    : UT_STATOBJ("StaticAcdRead_mgr"),
      shares_(UT_STR::ICompare(Port_Env::GetEnv("PM_DEVKEY_CACHE"), "NO") != 0) {}

StaticAcdRead_mgr::File StaticAcdRead_mgr::findLocked(const std::string& compareName,
                                                      const SearchKeys& searchKeys) const {
    if (!shares_) return nullptr;
    for (const File& file : files_) {
        // The path plays no part: files with equal compare names and key sets count as the same.
        if (file->compareName() == compareName && file->searchKeys() == searchKeys) return file;
    }
    return nullptr;
}

StaticAcdRead_mgr::File StaticAcdRead_mgr::find(const std::string& compareName,
                                                const SearchKeys& searchKeys) const {
    const Port_ThrGuard guard(mutex_);
    return findLocked(compareName, searchKeys);
}

StaticAcdRead_mgr::File StaticAcdRead_mgr::add(const File& file) {
    const Port_ThrGuard guard(mutex_);
    // Searching and adding happen under one lock, or two threads could both add the same file.
    // With sharing off nothing is found, and each caller gets its own file back.
    if (File other = findLocked(file->compareName(), file->searchKeys())) return other;
    files_.push_back(file);
    return file;
}
