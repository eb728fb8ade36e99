#pragma once

#include <cstdint>

#include "engine/api/PelPlugin.h"

namespace PelPluginInterface {

// Tells a caller how far a long shift is: at its start, about every fiftieth of its bits, and at its end.
class ShiftProgress {
public:
    // `caller` and its function may be null.
    ShiftProgress(const PelPluginProgress* caller, std::uint32_t bits) : bits_(bits) {
        if (caller) caller_ = *caller;
        if (caller_.progressFunc) caller_.progressFunc(caller_.handle, bits_, 0, 0);
    }

    // False when the caller wants no more bits to be shifted.
    bool reach(std::uint32_t done) {
        if (!caller_.progressFunc || (done < bits_ && done - reported_ < bits_ / 50)) return true;
        reported_ = done;
        return caller_.progressFunc(caller_.handle, bits_, done, 1) != 0;
    }

private:
    PelPluginProgress caller_{};
    std::uint32_t bits_;
    std::uint32_t reported_ = 0;
};

}  // namespace PelPluginInterface
