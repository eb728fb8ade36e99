// check_installation  looks through the device data of the installation that DORVEL names: whether every file
// can be read, every module bound, and every device found by its names, with each package and speed grade.
//
// Says what is wrong and answers 1. A file that is damaged so that no library can use it ends the program
// with that library's message.
#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <string>

#include "engine/api/PelFpga.h"
#include "engine/api/PelJtag.h"
#include "foundation/portability/Port_PathList.h"
#include "personality/PM_DEVKEY.h"
#include "personality/PM_PIC.h"
#include "utilities/staticreaders/StaticAcdRead.h"

namespace {

using std::filesystem::path;

int problems = 0;

bool check(bool holds, const std::string& otherwise) {
    if (!holds) {
        std::cerr << otherwise << '\n';
        ++problems;
    }
    return holds;
}

void show(std::uint32_t, std::uint32_t type, const char* text) {
    if (type == PEL_MSG_ERROR) std::cerr << text;
}

void checkKeyedFiles(const path& installation) {
    for (const auto& entry : std::filesystem::recursive_directory_iterator(installation)) {
        if (entry.path().extension() != ".acd") continue;
        const StaticAcdRead file(entry.path().c_str(), nullptr, nullptr, false, false, false);
        check(file.getnumkeys() > 0, entry.path().string() + " has no entries");
    }
}

// What a part can have next: packages of a device, speed grades of a package.
std::vector<std::string> choicesOf(PM_PIC part) {
    part.make_list(nullptr, nullptr, false);
    return {part.begin(false), part.end(false)};
}

// By the name in data books, "dq4tlx25-10fg484", and the one in designs, "4tlx25fg484-10".
void checkNames(const PM_PIC& part) {
    for (const PM_PIC::Text& name : {part.getDatabookName(), part.get_partname()}) {
        check(PM_PIC(name.c_str(), true, PM_BINDING_SUPPORTED_ONLY) == part,
              std::string(name) + " is not found by its name");
    }
}

// With and without each package and speed grade that it has.
void checkParts(const PM_PIC& device) {
    const std::string name = device.get_device();
    const auto packages = choicesOf(device);
    if (!check(!packages.empty(), name + " has no packages")) return;
    for (const std::string& package : packages) {
        PM_PIC part(device);
        part.set_package(package.c_str());
        checkNames(part);
        const auto speeds = choicesOf(part);
        if (!check(!speeds.empty(), name + " has no speed grades")) return;
        for (const std::string& speed : speeds) {
            part.set_speed(speed.c_str());
            checkNames(part);
            PM_PIC withoutPackage(device);
            withoutPackage.set_speed(speed.c_str());
            checkNames(withoutPackage);
        }
    }
    PM_PIC usual(device);
    usual.fill_defaults();
    check(usual.isvalid(true, true) && usual.get_package() == packages.front(),
          name + " can't be completed to a valid part");
}

void checkBitstreams(const PM_PIC& device) {
    const PM_DEVKEY data("bsdata", &device, true, true, true);
    for (const char* const key : {"BMROWS", "BMCOLS"})
        check(data.GetInt32ByKey(key) > 0, std::string(device.get_device()) + " has no " + key);
    for (const char* const key : {"BSFAMILY", "BSVOLTAGE"})
        check(!data.GetStringByKey(key).empty(), std::string(device.get_device()) + " has no " + key);
}

// Its BSDL file and the list of identification codes tell the engine the same.
void checkInEngine(std::uint32_t session, const std::string& device) {
    char idcode[33];
    std::uint32_t length = 0, listedLength = 0;
    const std::uint32_t status = PelJtag_db_parseBSDLFile(session, device.c_str(), nullptr, 0, &length,
                                                          idcode, sizeof idcode, nullptr, 0);
    if (!check(!PELJTAG_FAILED(status), device + " has no BSDL file that can be read")) return;
    std::replace(idcode, idcode + sizeof idcode, 'X', '0');
    PelJtag_db_getIRLengthForIdcode(session, idcode, &listedLength);
    check(length == listedLength, device + " is not listed with its identification code " + idcode);
    std::uint32_t isConfigurable = 0;
    PelFpga_isConfigSupported(session, idcode, &isConfigurable);
    check(isConfigurable, device + " belongs to no family that the engine can configure");
}

void checkModule(std::uint32_t session, const std::string& name) {
    const PM_SPEC module(name.c_str(), PM_BINDING_SUPPORTED_ONLY);
    if (name == "base" || !check(module.get_defdata(), name + " is no module")) return;
    const StaticAcdRead& definition = module.get_defdata()->reader();
    const short devices = definition.GetMaxIndex("DEVICE_INTERNAL", ':', ',').first;
    check(devices > 0, name + " has no devices");
    for (short i = 0; i < devices; ++i) {
        const std::string device(definition.GetStringByKey("DEVICE_INTERNAL", ":", i, ",", 0));
        const PM_PIC part(device.c_str(), true, PM_BINDING_SUPPORTED_ONLY);
        if (!check(part.get_device() && part.get_device() == device && part.get_pm() == name,
                   device + " of " + name + " is not found by its name")) {
            continue;
        }
        checkParts(part);
        checkBitstreams(part);
        checkInEngine(session, device);
    }
}

}  // namespace

int main() {
    const path installation = std::string(*Port::DorvelPath::GetInstance().last());
    ::setenv("DOR_PEL_DATADIR", (installation / "data/pel").c_str(), 1);
    checkKeyedFiles(installation);
    std::uint32_t session = 0;
    if (!check(PelJtag_session_create(show, 0, nullptr, &session) == PELJTAG_SUCCESS,
               "The engine can't be used"))
        return 1;
    for (const auto& folder : std::filesystem::directory_iterator(installation)) {
        const std::string name = folder.path().filename();
        if (name != "data" && exists(folder.path() / "data")) checkModule(session, name);
    }
    PelJtag_session_destroy(session);
    return problems ? 1 : 0;
}
