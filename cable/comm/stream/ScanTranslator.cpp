/*
 * Turns each scan request into records of the command stream and wraps the headers and trailers
 * around its data. A scan may come in several requests, so lastMode_ remembers between calls which
 * register is being shifted and whether pads are still due: the header goes before the first
 * piece, the trailer usually behind the last. Pads are set by requests of their own and stay until
 * they are replaced. Moves of the TAP controller have to be reported through noteMove(), or a scan
 * that was begun in a Shift state could seem to go on.
 */
#include "cable/comm/stream/ScanTranslator.h"

#include <algorithm>

#include "cable/ports/Commands.h"
#include "cable/support/TamborNS.h"
#include "cable/support/bits/Bits.h"

namespace DorCommNS {

using namespace Stream;
using namespace TamborNS;

bool ScanTranslator::knows(std::uint8_t scanMode) {
    // A mode added here needs a case in translate() too. Without one it would reach the default
    // there, which takes it for a request to set a pad.
    static constexpr std::uint8_t kModes[] = {BS_START_DR_SCAN,
                                              BS_START_DR_SCAN_WITH_TRAILER,
                                              BS_START_IR_SCAN,
                                              BS_CONTINUE_SCAN,
                                              BS_EXIT_SCAN,
                                              BS_EXIT_SCAN_WITH_HEADER,
                                              BS_ATOMIC_DR_SCAN,
                                              BS_ATOMIC_IR_SCAN,
                                              BS_START_Fenwick_PROGRAM,
                                              BS_ATOMIC_Fenwick_PROGRAM,
                                              BS_START_Fenwick_VERIFY,
                                              BS_ATOMIC_Fenwick_VERIFY,
                                              BS_TDR_SCAN,
                                              BS_TIR_SCAN,
                                              BS_HDR_SCAN,
                                              BS_HIR_SCAN};
    return std::ranges::find(kModes, scanMode) != std::end(kModes);
}

bool ScanTranslator::compares(std::uint8_t scanMode) { return scanMode == BS_ATOMIC_Fenwick_VERIFY; }

std::optional<std::span<const std::uint8_t>> ScanTranslator::translate(const ScanRequest& request) {
    // Refused before anything changes, so the pads and the scan in progress stay as they were.
    if (!knows(request.scanMode) || request.tdiBits < 0 || request.tdoBits < 0) return std::nullopt;
    stream_.clear();
    // Only the kinds with a two-byte count can turn a request away. The others count in four
    // bytes, so their branches leave this true.
    bool fits = true;
    switch (request.scanMode) {
        case BS_START_DR_SCAN:
        case BS_START_DR_SCAN_WITH_TRAILER:
        case BS_ATOMIC_DR_SCAN:
            start(request, false);
            break;
        case BS_START_IR_SCAN:
        case BS_ATOMIC_IR_SCAN:
            start(request, true);
            break;
        case BS_CONTINUE_SCAN:
            resume();
            appendData(kContinue, request, forcedReads_ != ForcedReads::None);
            break;
        case BS_EXIT_SCAN:
        case BS_EXIT_SCAN_WITH_HEADER:
            exit(request);
            break;
        case BS_START_Fenwick_PROGRAM:
            fits =
                appendScan(kProgram, Jtp::kWrite, request.bits(), request.tdi, request.tdo, request.tdoMask);
            break;
        case BS_ATOMIC_Fenwick_PROGRAM:
            fits = appendScan(kProgramAndVerify, Jtp::kReadWrite, request.bits(), request.tdi);
            break;
        case BS_START_Fenwick_VERIFY:
        case BS_ATOMIC_Fenwick_VERIFY:
            fits = appendPadded(request);
            break;
        default:
            setPad(request);
    }
    // Records that were appended before the failing one may remain in stream_; the next call
    // clears them.
    if (!fits) return std::nullopt;
    return stream_;
}

// A scan from Run-Test/Idle.
void ScanTranslator::start(const ScanRequest& request, bool isInstruction) {
    lastMode_ = request.scanMode;
    beganInShiftState_ = false;
    const Pads& pads = isInstruction ? instruction_ : data_;
    const bool isAtomic = lastMode_ == BS_ATOMIC_DR_SCAN || lastMode_ == BS_ATOMIC_IR_SCAN;
    // A plain start leaves the trailer to exit(), since more data may follow.
    const bool hasTrailer = counts(pads.trailer) && (isAtomic || lastMode_ == BS_START_DR_SCAN_WITH_TRAILER);
    const bool dataExit = isAtomic && !hasTrailer;
    const Kind entering = isInstruction ? kStartIr : kStartDr;

    // With a header and a trailer, an atomic data scan becomes three records: kStartDr for the
    // header, kContinue for the data, kExit for the trailer. With the header alone it is kStartDr
    // and kExit, and without pads a single kAtomicDr.
    Kind kind = dataExit ? (isInstruction ? kAtomicIr : kAtomicDr) : entering;
    if (counts(pads.header)) {
        appendPad(entering, pads.header);
        kind = dataExit ? kExit : kContinue;
    }
    appendData(kind, request, !isInstruction && forcedReads_ != ForcedReads::None);
    // BS_START_DR_SCAN_WITH_TRAILER stays in the Shift state after its trailer, hence kContinue.
    if (hasTrailer) appendPad(isAtomic ? kExit : kContinue, pads.trailer);
}

// A scan whose Shift state the caller has gone to begins with its header, too.
void ScanTranslator::resume() {
    if (lastMode_ != kNoScan) return;
    lastMode_ = continuesInstruction_ ? BS_START_IR_SCAN : BS_START_DR_SCAN;
    beganInShiftState_ = true;
    // The pointer can't be null here, as lastMode_ has just been set to one of the two plain
    // starts. The header is kContinue because the controller is in the Shift state already.
    appendPad(kContinue, padsOfLastScan(false)->header);
}

// Going from Shift-DR to Pause-DR keeps the scan open, whereas going on to Run-Test/Idle ends it.
// The test relies on the states from Shift to Exit2 being numbered in a row for each register.
void ScanTranslator::noteMove(std::uint8_t from, std::uint8_t to) {
    const auto staysBetween = [&](int first, int last) {
        return std::min(from, to) >= first && std::max(from, to) <= last;
    };
    const bool onlyPauses =
        staysBetween(STATE_SHIFT_DR, STATE_EXIT2_DR) || staysBetween(STATE_SHIFT_IR, STATE_EXIT2_IR);
    // Only scans that resume() began are forgotten here; lastMode_ of the others stays for exit()
    // to find.
    if (beganInShiftState_ && !onlyPauses) lastMode_ = kNoScan;
}

void ScanTranslator::exit(const ScanRequest& request) {
    const bool withHeader = request.scanMode == BS_EXIT_SCAN_WITH_HEADER;
    // Has to run before the pads are looked up, because it may set lastMode_.
    if (!withHeader) resume();
    const Pads* const pads = padsOfLastScan(withHeader);
    if (pads && withHeader) appendPad(kContinue, pads->header);
    const bool hasTrailer = pads && counts(pads->trailer);
    // Only the last record may leave the Shift state. If a trailer follows, the data must
    // therefore be kContinue and the trailer kExit.
    appendData(hasTrailer ? kContinue : kExit, request, !withHeader && forcedReads_ == ForcedReads::All);
    if (hasTrailer) appendPad(kExit, pads->trailer);
    lastMode_ = kNoScan;
}

// A scan that has had its trailer already gets pads only when it begins anew, with a header.
const ScanTranslator::Pads* ScanTranslator::padsOfLastScan(bool beginsAnew) const {
    if (lastMode_ == BS_START_IR_SCAN || lastMode_ == BS_ATOMIC_IR_SCAN) return &instruction_;
    if (lastMode_ == BS_START_DR_SCAN || lastMode_ == BS_ATOMIC_DR_SCAN) return &data_;
    return lastMode_ == BS_START_DR_SCAN_WITH_TRAILER && beginsAnew ? &data_ : nullptr;
}

bool ScanTranslator::appendPadded(const ScanRequest& request) {
    const bool isCompared = compares(request.scanMode);
    // Both pads are sent even when they have no bits. The cable keeps them from record to record,
    // so an earlier pad would otherwise be shifted around this scan as well.
    return appendScan(kPrePad, Jtp::kWrite, data_.header.bits, data_.header.data.data()) &&
           appendScan(kPostPad, Jtp::kWrite, data_.trailer.bits, data_.trailer.data.data()) &&
           appendScan(isCompared ? kPaddedCompare : kPaddedShift, isCompared ? Jtp::kReadWrite : Jtp::kWrite,
                      request.bits(), request.tdi, request.tdo, request.tdoMask);
}

void ScanTranslator::setPad(const ScanRequest& request) {
    const std::uint8_t mode = request.scanMode;
    Pads& pads = mode == BS_HIR_SCAN || mode == BS_TIR_SCAN ? instruction_ : data_;
    Pad& pad = mode == BS_HIR_SCAN || mode == BS_HDR_SCAN ? pads.header : pads.trailer;
    // The bytes start as zeros, which is what a request without TDI gets. A request of 0 bits
    // removes the pad. The data is copied, as it is needed long after the caller's buffer may be
    // gone.
    pad = {request.tdiBits, Bytes(static_cast<std::size_t>(byteCount(request.tdiBits)))};
    if (request.tdi) copyBits(pad.data.data(), request.tdi, pad.bits);
}

void ScanTranslator::appendPad(Kind kind, const Pad& pad) {
    // The result can be ignored: the kinds passed here and in appendData() have four-byte counts,
    // which appendScan() never refuses.
    if (counts(pad)) appendScan(kind, Jtp::kWrite, pad.bits, pad.data.data());
}

void ScanTranslator::appendData(Kind kind, const ScanRequest& request, bool isForcedRead) {
    const bool writes = request.tdiBits != 0, reads = request.tdoBits != 0;
    // Bits for TDI alone make a write, bits for TDO alone a read, and both or neither a read and
    // write.
    const int type = writes == reads ? Jtp::kReadWrite : writes ? Jtp::kWrite : Jtp::kRead;
    // A forced read still carries its TDI bytes, because the length of a record follows from its
    // kind and count, not from its shift type. The cable leaves them unused.
    appendScan(kind, isForcedRead ? Jtp::kRead : type, request.bits(), writes ? request.tdi : nullptr);
}

// A field that isn't given is zeros.
bool ScanTranslator::appendScan(Kind kind, int shiftType, int bits, const std::uint8_t* tdi,
                                const std::uint8_t* expected, const std::uint8_t* mask) {
    // Tested before the first byte is appended, so a refused scan leaves no partial record: 65535
    // bits fit, 65536 don't.
    if (hasShortCount(kind) && bits > UINT16_MAX) return false;
    stream_.push_back(static_cast<std::uint8_t>(kind | std::uint8_t{kScan}));
    stream_.push_back(static_cast<std::uint8_t>(shiftType));
    for (int byte = 0; byte < (hasShortCount(kind) ? 2 : 4); ++byte) {
        // The low byte goes first: 258 bits become 02 01, or 02 01 00 00 with a long count.
        stream_.push_back(static_cast<std::uint8_t>(bits >> 8 * byte));
    }
    const std::uint8_t* const fields[] = {tdi, expected, mask};
    const auto size = static_cast<std::size_t>(byteCount(bits));
    // Kinds with one field drop the expected data and the mask even if they were given; a reader
    // that counted fields differently would lose its place in the stream.
    for (const std::uint8_t* const field : std::span(fields).first(fieldCount(kind))) {
        if (field) {
            stream_.insert(stream_.end(), field, field + size);
        } else {
            stream_.resize(stream_.size() + size);
        }
    }
    return true;
}

}  // namespace DorCommNS
