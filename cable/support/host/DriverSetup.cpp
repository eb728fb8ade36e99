#include "cable/support/host/DriverSetup.h"

#include <algorithm>
#include <atomic>
#include <cstdio>

#include "platform/bytes/Letters.h"
#include "platform/ports/HostPorts.h"

namespace DorCommNS {
namespace {

std::atomic<RebootQuestion> rebootQuestion;

bool userAgrees(const char* text) {
    const RebootQuestion ask = rebootQuestion;
    return ask && ask(text, "Cable Driver Update");
}

}  // namespace

bool isProgCableClassPresent() {
    return std::ranges::any_of(platform::usbProductNames(), [](const std::string& name) {
        return platform::equalWithoutCase(name, "Dorvel USB Cable") ||
               platform::equalWithoutCase(name, "Dorvel Vantor USB");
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
