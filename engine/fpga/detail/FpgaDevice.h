#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/api/PelJtag.h"
#include "engine/fpga/Pel_IRCommand.h"
#include "engine/jtag/Sessions.h"
#include "engine/util/Pel_ByteBuffer.h"

namespace PelRT {

// One FPGA in the chain of a session, as the configuration library drives it. The session has the lock of the
// target. What fails throws Pel_AbortException after the session has been told why.
class FpgaDevice {
public:
    FpgaDevice(std::uint32_t session, std::uint32_t index) : session_(session), index_(index) {}

    std::uint32_t session() const { return session_; }
    std::uint32_t index() const { return index_; }

    // As the scan of the chain found it.
    std::uint32_t idcode() const;
    // The device's row in the family table; 0 when its code is in no device list.
    std::uint32_t algorithmId() const;
    // Lengths of the instruction registers of the whole chain. Fails when one isn't known, for then no
    // instruction reaches its device.
    std::vector<std::uint32_t> irLengths() const;
    std::uint32_t irLength() const { return irLengths()[index_]; }

    // The cable still has a connection.
    bool isReachable() const;

    // Move the TAP, then give it clocks in the new state.
    void reset(std::uint32_t clocks = 0) const;  // Test-Logic-Reset
    void idle(std::uint32_t clocks) const;       // Run-Test/Idle

    void load(std::uint32_t instruction) const;
    // Shifts into the data register that the last instruction selected, bit 0 of the buffer first.
    void write(Pel_ByteBuffer& bits, std::uint32_t exitState = PELJTAG_RUN_TEST_IDLE,
               PelJtagProgressFunc progress = nullptr) const;
    // Writes packets given as hexadecimal text in the order in which they are sent.
    void sendPackets(const std::string& script, std::uint32_t exitState = PELJTAG_RUN_TEST_IDLE) const;
    // Shifts zeros through the whole chain and stays in Shift-DR: the next shift continues the same scan.
    void clockDataRegister(std::uint32_t clocks) const;
    // What is written reaches the device behind one zero for each device nearer to TDI. This makes them a
    // multiple of `bits`, so that the device finds the words of the next write aligned.
    void alignDataRegister(std::uint32_t bits) const;
    // Fails unless instructions can reach the device, and data that are aligned if they are. To be asked
    // ahead of a series of writes: its first half, in a vector file, would leave the player with a dead
    // device.
    void requireAccess(bool aligns) const;

    // A message to the session.
    void tell(PelJtagMessageType type, const std::string& text) const;
    [[noreturn]] void fail(const std::string& text) const;

protected:
    std::uint32_t shiftable(std::uint64_t bitCount) const;

private:
    std::uint32_t chainLength() const;
    void shiftOut(Pel_ByteBuffer& bits, std::uint64_t count, std::uint32_t exitState,
                  PelJtagProgressFunc progress) const;

    std::uint32_t session_;
    std::uint32_t index_;
};

// An FPGA that can be asked. Behind a vector file there is none, so that making this object fails, before
// anything of the question is written.
class AnsweringDevice : public FpgaDevice {
public:
    AnsweringDevice(const FpgaDevice& device) : FpgaDevice(device) { requireAnswers(session()); }

    // Exchanges so many bits with the instruction registers of the whole chain.
    void exchangeInstructions(Pel_ByteBuffer& bits, std::uint32_t count) const;
    // Shifts out of the data register that `loaded`, the last instruction, has selected, bit 0 of the buffer
    // first. Fails when nobody drives the line.
    void read(std::uint32_t loaded, Pel_ByteBuffer& bits, PelJtagProgressFunc progress = nullptr) const;
    // With CFG_OUT loaded: a register of the configuration logic, whose most significant bit comes first.
    std::uint32_t readWord(std::uint32_t bits) const;
};

}  // namespace PelRT
