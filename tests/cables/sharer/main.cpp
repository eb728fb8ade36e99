// One of several programs at the same cable.
//
//     cable_sharer ROUNDS VALUE [TYPE [ARGUMENT…]]
//
// In each round it opens the cable, asks it something without the lock, and under the lock puts the value
// into a register of the device and reads it back. It fails when anything else comes back. Each time that it
// has begun a scan it says so.
#include <unistd.h>

#include <cstdint>
#include <cstdio>
#include <cstdlib>

#include "engine/api/PelFpga.h"

namespace {

constexpr std::uint32_t kRegister = 0x48;
constexpr std::uint32_t kForever = 0xFFFFFFFF;
constexpr std::uint32_t kIsLocked = PELJTAG_FAILURE | 8;

void showError(std::uint32_t, std::uint32_t type, const char* text) {
    if (type == PEL_MSG_ERROR) std::fputs(text, stderr);
}

bool isAnswer(std::uint32_t status) { return status == 0 || status == kIsLocked; }

bool ask(std::uint32_t session) {
    std::uint32_t isThere = 1;
    PelJtagTargetInfo info;
    return isAnswer(PelJtag_target_isConnected(session, &isThere)) &&
           PelJtag_target_getInfo(session, &info) == 0 &&
           isAnswer(PelJtag_target_pulsePin(session, PELJTAG_TCK, 1));
}

bool beginScan(std::uint32_t session) {
    const std::uint8_t ones = 0xFF;
    const bool hasBegun = PelJtag_tap_shiftChainIR(session, PELJTAG_SHIFT_WRITE, PELJTAG_SHIFT_IR, nullptr, 3,
                                                   &ones, nullptr, nullptr, nullptr) == 0 &&
                          PelJtag_target_flush(session) == 0;
    std::puts("scanning");
    std::fflush(stdout);
    return hasBegun;
}

// The pause gives the others their time to disturb it, and the one behind the lock to have their turn.
bool roundTrip(std::uint32_t session, std::uint32_t value) {
    constexpr useconds_t kPause = 20'000;
    std::uint32_t read = 0;
    return PelJtag_target_lock(session, kForever, nullptr) == 0 && beginScan(session) &&
           PelJtag_tap_autodetectChain(session, PELJTAG_SCAN_DEFAULT) == 0 &&
           PelFpga_setSysMonReg(session, 0, kRegister, value) == 0 && PelJtag_target_flush(session) == 0 &&
           ::usleep(kPause) == 0 && PelFpga_getSysMonReg(session, 0, kRegister, &read) == 0 &&
           read == value && PelJtag_target_unlock(session) == 0 && ::usleep(kPause) == 0;
}

}  // namespace

int main(int count, char** arguments) {
    std::uint32_t session = 0;
    bool isFine = PelJtag_session_create(showError, 0, nullptr, &session) == 0;
    for (int round = 0; isFine && round < std::atoi(arguments[1]); ++round) {
        std::uint32_t status = kIsLocked;
        while (status == kIsLocked) {
            status = PelJtag_target_open(session, count > 3 ? arguments[3] : "auto", nullptr,
                                         count > 4 ? static_cast<std::uint32_t>(count) - 4 : 0, arguments + 4,
                                         nullptr);
        }
        isFine = status == 0 && ask(session) &&
                 roundTrip(session, static_cast<std::uint32_t>(std::atoi(arguments[2]))) &&
                 PelJtag_target_close(session) == 0;
    }
    PelJtag_session_destroy(session);
    return isFine ? EXIT_SUCCESS : EXIT_FAILURE;
}
