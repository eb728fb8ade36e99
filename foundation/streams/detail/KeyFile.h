#pragma once

#include <string>

namespace ksl::iostreams {

// The whole key file: a line for each key, then a key pair in PEM form. Throws key_error.
std::string keyFileText();

}  // namespace ksl::iostreams
