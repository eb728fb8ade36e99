#include "personality/detail/PM_SPECMGR.h"

#include <algorithm>

#include "foundation/portability/Port_Env.h"
#include "foundation/portability/Port_File.h"
#include "foundation/portability/Port_PathList.h"
#include "foundation/portability/UT_DIR.h"
#include "foundation/portability/UT_STR.h"
#include "foundation/thread/Port_ThrGuard.h"

PM_SPECMGR& PM_SPECMGR::instance() {
    static PM_SPECMGR instance;
    return instance;
}

PM_SPECMGR::PM_SPECMGR()
    : UT_STATOBJ("PM_SPECMGR"),
      usesUnsupported_(UT_STR::ICompare(Port_Env::GetTrustedEnv("DOR_USE_UNSUPPORTED_PMS"), "YES") == 0) {}

std::vector<std::string> PM_SPECMGR::unsupportedModules() {
    const Port_ThrGuard guard(mutex_);
    if (isScanned_) return modules_;
    isScanned_ = true;
    for (const auto& installation : Port::DorvelPath::GetInstance()) {
        const std::string area = std::string(installation) + "/data/unsupported/";
        const UT_DIR names(area.c_str(), true);
        for (auto name = names.begin(); name != names.end(); ++name) {
            const std::string module = *name;
            if (std::ranges::find(modules_, module) == modules_.end() &&
                Port::File::exist(area + module + "/data/" + module + ".acd")) {
                modules_.push_back(module);
            }
        }
    }
    return modules_;
}

bool PM_SPECMGR::isunsupported_pm(const std::string& pm) {
    const auto modules = unsupportedModules();
    return std::ranges::find(modules, pm) != modules.end();
}
