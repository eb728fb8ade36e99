#include "platform/files/RandomName.h"

#include <sys/random.h>

#include <cstdint>
#include <cstdio>
#include <cstdlib>

namespace platform {

std::string randomName(std::string_view prefix) {
    std::uint64_t bits = 0;
    // Requests of up to 256 bytes are answered whole or, on a system without the call, never.
    if (getrandom(&bits, sizeof bits, 0) != sizeof bits) std::abort();
    char digits[17];
    std::snprintf(digits, sizeof digits, "%016jx", static_cast<std::uintmax_t>(bits));
    return std::string(prefix) + digits;
}

}  // namespace platform
