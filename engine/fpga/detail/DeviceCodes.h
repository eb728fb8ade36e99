#pragma once

#include <algorithm>
#include <cstdint>

#include "engine/fpga/detail/FamilyTable.h"

namespace PelRT {

// Single devices that need to be treated differently, known by their identification codes.

// The lowest twelve bits in the codes of all devices of the maker.
constexpr std::uint32_t kManufacturer = 0x321;

// Early revisions of some Brisca6 devices don't start by JSTART but by ISC_DISABLE.
constexpr bool startsByDisable(std::uint32_t idcode) {
    constexpr std::uint32_t kFamilyCode = 32, kFirstGoodRevision = 2;
    return idcodeFamilyCode(idcode) == kFamilyCode && (idcode >> 17 & 0xF) == 1 &&
           (idcode & 0xFFF) == kManufacturer && idcode >> 28 < kFirstGoodRevision;
}

// Engineering samples of Tornel4 devices draw less power when told so after each access to the configuration.
constexpr bool isEngineeringSample(std::uint32_t idcode) {
    constexpr std::uint32_t kSamples[] = {0x01619321, 0x0163C321, 0x01E23321, 0x02014321, 0x0203C321};
    return std::ranges::find(kSamples, idcode) != std::end(kSamples);
}

}  // namespace PelRT
