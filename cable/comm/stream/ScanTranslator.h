#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "cable/comm/stream/ScanRecords.h"
#include "platform/Export.h"

namespace DorCommNS {

// The arguments of Communications::write that matter to a cable.
struct ScanRequest {
    std::uint8_t scanMode;
    const std::uint8_t* tdi;
    int tdiBits;
    const std::uint8_t* tdo = nullptr;
    int tdoBits = 0;
    const std::uint8_t* tdoMask = nullptr;

    int bits() const { return tdiBits != 0 ? tdiBits : tdoBits; }
};

// Turns scans into records of the command stream, and puts the headers and trailers around them that stand
// for the other devices of a chain.
class DORVEL_API ScanTranslator {
public:
    // Which pieces of data scans only read, with TDI low, whatever they are given: none, all but the last
    // piece of a scan (BS_EXIT_SCAN), or all.
    enum class ForcedReads { None, ButExits, All };

    // Whether this is a mode of boundary scan.
    static bool knows(std::uint8_t scanMode);
    // Whether the cable compares TDO with that of the request. Other modes don't look at its value.
    static bool compares(std::uint8_t scanMode);

    // The records for a request, valid until the next call. They are empty for a request that sets a header
    // or trailer. There is no result for an unknown mode, and for more bits than a record can count.
    std::optional<std::span<const std::uint8_t>> translate(const ScanRequest& request);

    // Has to hear of each move of the TAP controller: one of them may end a scan that has no last write.
    void noteMove(std::uint8_t from, std::uint8_t to);

    // Without pads, scans get neither headers nor trailers.
    void enablePads(bool areEnabled) { arePadsEnabled_ = areEnabled; }
    // Whether a scan that begins in a Shift state, with BS_CONTINUE_SCAN or BS_EXIT_SCAN, is one of the
    // instruction register.
    void setShiftsInstruction(bool isInstruction) { continuesInstruction_ = isInstruction; }
    void setForcedReads(ForcedReads reads) { forcedReads_ = reads; }

private:
    struct Pad {
        int bits = 0;
        Stream::Bytes data;
    };
    struct Pads {
        Pad header, trailer;
    };
    static constexpr std::uint8_t kNoScan = 0xFE;

    void start(const ScanRequest& request, bool isInstruction);
    void resume();
    void exit(const ScanRequest& request);
    bool appendPadded(const ScanRequest& request);
    void setPad(const ScanRequest& request);

    const Pads* padsOfLastScan(bool beginsAnew) const;
    bool counts(const Pad& pad) const { return arePadsEnabled_ && pad.bits != 0; }
    void appendPad(Stream::Kind kind, const Pad& pad);
    void appendData(Stream::Kind kind, const ScanRequest& request, bool isForcedRead);
    bool appendScan(Stream::Kind kind, int shiftType, int bits, const std::uint8_t* tdi,
                    const std::uint8_t* expected = nullptr, const std::uint8_t* mask = nullptr);

    Stream::Bytes stream_;
    Pads data_, instruction_;
    bool arePadsEnabled_ = true;
    bool continuesInstruction_ = false;
    ForcedReads forcedReads_ = ForcedReads::None;
    std::uint8_t lastMode_ = kNoScan;
    bool beganInShiftState_ = false;
};

}  // namespace DorCommNS
