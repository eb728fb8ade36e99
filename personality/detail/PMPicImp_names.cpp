// The names of devices, and the files that are kept under them.
#include <algorithm>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "personality/detail/DeviceNames.h"
#include "personality/detail/Letters.h"
#include "personality/detail/PMPicImp.h"

std::string PMPicImp::external_device_name(const std::string& name) const {
    if (!defdata()) {
        PORT_MESSAGE("DeviceTraits").issueWarning("Device %s has NO external name.\n", name);
        return name;
    }
    if (value("DEVICE_INTERNAL").empty()) return name;
    for (const DeviceNames::Names& device : DeviceNames::listed(defdata()->reader())) {
        const auto is = [&](const std::string& other) { return isSameName(other, name); };
        if (std::ranges::any_of(device, is)) return device.front();
    }
    return {};
}

std::vector<std::string> PMPicImp::internal_device_names(const std::string& name) const {
    if (!defdata()) {
        PORT_MESSAGE("DeviceTraits").issueWarning("Device %s has NO internal names.\n", name);
        return {DeviceNames::kNoInternalName};
    }
    for (const DeviceNames::Names& device : DeviceNames::listed(defdata()->reader())) {
        if (device.size() > 1 && DeviceNames::compare(device.front(), name) == 0) {
            return {device.begin() + 1, device.end()};
        }
    }
    return {DeviceNames::kNoInternalName};
}

bool PMPicImp::matches_device(const std::string& name) const {
    const auto is = [&](const std::string& other) { return DeviceNames::compare(other, name) == 0; };
    return !device().empty() && (is(device()) || std::ranges::any_of(internalNames(), is));
}

std::string PMPicImp::get_levelname(int level, int index, int internal_index) const {
    switch (level) {
        case 2: {
            const auto& names = internalNames();
            if (internal_index < 0) return levels_.requestedDevice;
            const auto place = static_cast<std::size_t>(internal_index);
            return place < names.size() ? names[place] : device();
        }
        case 3:
            return package();
        case 4:
            return speed();
        default:
            return PMSpecImp::get_levelname(level, index, internal_index);
    }
}

std::string PMPicImp::find_datafile(int level, const std::string& folder, const std::string& name,
                                    int first) const {
    const int names = level == 2 ? static_cast<int>(internalNames().size()) : 1;
    for (int i = first; i < names; ++i) {
        const std::string file = name.starts_with('.') ? get_levelname(level, -1, i) + name : name;
        const std::string path = Installation::findAndReport(folder + file);
        if (!path.empty()) return path;
    }
    return {};
}
