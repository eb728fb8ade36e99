#include <algorithm>
#include <cstring>

#include "cable/plugins/base/ShiftProgress.h"
#include "cable/plugins/dorcomm/CableChoice.h"
#include "cable/plugins/dorcomm/PelDorCommPlugin.h"
#include "platform/bytes/BitCopy.h"

namespace PelPluginInterface {
namespace {

using namespace DorCommNS;
using namespace DorCommNS::TamborNS;

constexpr std::uint32_t kFastReadBlockBytes = 131072;
constexpr std::uint32_t kLargestBlockBytes = 1 << 24;
constexpr int kResetClocks = 5;

bool isState(std::uint32_t state) {
    if (state >= PELJTAG_STATE_SIZE) printLog(1, "<PelDorCommPlugin> There is no TAP state %u\n", state);
    return state < PELJTAG_STATE_SIZE;
}

bool canBeHeld(std::uint32_t state) {
    return nextTapState(state, state == PELJTAG_TEST_LOGIC_RESET) == state;
}

template <class Byte>
Byte* advanced(Byte* buffer, std::uint32_t bits) {
    return buffer ? buffer + bits / 8 : nullptr;
}

}  // namespace

struct PelDorCommPlugin::Shift {
    std::uint32_t shiftState;
    const std::uint8_t* tdi;
    std::uint8_t* tdo;  // null when nothing is read; may be `tdi`
    const std::uint8_t *tdiMask, *tdoMask;
    std::uint32_t bits;
    std::uint32_t exitState;
    std::uint32_t blockBytes;

    bool leaves() const { return exitState != shiftState; }
};

std::uint32_t PelDorCommPlugin::gotoTLR() {
    printLog(4, "<PelDorCommPlugin --- gotoTLR()>\n");
    const std::uint32_t status = unlessTransferFails([this] {
        for (const int pin : {CABLE_PIN_TMS, CABLE_PIN_TDI, CABLE_PIN_TCK}) xcomm().setPin(pin, 0);
        xcomm().setPin(CABLE_PIN_TMS, 1);
        xcomm().pulsePin(CABLE_PIN_TCK, kResetClocks);
    });
    // Also after a failure: who goes on to another state must find that the cable is gone.
    m_tap.setState(PELJTAG_TEST_LOGIC_RESET);
    if (PELJTAG_FAILED(status)) return status;
    printLog(4, "<PelDorCommPlugin> xcomm->navigateTAP to PELJTAG_TEST_LOGIC_RESET successful\n");
    return PELJTAG_SUCCESS;
}

std::uint32_t PelDorCommPlugin::navigateTAPImpl(std::uint32_t state, std::uint32_t clocks) {
    if (!isState(state)) return PELJTAG_INVALID_ARGUMENT;
    if (clocks != 0 && !canBeHeld(state)) {
        return refuse(nullptr,
                      "The TAP controller can't be given clocks in that state: they would leave it.\n");
    }
    const std::uint32_t status = state == PELJTAG_TEST_LOGIC_RESET ? gotoTLR() : moveTo(state);
    return PELJTAG_FAILED(status) || clocks == 0 ? status : stayIn(state, clocks);
}

std::uint32_t PelDorCommPlugin::moveTo(std::uint32_t state) {
    // Between these two a cable's own way is a reset, with which the devices lose their instructions.
    if (m_tap.state() == PELJTAG_SELECT_DR_SCAN && state == PELJTAG_RUN_TEST_IDLE) {
        if (const std::uint32_t status = moveTo(PELJTAG_CAPTURE_DR); PELJTAG_FAILED(status)) return status;
    }
    const auto from = static_cast<std::uint8_t>(m_tap.state()), to = static_cast<std::uint8_t>(state);
    if (from == to) return PELJTAG_SUCCESS;
    const std::uint32_t status = statusOf("navigateTAP()", xcomm().navigateTAP(from, to));
    if (PELJTAG_FAILED(status)) {
        printLog(1, "<PelDorCommPlugin> Error during TAP Navigation\n");
        return status;
    }
    m_tap.setState(state);
    printLog(4, "<PelDorCommPlugin> xcomm->navigateTAP(%d, %d) successful\n", from, to);
    return PELJTAG_SUCCESS;
}

std::uint32_t PelDorCommPlugin::stayIn(std::uint32_t state, std::uint32_t clocks) {
    const std::uint32_t status =
        unlessTransferFails([&] { xcomm().setPin(CABLE_PIN_TMS, state == PELJTAG_TEST_LOGIC_RESET); });
    if (PELJTAG_FAILED(status)) return status;
    return giveClocks(clocks, [this](std::uint32_t now) {
        xcomm().pulsePin(CABLE_PIN_TCK, static_cast<int>(std::min<std::uint32_t>(now, INT32_MAX)));
    });
}

// A file gets all in one, or its text would be another; the null cable as much as it can count.
std::uint32_t PelDorCommPlugin::inSlices(std::uint32_t total, std::uint32_t slice,
                                         const std::function<std::uint32_t(std::uint32_t)>& run) {
    if (isOfType(kFileType)) slice = INT32_MAX;
    for (; total > slice && !xcomm().isFileOutput(); total -= slice) {
        if (const std::uint32_t status = run(slice); PELJTAG_FAILED(status)) return status;
        if (!mayGoOn()) return giveUp();
    }
    return run(total);
}

std::uint32_t PelDorCommPlugin::giveClocks(std::uint32_t clocks,
                                           const std::function<void(std::uint32_t)>& give) {
    return inSlices(clocks, kClocksInSlice,
                    [&](std::uint32_t now) { return unlessTransferFails([&] { give(now); }); });
}

std::uint32_t PelDorCommPlugin::waitIn(std::optional<TAP_STATE> state, std::uint32_t microseconds) {
    constexpr std::uint32_t kSecond = 1'000'000;
    return inSlices(microseconds, exitsAtWait_ ? microseconds : kSecond, [&](std::uint32_t now) {
        return statusOf("waitTime()",
                        state ? xcomm().waitTime(*state, now, true) : xcomm().waitTime(now, true));
    });
}

std::uint32_t PelDorCommPlugin::navigateTAPImpl(std::uint32_t state, std::uint32_t clocks,
                                                std::uint32_t microseconds) {
    const std::uint32_t status = navigateOrWait(state, clocks, microseconds);
    printLog(4, "<PelDorCommPlugin> xcomm->navigateTAP(%d, %d, %d) returned %s\n", state, clocks,
             microseconds, textOf(!PELJTAG_FAILED(status)));
    return status;
}

std::uint32_t PelDorCommPlugin::navigateOrWait(std::uint32_t state, std::uint32_t clocks,
                                               std::uint32_t microseconds) {
    if (state == kNone && microseconds == kNone)
        return giveClocks(clocks, [this](std::uint32_t now) { xcomm().waitTck(now); });
    if (!isState(state)) return PELJTAG_INVALID_ARGUMENT;
    const auto tapState = static_cast<TAP_STATE>(state);
    if ((microseconds == 0) != (clocks == 0) && xcomm().isFileOutput()) {
        // The player moves before it waits: that ends a scan, and not every format's wait can reset.
        const std::uint32_t status = canBeHeld(state) ? moveTo(state) : PELJTAG_SUCCESS;
        if (PELJTAG_FAILED(status)) return status;
        if (clocks != 0) return statusOf("waitTck()", xcomm().waitTck(tapState, clocks));
    }
    if (microseconds == 0) return navigateTAP(state, clocks);
    if (clocks == 0) return waitIn(tapState, microseconds);
    if (clocks == kNone && microseconds == kNone) return statusOf("gotoState()", xcomm().gotoState(tapState));
    sendMessage(PEL_MSG_ERROR, "This target takes clocks or a time in one navigation, not both.\n");
    return PELJTAG_FAILURE;
}

std::uint32_t PelDorCommPlugin::shiftChainIRImpl(const std::uint8_t* tdi, std::uint8_t* tdo,
                                                 const std::uint8_t* tdiMask, const std::uint8_t* tdoMask,
                                                 std::uint32_t bits, std::uint32_t exitState,
                                                 const PelPluginProgress* progress) {
    return shiftRegister({PELJTAG_SHIFT_IR, tdi, tdo, tdiMask, tdoMask, bits, exitState, blockBytes_},
                         progress);
}

std::uint32_t PelDorCommPlugin::shiftChainDRImpl(const std::uint8_t* tdi, std::uint8_t* tdo,
                                                 const std::uint8_t* tdiMask, const std::uint8_t* tdoMask,
                                                 std::uint32_t bits, std::uint32_t exitState,
                                                 const PelPluginProgress* progress) {
    return shiftRegister({PELJTAG_SHIFT_DR, tdi, tdo, tdiMask, tdoMask, bits, exitState, blockBytes_},
                         progress);
}

// The USB cable has a command that reads with TDI low, for which nothing has to be sent.
std::uint32_t PelDorCommPlugin::readChainDRImpl(bool tdiOnes, std::uint8_t* tdo, const std::uint8_t* tdoMask,
                                                std::uint32_t bits, std::uint32_t exitState,
                                                const PelPluginProgress* progress) {
    if (!tdo || tdiOnes || !isOfType(kUsbType)) {
        return PelPluginBase::readChainDRImpl(tdiOnes, tdo, tdoMask, bits, exitState, progress);
    }
    printLog(5, "<PelDorCommPlugin> Using the fast read: type %s, TDI 0\n", targetInfo().target_name);
    xcomm().setCableOption("use_shift_read", "true");
    const std::uint32_t status = guarded([&] {
        return shiftRegister(
            {PELJTAG_SHIFT_DR, nullptr, tdo, nullptr, tdoMask, bits, exitState, kFastReadBlockBytes},
            progress);
    });
    xcomm().setCableOption("use_shift_read", "false");
    return status;
}

std::uint32_t PelDorCommPlugin::shiftRegister(const Shift& given, const PelPluginProgress* progress) {
    if ((!given.tdi && !given.tdo && given.bits > 0) || !isState(given.exitState))
        return PELJTAG_INVALID_ARGUMENT;
    if (!mayDrive()) return PELJTAG_FAILURE;
    Shift shift = given;
    if (!shift.tdi && shift.tdo) {
        std::memset(shift.tdo, 0, platform::bytesOfBits(shift.bits));
        shift.tdi = shift.tdo;
    }
    std::uint32_t done = 0;
    std::uint32_t status = enterShiftState(shift.shiftState);
    if (!PELJTAG_FAILED(status)) status = transferBlocks(shift, progress, done);
    if (PELJTAG_FAILED(status)) return status;

    if (shift.leaves()) {
        if (done == shift.bits && done > 0) m_tap.setState(nextTapState(shift.shiftState, true));
        printLog(4, "<PelDorCommPlugin> m_tap.setState(%s) successful\n", tapStateName(m_tap.state()));
        status = navigateTAP(shift.exitState, 0);
    }
    if (PELJTAG_FAILED(status) || done == shift.bits || !shift.tdo) return status;
    sendMessage(PEL_MSG_ERROR, "The shift was stopped before all bits were read.\n");
    return PELJTAG_FAILURE;
}

// A scan that stands in this state goes on. From Select-DR-Scan the way through Run-Test/Idle would capture
// and update the data register once more.
std::uint32_t PelDorCommPlugin::enterShiftState(std::uint32_t shiftState) {
    if (m_tap.state() == shiftState) return PELJTAG_SUCCESS;
    const bool goesStraight = skipsRtiOnShift_ || m_tap.state() == PELJTAG_SELECT_DR_SCAN;
    const std::uint32_t status = goesStraight ? PELJTAG_SUCCESS : moveTo(PELJTAG_RUN_TEST_IDLE);
    return PELJTAG_FAILED(status) ? status : moveTo(shiftState);
}

// A caller who wants to stop leaves the TAP controller in the Shift state, and `done` short of the end.
std::uint32_t PelDorCommPlugin::transferBlocks(const Shift& shift, const PelPluginProgress* progress,
                                               std::uint32_t& done) {
    ShiftProgress caller(progress, shift.bits);
    const std::uint32_t blockBits = 8 * std::min(shift.blockBytes, kLargestBlockBytes);
    while (done < shift.bits) {
        const std::uint32_t bits = std::min(shift.bits - done, blockBits);
        const std::uint32_t status = mayGoOn() ? transferOneBlock(shift, done, bits) : giveUp();
        if (PELJTAG_FAILED(status)) {
            printLog(1, "<PelDorCommPlugin> Error shifting bits\n");
            // Or the next scan would continue this one.
            if (!mayGoOn()) navigateTAP(shift.exitState, 0);
            return status;
        }
        done += bits;
        if (!caller.reach(done) && done < shift.bits) {
            printLog(4, "<PelDorCommPlugin> Callback PEL_STOP called, returning successfully\n");
            break;
        }
    }
    return PELJTAG_SUCCESS;
}

std::uint32_t PelDorCommPlugin::transferOneBlock(const Shift& shift, std::uint32_t start,
                                                 std::uint32_t bits) {
    DorComm& cable = xcomm();
    const bool exits = shift.leaves() && start + bits == shift.bits;
    const int size = static_cast<int>(bits);
    std::uint8_t* const tdo = advanced(shift.tdo, start);
    // A file takes TDO for what its player must find, and a buffer that is only to be filled says nothing of
    // that.
    const bool expects = tdo && (!cable.isFileOutput() || (shift.tdo != shift.tdi && shift.tdoMask));

    cable.setCableOption("set_shift_mode", shift.shiftState == PELJTAG_SHIFT_IR ? "shift_ir" : "shift_dr");
    const bool isWritten =
        cable.write(exits ? BS_EXIT_SCAN : BS_CONTINUE_SCAN, advanced(shift.tdi, start), size,
                    advanced(shift.tdiMask, start), expects ? tdo : nullptr, expects ? size : 0,
                    expects ? advanced(shift.tdoMask, start) : nullptr);
    if (!isWritten) return statusOf("write()", false);
    printLog(6,
             "<PelDorCommPlugin --- transferOneBlock> xcomm->write(mode = %s, state = %s, size = %d, "
             "bExitShiftState = %d) successful\n",
             exits ? "BS_EXIT_SCAN" : "BS_CONTINUE_SCAN", tapStateName(shift.shiftState), size,
             shift.leaves());
    return tdo ? statusOf("read()", cable.read(BS_READ_TDO, tdo, size)) : PELJTAG_SUCCESS;
}

}  // namespace PelPluginInterface
