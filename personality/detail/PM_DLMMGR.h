#pragma once

#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "foundation/portability/components/PortDynamicLib.h"
#include "foundation/portability/components/UT_STATOBJ.h"
#include "foundation/thread/Port_ThrRecursiveLock.h"
#include "personality/PM_SPEC.h"

// The libraries that personality modules brought into the process. They stay, so that functions and objects
// from them are valid up to the end; then each may clean up, the last one loaded first.
class PM_DLMMGR : public UT_STATOBJ {
public:
    // Never destroyed.
    static PM_DLMMGR& instance();

    // Loads a library behind all those that it needs, once. One that is missing ends the process.
    const PortDynamicLib& load(const std::string& name, const PM_SPEC& module);

private:
    using Library = std::pair<std::string, std::unique_ptr<PortDynamicLib>>;
    using Names = std::set<std::string>;

    PM_DLMMGR() : UT_STATOBJ("PM_DLMMGR") {}
    // `underway` are the libraries for which this one is loaded; it doesn't wait for those.
    const PortDynamicLib& load(const std::string& name, const PM_SPEC& module, Names& underway);
    void loadWhatItNeeds(const std::string& name, const PM_SPEC& module, Names& underway);
    static void finishLast();

    Port_ThrRecursiveLock lock_;  // held while libraries load, too, so that none is set up twice
    std::vector<Library> libraries_;
    std::size_t unfinished_ = 0;
};
