#pragma once

#include <cstdint>

#include "platform/Export.h"

namespace DorCommNS {

// Whether a USB device is attached that calls itself a download cable of this system, or has the vendor of
// one of the ids in DOR_TAMBOR_ENV_USB2_IDS. `root` is where the kernel's "sys" is.
DORVEL_API bool isProgCableClassPresent(const char* root = "");

// Installs the USB cable's kernel driver. Linux needs none, so this does nothing and returns 0, which means
// that all is done without a restart.
DORVEL_API std::int32_t updateVantorUSBFirmware(const char* infPath, const char* hardwareId);

// Asks the user twice, and restarts the machine when both answers are OK.
DORVEL_API void Reboot();

// The function with which Reboot() asks: it answers true for OK. Without one, as at first, the machine isn't
// restarted.
using RebootQuestion = bool (*)(const char* text, const char* caption);
DORVEL_API void setRebootQuestion(RebootQuestion question);

}  // namespace DorCommNS
