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

// The two bytes in which a cable tells its version.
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
// An int that is returned is 0 for success, else kCommandFailed or kDataFailed; a bool is true for success.
// Without a port everything fails. One thread at a time.
class DORVEL_API JtpPeripheral {
public:
    static constexpr int kCommandFailed = 0x20;
    static constexpr int kDataFailed = 0x30;
    using ProgressFunction = std::uint16_t (*)(std::uint32_t total, std::uint32_t done, std::uint16_t phase);

    // The argument is a JtpAPI::ARBITER_TYPE.
    explicit JtpPeripheral(int arbiterType);
    virtual ~JtpPeripheral();

    // The peripheral deletes the port when it ends or gets another one.
    void setJtpPort(JtpPort* port) { port_.reset(port); }
    // Names the port's class, one of those that JtpAPI::CreatePort() knows.
    void setJtpPortType(const char* name) { portType_ = orEmpty(name); }

    // Opens the port and tests that the cable echoes every byte, or two of them for a fast open. The port
    // stays open when that test fails.
    bool open(const char* portName, int portNumber, bool exclusive);
    bool close(bool restore);
    // Brings an open cable into step again after another program may have used it.
    bool resume();

    // These take and free the lock of the arbiter, and fail when the peripheral was made without one.
    bool lock();
    bool unlock();

    // Moves the TAP controller from the state that setTapState() has named to `target`. getTapState() doesn't
    // change by this.
    int navigate(std::uint8_t target);
    // These let `count` cycles of the cable's clock pass, the first without and the second with clocks at
    // TCK. TDI and TMS have the levels of the option "pin_states"; with `last` TMS is high in the last cycle.
    // A wait of 0 sends what has been collected.
    int timeWait(int count, bool last);
    int clockRepeat(int count, bool last);
    // The type is a Jtp::ShiftType, the mode a Jtp::ShiftMode. A null `tdi` shifts zeros; with `last` TMS is
    // high for the last bit.
    int shift(int bitCount, const std::uint8_t* tdi, std::uint8_t* tdo, int type, int mode, bool last);
    // Writes (Jtp::kWrite) or reads (Jtp::kRead) bytes of the wide port, and reports to the progress
    // function.
    int shiftWideport(int byteCount, std::uint8_t* data, int type);

    // Reads TDO into bit 0 and the presence of the target's voltage into bit 6 of `lines`. The other
    // arguments have no effect.
    int readLine(int group, std::uint8_t* lines, std::uint8_t* = nullptr);
    // Sets TDI to the level of bit 0 and TMS to that of bit 1. TCK in bit 2 and the lines of further bits
    // only take effect while the option "buffered_mode" is off. The other arguments have no effect.
    int writeLine(int group, std::uint8_t lines, std::uint8_t = 0, std::uint8_t = 0, std::uint8_t = 0);
    // Sends a byte, which a sound connection returns with its bits in reverse order.
    int loopback(std::uint8_t value, std::uint8_t* echo);
    // Sets the frequency of the cable's clock. Which code stands for which speed depends on the cable.
    int setClock(int code);

    // These do what the JtpPort's operations of the same names do.
    int write(int count, const std::uint8_t* command, const std::uint8_t* data);
    int write(std::uint8_t command, int argumentCount, const std::uint8_t* arguments);
    int write(int length, const std::uint8_t* buffer, bool isData);
    int read(int count, const std::uint8_t* command, std::uint8_t* data);
    int read(int length, std::uint8_t* buffer, bool isData);

    int getVersion(JtpVersion& version);
    int getStatus(std::uint8_t* status);
    int nop();
    // Makes the cable drive the target's wires, or let go of them.
    int powerOn(bool on);

    void setTapState(std::uint8_t state) { tapState_ = state; }
    std::uint8_t getTapState() const { return tapState_; }

    // Unless this is 0, as at first, the cable confirms every command with a completion byte.
    void setTimeout(int seconds);
    int getTimeout() const { return timeout_; }
    // Reads the completion byte of a command, if there has to be one. False when it is missing or wrong.
    bool getCompletionCode(std::uint8_t command);
    bool isTimeout() const { return timer_.isTimeout(); }
    bool isConnected();

    // `first` receives the low byte of the register and `second` the high one. Register 9 has only a low
    // byte; `second` may be null for it.
    int readRegister(int number, std::uint8_t* first, std::uint8_t* second);
    int writeRegister(std::uint8_t value);

    int powerOnWideport(bool on);
    // With `isData` these read and write the data lines of the wide port, otherwise its control lines.
    int readLineWideport(bool isData, std::uint8_t* lines);
    int writeLineWideport(bool isData, std::uint8_t lines, std::uint8_t control);
    // Leads the clocks to the cable's own chain (in a Sorrel, that of the programming socket), or back to the
    // target.
    int selectJTAGPort(bool isOwnChain);

    void setCallbackFunction(ProgressFunction function) { progress_ = function; }
    int downloadFirmware(const char* path);
    bool isHSPort();

    // The peripheral has these options; all others go to the port:
    //   "buffered_mode"  "true" collects operations, as described above
    //   "update_cpld"    "true" makes the stream one that updates the cable's own logic
    //   "pin_states"     one raw byte of levels as writeLine() takes them; setting it answers false
    bool setOption(const char* name, const char* value);
    const char* getOption(const char* name);

    // Sends a command without arguments or answer.
    int sendCmd(std::uint8_t command);
    // Sends what has been collected, and then does what JtpPort::runCableCommand() promises.
    bool runCableCommand(std::uint8_t command, int count, std::uint8_t* stream, int captureCount,
                         std::uint8_t* captured, int checkCompletion, int extraLength,
                         const std::uint8_t* extra);
    // Sends what has been collected. False also when there was nothing.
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
