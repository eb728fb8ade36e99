// Whether names and the part itself are valid.
#include <algorithm>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "personality/detail/DeviceData.h"
#include "personality/detail/Letters.h"
#include "personality/detail/PMPicImp.h"
#include "personality/detail/PartPattern.h"

namespace {

// Says why a name is refused, unless nobody wants to know. Answers false.
template <class... Values>
bool refuse(bool quiet, const char* format, const Values&... values) {
    if (!quiet) PORT_MESSAGE("DeviceTraits").issueInternal(format, values...);
    return false;
}
// The same for a name that nothing is there to compare with.
bool refuseUnset(bool quiet, const char* text) {
    if (!quiet) PORT_MESSAGE("DeviceTraits").issueStatus(text);
    return false;
}

}  // namespace

bool PMPicImp::isvaliddevicename(const char* device, bool quiet) const {
    if (!device) return false;
    if (!validator_) {
        return refuseUnset(quiet, "Cannot find device name, because personality module is not specified\n");
    }
    return validator_->is_valid_device(device) ||
           refuse(quiet, "Cannot find device %s in personality module %s\n", device, pm());
}

bool PMPicImp::isvalidpackagename(const char* package, bool quiet) const {
    if (!package || !*package) return false;
    if (device().empty() || !validator_) {
        return refuseUnset(quiet, "Cannot find package name, because device is not specified\n");
    }
    return validator_->is_valid_package(package) ||
           refuse(quiet, "Cannot find package %s in personality module %s", package, pm());
}

bool PMPicImp::isvalidspeedname(const char* speed, bool quiet) {
    if (!speed) return false;
    if (device().empty() || !validator_)
        return refuse(quiet, "Cannot find speed name, because device is not specified");
    return (validator_->is_valid_speed(speed) && !is_disallowed_speed(speed)) ||
           refuse(quiet, "Cannot find speed %s in personality module %s", speed, pm());
}

bool PMPicImp::isvalidpartname(const char* part, std::string& device, std::string& package,
                               bool quiet) const {
    device.clear();
    package.clear();
    if (!part) return false;
    if (pm().empty()) {
        return refuseUnset(quiet, "Cannot find partname, because personality module is not specified\n");
    }
    PMPicImp other(use_unsupported() ? PM_BINDING_WITH_UNSUPPORTED : PM_BINDING_SUPPORTED_ONLY,
                   Purpose::Design);
    other.set_pm(pm().c_str(), false);
    const std::string name = inSmallLetters(part);
    const Port_Range match = PartPattern::deviceIn(name, other.value("DEVICE_FORMAT"));
    if (match.IsEmpty() || !other.apply_device_match(name, false, match)) {
        return refuse(quiet, "Cannot find part %s in personality module %s\n", part, pm());
    }
    device = other.device();
    package = other.package();
    return true;
}

bool PMPicImp::isvalidpartname(const std::string& part, std::string& module, bool quiet) const {
    if (part.empty()) return false;
    PMPicImp other(PM_BINDING_SUPPORTED_ONLY, Purpose::Design);
    const bool isKnown = other.set_partname(part, false, PM_BINDING_SUPPORTED_ONLY, true);
    if (isKnown) module = other.pm();
    return isKnown || refuse(quiet, "Cannot find part %s in personality module %s\n", part, other.pm());
}

bool PMPicImp::set_part(const char* part) {
    std::string device, package;
    if (!isvalidpartname(part, device, package, false)) {
        PORT_MESSAGE("DeviceTraits")
            .issueWarning("Cannot find part %s in personality module %s\n", part,
                          pm().empty() ? "Undefined" : pm());
        return false;
    }
    set_device(device);
    if (!package.empty()) set_package(package);
    return true;
}

bool PMPicImp::isvalid(bool tospeed, bool quiet) {
    if (depth_ < (tospeed ? 4 : 3)) {
        return refuse(quiet, tospeed ? "PIC is not specified down to the speed level"
                                     : "PIC is not specified down to the package level");
    }
    clear_list();
    if (!isvalidpmname(pm().c_str(), quiet)) {
        return refuse(quiet, "Personality module \"%s\" is not valid.\n", pm());
    }
    if (!isvaliddevicename(device().c_str(), quiet))
        return refuse(quiet, "device \"%s\" is not valid.\n", device());
    if (!isvalidpackagename(package().c_str(), quiet)) {
        return refuse(quiet, "package \"%s\" is not valid.\n", package().empty() ? "unknown" : package());
    }
    if (!tospeed || isvalidspeedname(speed().c_str(), quiet)) return true;
    return refuse(quiet, "speed \"%s\" is not valid.\n", speed());
}
