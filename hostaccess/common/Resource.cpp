#include "hostaccess/common/Resource.h"

#include <cinttypes>
#include <cstdio>
#include <utility>

#include "hostaccess/common/Status.h"

namespace hostaccess {

Resource parseResource(const char* text) {
    // Read with 64 bits, so that a number that is too long doesn't pass for its last digits.
    std::uint64_t idcode = 0, instruction = 0;
    std::int64_t position = 0;
    constexpr char kForm[] = "%" SCNx64 ":%" SCNd64 ":%" SCNx64;
    require(text && std::sscanf(text, kForm, &idcode, &position, &instruction) == 3, HVSCANIO_BAD_RESOURCE);
    require(std::in_range<std::uint32_t>(idcode) && std::in_range<std::int32_t>(position) &&
                std::in_range<std::uint32_t>(instruction),
            HVSCANIO_BAD_RESOURCE);
    return {static_cast<std::uint32_t>(idcode), static_cast<std::uint32_t>(position),
            static_cast<std::uint32_t>(instruction)};
}

}  // namespace hostaccess
