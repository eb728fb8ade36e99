#pragma once

#include <string>
#include <vector>

#include "foundation/portability/UT_STATOBJ.h"
#include "foundation/thread/Port_ThrMutex.h"

// What the process knows of the unsupported area.
class PM_SPECMGR : public UT_STATOBJ {
public:
    static PM_SPECMGR& instance();

    // What PM_BINDING_DEFAULT means.
    bool usesUnsupported() const { return usesUnsupported_; }

    // The modules of the unsupported area, as the first call finds them.
    std::vector<std::string> unsupportedModules();
    bool isunsupported_pm(const std::string& pm);

private:
    PM_SPECMGR();

    const bool usesUnsupported_;
    Port_ThrMutex mutex_;
    bool isScanned_ = false;
    std::vector<std::string> modules_;
};
