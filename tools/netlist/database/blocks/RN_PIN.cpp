/*
 * Ties a pin to at most one signal on each of its three sides and prints the result. Attaching and
 * detaching change the pin's tie and the signal's connection together, so an attached side holds
 * the very connection that its signal made. A copied pin differs: it names the signals of its
 * source but has no connection to any of them. Printing a primitive's pin first prints what all
 * pins share, then the kind and the inversion.
 */
#include "tools/netlist/database/blocks/RN_PIN.h"

#include "tools/netlist/database/detail/Dumping.h"
#include "tools/netlist/database/signals/RN_MAPSIGNAL.h"
#include "tools/netlist/database/signals/RN_SIGNAL.h"

using namespace netlist;

namespace {

// Indexed by RN_PIN_TYPE, so the order has to follow the numbers of that enum.
constexpr const char* kDirectionWords[] = {"NOTYPE", "IN", "OUT", "TRI", "BI"};
constexpr const char* kKindWords[] = {"IN",  "OUT",  "CTL",  "CLK", "CE",  "SET", "RST",  "PAD",
                                      "ADR", "RADR", "WADR", "SEL", "INA", "INB", "SSET", "SRST"};

}  // namespace

RN_PIN::RN_PIN(const RN_PIN* source) : RN_OBJECT(source->name()) { copy_pin_data(source); }

// Copying a pin onto itself would null its connections while the signals still hold them, hence
// the early return. The old ties are overwritten without telling their signals.
void RN_PIN::copy_pin_data(const RN_PIN* source) {
    if (source == this) return;
    for (const Side side : {Outside, Inside, Mapping}) ties_[side] = {source->ties_[side].signal, nullptr};
    type_ = source->type_;
    mapInverted_ = source->mapInverted_;
    copy_properties(source->get_properties(), true);
}

RN_SIGNAL* RN_PIN::get_parent_signal() const { return static_cast<RN_SIGNAL*>(ties_[Outside].signal); }
RN_SIGNAL* RN_PIN::get_child_signal() const { return static_cast<RN_SIGNAL*>(ties_[Inside].signal); }
RN_MAPSIGNAL* RN_PIN::get_map_signal() const { return static_cast<RN_MAPSIGNAL*>(ties_[Mapping].signal); }

RN_CONN* RN_PIN::attach(Side side, RN_BASESIGNAL* signal, RN_BLOCK* block, std::uint16_t index) {
    ties_[side] = {signal, signal->create_conn(block, index)};
    return ties_[side].conn;
}

void RN_PIN::detach(Side side) {
    // The tie is emptied before the signal deletes the connection, so the pin no longer names the
    // signal by then. A free side or a copied pin has no connection, and only the pin changes.
    const Tie tie = std::exchange(ties_[side], {});
    if (tie.conn) tie.signal->delete_conn(tie.conn);
}

void RN_PIN::dump(Port::Stream& out, std::uint8_t level, bool properties) const {
    const Indent indent{level};
    out << Quoted{get_name()} << ", " << (type_ < std::size(kDirectionWords) ? kDirectionWords[type_] : "");
    out << (mapInverted_ ? " (mapinverted)" : "") << '\n';
    RN_OBJECT::dump(out, level, properties);
    if (const RN_SIGNAL* const outer = get_parent_signal()) {
        out << indent << "parent signal is " << outer->get_id_string() << '\n';
    }
    if (const RN_SIGNAL* const inner = get_child_signal()) {
        out << indent << "child signal is " << inner->get_id_string() << '\n';
    }
    if (const RN_MAPSIGNAL* const mapping = get_map_signal()) {
        out << indent << "map signal is ";
        mapping->dumpName(out);
    }
}

void RN_PIN_PRIMITIVE::dump(Port::Stream& out, std::uint8_t level, bool properties) const {
    RN_PIN::dump(out, level, properties);
    // The signed size keeps the comparison signed, as RN_KIND_ANY is -1; that kind prints as
    // unknown.
    const bool known = kind_ >= 0 && kind_ < std::ssize(kKindWords);
    out << Indent{level} << "primitive type is " << (known ? kKindWords[kind_] : "**unknown**")
        << (inverted_ ? ", inverted" : "") << '\n';
}
