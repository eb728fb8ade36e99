// What can be set next.
#include <algorithm>

#include "foundation/portability/files/Port_FileName.h"
#include "foundation/portability/files/Port_PathList.h"
#include "foundation/portability/files/UT_DIR.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "personality/detail/DeviceData.h"
#include "personality/detail/DeviceNames.h"
#include "personality/detail/KeptRecords.h"
#include "personality/detail/Letters.h"
#include "personality/detail/PMPicImp.h"

namespace {

template <class Element, class Projection = std::identity>
void sortByName(std::vector<Element>& elements, Projection projection = {}) {
    std::ranges::stable_sort(
        elements,
        [](const std::string& a, const std::string& b) { return UT_STR::ICompare(a.c_str(), b.c_str()) < 0; },
        projection);
}

}  // namespace

bool PMPicImp::is_module_supported(const std::string& module) const {
    static KeptRecords<bool> known[2];
    KeptRecords<bool>& knownForPurpose = known[purpose_ == Purpose::Configuration];
    if (const auto kept = knownForPurpose.find(module)) return *kept;
    const auto isSupportedIn = [&](const auto& installation) {
        const std::string path = std::string(installation) + '/' + module + "/data/" + module + ".acd";
        const StaticAcdRead definition(path.c_str(), nullptr, nullptr, true, false, true);
        return isSameName(std::string(definition.GetStringByKey("SUPPORT_MODE")), "PHYSICAL") &&
               makeValidator(std::string(definition.GetStringByKey("ARCH_TYPE")))
                   ->has_module_data(definition, module);
    };
    const bool isSupported = std::ranges::any_of(Port::DorvelPath::GetInstance(), isSupportedIn);
    return *knownForPurpose.keep(module, std::make_shared<bool>(isSupported));
}

std::vector<PMPicImp::Family> PMPicImp::families(const char* key, const char* value, bool with_base_mode,
                                                 bool with_config) {
    const bool isMode = key && (std::string_view(key) == "LOGICAL" || std::string_view(key) == "PHYSICAL");
    const char* const wanted = isMode ? key : value;
    if (isMode) key = "SUPPORT_MODE";
    std::vector<Family> families;
    listed_aliases_.clear();
    for (const std::string& name : Installation::modules(false)) {
        if (!is_module_supported(name)) continue;
        const PMSpecImp module(name);
        if (!with_config && isSameName(module.value("ARCH_TYPE"), "CONFIG")) continue;
        const std::string baseMode = module.value("BASE_MODE");
        if (!isSameName(baseMode, "FALSE") && !(with_base_mode && isSameName(baseMode, "TRUE"))) continue;
        if (key && module.value(key).empty()) continue;
        if (key && wanted && !isSameName(module.value(key), wanted)) continue;
        const std::string family = module.value("FAMILY");
        families.push_back({module.value("VENDOR") + (family.empty() ? "" : ':' + family), name});
        rememberDisplayName(module);
    }
    sortByName(families, &Family::title);
    return families;
}

void PMPicImp::make_list(const char* key, const char* value, bool with_base_mode) {
    std::vector<std::string> names;
    if (pm().empty()) {
        for (const Family& family : families(key, value, with_base_mode, false))
            names.push_back(family.title);
        names.erase(std::ranges::unique(names, &isSameName).begin(), names.end());
    } else if (speed().empty() && validator_) {
        names = nextNames();
    }
    setList(std::move(names));
}

std::vector<std::string> PMPicImp::nextNames() {
    if (device().empty()) {
        std::vector<std::string> names = validator_->devices();
        std::ranges::stable_sort(names,
                                 [](const auto& a, const auto& b) { return DeviceNames::compare(a, b) < 0; });
        return names;
    }
    if (package().empty()) return validator_->packages();
    DeviceTraits::SpeedList speeds = validator_->speeds();
    std::erase_if(speeds.names, [this](const std::string& speed) { return is_disallowed_speed(speed); });
    minspd = speeds.hasMinimum;
    has411spd = speeds.has411;
    return speeds.names;
}

void PMPicImp::load_partdata() {
    if (partdata_ || !PMSpecImp::defdata()) return;
    const PartKeys keys = partKeys();
    std::shared_ptr<const PM_DEVKEY>& data = partdataOf_[keys.name];
    if (!data) data = std::make_shared<PM_DEVKEY>(openDeviceData("", *this, keys, {false, true, true}), true);
    partdata_ = data;
}

bool PMPicImp::fill_defaults() {
    if (pm().empty()) {
        PORT_MESSAGE("DeviceTraits").issueInternal("fill defaults called on empty PM_PIC\n");
        return false;
    }
    const auto first = [this](const char* failure) {
        const std::vector<std::string> names = validator_ ? nextNames() : std::vector<std::string>();
        if (names.empty()) PORT_MESSAGE("DeviceTraits").issueFatal(19, failure);
        return names.front();
    };
    const std::string given = speed();
    if (device().empty()) set_device(first("fill_defaults: cannot find a default device\n"));
    if (package().empty()) set_package(first("fill_defaults: cannot find a default package\n"));
    set_speed(given.empty() ? first("fill_defaults: cannot find a default speed\n") : given);
    return true;
}

void PMPicImp::make_macrolist() {
    std::vector<std::string> names;
    if (pm().empty()) {
        PORT_MESSAGE("DeviceTraits").issueWarning("bad pm name <%s>\n", "NULL");
    } else {
        const UT_DIR files(Installation::inBase('/' + pm() + '/').c_str(), true);
        for (auto file = files.begin("*.nmc"); file != files.end(); ++file) {
            names.emplace_back(Port::FileName(*file).GetBase());
        }
        sortByName(names);
    }
    setList(std::move(names));
}
