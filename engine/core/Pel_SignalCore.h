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
    // For cores whose signals are all of one kind; the others keep none here.
    virtual void addSignal(Pel_SignalBase* signal);
    virtual Pel_SignalBase* getSignal(const std::string& name, std::uint32_t type, std::uint32_t portIndex);
    virtual void removeSignal(Pel_SignalBase* signal);

    // Width of the port for a type of signal.
    std::uint32_t getCorePhysicalSignalCount(std::uint32_t signalType) const;

protected:
    using Pel_Core::Pel_Core;

    // Takes the widths from what the core's status says.
    virtual void setCorePhysicalSignalCounts() = 0;
    void setCorePhysicalSignalCount(std::uint32_t signalType, std::uint32_t count);

private:
    std::map<std::uint32_t, std::uint32_t> counts_;
};

}  // namespace PelRT
