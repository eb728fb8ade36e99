/*
 * Turns cable operations into the statements of one STAPL procedure. open() writes the
 * declarations, or takes the end off an existing program, and close() adds the closing procedures
 * and the CRC; between them all text goes through put(), which keeps crc_ in step with the file.
 * Waits and scans share the retry state: wait() may open a FOR loop and note its turns in
 * turnsOfOpenLoop_, putScan() hands a comparing scan to putCheck(), which closes the loop, and
 * endUnusedLoop() closes one that no compare has reached. previousTdi_ holds the bits that a retry
 * shifts again.
 */
#include "cable/comm/files/StaplFile.h"

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <fstream>
#include <utility>

#include "cable/comm/files/detail/AcaCompression.h"
#include "cable/support/Messages.h"
#include "foundation/portability/process/UT_TIME.h"

namespace DorCommNS {
namespace {

using namespace TamborNS;

constexpr int kLongestHarmlessShift = 16383;
constexpr std::uint32_t kLargestInteger = INT32_MAX;
// Bytes of a hexadecimal array, characters of a compressed one.
constexpr std::size_t kItemsOfLine = 72;
constexpr std::size_t kTextAtOnce = 1 << 15;

// Used as a format, with the date for its only %s. The variables I, D and X that it declares are
// the loop counter, the wait and the compare result in the statements of wait() and putCheck().
constexpr char kHeader[] = R"(NOTE "CREATOR" "Dorvel Tambor Software";
NOTE "DATE" "%s";
NOTE "STAPL_VERSION" "JESD71";
NOTE "ALG_VERSION" "1";
NOTE "DEVICE" "UNSPECIFIED";
NOTE "CHECKSUM" "UNSPECIFIED";
NOTE "IDCODE" "UNSPECIFIED";
NOTE "USERCODE" "UNSPECIFIED";
NOTE "TARGET" "UNSPECIFIED";
NOTE "STACK_DEPTH" "4";
NOTE "MAX_FREQ" "1000000";
ACTION RUN_DORVEL_PROC "Run Dorvel Procedure" = DORVEL_PROC;
DATA MAINDATA;
INTEGER I = 0;
INTEGER D = 0;
ENDDATA;
PROCEDURE DORVEL_PROC USES ADJUST_DELAY, MAINDATA;
BOOLEAN X = 0;
)";

constexpr char kStart[] = R"(IRSTOP IDLE;
DRSTOP IDLE;
STATE RESET IDLE;
)";

// Ends what the procedure may have left in force.
constexpr char kNoPadding[] = "PREIR 0;\nPREDR 0;\nPOSTIR 0;\nPOSTDR 0;\n";

// The two ways to add a quarter keep clear of overflow and of rounding.
constexpr char kTrailer[] = R"(
SUCCESS:
PRINT "Successful File Execution.";
EXIT 0;

F:
PRINT "File Execution Failure.";
EXIT 16;

ENDPROC;

DATA TMPDATA;
INTEGER TMP_DELAY;
ENDDATA;

PROCEDURE ADJUST_BIG_DELAY USES TMPDATA, MAINDATA;
TMP_DELAY = D / 100;
TMP_DELAY = TMP_DELAY * 25;
D = D + TMP_DELAY;
ENDPROC;

PROCEDURE ADJUST_SMALL_DELAY USES TMPDATA, MAINDATA;
TMP_DELAY = D * 25;
TMP_DELAY = TMP_DELAY / 100;
D = D + TMP_DELAY;
ENDPROC;

PROCEDURE ADJUST_DELAY USES MAINDATA, ADJUST_BIG_DELAY, ADJUST_SMALL_DELAY;
IF D > 2500 THEN CALL ADJUST_BIG_DELAY;
IF D <= 2500 THEN CALL ADJUST_SMALL_DELAY;
ENDPROC;

)";

// The CRC line has a fixed length, as %04X gives four digits, so the end can be found by counting
// back from the end of the file.
constexpr std::size_t kSizeOfEnd = sizeof kTrailer - 1 + std::string_view("CRC 0000;\n").size();

constexpr char kLongShiftWarning[] =
    "'  WARNING: This STAPL file describes a data shift of more than 16K bits\n"
    "'  which might exceed the capacity of your run-time environment.\n";

// By StatementFile::Scan.
constexpr const char* kKeywords[] = {"IRSCAN", "DRSCAN", "PREIR", "PREDR", "POSTIR", "POSTDR"};

// A player ends a comment at either.
constexpr std::string_view kLineEnds = "\r\n";

// Every line of it: whatever the text holds, none of it becomes a statement and it hides none.
std::string asComment(std::string_view text) {
    // A CR LF pair counts as one line end: "a\r\nb" becomes "' a\n' b\n". Empty text still gives
    // one empty comment line.
    std::string comment;
    do {
        const std::string_view line = text.substr(0, text.find_first_of(kLineEnds));
        comment.append("' ").append(line).append("\n");
        text.remove_prefix(line.size());
        text.remove_prefix(text.starts_with("\r\n") ? 2 : std::min<std::size_t>(1, text.size()));
    } while (!text.empty());
    return comment;
}

bool hasOnlyComments(std::string_view text, bool& isInComment) {
    for (const char c : text) {
        if (kLineEnds.find(c) != kLineEnds.npos) isInComment = false;
        if (c == '\'') isInComment = true;
        if (!isInComment && !std::isspace(static_cast<unsigned char>(c))) return false;
    }
    return true;
}

std::string asPrintStatement(std::string_view comment) {
    constexpr std::size_t kCommentMark = 2;
    comment = comment.substr(0, comment.find_first_of(std::string_view("\r\n\0", 3)));
    // The comment // Load "A" becomes PRINT " Load 'A'"; since a double quote would end the
    // string. The min() keeps substr() from throwing for a comment of one character.
    std::string text(comment.substr(std::min(kCommentMark, comment.size())));
    std::ranges::replace(text, '"', '\'');
    return "PRINT \"" + text + "\";\n";
}

}  // namespace

bool StaplFile::open(const char* path, int portNumber, int speed, MODE_TYPE, bool, bool) {
    close(false);
    if (!openFile(path, portNumber, speed)) return false;
    turnsOfOpenLoop_ = 0;
    wasInstruction_ = retriesCurrentData_ = false;
    waitsWithRetry_ = resetsWaitTime_ = true;
    crc_ = {};
    isBegun_ = false;
    if (portNumber == kAppendedFile && !continueExistingText()) {
        CABLE_MESSAGE.issueError(
            "Cannot go on with %s: it is no STAPL program with the end that this system writes.\n", path);
        // Not close(), which would add the trailer and a CRC to a text that is no such program.
        closeFile();
        return false;
    }
    // Read before writeHeader(), which sets isBegun_ in either case.
    const bool continues = isBegun_;
    writeHeader(nullptr, 0);
    return writeStatement(continues ? kNoPadding : "");
}

// Takes the end off the program in the file, if there is one.
bool StaplFile::continueExistingText() {
    std::error_code error;
    if (!std::filesystem::is_regular_file(path(), error)) return true;
    const std::uint64_t size = std::filesystem::file_size(path(), error);
    std::ifstream file(path(), std::ios::binary);
    const auto bytes = [&](std::uint64_t from, std::uint64_t count) {
        std::string text(count, '\0');
        file.seekg(static_cast<std::streamoff>(from)).read(text.data(), static_cast<std::streamsize>(count));
        return text;
    };
    isBegun_ = size >= kSizeOfEnd && bytes(size - kSizeOfEnd, kSizeOfEnd).starts_with(kTrailer);
    const std::uint64_t kept = isBegun_ ? size - kSizeOfEnd : size;
    bool isInComment = false;
    for (std::uint64_t done = 0; done < kept;) {
        const std::string block = bytes(done, std::min<std::uint64_t>(kTextAtOnce, kept - done));
        if (!file || !(isBegun_ || hasOnlyComments(block, isInComment))) return false;
        // What stays in the file is counted again, so that the final CRC covers the old text and
        // the new.
        crc_.add(block);
        done += block.size();
    }
    // A last comment without a line end would swallow the header that follows.
    if (isInComment) put("\n");
    if (isBegun_) std::filesystem::resize_file(path(), kept, error);
    return !error;
}

void StaplFile::close(bool) {
    if (!isOpen()) return;
    // The order matters: a scan that is still being gathered may close the loop with its compare,
    // and only a loop left after that is ended here.
    endOpenScan();
    endUnusedLoop();
    put(kTrailer);
    // The value is formatted before the line itself goes through put(), so it covers everything up
    // to the trailer but not the CRC line.
    writeStatement(Port::formatted("CRC %04X;\n", crc_.value()));
    closeFile();
}

bool StaplFile::waitTime(TAP_STATE state, std::uint32_t microseconds, bool) {
    rest(state);
    return wait(microseconds, Port::formatted("WAIT %s, D USEC;\n", nameOf(restState())));
}

bool StaplFile::waitTime(std::uint32_t microseconds, bool) { return wait(microseconds, "WAIT D USEC;\n"); }

bool StaplFile::waitTck(std::uint32_t count) { return wait(count, "WAIT D CYCLES;\n"); }

bool StaplFile::wait(std::uint32_t amount, const std::string& statement) {
    if (amount == 0) return flush();
    endUnusedLoop();
    // An amount above INT32_MAX is split: 3000000000 becomes a wait of 2147483647 and one of
    // 852516353. Only the last part stands inside the loop.
    for (; resetsWaitTime_ && amount > kLargestInteger; amount -= kLargestInteger) {
        put(Port::formatted("D = %lu;\n%s", kLargestInteger, statement));
    }
    // D is set in front of the FOR, so what ADJUST_DELAY adds to it lasts through the turns.
    if (resetsWaitTime_) put(Port::formatted("D = %lu;\n", amount));
    if (!wasInstruction_ && waitsWithRetry_) turnsOfOpenLoop_ = retries_;
    if (turnsOfOpenLoop_ != 0) put(Port::formatted("FOR I=1 TO %d;\n", turnsOfOpenLoop_));
    return writeStatement(statement);
}

// A FOR that no compare has ended would stay on the player's stack. It ends here, after its first turn.
void StaplFile::endUnusedLoop() {
    if (turnsOfOpenLoop_ != 0) put(Port::formatted("I=%d;\nNEXT I;\n", std::exchange(turnsOfOpenLoop_, 0)));
}

void StaplFile::writeComment(const char* text, int length) {
    put(asComment(bytesOf(text, length)));
    if (printsComments_) put(asPrintStatement(bytesOf(text, length)));
    flush();
}

bool StaplFile::writeHeader(const char* text, int length) {
    const std::string_view given = bytesOf(text, length);
    put(given);
    if (!given.empty() && !given.ends_with('\n')) put("\n");
    if (!std::exchange(isBegun_, true)) {
        const std::int64_t now = UT_TIME::Time();
        Port::StringBase<char> date;
        UT_TIME::StrFTime(&date, "%Y/%m/%d", UT_TIME::LocalTime(&now));
        put(Port::formatted(kHeader, date));
    }
    return writeStatement(kStart);
}

bool StaplFile::startOperation(int retry) {
    retries_ = retry;
    return true;
}

bool StaplFile::setCableOption(const char* key, const char* value) {
    static constexpr std::pair<std::string_view, bool StaplFile::*> kSwitches[] = {
        {"stapl_compression", &StaplFile::compresses_},
        {"wait_with_retry", &StaplFile::waitsWithRetry_},
        {"reset_wait_time", &StaplFile::resetsWaitTime_},
        {"use_current_data_for_retry", &StaplFile::retriesCurrentData_},
    };
    for (const auto& [name, member] : kSwitches) {
        if (equalWithoutCase(orEmpty(key), name)) this->*member = isTrue(value);
    }
    return StatementFile::setCableOption(key, value);
}

const char* StaplFile::getCableOption(const char* key) {
    return equalWithoutCase(orEmpty(key), "retry_in_file_output") ? "true" : kNotSupported;
}

void StaplFile::put(std::string_view text) {
    crc_.add(text);
    StatementFile::put(text);
}

void StaplFile::beginWrite(int bits) {
    wasInstruction_ = false;
    if (bits > kLongestHarmlessShift) put(kLongShiftWarning);
}

void StaplFile::putScan(Scan kind, GatheredScan& scan) {
    wasInstruction_ = kind == Scan::Instruction;
    // An empty header or trailer takes the padding away: "PREIR 0 ;" has neither comma nor array.
    const bool clearsPadding = kind > Scan::Data && scan.tdi.empty();
    put(Port::formatted(clearsPadding ? "%s %d " : "%s %d, ", kKeywords[static_cast<std::size_t>(kind)],
                        scan.tdi.size()));
    if (!scan.tdi.empty()) putArray(scan.tdi);
    if (scan.tdo) {
        put(", COMPARE ");
        putArray(*scan.tdo);
        put(", ");
        putArray(scan.tdoMask ? *scan.tdoMask : ScanValue(scan.tdo->size(), true));
        put(", X;\n");
        putCheck(scan.tdi);
    } else {
        put(scan.tdi.empty() ? ";\n" : " ;\n");
    }
    // Moved only after putCheck(), which still needs the bits of the scan before. The caller
    // discards the scan afterwards.
    if (retries_ != 0) previousTdi_ = std::move(scan.tdi);
}

void StaplFile::putCheck(const ScanValue& tdi) {
    if (retries_ != 0 && turnsOfOpenLoop_ != 0) {
        const ScanValue& repeated = retriesCurrentData_ || previousTdi_.empty() ? tdi : previousTdi_;
        put(Port::formatted("IF (!X) THEN DRSCAN %ld, ", repeated.size()));
        putArray(repeated);
        // D grows by a quarter before the next turn: 1000 becomes 1250, and 10000 becomes 12500.
        put(" ;\nIF (!X) THEN CALL ADJUST_DELAY;\n");
        put(Port::formatted("IF (X)  THEN I=%d;\nNEXT I;\n", std::exchange(turnsOfOpenLoop_, 0)));
    }
    put("IF (!X) THEN GOTO F;\n");
}

void StaplFile::putArray(const ScanValue& value) {
    const auto bytes = value.bytes();
    const std::string compressed = compresses_ ? acaCompressed(bytes) : "";
    // A character of the compressed text is weighed against a byte, which takes two hexadecimal
    // digits: 100 bytes are compressed only if that takes fewer than 100 characters, not 200.
    // Without the test of compresses_ the empty string would win.
    const bool isCompressed = compresses_ && compressed.size() < bytes.size();
    const std::size_t items = isCompressed ? compressed.size() : bytes.size();
    std::string text = isCompressed ? "@" : "$";
    for (std::size_t done = 0; done < items; done += kItemsOfLine) {
        const std::size_t count = std::min(kItemsOfLine, items - done);
        if (isCompressed) {
            text.append(compressed, done, count);
        } else {
            // The lines run from the end of the value to its start: of 100 bytes, 28 to 99 come
            // first, then 0 to 27.
            appendHexDigits(text, bytes.first(items - done).last(count));
        }
        if (count == kItemsOfLine) text += '\n';
        if (text.size() < kTextAtOnce) continue;
        put(text);
        text.clear();
    }
    put(text += '\n');
}

const char* StaplFile::endStateKeyword(SCAN_MODE scanMode) const {
    return scanMode == SCAN_IR ? "IRSTOP" : "DRSTOP";
}

}  // namespace DorCommNS
