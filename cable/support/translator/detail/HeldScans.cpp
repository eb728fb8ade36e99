#include "cable/support/translator/detail/HeldScans.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "platform/bytes/BitCopy.h"

namespace translator {
namespace {

using enum DsvfRecord;
using Field = std::optional<SparseValue> ScanFields::*;

// One field of header, body and trailer in a row; where a statement lacks it, bits of the given level.
SparseValue joined(const ScanRegister& scan, Field field, bool levelOfBody, bool levelAround) {
    SparseValue value;
    for (const ScanFields* part : {&scan.header, &scan.body, &scan.trailer}) {
        const bool level = part == &scan.body ? levelOfBody : levelAround;
        value.append(part->*field ? *(part->*field) : SparseValue(part->length, level));
    }
    return value;
}

// Mostly that is the statement's own, which isn't copied; otherwise it is put together in `room`.
const SparseValue& tdiOf(const ScanRegister& scan, SparseValue& room) {
    if (scan.length() == scan.body.length && !scan.body.smask) return *scan.body.tdi;
    room = joined(scan, &ScanFields::tdi, true, true);
    if (scan.body.smask) room &= joined(scan, &ScanFields::smask, true, true);
    return room;
}

}  // namespace

void HeldScans::release(Wait wait) {
    const std::optional<Kind> kind = std::exchange(held_, std::nullopt);
    if (kind == Kind::Instruction) writeInstruction(wait);
    if (kind == Kind::Data) writeData(wait);
    if (!kind) return;
    followScan(kind == Kind::Instruction ? endIr_ : endDr_);
    if (endsInReset(*kind) && !options_.isForVersion2) writeState(STATE_TEST_LOGIC_RESET);
}

// A player waits in Run-Test/Idle.
void HeldScans::followScan(TAP_STATE endState) {
    state_ = runCount_.value_or(0) == 0 ? endState : STATE_RUN_TEST_IDLE;
}

void HeldScans::writeRunCount(std::uint32_t count) {
    if (runCount_ != count) writer_.number(DRUNTEST, count);
    runCount_ = count;
}

void HeldScans::writeEmptyScan() {
    writer_.emptyScan();
    size_ = 0;
    followScan(state_);
}

// A player knows only two of the end states.
void HeldScans::setEndState(Kind kind, TAP_STATE state) {
    (kind == Kind::Instruction ? resetsBehindIr_ : resetsBehindDr_) = state == STATE_TEST_LOGIC_RESET;
    if (!options_.writesEndStates) return;
    const bool pauses = state != STATE_RUN_TEST_IDLE;
    writer_.number(kind == Kind::Instruction ? DENDIR : DENDDR, pauses);
    if (kind == Kind::Instruction) endIr_ = pauses ? STATE_PAUSE_IR : state;
    if (kind == Kind::Data) endDr_ = pauses ? STATE_PAUSE_DR : state;
}

void HeldScans::writeWait(TAP_STATE state, TAP_STATE endState, std::uint32_t count) {
    writer_.wait(state, endState, count);
    state_ = endState;
}

void HeldScans::writeState(TAP_STATE state) {
    const bool isExit = state == STATE_EXIT2_DR || state == STATE_EXIT2_IR;
    const bool isUpdate = state == STATE_UPDATE_DR || state == STATE_UPDATE_IR;
    const bool skipsExit = isExit && DorCommNS::stateAfter(state_, true) != state;
    const bool skipsUpdate = std::exchange(hasSkippedExit_, skipsExit) && isUpdate;
    if (skipsExit || skipsUpdate) return;
    writer_.number(DSTATE, static_cast<std::uint32_t>(state));
    state_ = state;
}

void HeldScans::writeInstruction(Wait wait) {
    endWait(wait);
    SparseValue room;
    warnOfLength(instruction_.length());
    writer_.instruction(tdiOf(instruction_, room));
    if (options_.isForVersion2 && runCount_ != 0) writeEmptyScan();
}

void HeldScans::writeData(Wait wait) {
    constexpr std::uint32_t kLongestScan = std::numeric_limits<std::uint32_t>::max();
    if (data_.length() > kLongestScan) {
        report_.error("[%s] range[%ld <= %ld <= %ld]", "SDR length", 1, data_.length(),
                      std::uint64_t{kLongestScan});
    }
    SparseValue room;
    const SparseValue& tdi = tdiOf(data_, room);
    std::optional<SparseValue> expected;
    if (data_.body.tdo && !options_.skipsTdoTests) expected = joined(data_, &ScanFields::tdo, false, false);
    if (isSplit()) {
        writeInPieces(tdi, expected ? &*expected : nullptr);
    } else {
        writeWhole(tdi, expected ? &*expected : nullptr, wait);
    }
}

void HeldScans::writeWhole(const SparseValue& tdi, const SparseValue* expected, Wait wait) {
    const bool hasNewSize = tdi.size() != size_;
    if (hasNewSize) writeSize(tdi.size());
    writeMask(expected != nullptr, hasNewSize);
    endWait(wait);
    if (expected) {
        writer_.values(DSDRTDO, tdi, expected);
    } else if (options_.usesDsdr) {
        writer_.values(DSDR, tdi);
    } else {
        writer_.uncomparedScan(tdi);
    }
}

void HeldScans::writeInPieces(const SparseValue& tdi, const SparseValue* expected) {
    const auto pieceLength = static_cast<std::uint64_t>(options_.recordLength);
    writeSize(pieceLength);
    writeRunCount(0);
    for (std::uint64_t done = 0; done < tdi.size(); done += pieceLength) {
        const std::uint64_t length = std::min(pieceLength, tdi.size() - done);
        const bool isFirst = done == 0, isLast = done + length == tdi.size();
        if (length != pieceLength) writeSize(length);
        if (expected) {
            const DorCommNS::ScanValue answer = expected->slice(done, length);
            writer_.piece(isFirst  ? DSDRTDOB
                          : isLast ? DSDRTDOE
                                   : DSDRTDOC,
                          tdi.slice(done, length), &answer);
        } else {
            writer_.piece(isFirst ? DSDRB : isLast ? DSDRE : DSDRC, tdi.slice(done, length), nullptr);
        }
    }
}

void HeldScans::writeMask(bool compares, bool hasNewSize) {
    if (compares) {
        SparseValue mask = joined(data_, &ScanFields::mask, true, false);
        if (mask != mask_) writer_.values(DTDOMASK, mask);
        mask_ = std::move(mask);
    } else if (mask_ || hasNewSize) {
        mask_.reset();
        writer_.emptyMask(size_);
    }
}

void HeldScans::warnOfLength(std::uint64_t bits) {
    if (platform::bytesOfBits(bits) <= DorCommNS::kLongestDsvfValue ||
        std::exchange(hasWarnedOfLength_, true))
        return;
    report_.warning(
        "A player refuses more than %ld bytes at once. Data scans are split by the option -fpga, or by "
        "device_type=fpga.",
        DorCommNS::kLongestDsvfValue);
}

void HeldScans::writeSize(std::uint64_t bits) {
    warnOfLength(bits);
    writer_.number(DSDRSIZE, static_cast<std::uint32_t>(bits));
    size_ = bits;
}

void HeldScans::endWait(Wait wait) {
    if (wait == Wait::EndsUnlessAsked && !isWaitAsked_) writeRunCount(0);
}

}  // namespace translator
