/*
 * Gathers writes into scans and states into ways, and gives each to the file as one statement.
 * write() looks up what a mode begins and ends, adds the bits to openScan_ and calls putScan() of
 * the derived class once the scan is complete; openKind_ tells whether a scan is open. Calls that
 * move the chain elsewhere end the scan through endOpenScan(), and restState_ follows where the
 * statements leave the chain. openFile() clears this state, so nothing gathered for one file
 * reaches the next.
 */
#include "cable/comm/files/StatementFile.h"

#include <algorithm>
#include <utility>

#include "cable/support/vectors/SvfStates.h"
#include "foundation/portability/files/Port_File.h"

namespace DorCommNS {

using namespace TamborNS;

struct StatementFile::ModeMeaning {
    std::uint8_t mode;
    std::optional<Scan> begins;  // nothing: it goes on with the open scan
    bool ends;
};

bool StatementFile::openFile(const char* path, int portNumber, int speed) {
    closeFile();
    if (!isFileNumber(portNumber)) return false;
    const std::string name = Port::FilePath(path).text();
    const bool hasOwnName = name == kMirrorName || name.ends_with(kTemporaryEnding);
    if (!file_.open(name, portNumber == kNewFile ? ReportedFile::Start::Empty : ReportedFile::Start::AtItsEnd,
                    hasOwnName ? ReportedFile::Links::Refuse : ReportedFile::Links::Follow,
                    ReportedFile::Writers::One)) {
        return false;
    }
    remember(path, portNumber, speed);
    openKind_.reset();
    openScan_ = {};
    statePath_.clear();
    rest(STATE_RUN_TEST_IDLE);
    return true;
}

bool StatementFile::writeStatement(std::string_view text) {
    putStatement(text);
    return flush();
}

bool StatementFile::write(std::uint8_t scanMode, const std::uint8_t* tdi, int bits,
                          const std::uint8_t* tdiMask, const std::uint8_t* tdo, int tdoBits,
                          const std::uint8_t* tdoMask) {
    static constexpr ModeMeaning kModes[] = {
        {BS_CONTINUE_SCAN, std::nullopt, false},        {BS_EXIT_SCAN, std::nullopt, true},
        {BS_EXIT_SCAN_WITH_HEADER, std::nullopt, true}, {BS_START_DR_SCAN, Scan::Data, false},
        {BS_START_IR_SCAN, Scan::Instruction, false},   {BS_ATOMIC_DR_SCAN, Scan::Data, true},
        {BS_ATOMIC_IR_SCAN, Scan::Instruction, true},   {BS_START_Fenwick_PROGRAM, Scan::Data, true},
        {BS_ATOMIC_Fenwick_PROGRAM, Scan::Data, true},  {BS_START_Fenwick_VERIFY, Scan::Data, true},
        {BS_ATOMIC_Fenwick_VERIFY, Scan::Data, true},   {BS_TDR_SCAN, Scan::DataTrailer, true},
        {BS_TIR_SCAN, Scan::InstructionTrailer, true},  {BS_HDR_SCAN, Scan::DataHeader, true},
        {BS_HIR_SCAN, Scan::InstructionHeader, true},
    };
    const ModeMeaning* const meaning = std::ranges::find(kModes, scanMode, &ModeMeaning::mode);
    if (meaning == std::end(kModes) || bits < 0 || tdoBits < 0 || !isOpen()) return false;
    const ScanPiece piece{tdi, tdiMask, static_cast<std::uint64_t>(bits),
                          tdo, tdoMask, static_cast<std::uint64_t>(tdoBits)};

    // True for headers and trailers, which come after Data in the enum; an empty optional compares
    // less than any value. They are written at once and leave an open scan as it is.
    const bool isPadding = meaning->begins > Scan::Data;
    if (meaning->begins && !isPadding) endOpenScan();
    beginWrite(bits);
    if (isPadding) {
        GatheredScan padding;
        padding.add(piece);
        putScan(*meaning->begins, padding);
        return flush();
    }
    // A mode that begins a scan finds none open here, as endOpenScan() has cleared it. Later
    // pieces keep the kind of the first: a start, a continue and an exit of 8 bits each give one
    // scan of 24.
    if (!openKind_)
        openKind_ = meaning->begins.value_or(continuesInstructions_ ? Scan::Instruction : Scan::Data);
    openScan_.add(piece);
    if (scanMode == BS_CONTINUE_SCAN) continueScan(openScan_);
    if (meaning->ends) putOpenScan();
    return flush();
}

void StatementFile::putOpenScan() {
    // openKind_ is empty before putScan() runs, and openScan_ is replaced afterwards because
    // putScan() may have moved its values away.
    putScan(*std::exchange(openKind_, std::nullopt), openScan_);
    openScan_ = {};
    rest(STATE_RUN_TEST_IDLE);
}

void StatementFile::endOpenScan() {
    // A scan that was begun without bits is dropped when something interrupts it; with a mode that
    // ends it, write() puts it out even so.
    if (openKind_ && !openScan_.tdi.empty()) putOpenScan();
    openKind_.reset();
    openScan_ = {};
}

bool StatementFile::scanEndState(SCAN_MODE scanMode, TAP_STATE state) {
    if ((scanMode != SCAN_IR && scanMode != SCAN_DR) || !isStable(state)) return false;
    return writeStatement(Port::formatted("%s %s;\n", endStateKeyword(scanMode), nameOf(state)));
}

bool StatementFile::setCableOption(const char* key, const char* value) {
    if (equalWithoutCase(orEmpty(key), "set_shift_mode")) {
        continuesInstructions_ = equalWithoutCase(orEmpty(value), "shift_ir");
    }
    if (equalWithoutCase(orEmpty(key), "use_state_statement") && isTrue(value)) statePath_.clear();
    return true;
}

bool StatementFile::navigateTAP(std::uint8_t from, std::uint8_t to) {
    // A step from a state to itself lets an open scan go on, except for a reset.
    if (from != to || to == STATE_TEST_LOGIC_RESET) endOpenScan();
    rest(to == STATE_TEST_LOGIC_RESET ? STATE_TEST_LOGIC_RESET : STATE_RUN_TEST_IDLE);
    if (to == STATE_TEST_LOGIC_RESET) return writeStatement("STATE RESET;\n");
    const bool leavesReset = from == STATE_TEST_LOGIC_RESET && to == STATE_RUN_TEST_IDLE;
    // The empty statement still flushes, so the answer tells whether the file takes its text.
    return writeStatement(leavesReset ? "STATE IDLE;\n" : "");
}

bool StatementFile::gotoState(TAP_STATE state) {
    if (state < 0 || state >= kTapStateCount) return false;
    endOpenScan();
    // Unstable states only wait in statePath_; the first stable one writes them all as one STATE
    // statement and empties it.
    statePath_.append(" ").append(kSvfStateNames[state]);
    if (!isStable(state)) return flush();
    rest(state);
    return writeStatement(Port::formatted("STATE %s;\n", std::exchange(statePath_, "")));
}

void StatementFile::rest(TAP_STATE state) { restState_ = isStable(state) ? state : STATE_RUN_TEST_IDLE; }

std::string StatementFile::nameOf(TAP_STATE state) { return std::string(kSvfStateNames[state]); }

}  // namespace DorCommNS
