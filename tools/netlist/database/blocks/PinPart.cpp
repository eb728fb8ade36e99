/*
 * Writes the pins of a block to a dump, first their count and then each pin, from a list of plain
 * pointers that inDumpOrder() can arrange without moving pins_.
 */
#include "tools/netlist/database/blocks/PinPart.h"

#include "tools/netlist/database/detail/Dumping.h"

void netlist::PinPart::dump(Port::Stream& out, std::uint8_t level, bool properties) const {
    std::vector<const RN_PIN*> pins;
    for (const auto& pin : pins_) pins.push_back(pin.get());
    out << Indent{level} << "pin count is " << get_pin_count() << '\n';
    int number = 0;
    for (const RN_PIN* const pin : inDumpOrder(pins)) {
        out << Indent{level} << "pin number " << number++ << ": ";
        pin->dump(out, level + 1, properties);
    }
}
