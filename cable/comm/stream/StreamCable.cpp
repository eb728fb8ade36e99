/*
 * Runs scans by interpreting the command stream: bsWrite() has the translator make records,
 * runJTAGCommands() reads them one by one, and each ends in shifts, moves, pin changes or waits of
 * the cable. What is read from TDO gathers in capture_, from which read() serves the caller
 * afterwards. Some state outlives a record on purpose: the pads, the expected data with its mask,
 * the TDI of the last programming scan and the lengthened wait time. A record of the stream may
 * thus depend on those that ran before it.
 */
#include "cable/comm/stream/StreamCable.h"

#include <algorithm>

#include "cable/ports/Commands.h"
#include "cable/support/bits/Bits.h"
#include "foundation/thread/WorkLimit.h"
#include "platform/bytes/BitCopy.h"

namespace DorCommNS {

using namespace Stream;
using namespace TamborNS;

namespace {

const char* traceWord(unsigned kind) {
    // In the order of the kinds, whose high half is the index: kExit, 0x30, gives the fourth word.
    static constexpr const char* kWords[] = {" START_DR_SCAN\n", " START_IR_SCAN\n",  " CONTINUE_SCAN\n",
                                             " EXIT_SCAN\n",     " ATOMIC_DR_SCAN\n", " ATOMIC_IR_SCAN\n"};
    if (kind < kProgram) return kWords[kind >> 4];
    return kind < kPrePad ? " ATOMIC_Fenwick_PROGRAM\n" : hasShortCount(kind) ? " PRE/POST PAD BITS\n" : "";
}

// The kinds whose last bit is clocked with the step out of the Shift state.
bool exits(unsigned kind) { return kind == kExit || kind == kAtomicDr || kind == kAtomicIr; }

Bytes copyOf(std::span<const std::uint8_t> bytes) { return {bytes.begin(), bytes.end()}; }

}  // namespace

// The spans point into the stream that is being run, so whatever is needed after the record has to
// be copied.
struct StreamCable::Scan {
    unsigned kind;
    int shiftType;
    int bits;
    std::span<const std::uint8_t> tdi = {}, expected = {}, mask = {};
};

bool StreamCable::read(std::uint8_t scanMode, std::uint8_t* data, int bits) {
    // No more bits can be had than the last write captured. A null pointer is accepted for 0 bits
    // only. Reading takes nothing away, so the same bits can be read again.
    if (scanMode != BS_READ_TDO || bits < 0 || bits > capture_.bits || (!data && bits > 0)) return false;
    copyBits(data, capture_.data.data(), bits);
    return true;
}

void StreamCable::setWaitTimeAndRetries(std::uint32_t microseconds, std::uint8_t retries) {
    trace_.print("Enter %s::setWaitTime = %lld us\n", className_, std::int64_t{microseconds});
    // fenwickProgram() lengthens waitTime_ but not baseWaitTime_, so a call here also undoes what
    // earlier retries added.
    waitTime_ = baseWaitTime_ = microseconds;
    retryLimit_ = retries;
    trace_.print("Exit %s::setWaitTime\n", className_);
}

bool StreamCable::write(std::uint8_t scanMode, const std::uint8_t* tdi, int bits, const std::uint8_t*,
                        const std::uint8_t* tdo, int tdoBits, const std::uint8_t* tdoMask) {
    if (scanMode == SS_DOWNLOAD) return bits >= 0 && (tdi || bits == 0) && serialDownload(tdi, bits);
    return ScanTranslator::knows(scanMode) && bsWrite({scanMode, tdi, bits, tdo, tdoBits, tdoMask});
}

bool StreamCable::startOperation(int retry) {
    trace_.print("Enter %s::startOperation, retry = %d\n", className_, retry);
    trace_.print("Exit %s::startOperation, status = %d\n", className_, true);
    return true;
}

bool StreamCable::setCableOption(const char* key, const char* value) {
    if (equalWithoutCase(key, "set_shift_mode")) {
        // Any other value selects the data register.
        translator_.setShiftsInstruction(equalWithoutCase(value, "shift_ir"));
    } else if (equalWithoutCase(key, "enable_pad_bits")) {
        translator_.enablePads(isTrue(value));
    } else if (equalWithoutCase(key, "server_name")) {
        serverName_ = value;
    } else {
        return false;
    }
    return true;
}

bool StreamCable::bsWrite(const ScanRequest& request) {
    trace_.print("Enter %s::bsWrite, mode = %02X.\n", className_, request.scanMode);
    const auto stream = translator_.translate(request);
    // Otherwise read() would hand out bits of an earlier scan after a refused one.
    if (!stream) capture_.bits = 0;
    // A request that only sets a pad has an empty stream and succeeds without running anything, so
    // the captured bits of the scan before stay readable.
    const bool isDone = stream && (stream->empty() || runJTAGCommands(*stream));
    trace_.print("Exit %s::bsWrite, status = %d.\n", className_, isDone);
    return isDone;
}

bool StreamCable::runJTAGCommands(std::span<const std::uint8_t> stream) {
    // Cleared once for the whole stream, so that plain scans that read in several records leave
    // their bits in one row.
    capture_.bits = 0;
    // A kRepeatWait that comes before any other wait record uses the wait time of the cable.
    std::uint32_t delay = waitTime_;
    for (platform::ByteReader in(stream); !in.complete();) {
        if (!runRecord(in, delay)) return false;
    }
    return true;
}

bool StreamCable::runRecord(platform::ByteReader& in, std::uint32_t& delay) {
    const std::uint8_t first = in.u8();
    const unsigned command = first & kCommandBits;
    if (command == kApplySignal) return applySignal(first);
    if (command == kRepeatWait) {
        trace_.print("Cmd -> Repeat Wait Microseconds\n");
        return waitTime(delay, true);
    }
    if (command == kWait || command == kSetWait) {
        // Kept by the caller's variable, so that a later kRepeatWait finds it. kSetWait changes it
        // without waiting.
        delay = in.u32();
        trace_.print("Cmd -> Wait Microseconds\n");
        trace_.print(" delay = %0ld microseconds.\n", delay);
        // Looks for a failure first, lest the cable wait for a time whose bytes were cut off.
        return !in.failed() && (command == kSetWait || waitTime(delay, true));
    }
    if (command != kScan) {
        trace_.print("Invalid runJTAGCommands command = %02X\n", first);
        return false;
    }
    // Braces evaluate their members from left to right, and the shift type does come next in the
    // stream. A first byte of 0x33 leaves 0x30, kExit, as the kind.
    Scan scan = {first - command, in.u8(), 0};
    scan.bits = hasShortCount(scan.kind) ? in.u16() : in.i32();
    const auto field = [&] { return in.bytes(static_cast<std::uint64_t>(byteCount(scan.bits))); };
    scan.tdi = field();
    if (fieldCount(scan.kind) > 1) {
        scan.expected = field();
        scan.mask = field();
    }
    // A cut record or a negative count shifts nothing, but the records in front of it have already
    // been carried out.
    return !in.failed() && scan.bits >= 0 && runScan(scan);
}

bool StreamCable::applySignal(std::uint8_t signals) {
    trace_.print("Cmd -> Apply Signal\n");
    trace_.print("value = %02X\n", signals);
    // TMS and TDI must be in place before the clock that makes the device take them.
    if (!setPin(CABLE_PIN_TMS, (signals & kTmsHigh) != 0) ||
        !setPin(CABLE_PIN_TDI, (signals & kTdiHigh) != 0) || !pulsePin(CABLE_PIN_TCK, 1)) {
        return false;
    }
    if (!(signals & kReadsTdo)) return true;
    const std::uint8_t tdo = readPin(CABLE_PIN_RD_TDO);
    // Makes room for one bit more: with 8 bits captured, it grows to two bytes and the new bit
    // becomes bit 8.
    capture_.data.resize(static_cast<std::size_t>(byteCount(capture_.bits + 1)));
    platform::copyBits(capture_.data.data(), static_cast<std::uint64_t>(capture_.bits++), &tdo, 0, 1);
    return true;
}

bool StreamCable::runScan(const Scan& scan) {
    trace_.print("Cmd -> Cmd Scan\n");
    trace_.print(" cmd mode = %02X\n", scan.kind);
    trace_.print(" scan mode = %02X.\n", scan.shiftType);
    trace_.print(" bitCount = %08ld bits\n", scan.bits);
    trace_.print("%s", traceWord(scan.kind));
    // Kinds without these fields leave the former values alone. kProgramAndVerify depends on that:
    // it is compared with what an earlier kProgram expected.
    if (fieldCount(scan.kind) > 1) {
        expected_ = copyOf(scan.expected);
        mask_ = copyOf(scan.mask);
        // Clears the mask behind the last bit. A later and longer scan may be compared with this
        // mask, and would then count those spare bits.
        if (!mask_.empty()) mask_.back() &= lastByteMask(scan.bits);
    }
    // The last bit's clock leaves the Shift state, so without a bit there can't be a whole scan.
    if (scan.bits == 0 && scan.kind != kPrePad && scan.kind != kPostPad)
        return hasShortCount(scan.kind) || !exits(scan.kind);
    switch (scan.kind) {
        case kProgram:
        case kProgramAndVerify:
            return fenwickProgram(scan);
        case kPaddedShift:
        case kPaddedCompare:
            return fenwickPaddedShift(scan);
        case kPrePad:
        case kPostPad:
            (scan.kind == kPrePad ? prePad_ : postPad_) = {scan.bits, copyOf(scan.tdi)};
            return true;
        default:
            return plainScan(scan);
    }
}

bool StreamCable::plainScan(const Scan& scan) {
    const bool startsData = scan.kind == kStartDr || scan.kind == kAtomicDr;
    const bool startsInstruction = scan.kind == kStartIr || scan.kind == kAtomicIr;
    // Only kinds that begin a scan move the controller; kContinue and kExit take it to be in the
    // Shift state. An exiting scan stops in Exit1, as no move back to Run-Test/Idle is made here.
    if (navigatesBeforeShift_ && (startsData || startsInstruction) &&
        !navigateTAP(STATE_RUN_TEST_IDLE, startsData ? STATE_SHIFT_DR : STATE_SHIFT_IR)) {
        return false;
    }
    trace_.print(" m_scanCurrentByteCount = %08ld\n", byteCount(scan.bits));
    trace_.print(scan.shiftType == Jtp::kRead ? " SHIFTING WITHOUT INPUT\n" : " SHIFTING WITH INPUT\n");
    return shiftAndCapture(scan.tdi.data(), scan.bits, scan.shiftType, exits(scan.kind));
}

// What this scan reads tells how the one before went. Until it reads as expected, that one is programmed
// again, each time for a quarter longer.
bool StreamCable::fenwickProgram(const Scan& scan) {
    // A retry shifts as many bits of the previous data as this scan has. If that was 8 bits and
    // this is 16, the second byte is filled with zeros rather than read from beyond the end.
    previousTdi_.resize(std::max(previousTdi_.size(), scan.tdi.size()));
    bool isFine = programOnce(scan, scan.tdi.data());
    for (int retries = 0; isFine && scan.kind == kProgramAndVerify && !compareCapture(scan.bits);) {
        // With a limit of 2, the third mismatch gives up; with 0, the first does.
        isFine = ++retries <= retryLimit_;
        // From a base of 100 the time grows to 125, 156, 195, 243 and 303, and then stays, being
        // above three times the base. The 64-bit product can't overflow. Later scans keep the
        // longer time.
        if (isFine && waitTime_ <= 3 * std::uint64_t{baseWaitTime_}) {
            waitTime_ += std::min(waitTime_ / 4, UINT32_MAX - waitTime_);
        }
        // The previous data goes first and then this scan's again, because only the reading of the
        // latter shows whether the former took.
        isFine = isFine && programOnce(scan, previousTdi_.data()) && programOnce(scan, scan.tdi.data());
    }
    // Replaced even after a failure, and copied because the scan's bytes belong to the stream.
    previousTdi_ = copyOf(scan.tdi);
    return isFine;
}

bool StreamCable::programOnce(const Scan& scan, const std::uint8_t* tdi) {
    // Drops the bits of the attempt before, so that the comparison starts with the first bit of
    // this one.
    capture_.bits = 0;
    return navigateTAP(STATE_RUN_TEST_IDLE, STATE_SHIFT_DR) &&
           shiftAndCapture(tdi, scan.bits, scan.shiftType, true) &&
           navigateTAP(STATE_EXIT1_DR, STATE_RUN_TEST_IDLE) && waitTime(waitTime_, true);
}

bool StreamCable::fenwickPaddedShift(const Scan& scan) {
    capture_.bits = 0;
    return navigateTAP(STATE_RUN_TEST_IDLE, STATE_SHIFT_DR) &&
           shiftAndCapture(prePad_.data.data(), prePad_.bits, Jtp::kWrite, false) &&
           shiftAndCapture(scan.tdi.data(), scan.bits, scan.shiftType, postPad_.bits == 0) &&
           shiftAndCapture(postPad_.data.data(), postPad_.bits, Jtp::kWrite, true) &&
           navigateTAP(STATE_EXIT1_DR, STATE_RUN_TEST_IDLE) &&
           (scan.kind == kPaddedShift || compareCapture(scan.bits));
}

bool StreamCable::shiftAndCapture(const std::uint8_t* tdi, int bits, int shiftType, bool exits) {
    if (bits == 0) return true;
    if (shiftType == Jtp::kWrite) return shiftInPieces(tdi, nullptr, bits, Jtp::kWrite, exits);
    // Keeps the total of captured bits within an int.
    if (bits > INT32_MAX - capture_.bits) return false;
    const bool writes = shiftType == Jtp::kReadWrite;
    // Shifted into a buffer of its own, as capture_ may end inside a byte: after 3 bits, the next
    // 8 become bits 3 to 10.
    shifted_.resize(static_cast<std::size_t>(byteCount(bits)));
    if (!shiftInPieces(writes ? tdi : nullptr, shifted_.data(), bits, writes ? Jtp::kReadWrite : Jtp::kRead,
                       exits)) {
        return false;
    }
    capture_.data.resize(static_cast<std::size_t>(byteCount(capture_.bits + bits)));
    platform::copyBits(capture_.data.data(), static_cast<std::uint64_t>(capture_.bits), shifted_.data(), 0,
                       static_cast<std::uint64_t>(bits));
    capture_.bits += bits;
    return true;
}

// No cable takes long for one of them, nor does any make its own pieces of other sizes.
bool StreamCable::shiftInPieces(const std::uint8_t* tdi, std::uint8_t* tdo, int bits, int shiftType,
                                bool exits) {
    // A multiple of 8, so each piece begins on a whole byte. 70000 bits go as 65536 and 4464, the
    // second from byte 8192, and only that one may leave the Shift state.
    constexpr int kPiece = 1 << 16;
    for (int done = 0; done < bits;) {
        // Asked before every piece, so a long scan can be stopped between two of them.
        if (!Port::WorkLimit::mayGoOn()) return false;
        const int now = std::min(bits - done, kPiece), start = done / 8;
        done += now;
        if (!shiftBits(tdi ? tdi + start : nullptr, tdo ? tdo + start : nullptr, now, shiftType,
                       exits && done == bits)) {
            return false;
        }
    }
    return true;
}

bool StreamCable::compareCapture(int bits) const {
    // Too few captured bits count as a mismatch, for instance when the record only wrote.
    if (capture_.bits < bits) return false;
    // Bytes beyond the mask aren't compared; without a mask, everything matches.
    const std::size_t size = std::min(static_cast<std::size_t>(byteCount(bits)), mask_.size());
    for (std::size_t i = 0; i < size; ++i) {
        const bool isLast = i + 1 == static_cast<std::size_t>(byteCount(bits));
        // Only bits set in the mask count: 5A read for 5B passes with a mask of FE and fails with
        // FF.
        if ((capture_.data[i] ^ expected_[i]) & mask_[i] & (isLast ? lastByteMask(bits) : 0xFF)) return false;
    }
    return true;
}

}  // namespace DorCommNS
