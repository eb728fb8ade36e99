/*
 * Keeps the devices of the scan chain and, whenever an IR length is set, works out again how many
 * IR bits lie on either side of each one.
 */
#include "cable/plugins/base/JtagChain.h"

#include <algorithm>

namespace PelPluginInterface {

void JtagChain::reset(std::uint32_t count) {
    devices_.assign(count, {});
    irLengthsKnown_ = false;
}

void JtagChain::assign(std::span<const std::uint32_t> idcodes) {
    reset(static_cast<std::uint32_t>(idcodes.size()));
    for (std::size_t i = 0; i < idcodes.size(); ++i) devices_[i].idcode = idcodes[i];
}

bool JtagChain::hasCodes(std::span<const std::uint32_t> idcodes) const {
    return std::ranges::equal(devices_, idcodes, {}, &JtagDevice::idcode);
}

void JtagChain::setIrLength(std::uint32_t device, std::uint32_t length) {
    if (device >= count()) return;
    devices_[device].irLength = length;
    updateIrSums();
}

void JtagChain::setIdcode(std::uint32_t device, std::uint32_t idcode) {
    if (device < count()) devices_[device].idcode = idcode;
}

void JtagChain::updateIrSums() {
    irLengthsKnown_ =
        std::ranges::none_of(devices_, [](const JtagDevice& device) { return device.irLength == 0; });
    // One pass adds up the lengths from the TDI end, the next takes what remains: with lengths 4,
    // 10 and 6 the middle device has 4 before it and 20 - 4 - 10 = 6 after it.
    std::uint32_t sum = 0;
    for (JtagDevice& device : devices_) {
        device.irBitsBefore = sum;
        sum += device.irLength;
    }
    for (JtagDevice& device : devices_) device.irBitsAfter = sum - device.irBitsBefore - device.irLength;
}

}  // namespace PelPluginInterface
