/*
 * Translates between packed values and single bits of the core's image. A group holds positions in
 * one port: setValues spreads the bits of a value over them and enables them, getValues collects
 * them from the texts of the last read. Neither exchanges anything with the core; the caller sends
 * the image afterwards or reads it beforehand.
 */
#include "engine/knob/PelKnob_Signal.h"

#include <algorithm>
#include <span>
#include <stdexcept>
#include <utility>

namespace PelRT {

PelKnob_Signal::PelKnob_Signal(std::uint32_t type, std::uint32_t portIndex, std::uint32_t positionIndex,
                               const std::string& name)
    : Pel_Signal(type, portIndex, positionIndex, name) {
    setProperty("format", name + ":%b %a'");
    setProperty("reset_value", "0");
    setProperty("low_value", "0");
    setProperty("high_value", "1");
}

PelKnob_SignalGroup::PelKnob_SignalGroup(PelKnob_Command& image, std::uint32_t type,
                                         std::vector<std::uint32_t> positions, std::string name)
    : Pel_SignalGroup(type, 0, std::move(positions), std::move(name)), image_(&image) {}

void PelKnob_SignalGroup::requireRoom(bool isEnough) const {
    if (!isEnough) {
        throw std::logic_error("The size of the value is not large enough for the signal: " + getName());
    }
}

void PelKnob_SignalGroup::setValues(const std::uint8_t* values, std::size_t size, std::uint32_t count) {
    if (!values) throw std::logic_error("Null value for signal: " + getName());
    // A count of 0 is taken as 1, which also keeps the division below from dividing by zero. An
    // asynchronous output uses just the first value.
    const std::uint32_t valueCount = isSyncOutput() ? std::max(count, 1u) : 1;
    requireRoom(size / valueCount >= valueSize());
    const std::vector<std::uint32_t>& positions = getPositionVector();
    for (std::size_t i = 0; i < positions.size(); ++i) {
        const auto bitOf = [&](std::uint32_t value) {
            // Bit 10 of a value, for example, is bit 2 of its byte 1.
            return (values[value * valueSize() + i / 8] >> i % 8 & 1) != 0;
        };
        if (isSyncOutput()) {
            // All steps are set, so nothing is left of an earlier train. With three values, steps
            // 3 to 15 repeat the third; a single value gives a constant level.
            for (std::uint32_t step = 0; step < PelKnob_Command::TRAIN_STEPS; ++step) {
                image_->setPulseStep(positions[i], step, bitOf(std::min(step, valueCount - 1)));
            }
            image_->setSyncOutEnable(positions[i]);
        } else {
            image_->setAsyncOutValue(positions[i], bitOf(0));
            image_->setAsyncOutEnable(positions[i]);
        }
    }
}

void PelKnob_SignalGroup::getValues(const Destinations& destinations, std::size_t size) const {
    requireRoom(size >= valueSize());
    // Asynchronous inputs have fewer texts, and the destinations beyond them stay untouched.
    const std::span<const std::string> texts = isSyncInput() ? image_->syncInputs() : image_->asyncInputs();
    const std::vector<std::uint32_t>& positions = getPositionVector();
    for (std::size_t k = 0; k < texts.size(); ++k) {
        std::uint8_t* const bytes = destinations[k];
        for (std::size_t i = 0; bytes && i < positions.size(); ++i) {
            // Here a text has one character for each bit of the port, and the position is its
            // index from the front.
            if (texts[k][positions[i]] == '1')
                bytes[i / 8] = static_cast<std::uint8_t>(bytes[i / 8] | 1u << i % 8);
        }
    }
}

}  // namespace PelRT
