#pragma once

#include <cstdint>

namespace PelRT {

// A device family as the engine's device list numbers it; 0 and 0 for a code that is not in the list.
struct Family {
    std::uint32_t type = 0;
    std::uint32_t variant = 0;
};
Family familyOf(std::uint32_t session, std::uint32_t idcode);

// What the library knows about the families. Those that are not in its table answer 0 and false.

// How devices of the family are configured, and with it how they are read:
//   0 not at all   1 Tornel    2 TornelII   3 Brisca3   4 Brisca3, 16-bit packets
//   5 Tornel4      6 Tornel5   7 Brisca6    8 Tornel6
std::uint32_t familyTableLookup(Family family);
// 0, 2 or 4.
std::uint32_t familyUserChainCount(Family family);
bool familyConfigSupported(Family family);
bool familySysMonSupported(Family family);

// Fields of an identification code.
constexpr std::uint32_t idcodeArraySize(std::uint32_t code) { return code >> 12 & 0x1FF; }
constexpr std::uint32_t idcodeFamilyCode(std::uint32_t code) { return code >> 21 & 0x7F; }
// The same device, in any revision.
constexpr bool idcodesMatch(std::uint32_t a, std::uint32_t b) { return ((a ^ b) & 0x0FFFF000) == 0; }

}  // namespace PelRT
