#include "engine/core/Pel_Signal.h"

#include <algorithm>
#include <utility>

#include "foundation/portstd/Letters.h"

namespace PelRT {

Pel_SignalBase::Pel_SignalBase(std::uint32_t type, std::uint32_t portIndex, std::string name)
    : name_(std::move(name)), type_(type), portIndex_(portIndex) {}

Pel_SignalBase::~Pel_SignalBase() = default;

std::string Pel_SignalBase::getProperty(const std::string& key) const {
    const auto property = properties_.find(key);
    return property == properties_.end() ? "null" : property->second;
}

void Pel_SignalBase::setProperty(const std::string& key, const std::string& value) {
    std::string lower = key;
    std::ranges::transform(lower, lower.begin(), Port::lower<char>);
    properties_[lower] = value;
}

Pel_Signal::Pel_Signal(std::uint32_t type, std::uint32_t portIndex, std::uint32_t positionIndex,
                       std::string name)
    : Pel_SignalBase(type, portIndex, std::move(name)), positionIndex_(positionIndex) {}

Pel_SignalGroup::Pel_SignalGroup(std::uint32_t type, std::uint32_t portIndex,
                                 std::vector<std::uint32_t> positions, std::string name)
    : Pel_SignalBase(type | SIGNAL_TYPE_GROUP, portIndex, std::move(name)),
      positions_(std::move(positions)) {}

}  // namespace PelRT
