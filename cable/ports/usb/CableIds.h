#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "platform/usb/UsbDevice.h"

namespace DorCommNS {

// A list such as "1d50:60a1,1d50:60a2". Nothing for any other text.
std::optional<std::vector<platform::UsbId>> parseCableIds(std::string_view text);

// The cables on this machine's buses. Tells the user when their ids aren't set.
std::vector<platform::UsbDevice> findCables();

}  // namespace DorCommNS
