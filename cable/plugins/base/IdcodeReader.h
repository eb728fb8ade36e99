#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace PelPluginInterface {

// Finds the devices in what a chain shifts out after a reset while ones are shifted in. The device nearest
// TDO comes first: 32 bits of a code that begins with a 1, or a single 0 from a device that has no code.
// Behind the last device come the ones.
class IdcodeReader {
public:
    // Takes the next bits. False when no more are needed: the end was seen, or there is no end, as with a
    // TDO line held at 0, and then there are no devices.
    bool read(const std::uint8_t* bits, std::uint32_t count);

    // The codes, the device nearest TDO first, 0 for a device without one.
    const std::vector<std::uint32_t>& idcodes() const { return idcodes_; }

private:
    bool add(std::uint32_t idcode);

    std::vector<std::uint32_t> idcodes_;
    std::uint32_t code_ = 0;
    std::uint32_t codeBits_ = 0;
};

// The code on one line of a chain description: hexadecimal, with or without 0x, of which the last 8 digits
// count. A line that holds anything else describes a device without a code.
std::uint32_t describedIdcode(std::string_view line);

}  // namespace PelPluginInterface
