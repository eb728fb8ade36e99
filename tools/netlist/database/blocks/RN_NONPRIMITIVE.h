#pragma once

#include "tools/netlist/database/blocks/PinPart.h"

// The half of a block whose pins are its maker's choice. Connections and pin references follow the pins
// when their indexes change; a reference to a pin that is removed refers to no pin.
class DORVEL_API RN_NONPRIMITIVE : public netlist::PinPart {
public:
    // create_pins() gives `count` blank pins to a block that has none; expand_pins() adds blank pins until
    // there are `count`. False, with the status RN_BAD_BLOCK, when the block has pins already, or more than
    // that.
    bool create_pins(std::uint16_t count);
    bool expand_pins(std::uint16_t count);
    void set_pin(std::uint16_t index, const char* name, RN_PIN_TYPE type);
    // Adds a pin and answers its index, or RN_NO_PIN when there are 65535 already.
    std::uint16_t add_pin(RN_PIN_TYPE type, const char* name, bool at_front);

    // Removes a pin with its connections. A pin with a signal on both sides stays, with the status
    // RN_BAD_PIN.
    bool remove_pin(std::uint16_t index);
    bool remove_pin(const char* name, bool case_sensitive);
    // Removes the pins that no signal reaches from outside, and answers how many they were.
    std::uint16_t remove_unused_pins();

    // Brings the pins into the order that the other block's pins of the same names have, whatever their case.
    // False, and nothing changed, unless the names of both correspond one to one.
    bool reorder_pins(const RN_BLOCK* reference);

    bool check() const;

protected:
    explicit RN_NONPRIMITIVE(std::uint16_t count) { expand_pins(count); }
    // Copies the pins of another block, without their signals.
    RN_NONPRIMITIVE(const RN_NONPRIMITIVE* source, bool withProperties);
    explicit RN_NONPRIMITIVE(Pins pins) : PinPart(std::move(pins)) {}
    ~RN_NONPRIMITIVE() = default;

private:
    // Moves pin i to newIndexes[i], or removes it for RN_NO_PIN. The new indexes leave no gap.
    void rearrange(const std::vector<std::uint16_t>& newIndexes);
    void disconnect(std::uint16_t index);
};
