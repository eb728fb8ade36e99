#include "personality/PM_PIC.h"

#include "personality/PicConfig.h"
#include "personality/detail/PMPicImp.h"

namespace {

using Text = PM_PIC::Text;

const char* orNull(const std::string& text) { return text.empty() ? nullptr : text.c_str(); }
std::string orEmpty(const char* text) { return text ? text : ""; }

std::unique_ptr<PMPicImp> named(const char* partname, bool report, PM_PARTNAME_BINDING binding,
                                PMPicImp::Purpose purpose) {
    auto part = std::make_unique<PMPicImp>(binding, purpose);
    part->set_partname(orEmpty(partname), report, binding, false);
    return part;
}

}  // namespace

PM_PIC::PM_PIC(std::unique_ptr<PMPicImp> imp) : PM_SPEC(std::move(imp)) {}

PM_PIC::PM_PIC(const char* partname, bool report, PM_PARTNAME_BINDING binding)
    : PM_PIC(named(partname, report, binding, PMPicImp::Purpose::Design)) {}

PM_PIC::PM_PIC(const char* family, const char* part, const char* speed)
    : PM_PIC(std::make_unique<PMPicImp>(PM_BINDING_SUPPORTED_ONLY, PMPicImp::Purpose::Design)) {
    if (family) pic().set_family_part(family, part, speed);
}

PM_PIC::PM_PIC(const PM_PIC& other) : PM_PIC(std::make_unique<PMPicImp>(other.pic())) {}

PM_PIC::~PM_PIC() = default;

PMPicImp& PM_PIC::pic() const { return static_cast<PMPicImp&>(imp()); }

bool PM_PIC::set_pm(const char* name, bool report) { return pic().set_pm(name, report); }
bool PM_PIC::set_part(const char* part) { return pic().set_part(part); }
bool PM_PIC::set_device(const char* name) { return pic().set_device(orEmpty(name)); }
bool PM_PIC::set_package(const char* name) { return pic().set_package(orEmpty(name)); }
bool PM_PIC::set_speed(const char* name) { return pic().set_speed(orEmpty(name)); }
bool PM_PIC::fill_defaults() { return pic().fill_defaults(); }

const char* PM_PIC::get_vendor() const { return orNull(pic().vendor()); }
const char* PM_PIC::get_family() const { return orNull(pic().family()); }
const char* PM_PIC::get_device() const { return orNull(pic().device()); }
const char* PM_PIC::get_package() const { return orNull(pic().package()); }
const char* PM_PIC::get_speed() const { return orNull(pic().speed()); }

int PM_PIC::get_num_idnames() const { return static_cast<int>(pic().internalNames().size()); }
const char* PM_PIC::get_internal_device(int index) const {
    const auto& names = pic().internalNames();
    return names.empty() ? get_device() : names.at(static_cast<std::size_t>(index)).c_str();
}

bool PM_PIC::get_minspd() const { return pic().minspd; }
bool PM_PIC::get_411spd() const { return pic().has411spd; }
void PM_PIC::set_minspd(bool mark) { pic().minspd = mark; }
void PM_PIC::set_411spd(bool mark) { pic().has411spd = mark; }

Text PM_PIC::getDatabookName() const { return pic().databookName(); }
Text PM_PIC::get_part() const { return pic().part(); }
Text PM_PIC::get_partname() const { return pic().partname(); }

int PM_PIC::getpicstatus(const char*& text) const {
    if (!pic().statusText().empty()) text = pic().statusText().c_str();
    return pic().status();
}
int PM_PIC::geterrorstatus(const char*& text) const {
    if (pic().statusText().empty()) pic().resetStatus();
    return getpicstatus(text);
}
bool PM_PIC::IsValid() const { return pic().isInstalled(); }
bool PM_PIC::operator==(const PM_PIC& other) const { return pic().isSame(other.pic()); }

bool PM_PIC::matches_device(const char* name) const { return pic().matches_device(orEmpty(name)); }
Text PM_PIC::find_internal_device(const char* name) const {
    return pic().internal_device_names(orEmpty(name)).front();
}
Text PM_PIC::find_external_device(const char* name) const {
    return pic().external_device_name(orEmpty(name));
}

void PM_PIC::make_macrolist() { pic().make_macrolist(); }

bool PM_PIC::isvaliddevicename(const char* device, bool quiet) const {
    return pic().isvaliddevicename(device, quiet);
}
bool PM_PIC::isvalidpackagename(const char* package, bool quiet) const {
    return pic().isvalidpackagename(package, quiet);
}
bool PM_PIC::isvalidspeedname(const char* speed, bool quiet) const {
    return pic().isvalidspeedname(speed, quiet);
}
bool PM_PIC::isvalidpartname(const char* part, bool quiet) const {
    std::string device, package;
    return pic().isvalidpartname(part, device, package, quiet);
}
bool PM_PIC::isvalidpartname(const char* part, Text& device, Text& package, bool quiet) const {
    std::string deviceName, packageName;
    const bool isValid = pic().isvalidpartname(part, deviceName, packageName, quiet);
    device = deviceName;
    package = packageName;
    return isValid;
}
bool PM_PIC::isvalidpartname(const Text& part, Text& module, bool quiet) const {
    std::string name;
    const bool isValid = pic().isvalidpartname(std::string(part), name, quiet);
    if (isValid) module = name;
    return isValid;
}

Text PM_PIC::GetSubFamilySpecifier() const { return pic().GetSubFamilySpecifier(); }
Text PM_PIC::GetSubFamily() const { return pic().GetSubFamily(); }
Text PM_PIC::get_range() const { return pic().get_range(); }
bool PM_PIC::getsupportedranges(std::vector<Text>& ranges) const {
    const std::vector<std::string> supported = pic().getsupportedranges();
    ranges.insert(ranges.end(), supported.begin(), supported.end());
    return !supported.empty();
}

DeviceTraits::PicConfig::PicConfig(const char* partname, bool report, PM_PARTNAME_BINDING binding)
    : PM_PIC(named(partname, report, binding, PMPicImp::Purpose::Configuration)) {}
DeviceTraits::PicConfig::~PicConfig() = default;
