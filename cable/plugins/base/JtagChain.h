#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace PelPluginInterface {

struct JtagDevice {
    std::uint32_t irLength = 0;  // 0: not known yet
    std::uint32_t idcode = 0;    // 0: the device has none
    std::uint32_t irBitsBefore = 0;
    std::uint32_t irBitsAfter = 0;
};

// The devices of one scan chain, the one nearest TDI first. "Before" a device is towards TDI, "after" it
// towards TDO. What is asked of a device that isn't there is 0.
class JtagChain {
public:
    static constexpr std::uint32_t kMostDevices = 255;
    static constexpr std::uint32_t kLongestIr = 65535;

    std::uint32_t count() const { return static_cast<std::uint32_t>(devices_.size()); }

    // That many devices of which nothing is known.
    void reset(std::uint32_t count);
    // Devices with these codes, of which nothing else is known.
    void assign(std::span<const std::uint32_t> idcodes);
    bool hasCodes(std::span<const std::uint32_t> idcodes) const;

    void setIrLength(std::uint32_t device, std::uint32_t length);
    void setIdcode(std::uint32_t device, std::uint32_t idcode);

    JtagDevice device(std::uint32_t index) const { return index < count() ? devices_[index] : JtagDevice{}; }
    std::uint32_t drBitsBefore(std::uint32_t device) const { return device; }
    std::uint32_t drBitsAfter(std::uint32_t device) const { return count() - device - 1; }

    // Shifts to one device need this of all of them; only then are the sums before and after valid.
    bool irLengthsKnown() const { return irLengthsKnown_; }

private:
    void updateIrSums();

    std::vector<JtagDevice> devices_;
    bool irLengthsKnown_ = false;
};

}  // namespace PelPluginInterface
