#pragma once

#include <cstddef>
#include <string>

#include "tools/memmerge/engine/mapping/AddressMapping.h"

// A block RAM as synthesis tools are told of it.
namespace memmerge {

// 256 bits of the data ("INIT_00") or, for a type whose widths include it, of the parity ("INITP_00").
struct InitString {
    bool isParity;
    std::size_t number;
    std::string digits;  // 64, the last byte first; zeros for a lane without content

    std::string name() const;
};

std::size_t countInitStrings(const BitLaneType& lane);
// Those of the data come first.
InitString initString(const BitLaneType& lane, std::size_t index);

// "RAMB16_X0Y3"
std::string formatLocation(const BitLaneType& lane);
// "RAMB16_S8"
std::string formatLogicalType(const BitLaneType& lane);

}  // namespace memmerge
