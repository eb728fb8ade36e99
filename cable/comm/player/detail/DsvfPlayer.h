#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "cable/comm/player/detail/PlayedTap.h"
#include "cable/support/vectors/DsvfRecord.h"
#include "platform/ByteReader.h"

namespace DorCommNS {

// Carries out the records of one DSVF file. None takes effect before it has been read whole.
class DsvfPlayer {
public:
    static constexpr std::uint64_t kBytesPerProgress = 32;

    struct Failure {
        const char* reason;
        std::uint64_t offset;  // of the record in the file
    };

    DsvfPlayer(Communications& cable, std::string_view records, bool printsComments)
        : tap_(cable), in_(records.data(), records.size()), printsComments_(printsComments) {}

    // Once.
    std::optional<Failure> play();

private:
    using State = TamborNS::TAP_STATE;

    void playRecord(DsvfRecord record);

    std::span<const std::uint8_t> readBytes(std::uint64_t count);
    std::uint32_t readNumber(unsigned bytes);
    ScanValue readValue(std::uint64_t bits);
    ScanValue readScanValue() { return readValue(size_); }
    State readState();
    State readEndState(State pause);
    void readComment();

    void plainScan(State shiftState, const ScanValue& tdi, State endState);
    void piece(bool isLast, bool compares);
    void comparedScan(const ScanValue& tdi);
    void steppedScans();
    void waitInState();
    void runTest(std::uint32_t microseconds);

    PlayedTap tap_;
    platform::ByteReader in_;
    bool printsComments_;

    State endIr_ = TamborNS::STATE_RUN_TEST_IDLE, endDr_ = TamborNS::STATE_RUN_TEST_IDLE;
    std::uint32_t mostRetries_ = 0;
    std::uint32_t runTestTime_ = 0;
    std::uint32_t size_ = 0;  // of data scans, in bits
    ScanValue expected_, tdoMask_, addressMask_, dataMask_;
};

}  // namespace DorCommNS
