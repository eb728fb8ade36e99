#include "cable/comm/player/detail/DsvfPlayer.h"

#include <algorithm>
#include <bit>
#include <cstdio>
#include <vector>

#include "cable/support/ErrorCode.h"
#include "cable/support/ProgressInterfaceClass.h"
#include "cable/support/bits/Bits.h"
#include "platform/bytes/BitCopy.h"

namespace DorCommNS {
namespace {

using namespace TamborNS;
using enum DsvfRecord;

constexpr char kMismatch[] = "TDO mismatch";

void checkLength(std::uint64_t bits) {
    if (platform::bytesOfBits(bits) > kLongestDsvfValue) throw PlayFailure{"A value longer than 7000 bytes"};
}

// Masks outlive the size for which they were given.
ScanValue resized(const ScanValue& value, std::uint64_t bits) { return {GrowingBytes(value.bytes()), bits}; }

bool areEqualUnder(const ScanValue& mask, ScanValue one, ScanValue other) {
    return (one &= mask) == (other &= mask);
}

std::uint64_t onesOf(const ScanValue& value) {
    std::uint64_t count = 0;
    for (const std::uint8_t byte : value.bytes()) count += static_cast<unsigned>(std::popcount(byte));
    return count;
}

// The next address, with the bits of `data` in the places of the data mask's ones.
ScanValue stepped(const ScanValue& tdi, const ScanValue& addressMask, const ScanValue& dataMask,
                  const ScanValue& data) {
    std::vector<std::uint8_t> next(tdi.bytes().size());
    unsigned sum = 0;
    std::uint64_t taken = 0;
    for (std::size_t i = 0; i < next.size(); ++i) {
        sum = (sum >> 8) + tdi.bytes()[i] + addressMask.bytes()[i];
        next[i] = static_cast<std::uint8_t>(sum & ~dataMask.bytes()[i]);
        for (unsigned place = 1; place <= UINT8_MAX; place <<= 1) {
            if ((dataMask.bytes()[i] & place) != 0 && bitAt(data.bytes().data(), taken++)) next[i] |= place;
        }
    }
    return {GrowingBytes(next), tdi.size()};
}

}  // namespace

std::optional<DsvfPlayer::Failure> DsvfPlayer::play() {
    std::uint64_t offset = 0;
    try {
        takeLastError();
        tap_.moveTo(STATE_TEST_LOGIC_RESET);
        for (DsvfRecord record; (record = static_cast<DsvfRecord>(readNumber(1))) != DCOMPLETE;
             offset = in_.position()) {
            playRecord(record);
        }
        tap_.finish();
        return std::nullopt;
    } catch (const PlayFailure& failure) {
        return Failure{failure.reason, offset};
    }
}

void DsvfPlayer::playRecord(DsvfRecord record) {
    struct Meaning {
        DsvfRecord record;
        void (*play)(DsvfPlayer& self);
    };
    static constexpr Meaning kMeanings[] = {
        {DTDOMASK, [](DsvfPlayer& self) { self.tdoMask_ = self.readScanValue(); }},
        {DSIR,
         [](DsvfPlayer& self) {
             self.plainScan(STATE_SHIFT_IR, self.readValue(self.readNumber(1)), self.endIr_);
         }},
        {DSIR2,
         [](DsvfPlayer& self) {
             self.plainScan(STATE_SHIFT_IR, self.readValue(self.readNumber(2)), self.endIr_);
         }},
        {DSDR, [](DsvfPlayer& self) { self.plainScan(STATE_SHIFT_DR, self.readScanValue(), self.endDr_); }},
        {DRUNTEST, [](DsvfPlayer& self) { self.runTestTime_ = self.readNumber(4); }},
        {DREPEAT, [](DsvfPlayer& self) { self.mostRetries_ = self.readNumber(1); }},
        {DSDRSIZE, [](DsvfPlayer& self) { checkLength(self.size_ = self.readNumber(4)); }},
        {DSDRTDO,
         [](DsvfPlayer& self) {
             const ScanValue tdi = self.readScanValue();
             self.expected_ = self.readScanValue();
             self.comparedScan(tdi);
         }},
        {DMASKSET,
         [](DsvfPlayer& self) {
             self.addressMask_ = self.readScanValue();
             self.dataMask_ = self.readScanValue();
         }},
        {DSDRSTEP, [](DsvfPlayer& self) { self.steppedScans(); }},
        {DSDRB, [](DsvfPlayer& self) { self.piece(false, false); }},
        {DSDRC, [](DsvfPlayer& self) { self.piece(false, false); }},
        {DSDRE, [](DsvfPlayer& self) { self.piece(true, false); }},
        {DSDRTDOB, [](DsvfPlayer& self) { self.piece(false, true); }},
        {DSDRTDOC, [](DsvfPlayer& self) { self.piece(false, true); }},
        {DSDRTDOE, [](DsvfPlayer& self) { self.piece(true, true); }},
        {DSTATE, [](DsvfPlayer& self) { self.tap_.moveTo(self.readState()); }},
        {DENDIR, [](DsvfPlayer& self) { self.endIr_ = self.readEndState(STATE_PAUSE_IR); }},
        {DENDDR, [](DsvfPlayer& self) { self.endDr_ = self.readEndState(STATE_PAUSE_DR); }},
        {DCOMMENT, [](DsvfPlayer& self) { self.readComment(); }},
        {DWAIT, [](DsvfPlayer& self) { self.waitInState(); }},
    };
    const Meaning* const meaning = std::ranges::find(kMeanings, record, &Meaning::record);
    if (meaning == std::end(kMeanings)) throw PlayFailure{"Illegal command"};
    meaning->play(*this);
}

std::span<const std::uint8_t> DsvfPlayer::readBytes(std::uint64_t count) {
    const std::uint64_t stepsBefore = in_.position() / kBytesPerProgress;
    const auto bytes = in_.bytes(count);
    if (in_.failed()) throw PlayFailure{"The file ends before its DCOMPLETE"};
    for (auto step = stepsBefore; step < in_.position() / kBytesPerProgress; ++step)
        ProgressInterfaceClass::updateProgress();
    return bytes;
}

std::uint32_t DsvfPlayer::readNumber(unsigned bytes) {
    std::uint32_t number = 0;
    for (const std::uint8_t byte : readBytes(bytes)) number = number << 8 | byte;
    return number;
}

ScanValue DsvfPlayer::readValue(std::uint64_t bits) {
    checkLength(bits);
    GrowingBytes bytes(readBytes(platform::bytesOfBits(bits)));
    std::ranges::reverse(bytes);
    return {std::move(bytes), bits};
}

DsvfPlayer::State DsvfPlayer::readState() { return static_cast<State>(readNumber(1)); }

DsvfPlayer::State DsvfPlayer::readEndState(State pause) {
    const std::uint32_t choice = readNumber(1);
    if (choice > 1) throw PlayFailure{"Illegal state"};
    return choice == 1 ? pause : STATE_RUN_TEST_IDLE;
}

void DsvfPlayer::readComment() {
    std::string line = " ";
    while (const std::uint32_t character = readNumber(1)) line += static_cast<char>(character);
    if (printsComments_) std::puts(line.c_str());
}

void DsvfPlayer::plainScan(State shiftState, const ScanValue& tdi, State endState) {
    if (!tdi.empty()) {
        tap_.shift(shiftState, tdi, true, false);
        tap_.moveTo(endState);
    }
    runTest(runTestTime_);
}

void DsvfPlayer::piece(bool isLast, bool compares) {
    const ScanValue tdi = readScanValue();
    if (compares) expected_ = readScanValue();
    if (tdi.empty()) return;
    const ScanValue tdo = tap_.shift(STATE_SHIFT_DR, tdi, isLast, compares);
    if (isLast) tap_.moveTo(endDr_);
    if (compares && tdo != expected_) throw PlayFailure{kMismatch};
}

void DsvfPlayer::comparedScan(const ScanValue& tdi) {
    if (tdi.empty()) return runTest(runTestTime_);
    std::uint64_t time = runTestTime_;
    for (std::uint32_t retries = 0;; ++retries) {
        const ScanValue tdo = tap_.shift(STATE_SHIFT_DR, tdi, true, true);
        const bool matches = areEqualUnder(resized(tdoMask_, size_), tdo, resized(expected_, size_));
        if (!matches && time != 0 && retries < mostRetries_) {
            // One more bit spoils what was shifted in, so that the device goes on with what it did before.
            tap_.moveTo(STATE_PAUSE_DR);
            tap_.moveTo(STATE_SHIFT_DR);
            time = std::min<std::uint64_t>(time + time / 4, UINT32_MAX);
        } else {
            tap_.moveTo(endDr_);
        }
        runTest(static_cast<std::uint32_t>(time));
        if (matches) return;
        if (retries >= mostRetries_)
            throw PlayFailure{retries == 0 ? kMismatch : "TDO mismatch after all retries"};
    }
}

void DsvfPlayer::steppedScans() {
    const ScanValue addressMask = resized(addressMask_, size_), dataMask = resized(dataMask_, size_);
    ScanValue tdi = readScanValue();
    std::vector<ScanValue> steps(readNumber(1));
    for (ScanValue& data : steps) data = readValue(onesOf(dataMask));
    comparedScan(tdi);
    for (const ScanValue& data : steps) comparedScan(tdi = stepped(tdi, addressMask, dataMask, data));
}

void DsvfPlayer::waitInState() {
    const State state = readState(), endState = readState();
    const std::uint32_t microseconds = readNumber(4);
    if (tap_.state() != state) tap_.moveTo(state);
    tap_.wait(microseconds);
    if (tap_.state() != endState) tap_.moveTo(endState);
}

void DsvfPlayer::runTest(std::uint32_t microseconds) {
    if (microseconds == 0) return;
    tap_.moveTo(STATE_RUN_TEST_IDLE);
    tap_.wait(microseconds);
}

}  // namespace DorCommNS
