#pragma once

#include <cstdint>
#include <optional>
#include <utility>

#include "cable/support/translator/detail/DsvfWriter.h"
#include "cable/support/translator/detail/Options.h"

namespace translator {

// What one of the statements SIR, SDR, HIR, HDR, TIR and TDR said last.
struct ScanFields {
    std::uint32_t length = 0;
    std::optional<SparseValue> tdi, tdo, mask, smask;
};

// The statements of one register. The header is shifted first.
struct ScanRegister {
    ScanFields header, body, trailer;

    std::uint64_t length() const { return std::uint64_t{header.length} + body.length + trailer.length; }
};

// Turns scans into records. SVF tells after a scan how long to wait, DSVF before it: so a scan is held back
// until the next statement is known. Sizes, masks and waits are written only when they change. The
// records that move the player go through here, too, for scans and waits leave it elsewhere than SVF says.
class HeldScans {
public:
    enum class Kind { Instruction, Data };
    // Whether a scan that no RUNTEST belongs to ends the wait of the earlier ones.
    enum class Wait { EndsUnlessAsked, Stays };

    HeldScans(const Options& options, DsvfWriter& writer, Report& report)
        : options_(options), writer_(writer), report_(report) {}

    // Not to be changed while its scan is held.
    ScanRegister& registerOf(Kind kind) { return kind == Kind::Instruction ? instruction_ : data_; }

    // While none is held.
    void hold(Kind kind) { held_ = kind; }
    bool holds(Kind kind) const { return held_ == kind; }
    // Whether a scan is held behind which a player can wait. It can't behind one that comes in pieces, nor
    // before the reset that ends one.
    bool canWait() const { return held_ && !(held_ == Kind::Data && isSplit()) && !endsInReset(*held_); }
    // Writes the held scan, if there is one.
    void release(Wait wait = Wait::EndsUnlessAsked);

    // Whether the last statement asked for a wait, which then holds for the next scan, too.
    void setWaitAsked(bool asked) { isWaitAsked_ = asked; }
    void writeRunCount(std::uint32_t count);
    void writeEmptyScan();
    // Where further scans end. While none is held.
    void setEndState(Kind kind, TAP_STATE state);
    void writeWait(TAP_STATE state, TAP_STATE endState, std::uint32_t count);
    // The way out of a Pause state is left out when the player isn't in it: it would refuse the file.
    void writeState(TAP_STATE state);

private:
    bool isSplit() const {
        return options_.splitsScans && std::cmp_greater(data_.length(), options_.recordLength);
    }
    bool endsInReset(Kind kind) const {
        return kind == Kind::Instruction ? resetsBehindIr_ : resetsBehindDr_;
    }
    void warnOfLength(std::uint64_t bits);
    void writeInstruction(Wait wait);
    void writeData(Wait wait);
    void writeWhole(const SparseValue& tdi, const SparseValue* expected, Wait wait);
    void writeInPieces(const SparseValue& tdi, const SparseValue* expected);
    void writeMask(bool compares, bool hasNewSize);
    void writeSize(std::uint64_t bits);
    void endWait(Wait wait);
    void followScan(TAP_STATE endState);

    const Options& options_;
    DsvfWriter& writer_;
    Report& report_;
    ScanRegister instruction_, data_;
    std::optional<Kind> held_;
    bool isWaitAsked_ = false;
    bool resetsBehindIr_ = false, resetsBehindDr_ = false;

    // What the player has been told.
    std::uint64_t size_ = 0;
    std::optional<std::uint32_t> runCount_;
    std::optional<SparseValue> mask_;  // none: nothing is compared
    TAP_STATE endIr_ = STATE_RUN_TEST_IDLE, endDr_ = STATE_RUN_TEST_IDLE;
    TAP_STATE state_ = STATE_TEST_LOGIC_RESET;
    bool hasWarnedOfLength_ = false;
    bool hasSkippedExit_ = false;  // with the last state, so that its Update state goes as well
};

}  // namespace translator
