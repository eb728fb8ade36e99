#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace PelRT {

class Session;

// What the engine takes from the BSDL description of a device.
struct BsdlDevice {
    std::string name;
    std::uint32_t irLength = 0;
    std::string idcode;  // 32 characters '0', '1' and 'X'
    std::string bypass;  // the instruction BYPASS, most significant bit first
};

// From a BSDL file, or from the text of one; `fileName` then only names it. Throw what says why there is
// none.
BsdlDevice readBsdlFile(const std::string& path);
// The text passes through a file of the user's own, and the session hears of it when that can't be removed.
BsdlDevice readBsdlText(const Session& session, const std::string& fileName, std::string_view text);

}  // namespace PelRT
