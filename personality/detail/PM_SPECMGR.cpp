#include "personality/detail/PM_SPECMGR.h"

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/text/UT_STR.h"
#include "foundation/thread/Port_ThrGuard.h"
#include "personality/detail/Installation.h"

PM_SPECMGR& PM_SPECMGR::instance() {
    static PM_SPECMGR instance;
    return instance;
}

PM_SPECMGR::PM_SPECMGR()
    : UT_STATOBJ("PM_SPECMGR"),
      usesUnsupported_(UT_STR::ICompare(Port_Env::GetTrustedEnv("DOR_USE_UNSUPPORTED_PMS"), "YES") == 0) {}

std::set<std::string> PM_SPECMGR::unsupportedModules() {
    const Port_ThrGuard guard(mutex_);
    if (!unsupportedModules_) unsupportedModules_ = Installation::modules(true);
    return *unsupportedModules_;
}
