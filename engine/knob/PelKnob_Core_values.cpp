/*
 * Moves values between callers and the bit image of a virtual I/O core, either as hexadecimal
 * texts keyed by signal name or as packed bytes with several samples in a row. A write looks up
 * its signals first, then clears the enables of the image, sets values through the signal groups
 * and sends the image. A read fetches the inputs into the image once per sample and lets the
 * groups pick out their bits. Bad names, sizes and texts end in a std::logic_error before the
 * exchange they belong to.
 */
#include <algorithm>
#include <map>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "engine/core/HexText.h"
#include "engine/knob/PelKnob_Core.h"

// Values of named signals, as texts and as samples.
namespace PelRT {
namespace {

constexpr char kTrainKey[] = ".pulsetrain";
// The order has to match the texts of PelKnob_Command, because one index picks both the key here
// and the destination given to getValues.
constexpr const char* kInputKeys[PelKnob_Command::INPUT_TEXTS] = {".value", ".activity_up", ".activity_down",
                                                                  ".sync_activity_up", ".sync_activity_down"};

// A short text is filled up with F when its first digit is 8 or more.
Pel_ByteBuffer bytesOf(const std::string& value, std::size_t size) {
    // The first digit decides the filling, so a short text is refused for that digit alone: "g1"
    // is reported as "g". An empty text has no first digit and is refused too.
    const std::string first = value.substr(0, 1);
    if (value.size() < 2 * size && (first.empty() || !bytesOfHexText(first, 1, false))) {
        throw std::logic_error("Invalid Hex String: " + first);
    }
    // Comparing characters is enough, since the letters A to F and a to f come after "8" in ASCII.
    // For one byte, "8" becomes F8 and "7" becomes 07.
    auto bytes = bytesOfHexText(value, size, first >= "8");
    if (!bytes) throw std::logic_error("Invalid Hex String: " + value);
    return std::move(*bytes);
}

// Several samples, each from a new byte on, have to fit.
void requireRoom(const PelKnob_SignalGroup& signal, std::size_t size, std::uint32_t sampleCount) {
    if (size < signal.valueSize() * sampleCount) {
        throw std::logic_error("The size of the value is not large enough for the signal: " +
                               signal.getName());
    }
}

}  // namespace

void PelKnob_Core::writeValues(std::uint32_t session, const Texts& values) {
    struct Write {
        PelKnob_SignalGroup& signal;
        bool isTrain;
        const std::string& value;
    };
    std::vector<Write> writes;
    // Sorting settles which name wins when several stand for the same bit: the one set last, so
    // "led" beats "async_out_data" and "a" loses to it. The entries of writes refer to the texts
    // in this map, which therefore has to live until they are used.
    const std::map sorted(values.begin(), values.end());
    for (const auto& [key, value] : sorted) {
        // Without a dot, find gives npos and the whole key is the name. A suffix other than
        // ".pulsetrain" has no effect, so "led.value" writes the same as "led".
        const std::size_t nameLength = std::min(key.find('.'), key.size());
        const std::string name = key.substr(0, nameLength);
        const Write write{find(outputs_, name), key.substr(nameLength) == kTrainKey, value};
        if (write.isTrain && !write.signal.isSyncOutput()) {
            throw std::logic_error(".pulsetrain cannot be used with the non-synchronous output: " + name);
        }
        writes.push_back(write);
    }
    // Enables left from an earlier write would send signals again that this call doesn't name.
    image_.resetEnables();
    for (const Write& write : writes) {
        // The text of a train has as many digits again above it, which mean nothing.
        constexpr std::uint32_t kSteps = PelKnob_Command::TRAIN_STEPS;
        // For a signal of one byte this makes 32 bytes, of which setValues uses the first 16. The
        // last two digits of the text are the first clock, so a train of "8" is F8 and then FF:
        // low for one clock, high for the rest in bit 0.
        Pel_ByteBuffer bytes =
            bytesOf(write.value, write.signal.valueSize() * (write.isTrain ? 2 * kSteps : 1));
        write.signal.setValues(bytes.uPtr(), bytes.getSize(), write.isTrain ? kSteps : 1);
    }
    image_.sendOutputs(session, getCoreRef());
}

void PelKnob_Core::readValues(std::uint32_t session, Texts& values) {
    image_.readInputs(session, getCoreRef());
    for (const auto& [key, signal] : inputs_) {
        // The result is keyed by the name as it was defined, "Bus" for example, even if it was
        // written as "bus".
        const std::string& name = signal.getName();
        const std::size_t texts = signal.isSyncInput() ? std::size_t{PelKnob_Command::INPUT_TEXTS}
                                                       : PelKnob_Command::ASYNC_INPUT_TEXTS;
        for (std::size_t k = 0; k < texts; ++k) {
            // getValues only sets bits, so each text needs a fresh buffer of zeros.
            Pel_ByteBuffer bytes(signal.valueSize(), 0, 0);
            PelKnob_SignalGroup::Destinations destinations{};
            destinations[k] = bytes.uPtr();
            signal.getValues(destinations, bytes.getSize());
            // The number of digits follows the number of bits: 4 bits give "5", 5 bits give "1A".
            values[name + kInputKeys[k]] = bytes.bin2HexString(0, signal.size()).ptr();
        }
        values[name] = values[name + kInputKeys[PelKnob_Command::VALUE]];
    }
}

void PelKnob_Core::writeValues(std::uint32_t session, std::span<const OutputSamples> signals,
                               std::uint32_t sampleCount, bool isBurst) {
    std::vector<PelKnob_SignalGroup*> groups;
    for (const OutputSamples& samples : signals) {
        PelKnob_SignalGroup& signal = *groups.emplace_back(&find(outputs_, samples.name));
        if (isBurst && !signal.isSyncOutput()) {
            throw std::logic_error("Burst mode cannot be used with the non-synchronous output: " +
                                   samples.name);
        }
        requireRoom(signal, samples.size, sampleCount);
        if (!samples.values) throw std::logic_error("Invalid values for signal: " + samples.name);
    }
    // Twenty samples in burst mode go out as 16 and then 4, and the last of the 4 holds for the
    // remaining clocks. Without burst mode each sample is a sending of its own; with no samples
    // nothing is sent.
    const std::uint32_t most = isBurst ? PelKnob_Command::TRAIN_STEPS : 1;
    for (std::uint32_t done = 0; done < sampleCount; done += std::min(most, sampleCount - done)) {
        image_.resetEnables();
        for (std::size_t i = 0; i < groups.size(); ++i) {
            const std::size_t offset = done * groups[i]->valueSize();
            groups[i]->setValues(signals[i].values + offset, signals[i].size - offset,
                                 std::min(most, sampleCount - done));
        }
        image_.sendOutputs(session, getCoreRef());
    }
}

void PelKnob_Core::readValues(std::uint32_t session, std::span<const InputSamples> signals,
                              std::uint32_t sampleCount) {
    std::vector<const PelKnob_SignalGroup*> groups;
    for (const InputSamples& samples : signals) {
        requireRoom(*groups.emplace_back(&find(inputs_, samples.name)), samples.size, sampleCount);
    }
    for (std::uint32_t done = 0; done < sampleCount; ++done) {
        image_.readInputs(session, getCoreRef());
        for (std::size_t i = 0; i < groups.size(); ++i) {
            const std::size_t offset = done * groups[i]->valueSize();
            // A copy is moved on, so the caller's pointers stay. Null has to remain null, as it
            // marks a text that isn't wanted.
            PelKnob_SignalGroup::Destinations destinations = signals[i].destinations;
            for (std::uint8_t*& destination : destinations) {
                if (destination) destination += offset;
            }
            groups[i]->getValues(destinations, signals[i].size - offset);
        }
    }
}

}  // namespace PelRT
