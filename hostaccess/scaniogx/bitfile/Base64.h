#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace hostaccess {

// The bytes of an XML element's text in base64 (RFC 4648). A reference counts as the character it stands for.
// Characters outside the alphabet are passed over, and so are last bits that don't fill a byte.
std::vector<std::uint8_t> decodeBase64(std::string_view text);

}  // namespace hostaccess
