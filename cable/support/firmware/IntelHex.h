#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/Export.h"

// The firmware of a cable's microcontroller, in Intel's hexadecimal format.
namespace DorCommNS {

struct HexRecord {
    std::uint16_t address;  // with the base of its segment
    std::vector<std::uint8_t> bytes;
};

// The data records, in the order of the text. Nothing, and `error` says why, for a record whose count or
// checksum is wrong or that lies beyond 64 KB, and for a text without an end record. Lines that don't begin
// with a colon are errors too, unless `skipsOtherLines` is set.
DORVEL_API std::optional<std::vector<HexRecord>> parseIntelHex(std::string_view text, bool skipsOtherLines,
                                                               std::string* error);
DORVEL_API std::optional<std::vector<HexRecord>> readIntelHex(const std::string& path, bool skipsOtherLines,
                                                              std::string* error);

// The version that a firmware file gives itself, with a status message; 0 when it has none.
DORVEL_API int hexFileVersion(const std::string& path);

}  // namespace DorCommNS
