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

    // Whether a module is among them, by the exact name of its folder. The answer is false for every module
    // until unsupportedModules() has looked for them, as the search for a part's name does.
    bool isunsupported_pm(const char* pm) const;

    // Whether PM_BINDING_DEFAULT includes them: DOR_USE_UNSUPPORTED_PMS was YES when this was first asked.
    bool usesUnsupported() const;
    // The first call looks for them.
    std::set<std::string> unsupportedModules() const;

private:
    // The key of a module is "Dorvel:" and its name.
    bool IsInUnsupportedList(const Port::StringBase<char>& key) const;
    void AddUnsupportedPM(const char* pm) const;
    void InitUnsuppPMs() const;

    mutable std::recursive_mutex mutex_;
    // Never destroyed: other threads may still ask while the process ends.
    std::set<std::string>& modules_ = *new std::set<std::string>;
    mutable bool isScanned_ = false;
};

extern DORVEL_API PM_SPECMGR pm_specmgr;
