#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/Pel_Core.h"
#include "engine/kbus/TextMap.h"
#include "platform/Export.h"

namespace PelRT {

// All that a slave object is made from.
struct SlaveDescription {
    std::uint32_t session;
    PEL_CORE_INFO coreInfo;
    PEL_SLAVE_REF ref;
    TextMap slaveInfo;  // as PelKbus_getSlaveInfo gives it
    std::string registerFile;
    std::string parameterFile;  // may be empty
};

// What a session keeps for a slave that it has initialized; Pel_CoreList owns it. The operations are those of
// engine/api/PelKbus.h. They fail with a std::logic_error, or with Pel_AbortException when the session has
// been told why.
class DORVEL_API PelKbus_Slave : public Pel_Core {
public:
    // The object of a slave; null when the session has not initialized the slave.
    static PelKbus_Slave* find(std::uint32_t session, const PEL_SLAVE_REF& ref);

    bool initFromStatusWord(std::uint32_t) override { return true; }
    bool isPelKbusSlave() const override { return true; }

    virtual void getRegisters(TextMap& registers) = 0;
    virtual void setRegisters(const TextMap& registers) = 0;
    // These three fail unless a class has parameters.
    virtual void setParameters(const TextMap& params);
    virtual void getParameters(TextMap& params);
    virtual std::vector<std::string> getParameterChoices(const TextMap& params);

    std::uint32_t getOwnerHandle() const { return ownerSession_; }
    std::uint32_t getBusHandle() const { return getUserRegNumber(); }
    std::uint32_t getSlaveIndex() const { return getCoreIndex(); }
    PEL_SLAVE_REF getSlaveRef() const { return {getDeviceIndex(), getBusHandle(), getSlaveIndex()}; }

    // Slaves that belong together form a chain, in which each tells how far it is to the next. Null at its
    // ends, and where the neighbour is not initialized. Of several that point here the last is the previous.
    PelKbus_Slave* getNextSlave() const;
    PelKbus_Slave* getPreviousSlave() const;

    // The value of another slave's parameter, or `defaultValue` when `other` is null.
    static std::string getParamFromOtherSlave(PelKbus_Slave* other, const std::string& name,
                                              const std::string& defaultValue);

protected:
    explicit PelKbus_Slave(const SlaveDescription& description);

    // Called once, before anything else.
    virtual void init(const std::string& registerFile, const std::string& parameterFile) = 0;

private:
    std::uint32_t ownerSession_;
    std::uint32_t stepToNext_;  // 0 at the end of the chain
};

}  // namespace PelRT
