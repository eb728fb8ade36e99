#pragma once

#include <cstdint>
#include <span>

#include "engine/fpga/detail/FpgaDevice.h"

namespace PelRT {

// Access to single frames of a configured Tornel4 device. Frames are 41 words and stand in the order of a
// configuration file. What fails throws Pel_AbortException after the session has been told why.
class Pel_ConfigFrame {
public:
    static constexpr std::uint32_t kFrameWords = 41;

    // Fails for other devices. The options are those of PelFpga_getConfigFrame.
    Pel_ConfigFrame(const FpgaDevice& device, std::uint32_t frameAddress, std::uint32_t options,
                    PelJtagProgressFunc progress);

    void readFrames(std::span<std::uint8_t> frames) const;
    // Also sends what goes into the device to the session, as hexadecimal text.
    void writeFrames(std::span<const std::uint8_t> frames) const;

private:
    void checkSize(std::size_t bytes) const;
    void beginPackets() const;
    // Does the transfer while the device stands, if that is asked for. A device that was stopped is started
    // again also when something fails, as long as the cable reaches it.
    template <class Transfer>
    void whileStopped(Transfer transfer) const;
    void finish() const;

    FpgaDevice device_;
    std::uint32_t frameAddress_;
    bool stopsDevice_;
    PelJtagProgressFunc progress_;
};

}  // namespace PelRT
