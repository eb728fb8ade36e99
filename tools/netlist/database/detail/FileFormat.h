#pragma once

#include <cstdint>

class UT_NCH_CACHE;

// A netlist file. Numbers are big-endian, texts end with a zero, and a "ref" is the 32-bit number of a name,
// block, network, signal or library link, or 0 for none.
//
//   design file    header, names of the design itself, its object, names of the rest, check value, hierarchy
//   library file   header, names, object, case sense, designs (object, hierarchy, count, ref), aliases
//   header         magic number, major and minor version as texts, type
//   names          count, and for each: ref, number of uses, text
//   object         ref of its name (not for networks), count and records of its properties
//   hierarchy      refs of both roots, the three next tags, blocks, networks, global signals
//
// The write functions in files/Writing.cpp show each record field by field. Connections and the lists of
// children and of a network's signals aren't stored: they follow from the refs.
namespace netlist {

constexpr std::uint32_t kMagicNumber = 0xF0E0D0C0;
constexpr char kMajorVersion[] = "2";
constexpr char kMinorVersionText[] = "16";

// Minor versions, by the first that has what it is named after.
enum MinorVersion : int {
    kPullsHaveOutputs = 1,
    kLongTimes = 2,
    kFamilyCodes = 3,
    kShortMapSignals = 4,
    kMapInversion = 5,
    kEdges = 7,
    kRamClocks = 7,
    kCaseSense = 9,
    kNoFamilyCodes = 10,
    kTwoNameSections = 11,
    kPresentPrimitives = 12,
    kPackedPins = 13,
    kLatchEnables = 14,
    kCheckValues = 15,
    kScrambledProperties = 15,
    kNoPackedPins = 16,
    kMinorVersion = 16,
};

// The check value over the names that are marked.
std::uint32_t checkValueOf(const UT_NCH_CACHE& names);

}  // namespace netlist
