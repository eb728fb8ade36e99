// From a part's name to its levels.
#include <algorithm>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "personality/PM_SPECMGR.h"
#include "personality/detail/Letters.h"
#include "personality/detail/PMPicImp.h"
#include "personality/detail/PartPattern.h"
#include "personality/detail/PatternTable.h"

namespace {

// Takes a range out of a text and answers it.
std::string cut(std::string& text, const Port_Range& range) {
    if (range.IsEmpty()) return {};
    const std::string taken = text.substr(range.start, range.GetLength());
    text.erase(range.start, range.GetLength());
    return taken;
}

}  // namespace

void PMPicImp::setStatus(bool report, Status status, const std::string& text) {
    if (!report) return;
    status_ = status;
    statusText_ = text;
}

bool PMPicImp::set_partname(const std::string& partname, bool report, PM_PARTNAME_BINDING binding,
                            bool quiet) {
    clear();
    clear_friends();
    const bool isKnown = understand(inSmallLetters(partname), report, binding, quiet);
    validity_ = isKnown;
    return isKnown;
}

bool PMPicImp::understand(const std::string& name, bool report, PM_PARTNAME_BINDING binding, bool quiet) {
    if (name == "base" || name.size() > PartPattern::kLongestName) {
        setStatus(report, kBadModule, name);
        return false;
    }
    if (isvalidpmname(name.c_str(), true)) {
        set_pm(name.c_str(), false);
        return true;
    }
    if (!findByTable(name, report) && !findBySearch(name, report, binding, quiet)) return false;
    load_partdata();
    if (speed().empty() && status_ == kFound) setStatus(report, kBadSpeed, "");
    return true;
}

bool PMPicImp::findByTable(const std::string& name, bool report) {
    for (const auto& [module, expression] : PatternTable::rows()) {
        const Port_Range match = expression->GetRangeOfMatch(name);
        if (match.IsEmpty()) continue;
        const auto isThere = [this](const std::string& spelling) {
            return is_module_supported(spelling) ||
                   (use_unsupported_ && pm_specmgr.unsupportedModules().contains(spelling));
        };
        if (!isThere(module) && !isThere(inSmallLetters(module))) continue;
        if (set_pm(module.c_str(), false) && apply_device_match(name, report, match)) return true;
    }
    return false;
}

bool PMPicImp::findBySearch(const std::string& name, bool report, PM_PARTNAME_BINDING binding, bool quiet) {
    std::vector<std::string> modules;
    for (const Family& family : families("DEVICE_FORMAT", nullptr, true, true))
        modules.push_back(family.module);
    if (binding == PM_BINDING_WITH_UNSUPPORTED) {
        for (const std::string& module : pm_specmgr.unsupportedModules()) modules.push_back(module);
    }
    // What the last module understood whose pattern fits.
    std::string nearest;
    Levels understood;
    for (const std::string& module : modules) {
        set_pm(module.c_str(), false);
        for (const std::string& pattern : {value("ALT_DEVICE_FORMAT"), value("DEVICE_FORMAT")}) {
            if (pattern.empty()) continue;
            const auto expression = std::make_shared<const Port_Regexp>(PartPattern::expressionOf(pattern));
            if (expression->GetStatus() != 0 && !quiet) {
                PORT_MESSAGE("DeviceTraits").issueFatal(22, "Bad pattern found for PM %s\n", module);
            }
            const Port_Range match = expression->GetRangeOfMatch(name);
            if (match.IsEmpty()) continue;
            if (apply_device_match(name, report, match)) {
                // A supported family that knows the part, too, must still be found first.
                if (!isunsupported()) PatternTable::learn({module, expression});
                return true;
            }
            nearest = module;
            understood = levels_;
        }
    }
    clear();
    clear_friends();
    if (nearest.empty()) {
        setStatus(report, kBadModule, name);
        return false;
    }
    set_pm(nearest.c_str(), false);
    levels_ = understood;
    recomputeDepth();
    return false;
}

// Splits a name whose device a pattern has found. True when all of it is known, with or without a speed
// grade.
bool PMPicImp::apply_device_match(const std::string& name, bool report, const Port_Range& match) {
    setStatus(report, kFound, "");
    std::string package = name;
    const std::string device = cut(package, match);
    const std::string speed = cut(package, PartPattern::speedIn(package, value("SPEED_FORMAT")));
    clear_device();
    if (!isvaliddevicename(device.c_str(), true) || !set_device(device)) {
        setStatus(report, kBadDevice, device);
        return false;
    }
    package.erase(0, package.find_first_not_of('-'));
    const bool isWhole =
        package.empty() || (isvalidpackagename(package.c_str(), true) && set_package(package));
    if (!isWhole) setStatus(report, kBadPackage, package);
    if (!speed.empty()) {
        if (isvalidspeedname(speed.c_str(), true)) {
            set_speed(speed);
        } else if (status_ == kFound) {
            setStatus(report, kBadSpeed, speed);
        }
    }
    return isWhole;
}

void PMPicImp::set_family_part(const std::string& family, const char* part, const char* speed) {
    const std::size_t colon = family.find(':');
    const std::string vendor = colon == family.npos ? "" : family.substr(0, colon);
    verify_and_set_pm(family.substr(colon + 1), true);
    const auto warn = [](const char* format, const auto&... values) {
        PORT_MESSAGE("DeviceTraits").issueWarning(format, values...);
    };
    if (colon != family.npos && !isSameName(vendor, vendor_)) warn("Wrong vendor name <%s>\n", vendor);
    if (pm().empty() || !part || isSameName(part, pm())) return;

    const std::string name = inSmallLetters(part);
    bool isKnown = false;
    for (const std::string& pattern : {value("DEVICE_FORMAT"), value("ALT_DEVICE_FORMAT")}) {
        if (isKnown) break;
        const Port_Range match = PartPattern::deviceIn(name, pattern);
        isKnown = !match.IsEmpty() && apply_device_match(name, true, match);
    }
    if (!isKnown) {
        warn("The part <%s> was not found in family <%s>.\n", part, family);
    } else if (speed && !isSameName(speed, levels_.speed)) {
        warn("The given speed <%s> is inconsistent with the speed <%s> in part <%s>.\n", speed, levels_.speed,
             part);
    }
}

bool PMPicImp::isInstalled() const {
    return validity_ < 0 ? !pm().empty() && is_module_supported(pm()) : validity_ == 1;
}
