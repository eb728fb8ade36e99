#pragma once

#include <cstdint>
#include <string_view>

#include "platform/Export.h"

namespace DorCommNS {

// The check that ends a STAPL file (JESD71): the CRC-16 of X.25 over all characters but carriage returns.
class DORVEL_API StaplCrc {
public:
    void add(std::string_view text);
    std::uint16_t value() const { return static_cast<std::uint16_t>(~state_); }

private:
    void addAll(std::string_view text);

    std::uint16_t state_ = 0xFFFF;
};

}  // namespace DorCommNS
