#include "engine/knob/PelKnob_Core.h"

#include <algorithm>
#include <iterator>
#include <numeric>
#include <stdexcept>
#include <utility>

#include "engine/util/Pel_NumberUtil.h"
#include "engine/util/Pel_Util.h"

namespace PelRT {
namespace {

// Where the status word of a core has the widths of its four ports.
struct StatusLayout {
    std::uint32_t endVersion;  // the first one that has another layout
    std::uint32_t positions[4];
    std::uint32_t bits;  // of each width
    bool namesGenerator;
};
using Core = PelKnob_Core;
constexpr StatusLayout kStatusLayouts[] = {
    {0x62,
     {Core::BEFORE_062_ASYNC_INPUT_COUNT_BIT_OFFSET, Core::BEFORE_062_SYNC_INPUT_COUNT_BIT_OFFSET,
      Core::BEFORE_062_ASYNC_OUTPUT_COUNT_BIT_OFFSET, Core::BEFORE_062_SYNC_OUTPUT_COUNT_BIT_OFFSET},
     Core::BEFORE_062_PORT_BIT_LEN,
     false},
    {0xA0,
     {Core::BEFORE_101_ASYNC_INPUT_COUNT_BIT_OFFSET, Core::BEFORE_101_SYNC_INPUT_COUNT_BIT_OFFSET,
      Core::BEFORE_101_ASYNC_OUTPUT_COUNT_BIT_OFFSET, Core::BEFORE_101_SYNC_OUTPUT_COUNT_BIT_OFFSET},
     Core::BEFORE_101_PORT_BIT_LEN,
     false},
    {UINT32_MAX,
     {Core::ASYNC_INPUT_COUNT_BIT_OFFSET, Core::SYNC_INPUT_COUNT_BIT_OFFSET,
      Core::ASYNC_OUTPUT_COUNT_BIT_OFFSET, Core::SYNC_OUTPUT_COUNT_BIT_OFFSET},
     Core::PORT_BIT_LEN,
     true},
};

struct PortType {
    std::uint32_t signalType;
    bool isInput;
    const char* name;
};
// In the order of PelKnobPort.
constexpr PortType kPorts[] = {
    {Pel_SignalBase::SIGNAL_TYPE_KNOB_SYNC_OUTPUT, false, "sync_out_data"},
    {Pel_SignalBase::SIGNAL_TYPE_KNOB_SYNC_INPUT, true, "sync_in_data"},
    {Pel_SignalBase::SIGNAL_TYPE_KNOB_ASYNC_OUTPUT, false, "async_out_data"},
    {Pel_SignalBase::SIGNAL_TYPE_KNOB_ASYNC_INPUT, true, "async_in_data"},
};

void require(bool condition, const std::string& message) {
    if (!condition) throw std::logic_error(message);
}

bool bitOf(const std::uint8_t* bytes, std::size_t bit) { return (bytes[bit / 8] >> bit % 8 & 1) != 0; }

}  // namespace

PELKNOB_CORE_INFO PelKnob_Core::getKnobCoreStatus(const PEL_CORE_INFO& info, Pel_ByteBuffer& status) {
    const std::uint32_t version = info.core_major_version << 4 | info.core_minor_version;
    const StatusLayout& layout =
        *std::ranges::find_if(kStatusLayouts, [&](const auto& row) { return version < row.endVersion; });
    const auto width = [&](std::uint32_t port) {
        return status.getBits(layout.positions[port], layout.bits);
    };
    const auto generator = [&](std::uint32_t position, std::uint32_t bits) {
        return layout.namesGenerator ? status.getBits(position, bits) : 0;
    };
    return {.manufacturer_id = info.manufacturer_id,
            .core_type = info.core_type,
            .core_major_version = info.core_major_version,
            .core_minor_version = info.core_minor_version,
            .core_revision = info.core_revision,
            .cg_major_version = generator(CG_MAJOR_VERSION_BIT_OFFSET, CG_MAJOR_VERSION_BIT_LEN),
            .cg_minor_version = generator(CG_MINOR_VERSION_BIT_OFFSET, CG_MINOR_VERSION_BIT_LEN),
            .cg_minor_version_alpha =
                generator(CG_MINOR_VERSION_ALPHA_BIT_OFFSET, CG_MINOR_VERSION_ALPHA_BIT_LEN),
            .async_input_count = width(0),
            .sync_input_count = width(1),
            .async_output_count = width(2),
            .sync_output_count = width(3)};
}

bool PelKnob_Core::initFromStatusWord(std::uint32_t) {
    knobCoreInfo_ = getKnobCoreStatus(getCoreInfo(), statusBytes());
    setCorePhysicalSignalCounts();
    image_.init(knobCoreInfo_);
    for (std::uint32_t flags = 0; flags < std::size(kPorts); ++flags) {
        std::vector<std::uint32_t> all(getCorePhysicalSignalCount(kPorts[flags].signalType));
        std::iota(all.begin(), all.end(), 0);
        if (!all.empty()) defineSignal(kPorts[flags].name, flags, std::move(all));
    }
    return true;
}

void PelKnob_Core::setCorePhysicalSignalCounts() {
    setCorePhysicalSignalCount(Pel_SignalBase::SIGNAL_TYPE_KNOB_ASYNC_INPUT, knobCoreInfo_.async_input_count);
    setCorePhysicalSignalCount(Pel_SignalBase::SIGNAL_TYPE_KNOB_SYNC_INPUT, knobCoreInfo_.sync_input_count);
    setCorePhysicalSignalCount(Pel_SignalBase::SIGNAL_TYPE_KNOB_ASYNC_OUTPUT,
                               knobCoreInfo_.async_output_count);
    setCorePhysicalSignalCount(Pel_SignalBase::SIGNAL_TYPE_KNOB_SYNC_OUTPUT, knobCoreInfo_.sync_output_count);
}

bool PelKnob_Core::WithoutCase::operator()(std::string_view a, std::string_view b) const {
    return Pel_Util::stricmp(a, b) < 0;
}

// Whatever names no port means the outputs.
PelKnob_Core::Signals& PelKnob_Core::signalsOf(std::uint32_t flags) {
    return flags < std::size(kPorts) && kPorts[flags].isInput ? inputs_ : outputs_;
}

PelKnob_SignalGroup& PelKnob_Core::find(Signals& signals, std::string_view name) {
    const auto signal = signals.find(name);
    require(signal != signals.end(), "Could not find a signal with the name: " + std::string(name));
    return signal->second;
}

void PelKnob_Core::defineSignal(const std::string& name, std::uint32_t flags,
                                std::vector<std::uint32_t> positions) {
    require(!name.empty(), "Invalid signal name.");
    require(!positions.empty(), "This signal cannot be defined with a size of 0.");
    require(flags < std::size(kPorts), "This signal cannot be defined because the type is unknown.");
    const std::uint32_t type = kPorts[flags].signalType;
    require(std::ranges::max(positions) < getCorePhysicalSignalCount(type),
            "This signal cannot be defined because an index is greater than the number of this signal type.");
    const bool isNew = signalsOf(flags).try_emplace(name, image_, type, std::move(positions), name).second;
    require(isNew,
            "The name, " + name +
                ", is already used by another signal and will not be re-defined. Note: Signal names are "
                "case-insensitive");
}

void PelKnob_Core::undefineSignal(const std::string& name, std::uint32_t flags) {
    require(!name.empty(), "Invalid signal name.");
    require(signalsOf(flags).erase(name) != 0,
            "The name, " + name + ", has not been defined. Note: Signal names are case-insensitive");
}

std::uint32_t PelKnob_Core::getSignalSize(const std::string& name, bool isOutput) {
    return find(isOutput ? outputs_ : inputs_, name).size();
}

void PelKnob_Core::setPortBits(std::uint32_t session, const OutputBits& async, const OutputBits& sync) {
    image_.resetEnables();
    for (std::uint32_t i = 0; async.enables && i < knobCoreInfo_.async_output_count; ++i) {
        image_.setAsyncOutValue(i, bitOf(async.values, i));
        if (bitOf(async.enables, i)) image_.setAsyncOutEnable(i);
    }
    const std::size_t stepBits = (std::size_t{knobCoreInfo_.sync_output_count} + 7) / 8 * 8;
    for (std::uint32_t i = 0; sync.enables && i < knobCoreInfo_.sync_output_count; ++i) {
        for (std::uint32_t step = 0; step < PelKnob_Command::TRAIN_STEPS; ++step) {
            image_.setPulseStep(i, step, bitOf(sync.values, step * stepBits + i));
        }
        if (bitOf(sync.enables, i)) image_.setSyncOutEnable(i);
    }
    image_.sendOutputs(session, getCoreRef());
}

void PelKnob_Core::getPortBits(std::uint32_t session, const PelKnob_SignalGroup::Destinations& async,
                               const PelKnob_SignalGroup::Destinations& sync) {
    image_.readInputs(session, getCoreRef());
    const auto give = [](std::span<const std::string> texts, const auto& destinations) {
        for (std::size_t k = 0; k < texts.size(); ++k) {
            if (destinations[k]) Pel_NumberUtil::reverseBinStr2Bin(texts[k].c_str(), destinations[k]);
        }
    };
    give(image_.asyncInputs(), async);
    give(image_.syncInputs(), sync);
}

}  // namespace PelRT
