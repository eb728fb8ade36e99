#include "personality/detail/PMPicImp.h"

#include <tuple>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/text/UT_STR.h"
#include "personality/detail/DeviceNames.h"
#include "personality/detail/Letters.h"

namespace {

bool isQ(const std::string& text, std::size_t place) {
    return place < text.size() && UT_STR::ToUpper(text[place]) == 'Q';
}

}  // namespace

PMPicImp::PMPicImp(PM_PARTNAME_BINDING binding, Purpose purpose) : PMSpecImp(binding), purpose_(purpose) {
    optional_defdata_ = true;
}

PMPicImp::PMPicImp(const PMPicImp& other)
    : PMSpecImp(other),
      minspd(other.minspd),
      has411spd(other.has411spd),
      purpose_(Purpose::Design),
      levels_(other.levels_),
      vendor_(other.vendor_),
      family_(other.family_),
      partNameLetter_(other.partNameLetter_),
      archtype_(other.archtype_),
      partdataOf_(other.partdataOf_),
      partdata_(other.partdata_),
      status_(other.status_) {
    depth_ = other.depth_;
    if (other.validator_) validator_ = makeValidator(archtype_);
}

PMPicImp::~PMPicImp() = default;

bool PMPicImp::set_pm(const char* name, bool report) {
    if (!name) {
        clear_friends();
        if (report) PORT_MESSAGE("DeviceTraits").issueInternal("NULL Architecture cannot be created\n");
        return false;
    }
    const std::string given = name;  // which may be a text of this object
    if (!PMSpecImp::set_pm(name)) return false;
    vendor_ = value("VENDOR");
    family_ = value("FAMILY");
    partNameLetter_ = value("PARTNAMECHAR");
    if (family_.empty() && isSameName(value("SUPPORT_MODE"), "PHYSICAL")) {
        PORT_MESSAGE("DeviceTraits").issueWarning("No <FAMILY> in PM definition file for %s\n", given);
    }
    archtype_ = value("ARCH_TYPE");
    validator_ = makeValidator(archtype_);
    return true;
}

std::unique_ptr<DeviceTraits::Validator> PMPicImp::makeValidator(const std::string& archtype) const {
    using namespace DeviceTraits;
    if (archtype.empty() || isSameName(archtype, "FPGA")) {
        if (purpose_ == Purpose::Configuration) return std::make_unique<Validator>(*this);
        return std::make_unique<FPGA_Validator>(*this);
    }
    if (isSameName(archtype, "CPLD")) return std::make_unique<Validator>(*this);
    if (isSameName(archtype, "CONFIG")) return std::make_unique<CONFIG_Validator>(*this);
    PORT_MESSAGE("DeviceTraits").issueFatal(101, "Error in setting up validator\n");
}

void PMPicImp::clear() {
    if (pm().empty()) return;
    PMSpecImp::clear();
    vendor_.clear();
    family_.clear();
    partNameLetter_.clear();
    validator_.reset();
    clear_device();
    partdataOf_.clear();
}

void PMPicImp::recomputeDepth() {
    if (!levels_.speed.empty()) {
        depth_ = 4;
    } else if (!levels_.package.empty()) {
        depth_ = 3;
    } else {
        depth_ = !levels_.device.empty() ? 2 : !pm().empty() ? 1 : 0;
    }
}

void PMPicImp::clear_device() {
    levels_ = {};
    partdata_.reset();
    recomputeDepth();
}

bool PMPicImp::set_device(const std::string& name) {
    const std::string device =
        Installation::isPlainName(name) ? inSmallLetters(external_device_name(name)) : "";
    if (device == levels_.device) return !device.empty();
    clear_device();
    levels_.device = device;
    if (!device.empty()) {
        levels_.requestedDevice = inSmallLetters(name);
        // Without a list of devices their files have the names that users write.
        const bool isListed = !value("DEVICE_INTERNAL").empty();
        levels_.internalNames = isListed ? internal_device_names(device) : std::vector{device};
    }
    recomputeDepth();
    return !device.empty();
}

bool PMPicImp::set_package(const std::string& name) {
    if (levels_.device.empty()) {
        PORT_MESSAGE("DeviceTraits").issueWarning("Device not defined, cannot set package.\n");
        return false;
    }
    if (!Installation::isPlainName(name)) return false;
    if (isSameName(name, levels_.package)) return true;
    levels_.package = inSmallLetters(name);
    levels_.speed.clear();
    partdata_.reset();
    recomputeDepth();
    return true;
}

bool PMPicImp::set_speed(const std::string& name) {
    if (levels_.device.empty()) {
        PORT_MESSAGE("DeviceTraits").issueWarning("Device not defined, cannot set speed.\n");
        return false;
    }
    if (!name.empty() && !Installation::isPlainName(name)) return false;
    levels_.speed = name;
    depth_ = 4;
    return true;
}

bool PMPicImp::isSame(const PMPicImp& other) const {
    const auto levels = [](const PMPicImp& part) {
        const std::string none;
        return std::make_tuple(part.depth_, part.pm(), part.depth_ < 2 ? none : part.device(),
                               part.depth_ < 3 ? none : part.package(),
                               part.depth_ < 4 ? none : part.speed());
    };
    return levels(*this) == levels(other);
}

std::string PMPicImp::databookName() const {
    if (device().empty()) return {};
    return device() + (isSameName(speed(), "-0P") ? "" : speed()) + package();
}

std::string PMPicImp::part() const {
    if (device().empty() || package().empty()) return {};
    std::size_t start = hasPartNameLetter() ? 1 : 0;
    if (isQ(device(), 1)) ++start;
    return device().substr(start) + package();
}

std::string PMPicImp::partname() const {
    if (device().empty()) return {};
    std::size_t start = hasPartNameLetter() ? 1 : 0;
    if (isQ(device(), start)) ++start;
    return device().substr(start) + package() + speed();
}

bool PMPicImp::hasPartNameLetter() const {
    return !partNameLetter_.empty() && isSameName(device().substr(0, 1), partNameLetter_.substr(0, 1));
}

PartKeys PMPicImp::partKeys() const {
    const auto orDash = [](const std::string& text) { return text.empty() ? "-" : text; };
    PartKeys keys{orDash(device()) + ':' + orDash(package()), {}};
    std::vector<std::string> names(internalNames().rbegin(), internalNames().rend());
    names.push_back(device());
    for (const std::string& name : names) {
        if (name.empty()) continue;
        keys.searchKeys.push_back(name);
        if (!package().empty()) keys.searchKeys.push_back(name + ':' + package());
    }
    return keys;
}
