#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "cable/ports/Commands.h"
#include "cable/ports/JtpBitBuffer.h"
#include "cable/ports/JtpPort.h"
#include "cable/ports/JtpTimer.h"
#include "platform/Export.h"

namespace DorCommNS {

class JtpArbiter;

// As the cable sends it.
struct JtpVersion {
    std::uint8_t first = 0;
    std::uint8_t second = 0;  // the type in bits 0 to 4, the revision above
};

// The command protocol of the cables that have a controller of their own, over the port that it owns.
//
// At first every operation is a command of its own. With the option "buffered_mode" moves, clocks, waits,
// line levels and shifts that write are collected, and go out as one stream when there is no more room or
// when anything else is asked for. If that fails, so does the operation that caused it.
//
// Numbers that are answered are 0 for success, else kCommandFailed or kDataFailed; without a port
// everything fails. One thread at a time.
class DORVEL_API JtpPeripheral {
public:
    static constexpr int kCommandFailed = 0x20;
    static constexpr int kDataFailed = 0x30;
    using ProgressFunction = std::uint16_t (*)(std::uint32_t total, std::uint32_t done, std::uint16_t phase);

    // A JtpAPI::ARBITER_TYPE.
    explicit JtpPeripheral(int arbiterType);
    virtual ~JtpPeripheral();

    // Takes the port as its own.
    void setJtpPort(JtpPort* port) { port_.reset(port); }
    void setJtpPortType(const char* name) { portType_ = orEmpty(name); }

    // Opens the port and tests that the cable echoes every byte, or two of them for a fast open. The port
    // stays open when that test fails.
    bool open(const char* portName, int portNumber, bool exclusive);
    bool close(bool restore);
    // As JtpPort::resume().
    bool resume();

    // Of the arbiter; false without one.
    bool lock();
    bool unlock();

    // From the state of setTapState(), which stays as it is.
    int navigate(std::uint8_t target);
    // So many slots without and with a clock, at the levels of the option "pin_states"; `last` raises TMS in
    // the last one. A wait of 0 sends what has been collected.
    int timeWait(int count, bool last);
    int clockRepeat(int count, bool last);
    // By Jtp::ShiftType and Jtp::ShiftMode. A null `tdi` shifts zeros.
    int shift(int bitCount, const std::uint8_t* tdi, std::uint8_t* tdo, int type, int mode, bool last);
    // Jtp::kWrite or Jtp::kRead, with reports to the progress function.
    int shiftWideport(int byteCount, std::uint8_t* data, int type);

    // TDO is bit 0 and the target's voltage bit 6 of `lines`. The other arguments mean nothing.
    int readLine(int group, std::uint8_t* lines, std::uint8_t* = nullptr);
    // TDI is bit 0 and TMS bit 1; TCK in bit 2 and the further lines take effect unless it is buffered.
    int writeLine(int group, std::uint8_t lines, std::uint8_t = 0, std::uint8_t = 0, std::uint8_t = 0);
    int loopback(std::uint8_t value, std::uint8_t* echo);
    int setClock(int code);

    // Straight to the port's operations of these names.
    int write(int count, const std::uint8_t* command, const std::uint8_t* data);
    int write(std::uint8_t command, int argumentCount, const std::uint8_t* arguments);
    int write(int length, const std::uint8_t* buffer, bool isData);
    int read(int count, const std::uint8_t* command, std::uint8_t* data);
    int read(int length, std::uint8_t* buffer, bool isData);

    int getVersion(JtpVersion& version);
    int getStatus(std::uint8_t* status);
    int nop();
    // Whether the cable drives the target's wires.
    int powerOn(bool on);

    void setTapState(std::uint8_t state) { tapState_ = state; }
    std::uint8_t getTapState() const { return tapState_; }

    // While it isn't 0 the cable confirms every command with a completion byte.
    void setTimeout(int seconds);
    int getTimeout() const { return timeout_; }
    bool getCompletionCode(std::uint8_t command);
    bool isTimeout() const { return timer_.isTimeout(); }
    bool isConnected();

    // The low byte first; register 9 has no second one.
    int readRegister(int number, std::uint8_t* first, std::uint8_t* second);
    int writeRegister(std::uint8_t value);

    int powerOnWideport(bool on);
    // `isData`: the data lines of the wide port in place of its control lines.
    int readLineWideport(bool isData, std::uint8_t* lines);
    int writeLineWideport(bool isData, std::uint8_t lines, std::uint8_t control);
    // Whether clocks go to the cable's own chain.
    int selectJTAGPort(bool isOwnChain);

    void setCallbackFunction(ProgressFunction function) { progress_ = function; }
    int downloadFirmware(const char* path);
    bool isHSPort();

    // "buffered_mode"; "update_cpld", the stream for the cable's own logic; "pin_states", whose value is one
    // raw byte as writeLine takes it, and which answers false. Others go to the port.
    bool setOption(const char* name, const char* value);
    const char* getOption(const char* name);

    // A command without arguments or answer.
    int sendCmd(std::uint8_t command);
    bool runCableCommand(std::uint8_t command, int count, std::uint8_t* stream, int captureCount,
                         std::uint8_t* captured, int checkCompletion, int extraLength,
                         const std::uint8_t* extra);
    // Whether there was something collected, and it went out.
    bool flushBitBuffer2();

private:
    using Arguments = std::initializer_list<std::uint8_t>;
    struct Piece;

    bool testLoopback();
    bool flush();
    bool collect(const Slots& slots);
    std::uint8_t confirmed(unsigned command) const;
    std::uint8_t getShiftCmd(int bitCount, int type, int mode, bool last) const;
    int command(std::uint8_t command, Arguments arguments = {}, std::span<std::uint8_t> reply = {});
    bool sendCounted(std::uint8_t command, int count);
    int repeat(std::uint8_t command, int count, bool last);
    bool repeatNow(std::uint8_t command, int count, bool last);
    bool shiftCollected(const Piece& piece);
    bool shiftNow(const Piece& piece);
    bool answersInWords() const;

    JtpTimer timer_;
    JtpArbiter* arbiter_;
    std::unique_ptr<JtpPort> port_;
    std::string portType_;
    ProgressFunction progress_ = nullptr;
    bool isBuffered_ = false;
    std::unique_ptr<JtpBitBuffer> buffer_;
    std::uint8_t pinStates_ = 0;
    bool holdsLock_ = false;
    int timeout_ = 0;
    std::uint8_t tapState_;
    int shiftBitCount_;  // in place of the port's, unless 0
    bool navigatesSlowly_;
    std::vector<std::uint8_t> zeros_, answer_;
};

}  // namespace DorCommNS

extern "C" DORVEL_API DorCommNS::JtpPeripheral* create_JtpPeripheral(int arbiterType);
