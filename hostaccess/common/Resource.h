#pragma once

#include <cstdint>

namespace hostaccess {

// Where a design is.
struct Resource {
    std::uint32_t idcode = 0;
    std::uint32_t position = 0;     // of the device in the chain
    std::uint32_t instruction = 0;  // selects the user scan chain

    bool operator==(const Resource&) const = default;
};

// From a text that begins like "1619321:0:3c3". Fails with HVSCANIO_BAD_RESOURCE, also for null.
Resource parseResource(const char* text);

}  // namespace hostaccess
