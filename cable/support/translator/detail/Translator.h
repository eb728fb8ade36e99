#pragma once

#include <optional>
#include <span>
#include <string>

#include "cable/support/translator/detail/DsvfWriter.h"
#include "cable/support/translator/detail/HeldScans.h"
#include "cable/support/translator/detail/Options.h"
#include "cable/support/translator/detail/ParallelPins.h"
#include "cable/support/translator/detail/SvfTokenizer.h"

namespace translator {

// Reads the statements of SVF files and writes what a player needs to do the same.
class Translator {
public:
    // Writes the first records.
    Translator(const Options& options, DsvfWriter& writer, Report& report);

    // One file; the next one goes on where it ended.
    void translate(SvfTokenizer& tokens);
    void finish();

    bool knewAllStatements() const { return knewAllStatements_; }

private:
    using Kind = HeldScans::Kind;
    using Part = ScanFields ScanRegister::*;
    struct Statement;
    // One RUNTEST statement.
    struct Run {
        TAP_STATE state, endState;
        std::optional<double> count;
        std::optional<double> leastSeconds, mostSeconds;

        bool resets() const { return state == STATE_TEST_LOGIC_RESET || endState == STATE_TEST_LOGIC_RESET; }
    };
    struct EndState {
        Kind kind;
        TAP_STATE state;
    };

    void translateStatement();

    void scan(Kind kind);
    void padding(Kind kind, Part part);
    ScanFields readScan(bool mayBeEmpty);
    void store(ScanFields given, ScanFields& kept);

    void runTest();
    Run readRun();
    void readRunAmount(Run& run);
    void checkTimes(const Run& run);
    void waitAlone(const Run& run);
    std::uint32_t microsecondsOf(std::span<const Run> runs);
    double positive(const char* whenNegative);

    void endState(Kind kind);
    void moves();
    void moveTo(TAP_STATE state, bool isFirst);
    void enter(TAP_STATE state);
    TAP_STATE stableState(const char* whenNone);

    void frequency();
    void testReset();
    void pinMap();
    void pinLevels();

    const Options& options_;
    DsvfWriter& writer_;
    Report& report_;
    SvfTokenizer* tokens_ = nullptr;
    HeldScans scans_;
    ParallelPins pins_;

    TAP_STATE state_ = STATE_TEST_LOGIC_RESET;  // where the last STATE or RUNTEST ended
    std::optional<TAP_STATE> stateAfterScan_;   // where a scan has ended since then
    TAP_STATE endIr_ = STATE_RUN_TEST_IDLE, endDr_ = STATE_RUN_TEST_IDLE;
    TAP_STATE runState_ = STATE_RUN_TEST_IDLE, runEndState_ = STATE_RUN_TEST_IDLE;
    std::optional<EndState> deferredEnd_;
    std::optional<double> hertz_;
    bool hasNoTestReset_ = false;
    bool hasBegun_ = false;  // to clock the devices
    bool knewAllStatements_ = true;
};

}  // namespace translator
