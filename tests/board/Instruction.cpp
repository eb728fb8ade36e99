/*
 * Translates the bits of the instruction register to an Instruction, and an Instruction to its
 * name, through one table. Each row carries a predicate that tells which device types know its
 * code, so the same bits can mean different things to different devices.
 */
#include "tests/board/Instruction.h"

#include "tests/board/DataRegister.h"

namespace board {
namespace {

using enum Instruction;

bool always(const DeviceType&) { return true; }
bool hasIdcode(const DeviceType& type) { return type.idcode != 0; }
bool isConfigurable(const DeviceType& type) { return type.algorithm != 0; }
bool hasMonitor(const DeviceType& type) { return type.hasMonitor; }
template <unsigned Chain>
bool hasChain(const DeviceType& type) {
    return type.userChains >= Chain;
}
// The sixteen-bit generation with four chains has its own codes for the upper two.
constexpr unsigned kOwnUserCodes = 7;
// USER3 is 0x1A for algorithm 7 and 0x22 for the others. The comparison with OwnCodes lets only
// one of the two rows apply to a device, and USER4 works the same way.
template <unsigned Chain, bool OwnCodes>
bool hasUpperChain(const DeviceType& type) {
    return type.userChains >= Chain && (type.algorithm == kOwnUserCodes) == OwnCodes;
}

struct Row {
    std::uint8_t code;  // the low six bits, the ones above them are set
    Instruction instruction;
    std::string_view name;
    bool (*isKnownTo)(const DeviceType& type);
};

constexpr Row kInstructions[] = {
    {0x3F, Bypass, "BYPASS", always},
    {0x09, Idcode, "IDCODE", hasIdcode},
    {0x08, Usercode, "USERCODE", isConfigurable},
    {0x05, ConfigurationIn, "CFG_IN", isConfigurable},
    {0x04, ConfigurationOut, "CFG_OUT", isConfigurable},
    {0x0B, Program, "JPROGRAM", isConfigurable},
    {0x0C, Start, "JSTART", isConfigurable},
    {0x0D, Shutdown, "JSHUTDOWN", isConfigurable},
    {0x16, Disable, "ISC_DISABLE", isConfigurable},
    {0x14, Idle, "ISC_NOOP", isConfigurable},
    {0x37, Monitor, "MONITOR_DRP", hasMonitor},
    {0x02, User1, "USER1", hasChain<1>},
    {0x03, User2, "USER2", hasChain<2>},
    {0x22, User3, "USER3", hasUpperChain<3, false>},
    {0x23, User4, "USER4", hasUpperChain<4, false>},
    {0x1A, User3, "USER3", hasUpperChain<3, true>},
    {0x1B, User4, "USER4", hasUpperChain<4, true>},
};

}  // namespace

Instruction decode(std::uint32_t bits, const DeviceType& type) {
    const std::uint32_t mask = static_cast<std::uint32_t>(lowBits(type.instructionLength));
    for (const Row& row : kInstructions) {
        // All bits above the low six must be ones: under a mask of 0x3FF, code 0x09 matches 0x3C9
        // and not 0x009. A code that the device does not know falls through to Bypass.
        if (bits == ((~std::uint32_t{0x3F} | row.code) & mask) && row.isKnownTo(type)) return row.instruction;
    }
    return Bypass;
}

std::string_view name(Instruction instruction) {
    // USER3 and USER4 have two rows each with the same name, so the first match will do. A new
    // enumerator without a row would be named "?".
    for (const Row& row : kInstructions) {
        if (row.instruction == instruction) return row.name;
    }
    return "?";
}

}  // namespace board
