#pragma once

#include <optional>
#include <set>
#include <string>

#include "foundation/portability/components/UT_STATOBJ.h"
#include "foundation/thread/Port_ThrMutex.h"

// What the process knows of the unsupported area.
class PM_SPECMGR : public UT_STATOBJ {
public:
    static PM_SPECMGR& instance();

    // What PM_BINDING_DEFAULT means.
    bool usesUnsupported() const { return usesUnsupported_; }

    // The modules of the unsupported area, as the first call finds them.
    std::set<std::string> unsupportedModules();

private:
    PM_SPECMGR();

    const bool usesUnsupported_;
    Port_ThrMutex mutex_;
    std::optional<std::set<std::string>> unsupportedModules_;
};
