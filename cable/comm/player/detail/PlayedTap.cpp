#include "cable/comm/player/detail/PlayedTap.h"

#include <algorithm>

#include "cable/comm/Communications.h"
#include "cable/support/ErrorCode.h"
#include "cable/support/ProgressInterfaceClass.h"
#include "cable/support/vectors/SvfStates.h"

namespace DorCommNS {
namespace {

using namespace TamborNS;

constexpr int kClocksOfReset = 6;
constexpr int kMegahertz = 1'000'000;
// Up to here a clock for each microsecond is enough at any speed: the commands around it take longer.
constexpr std::uint32_t kLongestUnscaledWait = 50;
constexpr std::uint64_t kClocksPerProgress = 5000;
constexpr std::uint64_t kMostClocksAtOnce = 1 << 30;

}  // namespace

// The results of pins and clocks say little, for the null cable calls them all failures: the ErrorCode tells
// of those.
void PlayedTap::require(bool succeeded) {
    const unsigned error = takeLastError();
    if (succeeded && error == kNoError) return;
    failWith(error);
    throw PlayFailure{"The cable failed"};
}

void PlayedTap::clock(bool tms, int count) {
    cable_.setPin(CABLE_PIN_TMS, tms);
    cable_.pulsePin(CABLE_PIN_TCK, count);
    require(true);
    state_ = stateAfter(state_, tms);
}

void PlayedTap::moveTo(State target) {
    if (target == STATE_TEST_LOGIC_RESET) {
        clock(true, kClocksOfReset);
        state_ = target;
        return;
    }
    const bool isExit2 = target == STATE_EXIT2_DR || target == STATE_EXIT2_IR;
    const bool isOutOfReach = isExit2 && state_ != target && stateAfter(state_, true) != target;
    if (target < 0 || target >= kTapStateCount || isOutOfReach) throw PlayFailure{"Illegal state"};
    if (state_ == target && (target == STATE_PAUSE_DR || target == STATE_PAUSE_IR)) clock(true);
    while (state_ != target) clock(tmsTowards(target, state_));
}

ScanValue PlayedTap::shift(State shiftState, const ScanValue& tdi, bool leaves, bool captures) {
    const bool isData = shiftState == STATE_SHIFT_DR;
    std::uint8_t mode = leaves ? BS_EXIT_SCAN : BS_CONTINUE_SCAN;
    if (state_ != shiftState) {
        // The cable begins a scan with the moves from Run-Test/Idle, which lead from the Update states, too.
        moveTo(state_ == STATE_PAUSE_DR   ? STATE_UPDATE_DR
               : state_ == STATE_PAUSE_IR ? STATE_UPDATE_IR
                                          : STATE_RUN_TEST_IDLE);
        if (isData) mode = leaves ? BS_ATOMIC_DR_SCAN : BS_START_DR_SCAN;
        if (!isData) mode = leaves ? BS_ATOMIC_IR_SCAN : BS_START_IR_SCAN;
    }
    const int bits = static_cast<int>(tdi.size());
    const std::uint8_t* const data = tdi.bytes().data();
    GrowingBytes tdo;
    if (captures) tdo.resize(tdi.bytes().size());
    std::uint8_t* const capture = captures ? tdo.begin() : nullptr;
    require(cable_.write(mode, data, bits, data, capture, captures ? bits : 0, capture));
    if (captures) require(cable_.read(BS_READ_TDO, capture, bits));
    state_ = stateAfter(shiftState, leaves);
    return {std::move(tdo), captures ? tdi.size() : 0};
}

std::uint64_t PlayedTap::clocksOf(std::uint32_t microseconds) {
    if (!hertz_) {
        CableInfo info;
        hertz_ = cable_.getInfo(info) ? info.getPortSpeed() : 1;
    }
    if (microseconds <= kLongestUnscaledWait || *hertz_ < kMegahertz) return microseconds;
    return static_cast<std::uint64_t>(static_cast<float>(microseconds) *
                                      (static_cast<float>(*hertz_) / kMegahertz));
}

void PlayedTap::wait(std::uint32_t microseconds) {
    const std::uint64_t clocks = clocksOf(microseconds);
    for (std::uint64_t done = 0; done < clocks; done += kMostClocksAtOnce) {
        cable_.pulsePin(CABLE_PIN_TCK, static_cast<int>(std::min(clocks - done, kMostClocksAtOnce)));
        require(true);
    }
    if (clocks <= kClocksPerProgress) return;
    for (std::uint64_t step = 0; step <= clocks / kClocksPerProgress; ++step)
        ProgressInterfaceClass::updateProgress();
}

void PlayedTap::finish() { require(cable_.waitTime(0, true)); }

}  // namespace DorCommNS
