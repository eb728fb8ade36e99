#include "cable/support/translator/detail/Translator.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "platform/bytes/Letters.h"

namespace translator {
namespace {

using enum DsvfRecord;
using DorCommNS::isStable;
using DorCommNS::stateAfter;
using Wait = HeldScans::Wait;

constexpr double kDefaultHertz = 1e6;
// So that 1000E-6 seconds are not a little more than 1000 microseconds.
constexpr double kRounding = 1 - 1e-12;
constexpr std::int64_t kLevelOfSourceText = 2;

std::optional<TAP_STATE> stateCalled(std::string_view word) {
    const auto& names = DorCommNS::kSvfStateNames;
    const auto found = std::ranges::find_if(
        names, [word](std::string_view name) { return platform::equalWithoutCase(name, word); });
    if (found == names.end()) return std::nullopt;
    return static_cast<TAP_STATE>(found - names.begin());
}

std::string wordOf(TAP_STATE state) {
    std::string word(DorCommNS::kSvfStateNames[state]);
    std::ranges::transform(word, word.begin(), platform::lower<char>);
    return word;
}

bool isOneClockFrom(TAP_STATE from, TAP_STATE to) {
    return stateAfter(from, false) == to || stateAfter(from, true) == to;
}

struct ScanField {
    const char* word;
    const char* name;
    std::optional<SparseValue> ScanFields::*value;
};
constexpr ScanField kScanFields[] = {
    {"tdi", "TDI", &ScanFields::tdi},
    {"tdo", "TDO", &ScanFields::tdo},
    {"mask", "MASK", &ScanFields::mask},
    {"smask", "SMASK", &ScanFields::smask},
};

}  // namespace

struct Translator::Statement {
    std::string_view keyword;
    void (*translate)(Translator& self);
};

Translator::Translator(const Options& options, DsvfWriter& writer, Report& report)
    : options_(options), writer_(writer), report_(report), scans_(options, writer, report) {
    writer_.number(DREPEAT, static_cast<std::uint32_t>(options_.repeatCount));
    if (options_.version && options_.sourceLevel > 0)
        writer_.comment(options_.version->substr(0, kCommentSize));
}

void Translator::translate(SvfTokenizer& tokens) {
    tokens_ = &tokens;
    while (!tokens.atEnd()) {
        report_.goOn();
        if (tokens.take(';')) continue;
        const bool copiesSource =
            options_.sourceLevel >= kLevelOfSourceText && tokens.line() <= options_.lastSourceLine;
        if (copiesSource) tokens.beginSource(kCommentSize - 1);
        translateStatement();
        if (!copiesSource) continue;
        // A statement that looked for the next one has read on to it.
        const std::string source = tokens.source();
        writer_.comment(source.size() < kCommentSize - 1 ? source.substr(0, source.rfind(';') + 1) : source);
    }
}

void Translator::finish() {
    scans_.release();
    writer_.complete();
}

void Translator::translateStatement() {
    static constexpr Statement kStatements[] = {
        {"sdr", [](Translator& self) { self.scan(Kind::Data); }},
        {"sir", [](Translator& self) { self.scan(Kind::Instruction); }},
        {"runtest", [](Translator& self) { self.runTest(); }},
        {"hdr", [](Translator& self) { self.padding(Kind::Data, &ScanRegister::header); }},
        {"tdr", [](Translator& self) { self.padding(Kind::Data, &ScanRegister::trailer); }},
        {"hir", [](Translator& self) { self.padding(Kind::Instruction, &ScanRegister::header); }},
        {"tir", [](Translator& self) { self.padding(Kind::Instruction, &ScanRegister::trailer); }},
        {"enddr", [](Translator& self) { self.endState(Kind::Data); }},
        {"endir", [](Translator& self) { self.endState(Kind::Instruction); }},
        {"state", [](Translator& self) { self.moves(); }},
        {"frequency", [](Translator& self) { self.frequency(); }},
        {"trst", [](Translator& self) { self.testReset(); }},
        {"piomap", [](Translator& self) { self.pinMap(); }},
        {"pio", [](Translator& self) { self.pinLevels(); }},
    };
    const std::string keyword = tokens_->token();
    const auto* const statement = std::ranges::find(kStatements, keyword, &Statement::keyword);
    if (statement != std::end(kStatements)) {
        statement->translate(*this);
    } else {
        report_.warning("Unknown SVF keyword [%s]", keyword);
        tokens_->skipStatement();
        knewAllStatements_ = false;
    }
    if (keyword != "sdr" && keyword != "runtest") scans_.setWaitAsked(false);
}

void Translator::scan(Kind kind) {
    hasBegun_ = true;
    if (scans_.holds(kind)) {
        scans_.release();
        scans_.setWaitAsked(false);
    }
    store(readScan(false), scans_.registerOf(kind).body);
    scans_.release();
    scans_.hold(kind);
    if (kind == Kind::Instruction && options_.writesSirAtOnce) scans_.release(Wait::Stays);
    stateAfterScan_ = kind == Kind::Instruction ? endIr_ : endDr_;
}

void Translator::padding(Kind kind, Part part) {
    scans_.release();
    store(readScan(true), scans_.registerOf(kind).*part);
    report_.progress("Header/Trailer info combined with SIR/SDR");
}

ScanFields Translator::readScan(bool mayBeEmpty) {
    ScanFields given;
    given.length = tokens_->positiveInteger();
    if (given.length == 0 && !mayBeEmpty) report_.error("Data length must be > 0");
    while (!tokens_->atEnd() && !tokens_->comes(';')) {
        const std::string word = tokens_->token();
        const ScanField* const field = std::ranges::find(kScanFields, word, &ScanField::word);
        if (field == std::end(kScanFields)) report_.error("Invalid SDR format [%s]", word);
        if (given.*field->value) report_.error("Unknown token or %s already specified", field->name);
        given.*field->value = tokens_->hexField(given.length);
    }
    tokens_->expect(';');
    if (given.mask && given.mask->isAllZero()) given.tdo.reset();
    return given;
}

// While the length stays, a statement need only say what changes; but TDO holds for one scan.
void Translator::store(ScanFields given, ScanFields& kept) {
    if (given.length == kept.length) {
        for (const auto field : {&ScanFields::tdi, &ScanFields::mask, &ScanFields::smask}) {
            if (!(given.*field)) given.*field = std::move(kept.*field);
        }
    }
    if (given.length > 0 && !given.tdi) {
        report_.warning("TDI data required");
        report_.error("SVF rule violation");
    }
    kept = std::move(given);
}

void Translator::runTest() {
    hasBegun_ = true;
    std::vector<Run> runs;
    do {
        runs.push_back(readRun());
    } while (!options_.usesDwait && tokens_->takeKeyword("runtest"));

    // A player can wait behind the held scan, but only in Run-Test/Idle. Where it has to be reset, and where
    // there is no such scan, the wait is a record of its own.
    const bool followsScan = !options_.usesDwait && scans_.canWait();
    const auto alone = followsScan ? std::ranges::find_if(runs, &Run::resets) : runs.begin();
    if (alone != runs.begin()) {
        scans_.writeRunCount(microsecondsOf({runs.begin(), alone}));
        if (options_.runsEveryRuntest) scans_.writeEmptyScan();
        scans_.release(Wait::Stays);
        scans_.setWaitAsked(true);
    }
    for (const Run& run : std::span(alone, runs.end())) waitAlone(run);

    state_ = runEndState_;
    stateAfterScan_.reset();
    if (const auto end = std::exchange(deferredEnd_, std::nullopt)) {
        scans_.setEndState(end->kind, end->state);
        if (options_.writesEndStates) scans_.setWaitAsked(false);
    }
}

void Translator::waitAlone(const Run& run) {
    scans_.release();
    scans_.setWaitAsked(false);
    const std::uint32_t microseconds = microsecondsOf({&run, 1});
    const bool runsEmptyScan = options_.runsEveryRuntest && !options_.usesDwait && !run.resets();
    if (!options_.isForVersion2 && !runsEmptyScan)
        return scans_.writeWait(run.state, run.endState, microseconds);
    scans_.writeRunCount(microseconds);
    scans_.writeEmptyScan();
    if (options_.isForVersion2) scans_.writeRunCount(0);
}

Translator::Run Translator::readRun() {
    if (tokens_->comesWord()) runState_ = runEndState_ = stableState("invalid run state");
    if (tokens_->comes(';')) report_.error("Unsupported RUNTEST time/count format");
    Run run{runState_, runEndState_, {}, {}, {}};
    readRunAmount(run);
    if (tokens_->takeKeyword("endstate")) {
        if (!tokens_->comesWord()) report_.error("Invalid ENDSTATE");
        run.endState = runEndState_ = stableState("invalid end state");
    }
    if (tokens_->comesWord()) report_.error("Invalid RUNTEST format");
    tokens_->expect(';');
    checkTimes(run);
    return run;
}

void Translator::readRunAmount(Run& run) {
    const double amount = positive("Positive number required");
    if (!tokens_->comesKeyword("tck")) report_.warning("Delay must be in terms of TCK count");
    if (tokens_->takeKeyword("tck") || tokens_->takeKeyword("sck")) {
        run.count = amount;
        if (!tokens_->comesNumber() && !tokens_->comes('-')) return;
        run.leastSeconds = positive("Positive number expected");
    } else {
        run.leastSeconds = amount;
    }
    tokens_->expectKeyword("sec");
    if (!tokens_->takeKeyword("maximum")) return;
    if (!tokens_->comesNumber() && !tokens_->comes('-')) report_.error("Invalid RUNTEST max spec");
    run.mostSeconds = positive("Expected a positive number");
    tokens_->expectKeyword("sec");
}

void Translator::checkTimes(const Run& run) {
    if (!run.mostSeconds) return;
    if (run.mostSeconds < run.leastSeconds) {
        report_.error("Min time (%.2e) > Max time (%.2e)", *run.leastSeconds, *run.mostSeconds);
    }
    if (!run.count) return;
    if (!hertz_) report_.note("Frequency not specified, using default TCK = 1 MHz");
    hertz_ = hertz_.value_or(kDefaultHertz);
    if (const double seconds = *run.count / *hertz_; seconds > *run.mostSeconds) {
        report_.error("%.2e (Run count %.2e/%.2e Hz) > max (%.2e) sec", seconds, *run.count, *hertz_,
                      *run.mostSeconds);
    }
}

// A player takes a run count for microseconds, whatever the frequency.
std::uint32_t Translator::microsecondsOf(std::span<const Run> runs) {
    constexpr double kInSecond = 1e6;
    constexpr std::uint32_t kMost = std::numeric_limits<std::uint32_t>::max();
    const auto least = static_cast<double>(options_.leastRunCount);
    double counted = 0, missing = 0;  // what the least times need beside the counts
    for (const Run& run : runs) {
        if (run.count) counted = std::max(counted + *run.count, least);
        missing +=
            std::max(0.0, run.leastSeconds.value_or(0) * kInSecond * kRounding - run.count.value_or(0));
    }
    const double total = std::max(counted + std::ceil(missing), least);
    if (total > kMost)
        report_.error("[%s] range[%.0f <= %.0f <= %.0f]", "run count", 0.0, total, double{kMost});
    return static_cast<std::uint32_t>(total);
}

double Translator::positive(const char* whenNegative) {
    const double value = tokens_->real();
    if (value < 0) report_.error(whenNegative);
    return value;
}

void Translator::endState(Kind kind) {
    const EndState end{kind, stableState("invalid end state")};
    (kind == Kind::Instruction ? endIr_ : endDr_) = end.state;
    tokens_->expect(';');
    // The held scan has to wait for that RUNTEST, and it ends in the old state.
    if (!options_.usesDwait && tokens_->comesKeyword("runtest")) {
        deferredEnd_ = end;
        return;
    }
    scans_.release();
    scans_.setEndState(kind, end.state);
}

void Translator::moves() {
    scans_.release();
    for (bool isFirst = true; !tokens_->atEnd() && !tokens_->comes(';'); isFirst = false) {
        const std::string word = tokens_->token();
        const std::optional<TAP_STATE> state = stateCalled(word);
        if (!state) report_.error("[%s]: %s", word, "invalid path/stable state");
        moveTo(*state, isFirst);
        stateAfterScan_.reset();
    }
    tokens_->expect(';');
    if (!isStable(state_))
        report_.error("[%s]: %s", wordOf(state_), "stable state must be RESET/IDLE/DRPAUSE/IRPAUSE");
}

void Translator::moveTo(TAP_STATE state, bool isFirst) {
    const bool leavesLastScan =
        !isStable(state) && stateAfterScan_ && isOneClockFrom(*stateAfterScan_, state);
    if (leavesLastScan || isOneClockFrom(state_, state)) return enter(state);
    if (!isFirst) report_.error("Invalid pathstate from state %s", wordOf(state_));
    if (!isStable(state)) report_.error("[%s]: %s", wordOf(state), "invalid stable state");
    while (state_ != state) enter(stateAfter(state_, DorCommNS::tmsTowards(state, state_)));
}

void Translator::enter(TAP_STATE state) {
    state_ = state;
    const bool isKnownToAll = state == STATE_TEST_LOGIC_RESET || state == STATE_RUN_TEST_IDLE;
    if (!options_.isForVersion2 && (isKnownToAll || options_.writesAllStates)) scans_.writeState(state);
}

TAP_STATE Translator::stableState(const char* whenNone) {
    const std::string word = tokens_->token();
    const std::optional<TAP_STATE> state = stateCalled(word);
    if (!state || !isStable(*state)) report_.error("[%s]: %s", word, whenNone);
    return *state;
}

void Translator::frequency() {
    constexpr char kMalformed[] = "Incorrect FREQUENCY format";
    scans_.release();
    hertz_.reset();
    if (tokens_->take(';')) return;
    if (!tokens_->comesNumber() && !tokens_->comes('-')) report_.error(kMalformed);
    const double hertz = tokens_->real();
    if (!tokens_->takeKeyword("hz") || !tokens_->take(';')) report_.error(kMalformed);
    if (hertz > 0) {
        hertz_ = hertz;
    } else {
        report_.warning("Only positive real numbers allowed; TCK set to system default");
    }
}

void Translator::testReset() {
    scans_.release();
    const std::string mode = tokens_->comesWord() ? tokens_->token() : "";
    if (mode == "absent") {
        if (hasBegun_) report_.warning("ABSENT must be placed before SDR/SIR/STATE/RUNTEST/PIO");
        hasNoTestReset_ = true;
    } else if (mode != "on" && mode != "off" && mode != "z") {
        report_.warning("Unknown TRST type");
    } else if (hasNoTestReset_) {
        report_.warning("No TRSTs allowed after TRST ABSENT");
    }
    tokens_->expect(';');
}

void Translator::pinMap() {
    scans_.release();
    pins_.readMap(*tokens_, report_);
}

void Translator::pinLevels() {
    scans_.release();
    pins_.readLevels(*tokens_, report_);
}

}  // namespace translator
