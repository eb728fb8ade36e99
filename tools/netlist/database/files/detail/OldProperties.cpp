/*
 * Brings single properties from old files into their present form, in place, while FileReader
 * still holds name and value apart from an object. One step replaces names that include an edge
 * and touches only timings and pin references. The other scrambles reserved names and touches only
 * plain text, so no property is changed by both.
 */
#include "tools/netlist/database/files/detail/OldProperties.h"

#include <algorithm>

#include "tools/netlist/database/objects/ReservedProperties.h"

namespace netlist {
namespace {

// For a pin reference called SETUP_LOW the name becomes SETUP, the edge RN_EDGE_FALL and the pin's
// edge RN_EDGE_RISE.
struct NameWithEdge {
    const char* oldName;
    const char* newName;
    RN_TIMING_EDGE edge;
    RN_TIMING_EDGE pinEdge = RN_EDGE_UNKNOWN;
};

// HIZ and LOZ both become RN_EDGE_TOZ, so the two can't be told apart afterwards.
constexpr NameWithEdge kNamesWithEdges[] = {
    {"PINDELAY_RISE", "PINDELAY", RN_EDGE_RISE},
    {"PINDELAY_FALL", "PINDELAY", RN_EDGE_FALL},
    {"PINDELAY_HIZ", "PINDELAY", RN_EDGE_TOZ},
    {"PINDELAY_LOZ", "PINDELAY", RN_EDGE_TOZ},
    {"DELAY_RISE", "DELAY", RN_EDGE_RISE},
    {"DELAY_FALL", "DELAY", RN_EDGE_FALL},
    {"DELAY_HIZ", "DELAY", RN_EDGE_TOZ},
    {"DELAY_LOZ", "DELAY", RN_EDGE_TOZ},
    {"SETUP_HIGH", "SETUP", RN_EDGE_RISE, RN_EDGE_RISE},
    {"SETUP_LOW", "SETUP", RN_EDGE_FALL, RN_EDGE_RISE},
    {"HOLD_HIGH", "HOLD", RN_EDGE_RISE, RN_EDGE_RISE},
    {"HOLD_LOW", "HOLD", RN_EDGE_FALL, RN_EDGE_RISE},
    {"PULSE_HIGH", "PULSE", RN_EDGE_RISE},
    {"PULSE_LOW", "PULSE", RN_EDGE_FALL},
};

// Null for a value without one.
RN_TIMING_EDGE* edgeOf(RN_PROPERTY::Value& value) {
    if (auto* const timing = std::get_if<RN_PROP_TIMING_DATA>(&value)) return &timing->edge;
    if (auto* const both = std::get_if<RN_PROPERTY::TimingText>(&value)) return &both->timing.edge;
    if (auto* const reference = std::get_if<RN_PROP_PINREF_DATA>(&value)) return &reference->edge;
    return nullptr;
}

}  // namespace

void moveEdgeIntoValue(Name& name, RN_PROPERTY::Value& value) {
    // This points into the value itself, so the value must not be replaced while it is in use.
    RN_TIMING_EDGE* const edge = edgeOf(value);
    if (!edge) return;
    const auto row = std::ranges::find_if(kNamesWithEdges, [&](const NameWithEdge& old) {
        return UT_STR::ICompare(old.oldName, name.text()) == 0;
    });
    if (row == std::end(kNamesWithEdges)) return;
    name = row->newName;
    *edge = row->edge;
    // This also overwrites an edge that was read from the file, with RN_EDGE_UNKNOWN where the row
    // has none for the pin.
    if (auto* const reference = std::get_if<RN_PROP_PINREF_DATA>(&value)) reference->pin_edge = row->pinEdge;
}

void scrambleIfReserved(Name& name, RN_PROPERTY::Value& value) {
    auto* const string = std::get_if<RN_PROPERTY::Text>(&value);
    if (!string || !findReserved(name.text())) return;
    name = scrambled(name.text()).c_str();
    const char* const text = string->text.text();
    // The text kReservedOff stays in plain words, and a missing text stays missing.
    if (text && UT_STR::ICompare(text, kReservedOff) != 0) string->text = scrambled(text).c_str();
}

}  // namespace netlist
