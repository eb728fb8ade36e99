#pragma once

#include "engine/api/PelJtag.h"

#include <cstdint>
#include <optional>

namespace PelPluginInterface {

struct TapPath {
    std::uint8_t tms;      // the first clock in bit 0
    std::uint32_t clocks;  // 1 to 8
};

// The clocks that lead from one state to another, never none: a path from a Pause or Shift state to itself
// runs round through Update and Capture. Both states must be below PELJTAG_STATE_SIZE.
TapPath tapPath(std::uint32_t from, std::uint32_t to);

// The state after one clock with this TMS.
std::uint32_t nextTapState(std::uint32_t state, bool tms);

// "PELJTAG_SHIFT_DR" and so on; null when there is no such state.
const char* tapStateName(std::uint32_t state);

// Where the target's TAP controller stands, as far as the plug-in's own clocks tell.
class TapController {
public:
    std::uint32_t state() const { return state_; }
    void setState(std::uint32_t state) {
        state_ = state;
        openScan_.reset();
    }

    // A shift of that many bits to one device ended in its Shift state. The next one to this device goes on
    // with the scan, unless the state changes.
    void leaveOpen(std::uint32_t device, std::uint32_t bits) {
        openScan_ = {device, sentTo(device, state_).value_or(0) + bits};
    }
    // The bits that the device got so far in the scan that is open in this Shift state; nothing without one.
    std::optional<std::uint64_t> sentTo(std::uint32_t device, std::uint32_t shiftState) const {
        if (state_ != shiftState || !openScan_ || openScan_->device != device) return std::nullopt;
        return openScan_->bits;
    }

private:
    struct OpenScan {
        std::uint32_t device;
        std::uint64_t bits;
    };

    std::uint32_t state_ = PELJTAG_TEST_LOGIC_RESET;
    std::optional<OpenScan> openScan_;
};

}  // namespace PelPluginInterface
