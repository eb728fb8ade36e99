#include "personality/detail/Validator.h"

#include <algorithm>
#include <set>

#include "foundation/portability/files/Port_PathList.h"
#include "foundation/portability/files/UT_DIR.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "personality/detail/DeviceFiles.h"
#include "personality/detail/DeviceNames.h"
#include "personality/detail/KeptRecords.h"
#include "personality/detail/Letters.h"
#include "personality/detail/PMPicImp.h"

namespace DeviceTraits {
namespace {

bool contains(const NameList& names, const std::string& wanted) {
    return std::ranges::any_of(names, [&](const std::string& name) { return isSameName(name, wanted); });
}

// What is kept under a key, which is read first if need be.
template <class Record, class Read>
const Record& once(KeptRecords<Record>& records, const std::string& key, Read read) {
    if (const auto kept = records.find(key)) return *kept;
    static auto& reading = *new Port_ThrMutex;  // never destroyed, as the records
    const Port_ThrGuard guard(reading);
    if (const auto kept = records.find(key)) return *kept;
    return *records.keep(key, std::make_shared<Record>(read()));
}

// The module and its friends, nearest first.
std::vector<InstalledModule> modulesOf(const PMPicImp& part) {
    std::vector<InstalledModule> modules{part.module()};
    modules.insert(modules.end(), part.friends().begin(), part.friends().end());
    return modules;
}

}  // namespace

Validator::~Validator() = default;

bool Validator::has_module_data(const StaticAcdRead& definition, const std::string& module) const {
    return std::ranges::any_of(DeviceNames::listed(definition),
                               [&](const Names& device) { return hasFiles(definition, module, device); });
}

bool Validator::hasFiles(const StaticAcdRead& definition, const std::string& module,
                         const Names& device) const {
    return hasFile(definition, module, device, "pkg");
}

bool Validator::hasFile(const StaticAcdRead& definition, const std::string& module, const Names& device,
                        const std::string& extension) {
    const auto isIn = [&](const std::string& folder) {
        return std::ranges::any_of(device, [&](const std::string& name) {
            return !Installation::find('/' + folder + "/data/" + name + '.' + extension).empty();
        });
    };
    if (isIn(module)) return true;
    // Only the files of devices with internal names may lie with a friend.
    if (device.size() < 2) return false;
    std::set<std::string> seen{module};
    StaticAcdRead data = definition;
    for (;;) {
        const std::string next = inSmallLetters(std::string(data.GetStringByKey("ARCH_FRIEND")));
        if (!Installation::isPlainName(next) || !seen.insert(next).second) return false;
        const std::string path = Installation::find('/' + next + "/data/" + next + ".acd");
        if (path.empty()) return false;
        if (isIn(next)) return true;
        data = StaticAcdRead(path.c_str(), nullptr, nullptr, true, false, true);
    }
}

std::vector<Validator::Names> Validator::listedDevices() const {
    return part().defdata() ? DeviceNames::listed(part().defdata()->reader()) : std::vector<Names>();
}

bool Validator::is_valid_device(const std::string& device) const {
    const auto devices = listedDevices();
    return std::ranges::any_of(devices, [&](const Names& names) { return contains(names, device); });
}
bool Validator::is_valid_package(const std::string& package) const { return contains(packages(), package); }
bool Validator::is_valid_speed(const std::string& speed) const { return contains(speeds().names, speed); }

const NameList& Validator::devices() const {
    static KeptRecords<NameList> ofModules;
    return once(ofModules, part().module().folder(), [this] { return readDevices(); });
}
const NameList& Validator::packages() const {
    static KeptRecords<NameList> ofDevices;
    return once(ofDevices, part().device(), [this] { return readPackages(); });
}
const SpeedList& Validator::speeds() const {
    static KeptRecords<SpeedList> ofDevices;
    return once(ofDevices, part().device(), [this] { return readSpeeds(); });
}

NameList Validator::readDevices() const {
    NameList names;
    for (const Names& device : listedDevices()) names.push_back(device.front());
    return names;
}

// Calls `read` with the path of each file "name.extension" of the device in the module's data, up to the
// first call that answers true.
bool Validator::readFirst(const InstalledModule& module, const std::string& extension, const char* warning,
                          const std::function<bool(const std::string&)>& read) const {
    for (const auto& installation : Port::DorvelPath::GetInstance()) {
        for (const std::string& name : part().internalNames()) {
            const bool hasName = !isSameName(name, DeviceNames::kNoInternalName);
            if (!hasName) PORT_MESSAGE("DeviceTraits").issueWarning(warning);
            const std::string file = (hasName ? name : part().device()) + '.' + extension;
            if (read(std::string(installation) + module.folder() + "data/" + file)) return true;
        }
    }
    return false;
}

NameList Validator::readPackages() const {
    NameList names;
    for (const InstalledModule& module : modulesOf(part())) {
        const bool found = readFirst(
            module, "pkg", "No internal device name, using external device to build package list.\n",
            [&](const std::string& path) {
                names = GetPkgInfo(path)->names;
                return !names.empty();
            });
        if (found) break;
    }
    return names;
}

SpeedList Validator::readSpeeds() const {
    SpeedList speeds;
    readFirst(part().module(), "spd", "No internal device name, using external device to build speed list.\n",
              [&](const std::string& path) {
                  const auto file = GetSpdInfo(path);
                  speeds = {file->names, file->minimum, file->is411};
                  return file->loaded;
              });
    return speeds;
}

bool FPGA_Validator::hasFiles(const StaticAcdRead& definition, const std::string& module,
                              const Names& device) const {
    return hasFile(definition, module, device, "nph") && hasFile(definition, module, device, "pkg");
}

bool FPGA_Validator::hasModel(const Names& device) const {
    std::vector<InstalledModule> modules = modulesOf(part());
    if (part().use_unsupported()) {
        for (const InstalledModule& module : modulesOf(part())) modules.push_back({module.name, true});
    }
    return std::ranges::any_of(modules, [&](const InstalledModule& module) {
        return std::ranges::any_of(device, [&](const std::string& name) {
            return !Installation::find(module.folder() + "data/" + name + ".nph").empty();
        });
    });
}

bool FPGA_Validator::is_valid_device(const std::string& device) const {
    if (!Installation::isPlainName(device)) return false;
    const auto devices = listedDevices();
    if (devices.empty()) return hasModel({device});
    if (part().isunsupported()) return Validator::is_valid_device(device);
    return std::ranges::any_of(
        devices, [&](const Names& names) { return contains(names, device) && hasModel(names); });
}

NameList FPGA_Validator::readDevices() const {
    const auto devices = listedDevices();
    if (part().isunsupported()) return Validator::readDevices();
    NameList models;
    bool hasOwn = false;
    for (const InstalledModule& module : modulesOf(part())) {
        for (const auto& installation : Port::DorvelPath::GetInstance()) {
            const UT_DIR files((std::string(installation) + module.folder() + "data").c_str(), true);
            for (auto file = files.begin("*.nph"); file != files.end(); ++file) {
                const std::string_view name = *file;
                models.emplace_back(name.ends_with(".nph") ? name.substr(0, name.size() - 4) : name);
                hasOwn = hasOwn || module.name == part().pm();
            }
        }
    }
    if (devices.empty()) return models;
    NameList names;
    for (const Names& device : devices) {
        const auto hasModel = [&](const std::string& name) { return std::ranges::count(models, name) > 0; };
        if (std::ranges::any_of(device, hasModel)) names.push_back(device.front());
    }
    if (names.empty() && hasOwn) {
        PORT_MESSAGE("DeviceTraits")
            .issueInternal(
                "nph data files found with no internal name.  Please check the PM level acd file %s.acd.\n",
                part().pm());
    }
    return names;
}

}  // namespace DeviceTraits
