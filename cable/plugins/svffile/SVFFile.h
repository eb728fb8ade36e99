#pragma once

#include "cable/plugins/base/PelPluginBase.h"
#include "platform/files/OutputFile.h"

#include <array>
#include <optional>

namespace PelPluginInterface {

// Writes what the engine sends to single devices into a Serial Vector Format file, for a player that has the
// hardware. Nothing can be read, so reads, shifts through the whole chain and scans of a live chain are
// refused: the engine describes the chain, or a chain description does. A write ends in Run-Test/Idle or
// Test-Logic-Reset; one that is to stay in its Shift state, for more bits to follow, is refused too.
//
// Open arguments: fname=FILE, which is replaced.
class SVFFile : public PelPluginBase {
public:
    ~SVFFile() override;

protected:
    std::uint32_t initializeTargetImpl(std::uint32_t argc, const char* const* argv) override;
    std::uint32_t openTargetImpl(std::uint32_t argc, const char* const* argv,
                                 const PelPluginProgress* progress) override;
    std::uint32_t closeTargetImpl() override;
    std::uint32_t unlockTargetImpl() override;

    std::uint32_t gotoTLR() override;
    std::uint32_t getTAPStateImpl() override { return PELJTAG_TEST_LOGIC_RESET; }
    std::uint32_t navigateTAPImpl(std::uint32_t state, std::uint32_t clocks) override;
    std::uint32_t navigateTAPImpl(std::uint32_t state, std::uint32_t clocks,
                                  std::uint32_t microseconds) override;
    std::uint32_t waitTimeImpl(std::uint32_t microseconds) override;

    std::uint32_t writeDeviceIRImpl(std::uint32_t device, const std::uint8_t* tdi,
                                    const std::uint8_t* tdiMask, std::uint32_t bits, std::uint32_t exitState,
                                    const PelPluginProgress* progress) override;
    std::uint32_t writeDeviceDRImpl(std::uint32_t device, const std::uint8_t* tdi,
                                    const std::uint8_t* tdiMask, std::uint32_t bits, std::uint32_t exitState,
                                    const PelPluginProgress* progress) override;

    std::uint32_t shiftChainIRImpl(const std::uint8_t*, std::uint8_t*, const std::uint8_t*,
                                   const std::uint8_t*, std::uint32_t, std::uint32_t,
                                   const PelPluginProgress*) override;
    std::uint32_t shiftChainDRImpl(const std::uint8_t*, std::uint8_t*, const std::uint8_t*,
                                   const std::uint8_t*, std::uint32_t, std::uint32_t,
                                   const PelPluginProgress*) override;
    std::uint32_t readDeviceIRImpl(std::uint32_t, bool, std::uint8_t*, const std::uint8_t*, std::uint32_t,
                                   std::uint32_t, const PelPluginProgress*) override;
    std::uint32_t shiftDeviceIRImpl(std::uint32_t, const std::uint8_t*, std::uint8_t*, const std::uint8_t*,
                                    const std::uint8_t*, std::uint32_t, std::uint32_t,
                                    const PelPluginProgress*) override;
    std::uint32_t readDeviceDRImpl(std::uint32_t, bool, std::uint8_t*, const std::uint8_t*, std::uint32_t,
                                   std::uint32_t, const PelPluginProgress*) override;
    std::uint32_t shiftDeviceDRImpl(std::uint32_t, const std::uint8_t*, std::uint8_t*, const std::uint8_t*,
                                    const std::uint8_t*, std::uint32_t, std::uint32_t,
                                    const PelPluginProgress*) override;

private:
    std::uint32_t write(std::string_view text);
    std::uint32_t writeScan(const std::string& scan, std::uint32_t exitState);
    std::uint32_t checkWritten();
    std::uint32_t address(std::uint32_t device);
    std::uint32_t refuseOpenScan();
    std::uint32_t refuse();

    platform::OutputFile file_;
    // Of the header and trailer commands written last: they hold until others follow.
    using Padding = std::array<std::uint32_t, 4>;
    std::optional<Padding> padding_;
};

}  // namespace PelPluginInterface
