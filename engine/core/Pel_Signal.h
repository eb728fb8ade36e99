#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "platform/Export.h"

namespace PelRT {

// A name for something that a debug core drives or samples, with texts for whoever shows it.
class DORVEL_API Pel_SignalBase {
public:
    // The port that a signal is on.
    static constexpr std::uint32_t SIGNAL_TYPE_NONE = 0;
    static constexpr std::uint32_t SIGNAL_TYPE_KNOB_ASYNC_INPUT = 1;
    static constexpr std::uint32_t SIGNAL_TYPE_KNOB_SYNC_INPUT = 2;
    static constexpr std::uint32_t SIGNAL_TYPE_KNOB_ASYNC_OUTPUT = 3;
    static constexpr std::uint32_t SIGNAL_TYPE_KNOB_SYNC_OUTPUT = 4;
    // Added to the type of a Pel_SignalGroup.
    static constexpr std::uint32_t SIGNAL_TYPE_GROUP = 0x1000;

    Pel_SignalBase(std::uint32_t type, std::uint32_t portIndex, std::string name);
    Pel_SignalBase(const Pel_SignalBase&) = default;
    Pel_SignalBase& operator=(const Pel_SignalBase&) = default;
    virtual ~Pel_SignalBase();

    const std::string& getName() const { return name_; }
    void setName(const std::string& name) { name_ = name; }
    std::uint32_t getType() const { return type_; }
    std::uint32_t getPortIndex() const { return portIndex_; }

    // Keys are kept in lower case and must be asked for in it. A missing one gives "null".
    virtual std::string getProperty(const std::string& key) const;
    virtual void setProperty(const std::string& key, const std::string& value);

private:
    std::string name_;
    std::uint32_t type_;
    std::uint32_t portIndex_;
    std::map<std::string, std::string> properties_;
};

// One bit of a port.
class DORVEL_API Pel_Signal : public Pel_SignalBase {
public:
    Pel_Signal(std::uint32_t type, std::uint32_t portIndex, std::uint32_t positionIndex, std::string name);

    std::uint32_t getPositionIndex() const { return positionIndex_; }

private:
    std::uint32_t positionIndex_;
};

// A bus: several bits of a port, its bit 0 first.
class DORVEL_API Pel_SignalGroup : public Pel_SignalBase {
public:
    Pel_SignalGroup(std::uint32_t type, std::uint32_t portIndex, std::vector<std::uint32_t> positions,
                    std::string name);

    std::vector<std::uint32_t>& getPositionVector() { return positions_; }
    const std::vector<std::uint32_t>& getPositionVector() const { return positions_; }

private:
    std::vector<std::uint32_t> positions_;
};

}  // namespace PelRT
