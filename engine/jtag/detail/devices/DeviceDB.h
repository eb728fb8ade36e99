#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/jtag/detail/devices/DeviceList.h"

namespace PelRT {

// The devices that one session knows: the installed list and what the user adds.
class DeviceDB {
public:
    // Reads idcode.lst of the engine's data folder and, when there is one, the key IDCODELIST of idcode.acd
    // beside it. Throws Pel_Exception when the list is missing or malformed.
    void init();

    // Adds entries of the user from the text of a list; `source` names it in errors. Throws Pel_Exception for
    // a malformed line; the lines before it are kept.
    void addUserEntries(const std::string& source, std::string_view text);

    // Null for an unknown code.
    const DeviceRecord* find(std::uint32_t idcode) const { return devices_.find(idcode); }

private:
    DeviceList devices_;
};

}  // namespace PelRT
