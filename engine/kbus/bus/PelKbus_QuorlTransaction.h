#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "engine/kbus/bus/PelKbus_Transaction.h"
#include "engine/util/Pel_ByteBuffer.h"
#include "platform/Export.h"

namespace PelRT {

// The bus master that is a debug core behind a hub. A transfer is three commands to it: what kind of transfer
// to which slave, the address, and the data.
class DORVEL_API PelKbus_QuorlTransaction : public PelKbus_Transaction {
public:
    // The number of slaves that the status word of a master tells.
    static std::uint32_t maxSlavesOf(Pel_ByteBuffer& status);

    PelKbus_QuorlTransaction(const PEL_CORE_REF& core, std::uint32_t maxSlaves)
        : core_(core), maxSlaves_(maxSlaves) {}

    std::uint32_t getMaxSlaves() const override { return maxSlaves_; }
    void getSlaveHandles(std::span<std::uint32_t> slaveHandles) const override;
    TextMap getBusInfo(std::uint32_t session) override;
    void getBusErrorStatus(std::uint32_t session, std::span<std::uint32_t> errorStatus) override;
    void clearBusErrorStatus(std::uint32_t session) override { resetBus(session); }
    void resetBus(std::uint32_t session) override;

    // This master can reset a slave, but the test, disabling and enabling do nothing.
    std::uint32_t testSlaveInterface(std::uint32_t, PEL_SLAVE_REF) override { return 0; }
    void resetSlave(std::uint32_t session, PEL_SLAVE_REF slave) override;
    void disableSlave(std::uint32_t, PEL_SLAVE_REF) override {}
    void enableSlave(std::uint32_t, PEL_SLAVE_REF) override {}

    std::uint32_t singleSlaveRead(std::uint32_t session, PEL_SLAVE_REF slave, std::uint32_t regAddr,
                                  std::uint32_t* errorStatus) override;
    void singleSlaveWrite(std::uint32_t session, PEL_SLAVE_REF slave, std::uint32_t regAddr,
                          std::uint32_t word, std::uint32_t* errorStatus) override;
    void singleSlaveReadModifyWrite(std::uint32_t session, PEL_SLAVE_REF slave, std::uint32_t regAddr,
                                    std::uint32_t wrOrMask, std::uint32_t wrAndMask,
                                    std::uint32_t* errorStatus) override;
    std::uint32_t singleSlaveWriteAndInspect(std::uint32_t session, PEL_SLAVE_REF slave,
                                             std::uint32_t regAddr, std::uint32_t word,
                                             std::uint32_t* errorStatus) override;
    void burstSlaveRead(std::uint32_t session, PEL_SLAVE_REF slave, std::uint32_t regAddr, bool incAddr,
                        std::span<std::uint32_t> words, std::uint32_t* errorStatus) override;
    void burstSlaveWrite(std::uint32_t session, PEL_SLAVE_REF slave, std::uint32_t regAddr, bool incAddr,
                         std::span<const std::uint32_t> words, std::uint32_t* errorStatus) override;
    void broadcastSingleWrite(std::uint32_t session, std::uint32_t regAddr, std::uint32_t word,
                              std::uint32_t* errorStatus) override;

protected:
    // One command to the core, as Pel_CoreComm::command sends it.
    virtual void runCommand(std::uint32_t session, std::uint32_t command, bool isRead, Pel_ByteBuffer& data,
                            std::uint32_t bitCount);

private:
    void checkSlave(PEL_SLAVE_REF slave) const;
    void reportErrorStatus(std::uint32_t session, std::uint32_t slaveIndex, std::uint32_t* errorStatus);

    void resetClock(std::uint32_t session);
    // Takes the slaves whose bits are set through a reset.
    void pulseReset(std::uint32_t session, Pel_ByteBuffer& chosen);
    void writeResetControl(std::uint32_t session, Pel_ByteBuffer& control);
    bool awaitReset(std::uint32_t session);

    // Cuts a burst into those that the master can count, and has `transfer(control, address, words)` move
    // each.
    template <class Word, class Transfer>
    void inBursts(PEL_SLAVE_REF slave, std::uint32_t regAddr, bool incAddr, std::span<Word> words,
                  Transfer transfer);
    void readWords(std::uint32_t session, std::uint32_t control, std::uint32_t address,
                   std::span<std::uint32_t> words);
    void writeWords(std::uint32_t session, std::uint32_t control, std::uint32_t address,
                    std::span<const std::uint32_t> words);

    void writeCommand(std::uint32_t session, std::uint32_t command, std::uint32_t value,
                      std::uint32_t bitCount);
    std::uint32_t readCommand(std::uint32_t session, std::uint32_t command, std::uint32_t bitCount);

    PEL_CORE_REF core_;
    std::uint32_t maxSlaves_;
};

}  // namespace PelRT
