// The names of properties that have an agreed type.
#include <algorithm>
#include <span>

#include "tools/netlist/database/objects/RN_PROPERTY.h"
#include "tools/netlist/database/objects/ReservedProperties.h"

namespace {

// clang-format off
constexpr const char* kPlain[] = {
    "BSCAN_BLOCK", "BUILD_TARGETCMD", "CAN_INTDLY", "CCE_DELAYS", "CLIPPED", "CLKPIN", "CLOSED", "CONSTANT",
    "DECODE", "DISTDELAYS", "DISTPRI", "DRC_SUCCESSFUL", "EXTERNAL", "FIXED", "HARDMACRO", "IMPLIEDPAD",
    "IMPLIED_NOT_CLIPPED", "INVERTED", "IOCOMP", "ISCOMP", "LOGANNO", "LOGONLY", "LONGLINE", "MAPMODIFY",
    "MASKLOC", "NOCLIP", "NODIST", "NOMERGE", "NOOPT", "OPENDRAIN", "OPTIMIZED", "PHYSONLY", "PHYSPINMAP",
    "PIN_ISCLOCK", "Port_Type::FLOAT64", "REMOVED", "REMOVEPINS", "TERMINAL", "TRANSPARENT", "UNUSED",
};
// Matching ignores case, and a name belongs in one list only: get_type stops at the first row that
// has it, so a second entry in a later list would have no effect.
constexpr const char* kIntegers[] = {
    "ANNO_TIMESTAMP", "AREA", "AXMVMAP", "BUILD_TIMESTAMP", "CLKPRI", "COSTFACTOR", "CREATE_TIMESTAMP",
    "DELAYMODE", "DIVIDE1_BY", "DIVIDE2_BY", "DRIVE", "JOINED", "MAP_TIMESTAMP", "MERGEDFROM", "MERGEDTO",
    "PAD", "PNT2RNL_TIMESTAMP", "POWER", "PRI", "SLEW", "SPEED", "TIEOFF", "VL_FLOATVAL",
};
constexpr const char* kFloats[] = {
    "OBUFLEVEL",
};
constexpr const char* kStrings[] = {
    "ANNO_VERSION", "BLKNM", "BREAKPATH", "BUILD_TARGETARCH", "BUILD_VERSION", "CAE_VENDOR",
    "CHAN_BOND_SEQ_1_1", "CHAN_BOND_SEQ_1_2", "CHAN_BOND_SEQ_1_3", "CHAN_BOND_SEQ_1_4",
    "CHAN_BOND_SEQ_1_MASK", "CHAN_BOND_SEQ_2_1", "CHAN_BOND_SEQ_2_2", "CHAN_BOND_SEQ_2_3",
    "CHAN_BOND_SEQ_2_4", "CHAN_BOND_SEQ_2_MASK", "CLK_COR_SEQ_1_1", "CLK_COR_SEQ_1_2", "CLK_COR_SEQ_1_3",
    "CLK_COR_SEQ_1_4", "CLK_COR_SEQ_1_MASK", "CLK_COR_SEQ_2_1", "CLK_COR_SEQ_2_2", "CLK_COR_SEQ_2_3",
    "CLK_COR_SEQ_2_4", "CLK_COR_SEQ_2_MASK", "COMMA_10B_MASK", "CONFIG", "DOR_INTERNAL_PPCUSER", "EQUATE",
    "FILE", "GATESIMTYPE", "HU_SET", "H_SET", "IBUFLEVEL", "IN2CLK", "IN2OUT", "INITSTATE",
    "INTERNALVERSION", "IOTYPE", "LANE_ID", "LEGAL_TARGET", "LIBRARY", "LIBRARY_FILE", "LOC", "LOGIC",
    "LOG_PICSPEC", "LOG_PICSPEED", "LOG_VENDOR", "MACRONAME", "MAP_MODULE", "MAP_VERSION", "MAXDELAY",
    "MAXSKEW", "MCOMMA_10B_VALUE", "NMCFILE", "NOTLOC", "OFFSET", "OUT2IN", "PAGE", "PART",
    "PCOMMA_10B_VALUE", "PERIOD", "PHYSICAL", "PHYS_PICSPEC", "PHYS_PICSPEED", "PHYS_VENDOR", "PINNAME",
    "PMA_PWR_CNTRL", "PMA_SPEED_TEST", "PNT2RNL_VERSION", "PPCUSER", "PREDEFINED", "PROP_FROM_NCF",
    "PROP_FROM_UCF", "REFPIN", "RLOC", "RLOC_ORIGIN", "RLOC_RANGE", "SIG_ALIAS", "TIG", "TNM", "TPSYNC",
    "TPTHRU", "TS", "TT_FILE", "TX_CRC_FORCE_VALUE", "TYPE", "USER_ALIAS", "USE_RLOC", "U_SET",
};
constexpr const char* kObjects[] = {
    "TS_GRPREF", "TS_OBJREF",
};
constexpr const char* kTimings[] = {
    "DELAY", "DELAY_FALL", "DELAY_HIZ", "DELAY_RISE", "INTDELAY", "PULSE", "PULSE_HIGH", "PULSE_LOW",
    "ROUTE_DELAY",
};
constexpr const char* kPinReferences[] = {
    "HOLD", "HOLD_HIGH", "HOLD_LOW", "PINDELAY", "PINDELAY_FALL", "PINDELAY_HIZ", "PINDELAY_RISE", "SETUP",
    "SETUP_HIGH", "SETUP_LOW",
};
// clang-format on

struct NamesOfType {
    // The type that get_type reports for each name in the row.
    RN_PROP_TYPE type;
    std::span<const char* const> names;
};

// Rows are searched from top to bottom. RN_PROP_PARAMETER has no row, so get_type can't report it,
// and check_type has to let it through by itself.
constexpr NamesOfType kStandardNames[] = {
    {RN_PROP_NODATA, kPlain},         {RN_PROP_INTEGER, kIntegers}, {RN_PROP_FLOAT, kFloats},
    {RN_PROP_STRING, kStrings},       {RN_PROP_OBJECT, kObjects},   {RN_PROP_TIMING, kTimings},
    {RN_PROP_PINREF, kPinReferences},
};

// Scrambles each reserved name and compares the result with the one given, so the table needs to
// hold plain names only. The temporary string lives until the comparison is done, which keeps its
// c_str() valid that long.
bool isScrambledName(const char* name) {
    return std::ranges::any_of(netlist::kReservedProperties, [&](const auto& reserved) {
        return UT_STR::ICompare(netlist::scrambled(reserved.name).c_str(), name) == 0;
    });
}

}  // namespace

// Finds a standard type by name: "loc" matches "LOC" in kStrings and gives RN_PROP_STRING. `type`
// is written only when the answer is true; on false the caller's value stays as it was.
bool RN_PROPERTY::get_type(const char* name, RN_PROP_TYPE& type) {
    const auto isAsked = [&](const char* standard) { return UT_STR::ICompare(standard, name) == 0; };
    for (const NamesOfType& row : kStandardNames) {
        if (std::ranges::none_of(row.names, isAsked)) continue;
        type = row.type;
        return true;
    }
    // The lists come first because this test builds and scrambles a string for each reserved name.
    // Reserved properties are in none of the lists, and a scrambled name that matches is reported
    // as a string.
    if (!isScrambledName(name)) return false;
    type = RN_PROP_STRING;
    return true;
}

// Refuses only a name whose agreed type differs from the given one. "LOC" with RN_PROP_INTEGER
// fails, since get_type sets `standard` to RN_PROP_STRING; a name without an agreed type passes
// with any type.
bool RN_PROPERTY::check_type(const char* name, RN_PROP_TYPE type) {
    RN_PROP_TYPE standard = type;
    // The order of the terms matters: the comparison is reached only after get_type has found the
    // name and written `standard`.
    return type == RN_PROP_PARAMETER || !get_type(name, standard) || standard == type;
}
