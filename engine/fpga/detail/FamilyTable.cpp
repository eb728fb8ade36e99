#include "engine/fpga/detail/FamilyTable.h"

#include <string>

#include "engine/jtag/Sessions.h"

namespace PelRT {
namespace {

struct FamilyRow {
    std::uint32_t family, variant, userChainCount, algorithmId, hasSystemMonitor;
};

constexpr FamilyRow familyTable[] = {
    {0, 0, 0, 0, 0},  {1, 0, 0, 0, 0},  {2, 0, 0, 0, 0},  {3, 0, 0, 1, 0},  {4, 0, 0, 0, 0},
    {5, 0, 0, 1, 0},  {6, 0, 0, 1, 0},  {7, 0, 0, 0, 0},  {8, 0, 2, 2, 0},  {9, 0, 2, 2, 0},
    {10, 0, 2, 3, 0}, {11, 0, 4, 5, 0}, {11, 1, 4, 5, 0}, {12, 0, 0, 2, 0}, {13, 0, 0, 0, 0},
    {14, 0, 2, 3, 0}, {15, 0, 4, 5, 0}, {15, 1, 4, 5, 0}, {16, 0, 4, 5, 0}, {16, 1, 4, 5, 0},
    {17, 0, 2, 4, 0}, {18, 0, 0, 0, 0}, {19, 0, 2, 4, 0}, {20, 0, 4, 6, 1}, {20, 1, 4, 0, 0},
    {21, 0, 4, 6, 1}, {22, 0, 0, 0, 0}, {23, 0, 4, 6, 1}, {24, 0, 0, 0, 0}, {25, 0, 4, 6, 1},
    {26, 0, 0, 0, 0}, {27, 0, 0, 0, 0}, {28, 0, 2, 4, 0}, {29, 0, 4, 6, 1}, {30, 0, 0, 0, 0},
    {31, 0, 0, 0, 0}, {32, 0, 4, 7, 0}, {33, 0, 4, 8, 1}, {33, 1, 4, 8, 1}, {33, 2, 4, 8, 1},
    {33, 3, 4, 8, 1}, {33, 4, 4, 8, 1}, {33, 5, 4, 8, 1}, {33, 6, 4, 8, 0}, {34, 0, 4, 6, 1},
    {35, 0, 0, 0, 0},
};

const FamilyRow& rowOf(Family family) {
    for (const FamilyRow& row : familyTable) {
        if (row.family == family.type && row.variant == family.variant) return row;
    }
    return familyTable[0];
}

}  // namespace

Family familyOf(std::uint32_t session, std::uint32_t idcode) {
    Family family;
    std::string name, bypass;
    idcodeLookup(session, idcode, name, nullptr, &family.type, &family.variant, bypass, nullptr);
    return family;
}

std::uint32_t familyTableLookup(Family family) { return rowOf(family).algorithmId; }
std::uint32_t familyUserChainCount(Family family) { return rowOf(family).userChainCount; }
bool familyConfigSupported(Family family) { return familyTableLookup(family) != 0; }
bool familySysMonSupported(Family family) { return rowOf(family).hasSystemMonitor != 0; }

}  // namespace PelRT
