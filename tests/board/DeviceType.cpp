/*
 * Holds the table of device types that a chain can be built from, and looks them up by name. The
 * command line, the help and the tests all read this one table, and a Device copies its entry. The
 * entries are constants with static lifetime, so the spans and pointers given out stay valid as
 * long as the program runs.
 */
#include "tests/board/DeviceType.h"

#include <algorithm>

namespace board {
namespace {

// Names must be unique, since a search stops at the first match. Entries of one algorithm stay
// together because the help starts a new heading at each change. The zeros of plain have effects:
// no identification code means that a reset selects BYPASS, and algorithm 0 that it can't be
// configured.
constexpr DeviceType kTypes[] = {
    // name, identification code, instruction length, family, variant, algorithm, user chains, monitor, frame
    {"t600", 0x20630321, 5, 3, 0, 1, 0, false, 30},
    {"t600e", 0x20A30321, 5, 5, 0, 1, 0, false, 30},
    {"t405e", 0x20C28321, 5, 6, 0, 1, 0, false, 25},
    {"2t1000", 0x21064321, 6, 8, 0, 2, 2, false, 106},
    {"kr2t3000", 0x2192C321, 6, 12, 0, 2, 0, false, 166},
    {"2tp7", 0x21207321, 10, 9, 0, 2, 2, false, 106},
    {"3b1000", 0x21464321, 6, 10, 0, 3, 2, false, 101},
    {"3b500e", 0x21C32321, 6, 14, 0, 3, 2, false, 97},
    {"3b700a", 0x22246321, 6, 17, 0, 4, 2, false, 202},
    {"3b700an", 0x22646321, 6, 19, 0, 4, 2, false, 202},
    {"3bd1800a", 0x238B4321, 6, 28, 0, 4, 2, false, 362},
    {"6blx45t", 0x2402D321, 6, 32, 0, 7, 4, false, 65},
    {"4tlx25", 0x21619321, 10, 11, 0, 5, 4, false, 41},
    {"4tlx60", 0x2163C321, 10, 11, 1, 5, 4, false, 41},
    {"4tsx35", 0x21E23321, 10, 15, 0, 5, 4, false, 41},
    {"4tsx55", 0x21E37321, 10, 15, 1, 5, 4, false, 41},
    {"4tfx20", 0x22014321, 10, 16, 0, 5, 4, false, 41},
    {"4tfx60", 0x2203C321, 10, 16, 1, 5, 4, false, 41},
    {"5tlx50", 0x22832321, 10, 20, 0, 6, 4, true, 41},
    {"5tlx50t", 0x22A32321, 10, 21, 0, 6, 4, true, 41},
    {"5tsx50t", 0x22E32321, 10, 23, 0, 6, 4, true, 41},
    {"5tfx70t", 0x23246321, 10, 25, 0, 6, 4, true, 41},
    {"5ttx150t", 0x23A96321, 10, 29, 0, 6, 4, true, 41},
    {"kr5tfx130", 0x24482321, 10, 34, 0, 6, 4, true, 41},
    {"6tlx240t", 0x242F0321, 10, 33, 0, 8, 4, true, 81},
    {"6tsx315t", 0x2433B321, 10, 33, 1, 8, 4, true, 81},
    {"6thx380t", 0x2437C321, 10, 33, 2, 8, 4, true, 81},
    {"6tcx75t", 0x2424B321, 10, 33, 3, 8, 4, true, 81},
    {"6tlx760", 0x243CC321, 10, 33, 4, 8, 4, true, 81},
    {"6tlx240tl", 0x242F1321, 10, 33, 5, 8, 4, true, 81},
    {"6tcx195t", 0x242C3321, 10, 33, 6, 8, 4, false, 81},
    {"plain", 0, 4, 0, 0, 0, 0, false, 0},
};

}  // namespace

std::span<const DeviceType> deviceTypes() { return kTypes; }

const DeviceType* findDeviceType(std::string_view name) {
    // Compares the whole name, case included: "t600" and "t600e" are different devices and "t601"
    // gives null.
    const auto* const found = std::ranges::find(kTypes, name, &DeviceType::name);
    return found == std::end(kTypes) ? nullptr : found;
}

}  // namespace board
