#include "cable/support/host/DriverSetup.h"

#include <algorithm>
#include <atomic>
#include <cstdio>

#include "cable/support/Settings.h"
#include "platform/ports/HostPorts.h"

namespace DorCommNS {
namespace {

std::atomic<RebootQuestion> rebootQuestion;

bool userAgrees(const char* text) {
    const RebootQuestion ask = rebootQuestion;
    return ask && ask(text, "Cable Driver Update");
}

}  // namespace

bool isProgCableClassPresent(const char* root) {
    const std::string ids = std::string(",") + orEmpty(setting("DOR_TAMBOR_ENV_USB2_IDS"));
    return std::ranges::any_of(platform::usbDevicesOfHost(root), [&](const platform::HostUsbDevice& device) {
        const bool isOfVendor =
            !std::ranges::search(ids, ',' + device.vendor + ':', {}, platform::lower<char>).empty();
        return isOfVendor || equalWithoutCase(device.product, "Dorvel USB Cable") ||
               equalWithoutCase(device.product, "Dorvel Vantor USB");
    });
}

std::int32_t updateVantorUSBFirmware(const char*, const char*) { return 0; }

void Reboot() {
    if (!userAgrees("The system needs to be restarted to complete the driver update. Select OK to restart "
                    "the system."))
        return;
    if (!userAgrees("Select OK to restart the system immediately.")) return;
    if (!platform::restartMachine()) std::fputs("ExitWindowsEx Error.\n", stdout);
}

void setRebootQuestion(RebootQuestion question) { rebootQuestion = question; }

}  // namespace DorCommNS
