/*
 * Keeps the set of unsupported modules for the whole process. unsupportedModules fills it from the
 * installation on its first call, and lookups afterwards see the same set under the same mutex. A
 * lookup by itself doesn't start the scan.
 */
#include "personality/PM_SPECMGR.h"

#include <string_view>

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/text/UT_STR.h"
#include "personality/detail/Installation.h"

namespace {

constexpr std::string_view kVendor = "Dorvel:";

}  // namespace

PM_SPECMGR pm_specmgr("PM_SPECMGR");

bool PM_SPECMGR::isunsupported_pm(const char* pm) const {
    return pm && IsInUnsupportedList((std::string(kVendor) + pm).c_str());
}

bool PM_SPECMGR::usesUnsupported() const {
    static const bool uses = UT_STR::ICompare(Port_Env::GetTrustedEnv("DOR_USE_UNSUPPORTED_PMS"), "YES") == 0;
    return uses;
}

std::set<std::string> PM_SPECMGR::unsupportedModules() const {
    // Held while InitUnsuppPMs and AddUnsupportedPM lock it again, which is why the mutex is
    // recursive.
    const std::lock_guard guard(mutex_);
    if (!isScanned_) InitUnsuppPMs();
    return modules_;
}

bool PM_SPECMGR::IsInUnsupportedList(const Port::StringBase<char>& key) const {
    const std::string text(key);
    const std::lock_guard guard(mutex_);
    return text.starts_with(kVendor) && modules_.contains(text.substr(kVendor.size()));
}

void PM_SPECMGR::AddUnsupportedPM(const char* pm) const {
    const std::lock_guard guard(mutex_);
    modules_.insert(pm);
}

void PM_SPECMGR::InitUnsuppPMs() const {
    const std::lock_guard guard(mutex_);
    for (const std::string& module : Installation::modules(true)) AddUnsupportedPM(module.c_str());
    // Set last, so if the scan throws, the next call tries again.
    isScanned_ = true;
}
