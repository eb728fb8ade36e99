#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/api/PelKnob.h"
#include "engine/core/Pel_SignalCore.h"
#include "engine/knob/PelKnob_Command.h"
#include "engine/knob/PelKnob_Signal.h"
#include "platform/Export.h"

namespace PelRT {

// A virtual I/O core of a session: its ports, and the names that its user gave to their bits. What these do
// is told in engine/api/PelKnob.h. Refusals are thrown as std::logic_error with the text for the user; what
// fails on the way to the core as Pel_AbortException.
class DORVEL_API PelKnob_Core : public Pel_SignalCore {
public:
    using Texts = std::unordered_map<std::string, std::string>;

    // Where the fields of the status word lie: in the cores of today, and in those before version 0xA0 and
    // 0x62.
    static constexpr std::uint32_t ASYNC_INPUT_COUNT_BIT_OFFSET = 60;
    static constexpr std::uint32_t SYNC_INPUT_COUNT_BIT_OFFSET = 76;
    static constexpr std::uint32_t ASYNC_OUTPUT_COUNT_BIT_OFFSET = 92;
    static constexpr std::uint32_t SYNC_OUTPUT_COUNT_BIT_OFFSET = 108;
    static constexpr std::uint32_t PORT_BIT_LEN = 16;
    static constexpr std::uint32_t CG_MAJOR_VERSION_BIT_OFFSET = 40;
    static constexpr std::uint32_t CG_MAJOR_VERSION_BIT_LEN = 4;
    static constexpr std::uint32_t CG_MINOR_VERSION_BIT_OFFSET = 44;
    static constexpr std::uint32_t CG_MINOR_VERSION_BIT_LEN = 8;
    static constexpr std::uint32_t CG_MINOR_VERSION_ALPHA_BIT_OFFSET = 52;
    static constexpr std::uint32_t CG_MINOR_VERSION_ALPHA_BIT_LEN = 8;
    static constexpr std::uint32_t BEFORE_101_ASYNC_INPUT_COUNT_BIT_OFFSET = 40;
    static constexpr std::uint32_t BEFORE_101_SYNC_INPUT_COUNT_BIT_OFFSET = 56;
    static constexpr std::uint32_t BEFORE_101_ASYNC_OUTPUT_COUNT_BIT_OFFSET = 72;
    static constexpr std::uint32_t BEFORE_101_SYNC_OUTPUT_COUNT_BIT_OFFSET = 88;
    static constexpr std::uint32_t BEFORE_101_PORT_BIT_LEN = 16;
    static constexpr std::uint32_t BEFORE_062_ASYNC_INPUT_COUNT_BIT_OFFSET = 40;
    static constexpr std::uint32_t BEFORE_062_SYNC_INPUT_COUNT_BIT_OFFSET = 48;
    static constexpr std::uint32_t BEFORE_062_ASYNC_OUTPUT_COUNT_BIT_OFFSET = 56;
    static constexpr std::uint32_t BEFORE_062_SYNC_OUTPUT_COUNT_BIT_OFFSET = 64;
    static constexpr std::uint32_t BEFORE_062_PORT_BIT_LEN = 8;

    PelKnob_Core(const PEL_CORE_REF& ref, const PEL_CORE_INFO& info, const unsigned char* statusBytes,
                 std::uint32_t statusBitCount)
        : Pel_SignalCore(ref, info, statusBytes, statusBitCount) {}

    // Reads the versions and the widths of the ports from the status word of a core.
    static PELKNOB_CORE_INFO getKnobCoreStatus(const PEL_CORE_INFO& info, Pel_ByteBuffer& status);

    // Also defines a signal for each whole port.
    bool initFromStatusWord(std::uint32_t session) override;

    // `flags` is a PelKnobPort. Position i of the list is bit i of the signal.
    void defineSignal(const std::string& name, std::uint32_t flags, std::vector<std::uint32_t> positions);
    void undefineSignal(const std::string& name, std::uint32_t flags);
    std::uint32_t getSignalSize(const std::string& name, bool isOutput);

    // Drive and read by name, with texts as values.
    void writeValues(std::uint32_t session, const Texts& values);
    void readValues(std::uint32_t session, Texts& values);

    // Several values for each of some signals, one behind the other, each from a new byte on. Every value is
    // a write of its own. A burst, for synchronous outputs only, carries 16 of them in one write.
    struct OutputSamples {
        std::string name;
        const std::uint8_t* values;
        std::size_t size;  // in bytes
    };
    void writeValues(std::uint32_t session, std::span<const OutputSamples> signals, std::uint32_t sampleCount,
                     bool isBurst);
    // Every sample is a read of its own. Destinations as in PelKnob_SignalGroup::getValues.
    struct InputSamples {
        std::string name;
        PelKnob_SignalGroup::Destinations destinations;
        std::size_t size;  // of each, in bytes
    };
    void readValues(std::uint32_t session, std::span<const InputSamples> signals, std::uint32_t sampleCount);

    // Whole ports. A port without values and enables keeps its levels.
    struct OutputBits {
        const std::uint8_t* values;  // of synchronous outputs 16, each from a new byte on
        const std::uint8_t* enables;
    };
    void setPortBits(std::uint32_t session, const OutputBits& async, const OutputBits& sync);
    // Destinations as above; they need not be zero before.
    void getPortBits(std::uint32_t session, const PelKnob_SignalGroup::Destinations& async,
                     const PelKnob_SignalGroup::Destinations& sync);

protected:
    void setCorePhysicalSignalCounts() override;

private:
    struct WithoutCase {
        using is_transparent = void;
        bool operator()(std::string_view a, std::string_view b) const;
    };
    using Signals = std::map<std::string, PelKnob_SignalGroup, WithoutCase>;

    Signals& signalsOf(std::uint32_t flags);
    static PelKnob_SignalGroup& find(Signals& signals, std::string_view name);

    PELKNOB_CORE_INFO knobCoreInfo_{};
    PelKnob_Command image_;
    Signals inputs_;
    Signals outputs_;
};

}  // namespace PelRT
