#pragma once

#include <memory>
#include <vector>

#include "tools/netlist/database/blocks/RN_PIN.h"

namespace netlist {

// The half of a block that has its pins, at most 65535 of them.
class DORVEL_API PinPart {
public:
    PinPart(const PinPart&) = delete;
    PinPart& operator=(const PinPart&) = delete;

    // The block that this is a part of.
    virtual RN_BLOCK* get_block() const = 0;

    std::uint16_t get_pin_count() const { return static_cast<std::uint16_t>(pins_.size()); }
    RN_PIN* get_pin(std::uint16_t index) const { return index < pins_.size() ? pins_[index].get() : nullptr; }

    // Sorted dumps number the pins as they show them.
    void dump(Port::Stream& out, std::uint8_t level, bool properties) const;
    void write(UT_PTRFILE* file) const;

protected:
    using Pins = std::vector<std::unique_ptr<RN_PIN>>;

    explicit PinPart(Pins pins = {}) : pins_(std::move(pins)) {}
    ~PinPart() = default;

    Pins pins_;
};

}  // namespace netlist
