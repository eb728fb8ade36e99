#pragma once

#include <cstdint>
#include <span>

#include "cable/comm/CommIo.h"
#include "cable/comm/stream/ScanTranslator.h"
#include "platform/ByteReader.h"

namespace DorCommNS {

// What all real cables have in common: they turn a write into records of the command stream, and play those
// with their own pins, moves, waits and shiftBits().
class DORVEL_API StreamCable : public CommIo {
public:
    // `className` is for the trace.
    StreamCable(const char* className, CommIo* parent) : CommIo(parent), className_(className) {}

    // Knows the mode BS_READ_TDO only. Fails when the last write has captured fewer bits.
    bool read(std::uint8_t scanMode, std::uint8_t* data, int bits) override;
    bool getInfo(CableInfo& info) override { return describe(info); }
    bool waitTime(TamborNS::TAP_STATE, std::uint32_t microseconds, bool flag) override {
        return waitTime(microseconds, flag);
    }
    using CommIo::waitTime;
    void setWaitTimeAndRetries(std::uint32_t microseconds, std::uint8_t retries) override;
    // Knows the modes of boundary scan, and SS_DOWNLOAD.
    bool write(std::uint8_t scanMode, const std::uint8_t* tdi, int bits, const std::uint8_t* tdiMask,
               const std::uint8_t* tdo, int tdoBits, const std::uint8_t* tdoMask) override;
    bool startOperation(int retry) override;
    // Takes "enable_pad_bits", "set_shift_mode" and "server_name", and fails for all others.
    bool setCableOption(const char* key, const char* value) override;

    // Carries out a write of boundary scan.
    bool bsWrite(const ScanRequest& request);
    // Plays the records of a command stream (ScanRecords.h). Stops at the first one that is unknown, cut off
    // or fails.
    bool runJTAGCommands(std::span<const std::uint8_t> stream);

protected:
    // Shifts at least one bit, as the Jtp::ShiftType says; `exits` raises TMS with the last one. `tdi` is
    // null for zeros, `tdo` when nothing is read.
    virtual bool shiftBits(const std::uint8_t* tdi, std::uint8_t* tdo, int bits, int shiftType,
                           bool exits) = 0;
    virtual bool serialDownload(const std::uint8_t* data, int bits) = 0;

    ScanTranslator translator_;
    // Whether scans that start go from Run-Test/Idle to their Shift state first.
    bool navigatesBeforeShift_ = true;

private:
    struct Scan;
    struct Field {
        int bits = 0;
        Stream::Bytes data;
    };

    bool runRecord(platform::ByteReader& in, std::uint32_t& delay);
    bool applySignal(std::uint8_t signals);
    bool runScan(const Scan& scan);
    bool plainScan(const Scan& scan);
    bool fenwickProgram(const Scan& scan);
    bool programOnce(const Scan& scan, const std::uint8_t* tdi);
    bool fenwickPaddedShift(const Scan& scan);
    bool shiftInPieces(const std::uint8_t* tdi, std::uint8_t* tdo, int bits, int shiftType, bool exits);
    bool shiftAndCapture(const std::uint8_t* tdi, int bits, int shiftType, bool exits);
    bool compareCapture(int bits) const;

    const char* className_;
    Field capture_;
    Stream::Bytes shifted_;
    std::uint32_t waitTime_ = 0, baseWaitTime_ = 0;
    std::uint8_t retryLimit_ = 0;
    Stream::Bytes expected_, mask_, previousTdi_;
    Field prePad_, postPad_;
};

}  // namespace DorCommNS
