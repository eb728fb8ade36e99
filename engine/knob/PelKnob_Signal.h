#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/Pel_Signal.h"
#include "engine/knob/PelKnob_Command.h"
#include "platform/Export.h"

namespace PelRT {

// A single bit, with what a display needs to begin with: "format", "reset_value", "low_value", "high_value".
class DORVEL_API PelKnob_Signal : public Pel_Signal {
public:
    PelKnob_Signal(std::uint32_t type, std::uint32_t portIndex, std::uint32_t positionIndex,
                   const std::string& name);
};

// What a virtual I/O core keeps for a name, of one bit or of many. A value has its bit 0 in bit 0 of its
// first byte, and takes valueSize() bytes. Refusals are thrown as std::logic_error, before anything changes.
class DORVEL_API PelKnob_SignalGroup : public Pel_SignalGroup {
public:
    // The type says which port of the image the positions belong to. The image outlives the group.
    PelKnob_SignalGroup(PelKnob_Command& image, std::uint32_t type, std::vector<std::uint32_t> positions,
                        std::string name);

    std::uint32_t size() const { return static_cast<std::uint32_t>(getPositionVector().size()); }
    std::size_t valueSize() const { return (getPositionVector().size() + 7) / 8; }
    bool isSyncInput() const { return getType() == (SIGNAL_TYPE_KNOB_SYNC_INPUT | SIGNAL_TYPE_GROUP); }
    bool isSyncOutput() const { return getType() == (SIGNAL_TYPE_KNOB_SYNC_OUTPUT | SIGNAL_TYPE_GROUP); }

    // Puts a value into the image and enables its bits. A synchronous output takes up to 16 values, one for
    // each clock, and keeps the last one for the clocks that are left. `size` is that of all the values in
    // bytes.
    void setValues(const std::uint8_t* values, std::size_t size, std::uint32_t count);

    // Gives what the last read found: one destination for each PelKnob_Command::InputText, or null for what
    // isn't wanted. Each has `size` bytes, which must be 0 before, for only bits that were found set are
    // written.
    using Destinations = std::array<std::uint8_t*, PelKnob_Command::INPUT_TEXTS>;
    void getValues(const Destinations& destinations, std::size_t size) const;

private:
    void requireRoom(bool isEnough) const;

    PelKnob_Command* image_;
};

}  // namespace PelRT
