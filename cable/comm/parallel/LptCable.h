#pragma once

#include "cable/comm/stream/StreamCable.h"
#include "platform/ports/ParallelPort.h"

namespace DorCommNS {

// The legacy parallel cable "Tarn", whose wires are bits of the port's data and status registers. The Merl
// and Sorrel cables can be driven so, too: that is their compatibility mode.
class LptCable : public StreamCable {
public:
    static constexpr char kName[] = "Tarn";
    // What it reports. Asked for, it chooses this cable where there is a better one.
    static constexpr int kSpeed = 200'000;
    static constexpr char kSorrelFile[] = "sorrel.fmwr";

    enum class Purpose {
        Detect,         // also finds out whether port and cable can do ECP
        Compatibility,  // doesn't; as with DOR_TAMBOR_ENV_LPT_COMPATIBILITY_MODE
        ProgramCable,   // clocks go to a Sorrel's own chain; as with DOR_TAMBOR_ENV_LPT_PROGRAM_CABLE
    };

    explicit LptCable(CommIo* parent, Purpose purpose = Purpose::Detect);

    // False while it is open. It has one speed, whichever is asked for.
    bool open(const char* portName, int portNumber, int speed, TamborNS::MODE_TYPE mode, bool exclusive,
              bool flag) override;
    void close(bool) override { port_ = {}; }
    bool resume(bool isPowered) override;
    bool hasEcpHardware() const { return hasEcpHardware_; }

    // With the modes of the wide port, which only a Sorrel has.
    bool read(std::uint8_t scanMode, std::uint8_t* data, int bits) override;
    bool write(std::uint8_t scanMode, const std::uint8_t* tdi, int bits, const std::uint8_t* tdiMask,
               const std::uint8_t* tdo, int tdoBits, const std::uint8_t* tdoMask) override;

    bool setPin(int pin, int value) override;
    std::uint8_t readPin(int pin) override;
    bool pulsePin(int pin, int count) override;
    bool updatePins(TamborNS::MODE_TYPE, bool) override { return false; }
    using StreamCable::waitTime;
    // On the host.
    bool waitTime(std::uint32_t microseconds, bool flag) override;
    // True also for those that it doesn't know.
    bool setCableOption(const char* key, const char* value) override;
    bool navigateTAP(std::uint8_t from, std::uint8_t to) override;
    bool isConnected(bool report) override;
    // Plays kSorrelFile. It must be open to ProgramCable.
    bool updateCable(int) override;

protected:
    bool shiftBits(const std::uint8_t* tdi, std::uint8_t* tdo, int bits, int shiftType, bool exits) override;
    bool serialDownload(const std::uint8_t* data, int bits) override;
    virtual bool smapWrite(std::uint8_t /*scanMode*/, const std::uint8_t* /*data*/, int /*bytes*/) {
        return false;
    }
    virtual bool smapRead(std::uint8_t* /*data*/, int /*bytes*/) { return false; }

    // The levels with which MODE_BS and MODE_SS begin.
    bool setUpLines(TamborNS::MODE_TYPE mode);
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
