#pragma once

#include "cable/comm/stream/StreamCable.h"
#include "platform/Export.h"
#include "platform/ports/ParallelPort.h"

namespace DorCommNS {

// The legacy parallel cable "Tarn", whose wires are bits of the port's data and status registers. The Merl
// and Sorrel cables can be driven so, too: that is their compatibility mode.
class DORVEL_API LptCable : public StreamCable {
public:
    static constexpr char kName[] = "Tarn";
    // The speed that this cable reports, in hertz. Whoever opens a Merl or Sorrel cable with it gets the
    // compatibility mode.
    static constexpr int kSpeed = 200'000;
    static constexpr char kSorrelFile[] = "sorrel.fmwr";

    // What an open is for. Two environment variables force a purpose when they are "true":
    // DOR_TAMBOR_ENV_LPT_COMPATIBILITY_MODE and DOR_TAMBOR_ENV_LPT_PROGRAM_CABLE.
    enum class Purpose {
        Detect,         // find out whether port and cable can do ECP, as a Merl or Sorrel needs it
        Compatibility,  // drive any cable as a Tarn
        ProgramCable,   // program the logic of a Sorrel: clocks go to its own chain
    };

    explicit LptCable(CommIo* parent, Purpose purpose = Purpose::Detect);

    // Fails when it is open already. The cable has one speed, whichever is asked for.
    bool open(const char* portName, int portNumber, int speed, TamborNS::MODE_TYPE mode, bool exclusive,
              bool flag) override;
    void close(bool) override { port_ = {}; }
    bool resume(bool isPowered) override;
    bool hasEcpHardware() const { return hasEcpHardware_; }

    // These also know the modes of the wide port (SM_...), which only a Sorrel has.
    bool read(std::uint8_t scanMode, std::uint8_t* data, int bits) override;
    bool write(std::uint8_t scanMode, const std::uint8_t* tdi, int bits, const std::uint8_t* tdiMask,
               const std::uint8_t* tdo, int tdoBits, const std::uint8_t* tdoMask) override;

    bool setPin(int pin, int value) override;
    std::uint8_t readPin(int pin) override;
    bool pulsePin(int pin, int count) override;
    bool updatePins(TamborNS::MODE_TYPE, bool) override { return false; }
    using StreamCable::waitTime;
    // The host waits, and the target gets no clock.
    bool waitTime(std::uint32_t microseconds, bool flag) override;
    // Takes also what tells cables with logic of their own how to drive the target; it has no effect here.
    bool setCableOption(const char* key, const char* value) override;
    bool navigateTAP(std::uint8_t from, std::uint8_t to) override;
    bool isConnected(bool report) override;
    // Programs a Sorrel by playing kSorrelFile. Fails unless the purpose is ProgramCable.
    bool updateCable(int) override;

protected:
    bool shiftBits(const std::uint8_t* tdi, std::uint8_t* tdo, int bits, int shiftType, bool exits) override;
    bool serialDownload(const std::uint8_t* data, int bits) override;
    virtual bool smapWrite(std::uint8_t /*scanMode*/, const std::uint8_t* /*data*/, int /*bytes*/) {
        return false;
    }
    virtual bool smapRead(std::uint8_t* /*data*/, int /*bytes*/) { return false; }

    // Sets the pins to the levels with which MODE_BS or MODE_SS begins.
    bool setUpLines(TamborNS::MODE_TYPE mode);
    // Tells the user that the cable can't do the mode, and answers false.
    static bool refuseMode();

private:
    bool connect(TamborNS::MODE_TYPE mode, bool exclusive);
    bool detectCable();
    void detectController();
    bool probeEcp();
    void leaveProtocol();
    void select(bool isSelected);
    void drive(unsigned lines, bool level);
    void clock();
    bool downloadByte(std::uint8_t byte);
    bool answersProbe();
    bool finish();

    platform::ParallelPort port_;
    Purpose purpose_;
    std::uint8_t data_ = 0;  // what the data register holds
    bool hasEcpHardware_ = false;
};

}  // namespace DorCommNS
