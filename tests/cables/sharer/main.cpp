// One of several programs at the same USB cable.
//
//     cable_sharer ROUNDS VALUE   puts the value into a register of the device and reads it back, in each
//                                 round under the lock; fails when anything else comes back
//     cable_sharer                takes the lock, begins a scan, says so, and never goes on
#include <unistd.h>

#include <cstdint>
#include <cstdio>
#include <cstdlib>

#include "engine/api/PelFpga.h"

namespace {

constexpr std::uint32_t kRegister = 0x48;
constexpr std::uint32_t kForever = 0xFFFFFFFF;

void showError(std::uint32_t, std::uint32_t type, const char* text) {
    if (type == PEL_MSG_ERROR) std::fputs(text, stderr);
}

bool hold(std::uint32_t session) {
    const std::uint8_t ones = 0xFF;
    if (PelJtag_target_lock(session, kForever, nullptr) != 0 ||
        PelJtag_tap_shiftChainIR(session, PELJTAG_SHIFT_WRITE, PELJTAG_SHIFT_IR, nullptr, 3, &ones, nullptr,
                                 nullptr, nullptr) != 0 ||
        PelJtag_target_flush(session) != 0) {
        return false;
    }
    std::puts("holding");
    std::fflush(stdout);
    return ::pause() == 0;
}

// The pause gives the others their time to disturb it, and the one behind the lock to have their turn.
bool roundTrip(std::uint32_t session, std::uint32_t value) {
    constexpr useconds_t kPause = 20'000;
    std::uint32_t read = 0;
    return PelJtag_target_lock(session, kForever, nullptr) == 0 &&
           PelJtag_tap_autodetectChain(session, PELJTAG_SCAN_DEFAULT) == 0 &&
           PelFpga_setSysMonReg(session, 0, kRegister, value) == 0 && PelJtag_target_flush(session) == 0 &&
           ::usleep(kPause) == 0 && PelFpga_getSysMonReg(session, 0, kRegister, &read) == 0 &&
           read == value && PelJtag_target_unlock(session) == 0 && ::usleep(kPause) == 0;
}

}  // namespace

int main(int count, char** arguments) {
    std::uint32_t session = 0;
    bool isFine = PelJtag_session_create(showError, 0, nullptr, &session) == 0 &&
                  PelJtag_target_open(session, "auto", nullptr, 0, nullptr, nullptr) == 0 &&
                  (count == 3 || hold(session));
    for (int round = 0; isFine && round < std::atoi(arguments[1]); ++round) {
        isFine = roundTrip(session, static_cast<std::uint32_t>(std::atoi(arguments[2])));
    }
    PelJtag_session_destroy(session);
    return isFine ? EXIT_SUCCESS : EXIT_FAILURE;
}
