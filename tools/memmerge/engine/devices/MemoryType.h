#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace memmerge {

// One bit for each kind of memory, so that a set of them is a mask.
enum MemoryCode : std::uint32_t {
    kRamb4 = 0x0001,
    kRamb8 = 0x0002,
    kRamb16 = 0x0004,
    kRamb32 = 0x0008,
    kGenericMemory = 0x1000,  // MEMORY, which is as large as its range needs
    kUserMemory = 0x8000,     // from DEFINE_MEMORY_TYPE

    kBlockRams = 0x000F,
    kAllMemories = 0x7FFFFFFF,
};

// How the bits of a block RAM lie in the configuration frames; see SiteLayout.h.
enum class SitePattern : std::uint8_t { None, Ramb4, Tornel2, Brisca3, Brisca6, HalfSite, FullSite };

// A kind of memory device that bit lanes are made of.
struct MEMORYType {
    static constexpr std::size_t kMostWidths = 16;

    std::string_view name;
    std::string_view siteName = {};  // in locations
    std::uint32_t code = 0;
    std::uint64_t dataBits = 0;
    std::uint32_t parityBits = 0;
    bool parityFlag = false;                            // widths and sizes include the parity bits
    bool parityPresentFlag = false;                     // MEM files show the parity bits in any case
    std::array<std::int32_t, kMostWidths> widths = {};  // of lanes; 0 behind the last
    SitePattern pattern = SitePattern::None;

    bool isBlockRam() const { return code & kBlockRams; }
    // What an address space counts of one device.
    std::uint64_t countedBits() const { return dataBits + (parityFlag ? parityBits : 0); }
    // Of one word; nothing for a width that the type doesn't have.
    std::optional<unsigned> parityBitsAt(std::int64_t width) const;
    std::string widthsText() const;
};

// The block RAMs of the families; the first of each list is the smallest.
namespace blockRams {

constexpr MEMORYType ramb16(std::string_view siteName, bool showsParity, SitePattern pattern) {
    return {"RAMB16", siteName, kRamb16, 16384, 2048, false, showsParity, {1, 2, 4, 8, 16, 32}, pattern};
}
constexpr MEMORYType ramb18(std::string_view siteName, bool showsParity, SitePattern pattern) {
    return {"RAMB18", siteName, kRamb16, 16384, 2048, true, showsParity, {1, 2, 4, 9, 18, 36}, pattern};
}

using enum SitePattern;
inline constexpr MEMORYType kTornel[] = {
    {"RAMB4", "RAMB4", kRamb4, 4096, 0, false, false, {1, 2, 4, 8, 16}, Ramb4}};
inline constexpr MEMORYType kTornel2[] = {ramb16("RAMB16", false, Tornel2), ramb18("RAMB16", false, Tornel2)};
inline constexpr MEMORYType kTornel4[] = {ramb16("RAMB16", true, Tornel2), ramb18("RAMB16", true, Tornel2)};
inline constexpr MEMORYType kBrisca3[] = {ramb16("RAMB16", false, Brisca3), ramb18("RAMB16", false, Brisca3)};
inline constexpr MEMORYType kBrisca6[] = {ramb16("RAMB16", true, Brisca6), ramb18("RAMB16", true, Brisca6)};
inline constexpr MEMORYType kTornel5[] = {
    ramb16("RAMB18", true, HalfSite),
    ramb18("RAMB18", true, HalfSite),
    {"RAMB32", "RAMB36", kRamb32, 32768, 4096, false, true, {1, 2, 4, 8, 16, 32, 64}, FullSite},
    {"RAMB36", "RAMB36", kRamb32, 32768, 4096, true, true, {1, 2, 4, 9, 18, 36, 72}, FullSite},
};
// No device has these.
inline constexpr MEMORYType kSmall[] = {
    {"RAMB8", "RAMB8", kRamb8, 8192, 1024, false, true, {1, 2, 4, 8, 16, 32}},
    {"RAMB9", "RAMB8", kRamb8, 8192, 1024, true, true, {1, 2, 4, 8, 16, 32}},
};

}  // namespace blockRams

// Whatever the case of the name; null when the list has no such type.
const MEMORYType* findMemoryTypeByName(std::span<const MEMORYType> types, std::string_view name);
// The same where no device is known: the type of the oldest family that has it.
const MEMORYType* findGeneralMemoryType(std::string_view name);

}  // namespace memmerge
