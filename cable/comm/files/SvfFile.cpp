#include "cable/comm/files/SvfFile.h"

#include <algorithm>
#include <utility>

#include "cable/support/Messages.h"
#include "foundation/portability/files/Port_Version.h"
#include "foundation/portability/process/UT_TIME.h"

namespace DorCommNS {
namespace {

using namespace TamborNS;

// SVF allows 256 characters. A line takes another byte as long as it has no more than these.
constexpr std::size_t kFullLine = 245;

// Ends what the file that is continued may have left in force.
constexpr char kNoPadding[] = "HIR 0;\nTIR 0;\nHDR 0;\nTDR 0;\n";

// By StatementFile::Scan.
constexpr const char* kHeads[] = {"SIR %d ", "SDR %d ", "HIR %d ", "HDR %d ", "TIR %d ", "TDR %d "};

}  // namespace

bool SvfFile::open(const char* path, int portNumber, int speed, MODE_TYPE, bool, bool) {
    close(false);
    if (!openFile(path, portNumber, speed)) return false;
    kept_ = {};
    isInComment_ = false;
    runState_.reset();
    if (portNumber == kNewFile) runState_ = STATE_RUN_TEST_IDLE;
    const std::int64_t now = UT_TIME::Time();
    const std::string header = Port::formatted(
        "// Created using Dorvel Pel Software [%s - %s]\n// Date: %s\n", Port::Version::getValue("product"),
        Port::Version::getValue("version"), UT_TIME::CTime(&now));
    writeHeader(header.c_str(), static_cast<int>(header.size()));
    const bool isWritten = writeStatement(portNumber == kAppendedFile ? kNoPadding : "");
    hasNews_ = false;
    return isWritten;
}

void SvfFile::close(bool) {
    if (!isOpen()) return;
    endOpenScan();
    closeFile();
}

bool SvfFile::waitTime(TAP_STATE state, std::uint32_t microseconds, bool) {
    return runTest(state, Port::formatted("%luE-6 SEC", microseconds));
}

bool SvfFile::waitTime(std::uint32_t microseconds, bool) {
    if (microseconds == 0) return flush();
    const std::string amount = Port::formatted("%luE-6 SEC", microseconds);
    if (!writesSpiData_) return runTest(std::nullopt, amount);
    show("RUNTEST " + amount + ";\n");
    endComment();
    put(Port::formatted("WAITTIME %lu uSec;\n", microseconds));
    return flush();
}

bool SvfFile::waitTck(TAP_STATE state, std::uint32_t count) {
    return runTest(state, Port::formatted("%lu TCK", count));
}

bool SvfFile::waitTck(std::uint32_t count) {
    return count == 0 ? flush() : runTest(std::nullopt, Port::formatted("%lu TCK", count));
}

// Without a state a player goes back to the one that the last RUNTEST named.
bool SvfFile::runTest(std::optional<TAP_STATE> state, const std::string& amount) {
    if (state) rest(*state);
    const bool namesState = state || runState_ != restState();
    runState_ = restState();
    return writeStatement("RUNTEST " + (namesState ? nameOf(restState()) + ' ' : "") + amount + ";\n");
}

void SvfFile::writeComment(const char* text, int length) {
    putComment(bytesOf(text, length));
    flush();
}

bool SvfFile::writeHeader(const char* text, int length) {
    putComment(bytesOf(text, length));
    rest(STATE_RUN_TEST_IDLE);
    return writeStatement("TRST OFF;\nENDIR IDLE;\nENDDR IDLE;\nSTATE RESET;\nSTATE IDLE;\n");
}

bool SvfFile::setCableOption(const char* key, const char* value) {
    if (equalWithoutCase(orEmpty(key), "write_spi_data")) writesSpiData_ = isTrue(value);
    if (equalWithoutCase(orEmpty(key), "svf_no_freq_statement") && !isTrue(value) && isOpen()) {
        return writeStatement("FREQUENCY 1E6 HZ;\n");
    }
    return StatementFile::setCableOption(key, value);
}

void SvfFile::putComment(std::string_view text) {
    put(text);
    if (!text.empty()) isInComment_ = text.back() != '\n';
}

void SvfFile::endComment() {
    if (std::exchange(isInComment_, false)) put("\n");
}

void SvfFile::putStatement(std::string_view text) {
    if (text.empty()) return;
    hasNews_ = true;
    endComment();
    put(text);
    show(text);
}

void SvfFile::continueScan(GatheredScan& scan) {
    if (!writesSpiData_) return;
    putScan(Scan::Data, scan);
    scan = {};
}

void SvfFile::putScan(Scan kind, GatheredScan& scan) {
    KeptMasks& kept = kept_[static_cast<std::size_t>(kind)];
    const std::uint64_t length = scan.tdi.size();
    if (kept.length != length) {
        const bool mayInherit = kept.length == 0 && portNumber_ == kAppendedFile;
        kept = {length, {{}, mayInherit}, {{}, mayInherit}};
    }
    const bool repeatsMasks = scan.pieces > 1 || writesSpiData_;
    if (repeatsMasks) kept.ofTdi.last.reset();
    if (repeatsMasks || !scan.tdo) kept.ofTdo.last.reset();

    std::string line = Port::formatted(kHeads[static_cast<std::size_t>(kind)], length);
    if (length > 0) {
        putValue(line, "TDI (", scan.tdi);
        putMask(line, "SMASK (", length, std::move(scan.tdiMask), kept.ofTdi);
    }
    if (scan.tdo) {
        putValue(line, "TDO (", *scan.tdo);
        putMask(line, "MASK (", length, std::move(scan.tdoMask), kept.ofTdo);
    }
    putStatement(line += ";\n");
}

// Without a mask all bits count, which has to be said to a reader that keeps another one.
void SvfFile::putMask(std::string& line, std::string_view name, std::uint64_t length,
                      std::optional<ScanValue> mask, KeptMask& kept) {
    if (!mask && kept.hidesBits) mask.emplace(length, true);
    if (!mask || mask == kept.last) return;
    putValue(line, name, *mask);
    kept.hidesBits = *mask != ScanValue(length, true);
    kept.last = std::move(mask);
}

void SvfFile::putValue(std::string& line, std::string_view name, const ScanValue& value) {
    constexpr std::string_view kClosing = ") ";
    const auto breakLine = [&] {
        putStatement(line += '\n');
        line.clear();
    };
    line += name;
    for (auto rest = value.bytes(); !rest.empty();) {
        if (line.size() > kFullLine) breakLine();
        const std::size_t count = std::min(rest.size(), (kFullLine - line.size()) / 2 + 1);
        appendHexDigits(line, rest.last(count));
        rest = rest.first(rest.size() - count);
    }
    if (line.size() + kClosing.size() > kFullLine) breakLine();
    line += kClosing;
}

const char* SvfFile::endStateKeyword(SCAN_MODE scanMode) const {
    return scanMode == SCAN_IR ? "ENDIR" : "ENDDR";
}

void SvfFile::show(std::string_view text) const {
    if (showsStatements_) CABLE_MESSAGE.issueStatus("%s", std::string(text));
}

}  // namespace DorCommNS
