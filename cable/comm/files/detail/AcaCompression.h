#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace DorCommNS {

// Bytes as STAPL writes them behind an '@' (JESD71): compressed with ACA, six bits a character, in one line.
std::string acaCompressed(std::span<const std::uint8_t> bytes);

}  // namespace DorCommNS
