#pragma once

#include <string>
#include <vector>

#include "personality/testing/TestInstallation.h"
#include "utilities/files/UT_IFILE.h"

// For unit tests: a family of devices in the test installation.
namespace TestInstallation {

// A file whose segments have these names, as packages and speed grades are kept.
inline void writeNames(const std::string& file, const std::vector<std::string>& names) {
    UT_IFILE segments;
    segments.create(write(file, "").c_str());
    for (const std::string& name : names) {
        segments.putdataseg(name.c_str(), 0, 0);
        segments.enddataseg();
    }
    segments.unload();
}

// Two FPGAs, dq3b500e with packages and speed grades and dq3b700e without any files. `entries` go before
// the family's own ones.
inline void writeFamily(const std::string& module, const std::string& entries = "",
                        const std::string& folder = "base/") {
    const std::string data = folder + module + "/data/";
    write(
        data + module + ".acd",
        "::" + entries + "ARCH_NAME=" + module + ";ARCH_FRIEND=" + module +
            ";BASE_MODE=FALSE;SUPPORT_MODE=PHYSICAL;VENDOR=Acme;FAMILY=Brisca-III;PARTNAMECHAR=d;"
            "DEVICE_FORMAT=dq3b_e;DEVICE_INTERNAL=dq3b500e,k3b500e,3b500e:dq3b700e,k3b700e,3b700e;RANGES=C,I;"
            "SUBFAM_FORMAT=\"dq3b[57]00(e|a)\";SUBFAM_SPECS=e,a;SUBFAM_NAMES=economy,analog;LEVEL=module;;"
            "DQ3B500E::LEVEL=device;DISALLOW_SPEEDS=-6,-7;;DQ3B500E:PK100::LEVEL=package;;");
    write(data + "k3b500e.nph", "");
    writeNames(data + "k3b500e.pkg", {"pk200", "pk100"});
    writeNames(data + "k3b500e.spd", {"-4", "-0", "-5i", "-6"});
}

}  // namespace TestInstallation
