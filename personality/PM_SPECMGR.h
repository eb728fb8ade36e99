#pragma once

#include <mutex>
#include <set>
#include <string>

#include "foundation/portability/components/UT_STATOBJ.h"
#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

// What the process knows of the modules in "data/unsupported/" of the installation. For any thread.
class DORVEL_API PM_SPECMGR : public UT_STATOBJ {
public:
    explicit PM_SPECMGR(const char* name) : UT_STATOBJ(name) {}

    // By the exact name of its folder. False for every module until a part's name was looked for there.
    bool isunsupported_pm(const char* pm) const;

    // What PM_BINDING_DEFAULT means: DOR_USE_UNSUPPORTED_PMS was YES when this was first asked.
    bool usesUnsupported() const;
    // The first call looks for them.
    std::set<std::string> unsupportedModules() const;

private:
    // The key of a module is "Dorvel:" and its name.
    bool IsInUnsupportedList(const Port::StringBase<char>& key) const;
    void AddUnsupportedPM(const char* pm) const;
    void InitUnsuppPMs() const;

    mutable std::recursive_mutex mutex_;
    mutable std::set<std::string> modules_;
    mutable bool isScanned_ = false;
};

extern DORVEL_API PM_SPECMGR pm_specmgr;
