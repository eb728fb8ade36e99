#pragma once

#include "platform/Export.h"

namespace DorCommNS {

// Sees to it that the kernel has what a cable needs. Linux brings that along, for USB and for parallel ports,
// so every driver is current and there is never one to install.
class DORVEL_API DriverInstaller {
public:
    // The name of the driver that gives access to ports.
    static constexpr char kPortDriver[] = "WinDriver6";

    // Whether the driver is there for a cable to be opened, which is always true. A message says that this is
    // checked, unless DOR_TAMBOR_AUTOINSTALL_WINDRIVER is "false" and the driver is kPortDriver.
    static bool checkCableDriver(const char* name);
};

}  // namespace DorCommNS
