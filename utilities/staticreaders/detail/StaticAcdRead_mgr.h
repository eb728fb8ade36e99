#pragma once

#include <memory>
#include <string>
#include <vector>

#include "foundation/portability/components/UT_STATOBJ.h"
#include "foundation/thread/Port_ThrMutex.h"
#include "utilities/staticreaders/detail/StaticAcdReadImp.h"

// The parsed files that readers of this process share. They stay until it ends.
class StaticAcdRead_mgr : public UT_STATOBJ {
public:
    using File = std::shared_ptr<StaticAcdReadImp>;

    static StaticAcdRead_mgr& instance();

    // Null when no such file was added, or when sharing is switched off.
    File find(const std::string& compareName, const SearchKeys& searchKeys) const;
    // Adds a file, and answers the one to use: another thread may have been quicker with the same.
    File add(const File& file);

private:
    StaticAcdRead_mgr();
    File findLocked(const std::string& compareName, const SearchKeys& searchKeys) const;

    const bool shares_;  // false with PM_DEVKEY_CACHE=NO
    mutable Port_ThrMutex mutex_;
    std::vector<File> files_;
};
