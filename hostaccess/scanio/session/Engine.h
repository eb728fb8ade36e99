#pragma once

#include <cstdint>
#include <string>

#include "engine/api/PelFpga.h"
#include "engine/api/PelJtag.h"

namespace hostaccess {

inline constexpr char kServerHost[] = "localhost";
inline constexpr std::uint16_t kServerPort = 50001;

// The functions of the client libraries. They are loaded when a session begins, so that the host needs
// nothing of the engine until then.
struct Engine {
    decltype(&PelJtag_session_create) createSession;
    decltype(&PelJtag_target_open) openTarget;
    decltype(&PelJtag_target_lock) lock;
    decltype(&PelJtag_tap_autodetectChain) detectChain;
    decltype(&PelJtag_tap_getDeviceCount) getDeviceCount;
    decltype(&PelJtag_tap_getDeviceIdcode) getIdcode;
    decltype(&PelJtag_tap_getIRLength) getInstructionLength;
    decltype(&PelJtag_tap_shiftDeviceIR) shiftInstruction;
    decltype(&PelJtag_target_flush) flush;
    decltype(&PelJtag_target_unlock) unlock;
    decltype(&PelJtag_target_cleanLocks) cleanLocks;
    decltype(&PelJtag_target_close) closeTarget;
    decltype(&PelJtag_session_destroy) destroySession;
    decltype(&PelJtag_tap_shiftDeviceDR) shiftData;
    decltype(&PelFpga_configureDevice) configure;
};

// The folder "gx.lib/Gxhost Targets/HvScanio" beside the program, or else the installation that holds this
// library.
std::string findInstallation();

// Points PATH and DORVEL to the installation, starts its debug server unless one takes connections or was
// started just now, and loads its client libraries for good. The server isn't waited for, and ends with the
// process. One thread at a time.
Engine bindEngine(const std::string& installation);

}  // namespace hostaccess
