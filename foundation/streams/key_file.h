#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>
#include <vector>

#include "platform/Export.h"

namespace ksl::iostreams {

// Thrown when a key is missing. The keys of protected containers and compressed records stand in one file:
// data/streams.keys of the installation that this library belongs to, or the file that the environment
// variable DORVEL_KEYS names.
class DORVEL_API key_error : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// The key that the file has under this name. Throws key_error, which says what is missing in which file.
DORVEL_API std::vector<std::uint8_t> key_of(const std::string& name);

}  // namespace ksl::iostreams
