#pragma once

#include <cstdint>
#include <span>

#include "engine/api/PelCore.h"
#include "engine/kbus/TextMap.h"
#include "platform/Export.h"

namespace PelRT {

// The master of one debug slave bus. The operations are those of engine/api/PelKbus.h; of a slave's reference
// only the index counts, and `errorStatus` may be null.
//
// The session has the lock of its target. What makes no sense throws a std::logic_error with the message
// before anything is sent; a transfer that fails throws Pel_AbortException after the session has been told
// why.
class DORVEL_API PelKbus_Transaction {
public:
    static constexpr std::uint32_t ADDRESS_COUNT = 0x20000;

    // Throws std::logic_error unless a slave has all the addresses of `count` words from `first` on.
    static void checkAddresses(std::uint32_t first, std::uint64_t count);

    virtual ~PelKbus_Transaction() = default;

    virtual std::uint32_t getMaxSlaves() const = 0;
    virtual void getSlaveHandles(std::span<std::uint32_t> slaveHandles) const = 0;
    virtual TextMap getBusInfo(std::uint32_t session) = 0;
    virtual void getBusErrorStatus(std::uint32_t session, std::span<std::uint32_t> errorStatus) = 0;
    virtual void clearBusErrorStatus(std::uint32_t session) = 0;
    virtual void resetBus(std::uint32_t session) = 0;

    virtual std::uint32_t testSlaveInterface(std::uint32_t session, PEL_SLAVE_REF slave) = 0;
    virtual void resetSlave(std::uint32_t session, PEL_SLAVE_REF slave) = 0;
    virtual void disableSlave(std::uint32_t session, PEL_SLAVE_REF slave) = 0;
    virtual void enableSlave(std::uint32_t session, PEL_SLAVE_REF slave) = 0;

    virtual std::uint32_t singleSlaveRead(std::uint32_t session, PEL_SLAVE_REF slave, std::uint32_t regAddr,
                                          std::uint32_t* errorStatus) = 0;
    virtual void singleSlaveWrite(std::uint32_t session, PEL_SLAVE_REF slave, std::uint32_t regAddr,
                                  std::uint32_t word, std::uint32_t* errorStatus) = 0;
    virtual void singleSlaveReadModifyWrite(std::uint32_t session, PEL_SLAVE_REF slave, std::uint32_t regAddr,
                                            std::uint32_t wrOrMask, std::uint32_t wrAndMask,
                                            std::uint32_t* errorStatus) = 0;
    // Answers the word as it was read back.
    virtual std::uint32_t singleSlaveWriteAndInspect(std::uint32_t session, PEL_SLAVE_REF slave,
                                                     std::uint32_t regAddr, std::uint32_t word,
                                                     std::uint32_t* errorStatus) = 0;
    virtual void burstSlaveRead(std::uint32_t session, PEL_SLAVE_REF slave, std::uint32_t regAddr,
                                bool incAddr, std::span<std::uint32_t> words, std::uint32_t* errorStatus) = 0;
    virtual void burstSlaveWrite(std::uint32_t session, PEL_SLAVE_REF slave, std::uint32_t regAddr,
                                 bool incAddr, std::span<const std::uint32_t> words,
                                 std::uint32_t* errorStatus) = 0;
    virtual void broadcastSingleWrite(std::uint32_t session, std::uint32_t regAddr, std::uint32_t word,
                                      std::uint32_t* errorStatus) = 0;
};

}  // namespace PelRT
