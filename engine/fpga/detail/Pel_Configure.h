#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>

#include "engine/fpga/detail/FpgaDevice.h"
#include "engine/fpga/detail/Pel_ConfigStatus.h"
#include "engine/fpga/detail/Pel_IRStatus.h"
#include "engine/util/Pel_ByteBuffer.h"

namespace PelRT {

// Configures one device. Each generation of devices has a class with its way of doing so.
class Pel_Configure {
public:
    // `file` and `format` as Pel_ConfigData takes them; options and result flags are those of PelFpga.h.
    // Throws Pel_AbortException after the session has been told why; the device may then be half configured.
    static void configure(std::uint32_t session, std::uint32_t deviceIndex,
                          std::span<const std::uint8_t> file, const char* format, std::uint32_t options,
                          std::uint32_t* resultFlags, PelJtagProgressFunc progress);
    virtual ~Pel_Configure() = default;

protected:
    struct Task {
        FpgaDevice device;
        std::uint32_t algorithmId;
        std::span<const std::uint8_t> file;
        const char* format;
        std::uint32_t options;
        std::uint32_t* resultFlags;
        PelJtagProgressFunc progress;
    };
    explicit Pel_Configure(const Task& task);

    virtual void doConfigure() = 0;
    // Whether it aligns data for the device.
    virtual bool aligns() const { return true; }

    // The first step: reads the file and sets the flags that it decides.
    void convertData();
    // Clears the configuration and waits for INIT_COMPLETE, with the instruction `held` in the device.
    void clearConfiguration(std::uint32_t held, const char* failure) const;
    // Adds packets to the data at the byte `wanted` when a packet begins there, else directly behind the sync
    // word. Data without a sync word in their first `searched` bytes stay as they are.
    void insertPackets(const char* script, std::size_t wanted, std::size_t searched = SIZE_MAX);
    // Shifts the data into the device, which has CFG_IN loaded. The only step that reports progress.
    void shiftData();
    // The last step: makes the checks that the options ask for.
    void checkResult();

    // One of these options was given.
    bool wants(std::uint32_t options) const { return (task_.options & options) != 0; }

    const FpgaDevice device_;

private:
    template <class Algorithm>
    static std::unique_ptr<Pel_Configure> create(const Task& task);

    const Task task_;
    // For the checks that the options ask for.
    std::optional<Pel_IRStatus> capture_;
    std::optional<Pel_ConfigStatus> status_;
    Pel_ByteBuffer configData_;
};

}  // namespace PelRT
