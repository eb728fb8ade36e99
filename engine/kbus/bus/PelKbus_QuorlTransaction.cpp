/*
 * Talks to the master core of a bus in numbered commands and builds resets, single transfers and
 * bursts from them. A transfer is three commands in a fixed order: the control word with slave and
 * length, the address with the direction, then the data. The transfer methods check address and
 * slave before they send anything, go through readWords or writeWords, and ask for the error
 * status last, if the caller wants it. Another transfer must not come between the three commands,
 * as it would replace the control word and the address.
 */
#include "engine/kbus/bus/PelKbus_QuorlTransaction.h"

#include <algorithm>
#include <numeric>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/core/Pel_Core.h"
#include "engine/core/Pel_CoreComm.h"

namespace PelRT {
namespace {

// The commands of the master, with the number of their bits and what these mean.

// Written: the strobe, a bit for each slave, and one that is set only with all others.
constexpr std::uint32_t kResetControl = 1;

constexpr std::uint32_t kMasterStatus = 2, kMasterStatusBits = 4;
constexpr std::uint32_t kResetIsDone = 1 << 1;

// Read: the bits of the whole bus, then one for each slave.
constexpr std::uint32_t kErrorStatus = 3;
// With two bits for the bus in front, slave n has its own bit at position 2 + n.
constexpr std::uint32_t kBusErrorBits = 2, kBusErrors = 0b11;

// The lowest bits count the words of a burst.
constexpr std::uint32_t kTransferControl = 4, kTransferControlBits = 29;
// Flags above the 17 bits of the count. An incrementing burst of 0x10000 words for slave 1 is
// 0x100000 | 0x40000 | 0x20000 | 0x10000, or 0x170000.
constexpr std::uint32_t kBurst = 1 << 17, kIncrement = 1 << 18, kBroadcast = 1 << 19;
constexpr std::uint32_t kSlaveShift = 20;
constexpr std::size_t kLongestBurst = 0x10000;  // the count has no room for all addresses

constexpr std::uint32_t kAddress = 5, kAddressBits = 19;
// The bit right above the 17 of an address: a write to 0x1ffff sends 0x3ffff.
constexpr std::uint32_t kIsWrite = 1 << 17;

constexpr std::uint32_t kData = 6, kWordBits = 16;
constexpr std::uint32_t kZerosBehindWrite = 2;

constexpr std::uint32_t kClock = 7, kClockControlBits = 4, kClockStatusBits = 3;
constexpr std::uint32_t kClockReset = 1 << 0;
// The clock counts as ready only with the first of these set and the second clear.
constexpr std::uint32_t kClockIsLocked = 1 << 1, kClockStands = 1 << 2;

// Bounds the wait for the clock and for a reset, so that a master that doesn't get ready ends in
// an exception and not in an endless loop.
constexpr int kMostPolls = 11;

// Where a number lies in the status word of the master core; getBusInfo gives it out as decimal
// text under this name.
struct StatusField {
    const char* name;
    std::size_t position;
    std::size_t bitCount;
};
constexpr char kClockHasReset[] = "dclk_has_reset";
constexpr StatusField kBusInfo[] = {{"period_int", 68, 10}, {"period_frc", 78, 10}, {kClockHasReset, 88, 1}};

// Zeros.
Pel_ByteBuffer bufferFor(std::size_t bitCount) {
    constexpr std::size_t kSpare = 10;  // for what a command puts around its data
    // Rounded up to whole bytes: 19 bits need 3.
    return {(bitCount + 7) / 8, kSpare, kSpare};
}

// The strobe and the bit for all slaves come on top. 6 slaves need 8 bits: the strobe at 0, the
// slaves at 1 to 6, and the one for all at 7.
std::uint32_t resetBitsFor(std::uint32_t slaves) { return slaves + 2; }

}  // namespace

std::uint32_t PelKbus_QuorlTransaction::maxSlavesOf(Pel_ByteBuffer& status) {
    // Eight bits allow at most 255 slaves, so a valid index fits the nine bits that the control
    // word has from kSlaveShift on.
    constexpr std::size_t kPosition = 60, kBitCount = 8;
    return status.getBits(kPosition, kBitCount);
}

void PelKbus_QuorlTransaction::getSlaveHandles(std::span<std::uint32_t> slaveHandles) const {
    // The handles are the slave indices themselves, and the length of the span alone decides how
    // many are written.
    std::iota(slaveHandles.begin(), slaveHandles.end(), 0u);
}

TextMap PelKbus_QuorlTransaction::getBusInfo(std::uint32_t session) {
    PEL_CORE_INFO core;
    Pel_ByteBuffer status;
    Pel_CoreComm::getCoreStatus(session, core_, &core, status, Pel_CoreComm::CORE_STATUS_WORD_BITLEN);
    // The positions in kBusInfo hold only for the status of a master, so a core of another type is
    // refused before they are used.
    if (core.core_type != Pel_Core::CORE_TYPE_KBUS) throw std::logic_error("Invalid Kbus Bus.\n");
    TextMap info;
    for (const StatusField& field : kBusInfo) {
        info[field.name] = std::to_string(status.getBits(field.position, field.bitCount));
    }
    return info;
}

void PelKbus_QuorlTransaction::getBusErrorStatus(std::uint32_t session,
                                                 std::span<std::uint32_t> errorStatus) {
    if (errorStatus.size() < maxSlaves_) {
        throw std::logic_error("errorStatusLen must equal to maximum slaves supported.\n");
    }
    Pel_ByteBuffer errors;
    runCommand(session, kErrorStatus, true, errors, kBusErrorBits + maxSlaves_);
    for (std::uint32_t slave = 0; slave < maxSlaves_; ++slave) {
        // An entry has the slave's own error in bit 2 and, the same for all slaves, those of the
        // bus in bits 0 and 1. Bus bits 01 and an error of this slave make 0b101, or 5.
        const std::uint32_t own = errors.getBits(kBusErrorBits + slave, 1);
        errorStatus[slave] = own << kBusErrorBits | errors.getBits(0, kBusErrorBits);
    }
}

void PelKbus_QuorlTransaction::resetBus(std::uint32_t session) {
    // The clock comes first and must be locked and running again before the slaves get their
    // reset. A master that reports no clock reset skips this.
    if (valueOf(getBusInfo(session), kClockHasReset) == "1") resetClock(session);
    Pel_ByteBuffer all = bufferFor(resetBitsFor(maxSlaves_));
    // Starts at 1 because bit 0 is the strobe, which pulseReset sets and clears itself.
    for (std::uint32_t bit = 1; bit < resetBitsFor(maxSlaves_); ++bit) all.setBits(bit, 1, 1);
    pulseReset(session, all);
}

void PelKbus_QuorlTransaction::resetSlave(std::uint32_t session, PEL_SLAVE_REF slave) {
    checkSlave(slave);
    Pel_ByteBuffer one = bufferFor(resetBitsFor(maxSlaves_));
    // The last bit stays 0, as it belongs to a reset of all slaves.
    one.setBits(1 + slave.slaveIndex, 1, 1);
    pulseReset(session, one);
}

std::uint32_t PelKbus_QuorlTransaction::singleSlaveRead(std::uint32_t session, PEL_SLAVE_REF slave,
                                                        std::uint32_t regAddr, std::uint32_t* errorStatus) {
    checkAddresses(regAddr, 1);
    checkSlave(slave);
    std::uint32_t word = 0;
    // A single word goes without kBurst and with a count of 0.
    readWords(session, slave.slaveIndex << kSlaveShift, regAddr, {&word, 1});
    reportErrorStatus(session, slave.slaveIndex, errorStatus);
    return word;
}

void PelKbus_QuorlTransaction::singleSlaveWrite(std::uint32_t session, PEL_SLAVE_REF slave,
                                                std::uint32_t regAddr, std::uint32_t word,
                                                std::uint32_t* errorStatus) {
    checkAddresses(regAddr, 1);
    checkSlave(slave);
    writeWords(session, slave.slaveIndex << kSlaveShift, regAddr, {&word, 1});
    reportErrorStatus(session, slave.slaveIndex, errorStatus);
}

void PelKbus_QuorlTransaction::singleSlaveReadModifyWrite(std::uint32_t session, PEL_SLAVE_REF slave,
                                                          std::uint32_t regAddr, std::uint32_t wrOrMask,
                                                          std::uint32_t wrAndMask,
                                                          std::uint32_t* errorStatus) {
    // Read and write are separate transfers, so a change that the slave makes in between is
    // overwritten. The or mask wins over the and mask: 0x00FF with and 0xFFF0, or 0x0003 gives
    // 0x00F3. The error status is asked for once, after the write.
    const std::uint32_t word = singleSlaveRead(session, slave, regAddr, nullptr);
    singleSlaveWrite(session, slave, regAddr, (word & wrAndMask) | wrOrMask, errorStatus);
}

std::uint32_t PelKbus_QuorlTransaction::singleSlaveWriteAndInspect(std::uint32_t session, PEL_SLAVE_REF slave,
                                                                   std::uint32_t regAddr, std::uint32_t word,
                                                                   std::uint32_t* errorStatus) {
    singleSlaveWrite(session, slave, regAddr, word, nullptr);
    return singleSlaveRead(session, slave, regAddr, errorStatus);
}

template <class Word, class Transfer>
void PelKbus_QuorlTransaction::inBursts(PEL_SLAVE_REF slave, std::uint32_t regAddr, bool incAddr,
                                        std::span<Word> words, Transfer transfer) {
    // Without an increment all words use the same address, so only that one is checked and their
    // number isn't limited by the address range.
    checkAddresses(regAddr, incAddr ? words.size() : 1);
    checkSlave(slave);
    const std::uint32_t control = slave.slaveIndex << kSlaveShift | kBurst | (incAddr ? kIncrement : 0);
    while (!words.empty()) {
        // All 0x20000 addresses take two bursts, from 0 and from 0x10000. The count joins the
        // control word only here, since the last burst may be shorter. An empty span sends
        // nothing.
        const auto count = static_cast<std::uint32_t>(std::min(words.size(), kLongestBurst));
        transfer(control | count, regAddr, words.first(count));
        words = words.subspan(count);
        if (incAddr) regAddr += count;
    }
}

void PelKbus_QuorlTransaction::burstSlaveRead(std::uint32_t session, PEL_SLAVE_REF slave,
                                              std::uint32_t regAddr, bool incAddr,
                                              std::span<std::uint32_t> words, std::uint32_t* errorStatus) {
    // inBursts passes on the control word, address and words of one burst at a time. The status is
    // read once, after the last of them.
    inBursts(slave, regAddr, incAddr, words, [&](auto... burst) { readWords(session, burst...); });
    reportErrorStatus(session, slave.slaveIndex, errorStatus);
}

void PelKbus_QuorlTransaction::burstSlaveWrite(std::uint32_t session, PEL_SLAVE_REF slave,
                                               std::uint32_t regAddr, bool incAddr,
                                               std::span<const std::uint32_t> words,
                                               std::uint32_t* errorStatus) {
    inBursts(slave, regAddr, incAddr, words, [&](auto... burst) { writeWords(session, burst...); });
    reportErrorStatus(session, slave.slaveIndex, errorStatus);
}

void PelKbus_QuorlTransaction::broadcastSingleWrite(std::uint32_t session, std::uint32_t regAddr,
                                                    std::uint32_t word, std::uint32_t* errorStatus) {
    checkAddresses(regAddr, 1);
    writeWords(session, kBroadcast, regAddr, {&word, 1});
    reportErrorStatus(session, 0, errorStatus);
    // Entry 0 also carries the own bit of slave 0, which doesn't speak for a write to all slaves,
    // so just the bus bits are kept: 0b101 becomes 0b001.
    if (errorStatus) *errorStatus &= kBusErrors;
}

void PelKbus_QuorlTransaction::runCommand(std::uint32_t session, std::uint32_t command, bool isRead,
                                          Pel_ByteBuffer& data, std::uint32_t bitCount) {
    Pel_CoreComm::command(session, core_, command, isRead, data, bitCount, nullptr);
}

void PelKbus_QuorlTransaction::checkSlave(PEL_SLAVE_REF slave) const {
    if (slave.slaveIndex < maxSlaves_) return;
    throw std::logic_error("Invalid slave index (Slave Index >= Maximum Slaves Supported).\n");
}

void PelKbus_QuorlTransaction::reportErrorStatus(std::uint32_t session, std::uint32_t slaveIndex,
                                                 std::uint32_t* errorStatus) {
    if (!errorStatus) return;
    // One command brings the bits of all slaves, so the list needs room for each, though a single
    // entry is used. The index is checked by then, or is 0 for a broadcast.
    std::vector<std::uint32_t> all(maxSlaves_);
    getBusErrorStatus(session, all);
    *errorStatus = all[slaveIndex];
}

void PelKbus_QuorlTransaction::resetClock(std::uint32_t session) {
    // The reset is a pulse: its bit is set and cleared again before the clock can be expected to
    // lock.
    writeCommand(session, kClock, kClockReset, kClockControlBits);
    writeCommand(session, kClock, 0, kClockControlBits);
    std::uint32_t status = 0;
    for (int poll = 0; poll < kMostPolls; ++poll) {
        // Kept beyond the loop, because the message says what the last poll still found wrong,
        // which may be both.
        status = readCommand(session, kClock, kClockStatusBits);
        if ((status & kClockIsLocked) && !(status & kClockStands)) return;
    }
    std::string message = "Kbus Master could not reset the System Clock.\n";
    if (!(status & kClockIsLocked)) message += "The System Clock is not locked.\n";
    if (status & kClockStands) message += "The System Clock is not running.\n";
    throw std::logic_error(message);
}

void PelKbus_QuorlTransaction::pulseReset(std::uint32_t session, Pel_ByteBuffer& chosen) {
    // The chosen slaves stay selected while the strobe goes up and down again.
    for (const std::uint32_t strobe : {1, 0}) {
        chosen.setBits(0, 1, strobe);
        writeResetControl(session, chosen);
    }
    const bool isDone = awaitReset(session);
    Pel_ByteBuffer none = bufferFor(resetBitsFor(maxSlaves_));
    // The selection is withdrawn before the outcome is looked at, so that this is also tried after
    // a timeout.
    writeResetControl(session, none);
    if (!isDone) throw std::logic_error("Kbus Master timed out.\n");
}

void PelKbus_QuorlTransaction::writeResetControl(std::uint32_t session, Pel_ByteBuffer& control) {
    Pel_ByteBuffer data = bufferFor(resetBitsFor(maxSlaves_));  // a write uses its data up
    // Both buffers come from bufferFor with the same number of bits, so the size of the copy fits
    // the source too. pulseReset sends its buffer twice, which is why the original has to last.
    std::copy_n(control.uPtr(), data.getSize(), data.uPtr());
    runCommand(session, kResetControl, false, data, resetBitsFor(maxSlaves_));
}

bool PelKbus_QuorlTransaction::awaitReset(std::uint32_t session) {
    for (int poll = 0; poll < kMostPolls; ++poll) {
        // There is no pause between polls; the time that each command takes is all the waiting
        // there is.
        if (readCommand(session, kMasterStatus, kMasterStatusBits) & kResetIsDone) return true;
    }
    return false;
}

void PelKbus_QuorlTransaction::readWords(std::uint32_t session, std::uint32_t control, std::uint32_t address,
                                         std::span<std::uint32_t> words) {
    writeCommand(session, kTransferControl, control, kTransferControlBits);
    writeCommand(session, kAddress, address, kAddressBits);
    const auto bitCount = static_cast<std::uint32_t>(words.size() * kWordBits);
    Pel_ByteBuffer data = bufferFor(bitCount);
    runCommand(session, kData, true, data, bitCount);
    const unsigned char* const bytes = data.uPtr();
    // The lower byte comes first: 0x34, 0x12 becomes 0x1234. The upper half of each word is set to
    // 0.
    for (std::size_t i = 0; i < words.size(); ++i) words[i] = bytes[2 * i] | bytes[2 * i + 1] << 8;
}

void PelKbus_QuorlTransaction::writeWords(std::uint32_t session, std::uint32_t control, std::uint32_t address,
                                          std::span<const std::uint32_t> words) {
    writeCommand(session, kTransferControl, control, kTransferControlBits);
    writeCommand(session, kAddress, address | kIsWrite, kAddressBits);
    // One word makes 18 bits and so 3 bytes. The two bits behind the data need no code, as the
    // buffer starts out as zeros.
    const auto bitCount = static_cast<std::uint32_t>(words.size() * kWordBits + kZerosBehindWrite);
    Pel_ByteBuffer data = bufferFor(bitCount);
    unsigned char* const bytes = data.uPtr();
    for (std::size_t i = 0; i < words.size(); ++i) {
        // The casts drop what is above 16 bits: 0xABCD1234 goes out as 0x34, 0x12.
        bytes[2 * i] = static_cast<unsigned char>(words[i]);
        bytes[2 * i + 1] = static_cast<unsigned char>(words[i] >> 8);
    }
    runCommand(session, kData, false, data, bitCount);
}

void PelKbus_QuorlTransaction::writeCommand(std::uint32_t session, std::uint32_t command, std::uint32_t value,
                                            std::uint32_t bitCount) {
    Pel_ByteBuffer data = bufferFor(bitCount);
    // For the short control values, which fit the 32 bits of value; words go through writeWords
    // instead.
    data.setBits(0, bitCount, value);
    runCommand(session, command, false, data, bitCount);
}

std::uint32_t PelKbus_QuorlTransaction::readCommand(std::uint32_t session, std::uint32_t command,
                                                    std::uint32_t bitCount) {
    Pel_ByteBuffer data = bufferFor(bitCount);
    runCommand(session, command, true, data, bitCount);
    return data.getBits(0, bitCount);
}

}  // namespace PelRT
