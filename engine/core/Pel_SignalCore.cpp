#include "engine/core/Pel_SignalCore.h"

namespace PelRT {

void Pel_SignalCore::addSignal(Pel_SignalBase*) {}

Pel_SignalBase* Pel_SignalCore::getSignal(const std::string&, std::uint32_t, std::uint32_t) {
    return nullptr;
}

void Pel_SignalCore::removeSignal(Pel_SignalBase*) {}

std::uint32_t Pel_SignalCore::getCorePhysicalSignalCount(std::uint32_t signalType) const {
    const auto count = counts_.find(signalType);
    return count == counts_.end() ? 0 : count->second;
}

void Pel_SignalCore::setCorePhysicalSignalCount(std::uint32_t signalType, std::uint32_t count) {
    counts_[signalType] = count;
}

}  // namespace PelRT
