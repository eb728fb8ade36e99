#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "engine/core/Pel_Core.h"
#include "platform/Export.h"

namespace PelRT {

class Pel_SignalBase;

// A debug core with ports whose bits are signals of the design.
class DORVEL_API Pel_SignalCore : public Pel_Core {
public:
    // Signals of the core, for classes that keep them as such objects. This class keeps none: adding and
    // removing do nothing, and getSignal() answers null.
    virtual void addSignal(Pel_SignalBase* signal);
    virtual Pel_SignalBase* getSignal(const std::string& name, std::uint32_t type, std::uint32_t portIndex);
    virtual void removeSignal(Pel_SignalBase* signal);

    // The width in bits of the port that signals of this type (Pel_SignalBase) are on; 0 without such a port.
    std::uint32_t getCorePhysicalSignalCount(std::uint32_t signalType) const;

protected:
    using Pel_Core::Pel_Core;

    // Sets the widths of all ports as the core's status tells them.
    virtual void setCorePhysicalSignalCounts() = 0;
    void setCorePhysicalSignalCount(std::uint32_t signalType, std::uint32_t count);

private:
    std::map<std::uint32_t, std::uint32_t> counts_;
};

}  // namespace PelRT
