#include "cable/comm/DriverInstaller.h"

#include "cable/support/Messages.h"
#include "cable/support/Settings.h"

namespace DorCommNS {

bool DriverInstaller::checkCableDriver(const char* name) {
    if (!settingIs("DOR_TAMBOR_AUTOINSTALL_WINDRIVER", "false") || !equalWithoutCase(name, kPortDriver)) {
        CABLE_MESSAGE.issueStatus("Checking cable driver.\n");
    }
    return true;
}

}  // namespace DorCommNS
