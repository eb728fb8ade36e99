#pragma once

#include <cstdint>

namespace PelRT {

// What the library knows about the device families, by the family and variant that the engine's device list
// gives for an identification code. Pairs that are not in the table answer 0 and false.

// How devices of the family are configured, and with it how they are read:
//   0 not at all   1 Tornel    2 TornelII   3 Brisca3   4 Brisca3, 16-bit packets
//   5 Tornel4      6 Tornel5   7 Brisca6    8 Tornel6
std::uint32_t familyTableLookup(std::uint32_t family, std::uint32_t variant);
// 0, 2 or 4.
std::uint32_t familyUserChainCount(std::uint32_t family, std::uint32_t variant);
bool familyConfigSupported(std::uint32_t family, std::uint32_t variant);
bool familySysMonSupported(std::uint32_t family, std::uint32_t variant);

// Fields of an identification code.
constexpr std::uint32_t idcodeArraySize(std::uint32_t code) {
    return code >> 12 & 0x1FF;
}
constexpr std::uint32_t idcodeFamilyCode(std::uint32_t code) {
    return code >> 21 & 0x7F;
}
// The same device, in any revision.
constexpr bool idcodesMatch(std::uint32_t a, std::uint32_t b) {
    return ((a ^ b) & 0x0FFFF000) == 0;
}

}  // namespace PelRT
