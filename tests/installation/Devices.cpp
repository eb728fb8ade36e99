/*
 * Looks up every device of an installation in the ways a user can name it and compares what comes
 * back. checkDevices opens one engine session, holds the plug-in descriptions against the targets
 * of the engine and then takes each folder with a data folder inside as a module. checkModule
 * reads the device list of the module and passes each device on to the checks of names, bitstream
 * data and engine. A failed check is reported and the walk goes on, leaving out what builds on the
 * failed step.
 */
#include "tests/installation/Devices.h"

#include <algorithm>
#include <iostream>
#include <set>
#include <string>

#include "engine/api/PelFpga.h"
#include "engine/api/PelJtag.h"
#include "engine/bsdl/BsdlReader.h"
#include "foundation/portability/messages/Port_Exception.h"
#include "personality/PM_DEVKEY.h"
#include "personality/PM_PIC.h"
#include "tests/installation/Findings.h"
#include "utilities/staticreaders/StaticAcdRead.h"

namespace {

using std::filesystem::path;

void show(std::uint32_t, std::uint32_t type, const char* text) {
    if (type == PEL_MSG_ERROR) std::cerr << text;
}

// What a part can have next: packages of a device, speed grades of a package.
std::vector<std::string> choicesOf(PM_PIC part) {
    // The part is a copy, so making the list leaves the caller's part as it was.
    part.make_list(nullptr, nullptr, false);
    return {part.begin(false), part.end(false)};
}

// By the name in data books, "dq4tlx25-10fg484", and the one in designs, "4tlx25fg484-10", which may leave
// out the package and the speed grade. These can be filled in then.
void checkNames(const PM_PIC& part) {
    for (const PM_PIC::Text& name : {part.getDatabookName(), part.get_partname()}) {
        PM_PIC found(name.c_str(), true, PM_BINDING_SUPPORTED_ONLY);
        check(found == part, std::string(name) + " is not found by its name");
        // Comes after the comparison, since a part with its gaps filled no longer equals one that
        // has them.
        found.fill_defaults();
        check(found.isvalid(true, true), std::string(name) + " can't be completed to a valid part");
    }
}

void checkParts(const PM_PIC& device) {
    const std::string name = device.get_device();
    const auto packages = choicesOf(device);
    if (!check(!packages.empty(), name + " has no packages")) return;
    // The bare device comes first, as the case in which both package and speed grade are left out.
    checkNames(device);
    for (const std::string& package : packages) {
        PM_PIC part(device);
        part.set_package(package.c_str());
        checkNames(part);
        // Asked before a speed grade is set, while the part has just a device and a package. The
        // loop below then puts each grade in place of the one before.
        const auto speeds = choicesOf(part);
        if (!check(!speeds.empty(), name + " has no speed grades")) return;
        for (const std::string& speed : speeds) {
            part.set_speed(speed.c_str());
            checkNames(part);
            // Starts from the device again to get a name with a speed grade but no package, which
            // the part above can't give.
            PM_PIC withoutPackage(device);
            withoutPackage.set_speed(speed.c_str());
            checkNames(withoutPackage);
        }
    }
}

void checkBitstreams(const PM_PIC& device) {
    const PM_DEVKEY data("bsdata", &device, true, true, true);
    for (const char* const key : {"BMROWS", "BMCOLS"})
        check(data.GetInt32ByKey(key) > 0, std::string(device.get_device()) + " has no " + key);
    for (const char* const key : {"BSFAMILY", "BSVOLTAGE", "VENTRY_BS_BITFILE"})
        check(!data.GetStringByKey(key).empty(), std::string(device.get_device()) + " has no " + key);
}

// Empty when it has none that can be read.
std::string bsdlFileOf(const std::string& device) {
    try {
        const BsdlReader::Holder reader(BsdlReader::CreateBsdlReader(device));
        // No reader and a reader that throws come to the same: an empty name, with which the
        // parsing in checkInEngine is expected to fail and be reported.
        return reader ? reader->getFullName() : "";
    } catch (const Port::Exception&) {
        return {};
    }
}

// Its BSDL file and the list of identification codes tell the engine the same.
void checkInEngine(std::uint32_t session, const std::string& device) {
    // Room for 32 binary digits and the closing zero.
    char idcode[33];
    std::uint32_t length = 0, listedLength = 0;
    const std::uint32_t status = PelJtag_db_parseBSDLFile(session, bsdlFileOf(device).c_str(), nullptr, 0,
                                                          &length, idcode, sizeof idcode, nullptr, 0);
    if (!check(!PELJTAG_FAILED(status), device + " has no BSDL file that can be read")) return;
    // The BSDL file may leave digits open with X, but the lookups below need a definite code:
    // "XXXX01" becomes "000001".
    std::replace(idcode, idcode + sizeof idcode, 'X', '0');
    PelJtag_db_getIRLengthForIdcode(session, idcode, &listedLength);
    // listedLength stays 0 when the code is not listed, so a missing entry shows up as a
    // difference just as a wrong length does.
    check(length == listedLength, device + " is not listed with its identification code " + idcode);
    std::uint32_t isConfigurable = 0;
    PelFpga_isConfigSupported(session, idcode, &isConfigurable);
    check(isConfigurable, device + " belongs to no family that the engine can configure");
}

void checkModule(std::uint32_t session, const std::string& name) {
    const PM_SPEC module(name.c_str(), PM_BINDING_SUPPORTED_ONLY);
    // The module "base" is bound like the others, but left before the first check, so it is not
    // reported for having no devices.
    if (name == "base" || !check(module.get_defdata(), name + " is no module")) return;
    const StaticAcdRead& definition = module.get_defdata()->reader();
    const short devices = definition.GetMaxIndex("DEVICE_INTERNAL", ':', ',').first;
    check(devices > 0, name + " has no devices");
    for (short i = 0; i < devices; ++i) {
        const std::string device(definition.GetStringByKey("DEVICE_INTERNAL", ":", i, ",", 0));
        const PM_PIC part(device.c_str(), true, PM_BINDING_SUPPORTED_ONLY);
        // The null test must come first, as the comparison reads the name. The module is compared
        // too, because a device found in another module would pass by its name alone. The checks
        // below would then judge the wrong part, hence the continue.
        if (!check(part.get_device() && part.get_device() == device && part.get_pm() == name,
                   device + " of " + name + " is not found by its name")) {
            continue;
        }
        checkParts(part);
        checkBitstreams(part);
        checkInEngine(session, device);
    }
}

void checkPlugins(std::uint32_t session, const path& plugins) {
    std::set<std::string> usable;
    std::uint32_t targets = 0;
    PelJtag_session_getTargetCount(session, &targets);
    for (std::uint32_t i = 0; i < targets; ++i) {
        // Emptied for each target, so that a failed call can't enter the name of the target before
        // once more.
        char plugin[256] = "";
        PelJtag_session_getTargetByIndex(session, i, nullptr, 0, nullptr, 0, plugin, sizeof plugin);
        usable.insert(plugin);
    }
    for (const auto& file : std::filesystem::recursive_directory_iterator(plugins)) {
        if (file.path().extension() != ".xml") continue;
        // The file name without ".xml" must be the name of a plug-in that some target reported.
        check(usable.contains(file.path().stem()),
              file.path().string() + " describes no plug-in that can be used");
    }
}

}  // namespace

void checkDevices(const path& installation) {
    std::uint32_t session = 0;
    // Without a session neither plug-ins nor modules can be checked, so this one finding stands
    // for all.
    if (!check(PelJtag_session_create(show, 0, nullptr, &session) == PELJTAG_SUCCESS,
               "The engine can't be used"))
        return;
    checkPlugins(session, installation / "lib/linux64/plugins");
    for (const auto& folder : std::filesystem::directory_iterator(installation)) {
        const std::string name = folder.path().filename();
        // The shared "data" folder at the top is no module, even if it has a folder of that name
        // inside.
        if (name != "data" && exists(folder.path() / "data")) checkModule(session, name);
    }
    PelJtag_session_destroy(session);
}
