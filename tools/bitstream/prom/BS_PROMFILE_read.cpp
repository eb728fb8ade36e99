// The readers of PROM files.
#include <algorithm>
#include <utility>

#include "platform/bytes/BitOrder.h"
#include "tools/bitstream/detail/Files.h"
#include "tools/bitstream/detail/Messages.h"
#include "tools/bitstream/detail/Texts.h"
#include "tools/bitstream/prom/BS_PROMFILE.h"
#include "tools/bitstream/prom/detail/Records.h"
#include "tools/bitstream/prom/detail/Runs.h"

using namespace bitimage;

namespace {

// What the numbers in the address records of an MCS file count.
constexpr std::int64_t kUpperAddressUnit = 0x10000, kSegmentUnit = 16;

// Where a file is damaged, and how.
struct Damage {
    std::uint64_t line = 0;
    const char* reason = nullptr;  // null for a sound file
};

struct RecordFormat {
    std::span<const RecordForm* const> dataForms;
    std::span<const RecordForm* const> skippedForms = {};
    bool allowsEmptyLines = false;
    bool needsEndRecord = false;  // other programs write sound EXO and TEK files without one
};

constexpr const RecordForm *kMcsForms[] = {&kMcsRecord}, *kTekForms[] = {&kTekRecord};
constexpr const RecordForm *kExoForms[] = {&kS1Record, &kS2Record}, *kExoEnds[] = {&kS9Record, &kS8Record};
constexpr RecordFormat kMcs = {.dataForms = kMcsForms, .needsEndRecord = true};
constexpr RecordFormat kTek = {.dataForms = kTekForms};
constexpr RecordFormat kExo = {.dataForms = kExoForms, .skippedForms = kExoEnds, .allowsEmptyLines = true};

const RecordForm* formOf(std::string_view line, std::span<const RecordForm* const> forms) {
    const auto found =
        std::ranges::find_if(forms, [&](const RecordForm* form) { return line.starts_with(form->lead); });
    return found == forms.end() ? nullptr : *found;
}

Damage readRecords(InputFile& in, const RecordFormat& format, BS_BITSTREAM& bits, Sequence& sequence) {
    RecordParser record;
    std::uint64_t number = 0;
    std::int64_t base = 0;
    while (const auto line = in.nextLine()) {
        ++number;
        if (line->empty() && format.allowsEmptyLines) continue;
        const RecordForm* const dataForm = formOf(*line, format.dataForms);
        const RecordForm* const form = dataForm ? dataForm : formOf(*line, format.skippedForms);
        if (!form) return {number, "the line is no record of a known kind"};
        if (const char* const reason = record.parse(*form, *line)) return {number, reason};
        if (record.type() > kLastType) return {number, "the record has an unknown type"};
        const auto upperPart = static_cast<std::uint16_t>(numberOf(record.data()));
        if (record.type() == kUpperAddress) base = upperPart * kUpperAddressUnit;
        if (record.type() == kSegment) base = upperPart * kSegmentUnit;
        if (!dataForm || record.type() != kData) continue;
        sequence.append(base + record.address(), record.data().size());
        bits.addbytes(record.data());
    }
    if (format.needsEndRecord && record.type() != kEndOfFile)
        return {number, "the file ends without its end record"};
    return {};
}

// Pairs of digits in lines of any length. A digit without a partner at the end of a line is dropped.
class PlainHexReader {
public:
    explicit PlainHexReader(BS_BITSTREAM& bits) : bits_(bits) {}

    Damage read(InputFile& in) {
        for (auto piece = in.nextPiece(); !piece.empty(); piece = in.nextPiece()) {
            if (!std::ranges::all_of(piece, [this](char c) { return take(c); })) return damage();
            bits_.addbytes(std::exchange(bytes_, {}));
        }
        if (!take('\n')) return damage();
        bits_.addbytes(bytes_);
        return {};
    }

private:
    static bool isDigit(char c) { return platform::valueOfHexDigit(c) != platform::kNoHexDigit; }

    // A pair waits for the next character: its second one may be the carriage return of a line end.
    bool take(char c) {
        const bool endsLine = c == '\n';
        if (endsLine && waiting_ > 0 && pair_[waiting_ - 1] == '\r') {
            --waiting_;
            --column_;
        }
        if (waiting_ == 2 && !decodeHex({pair_, 2}, &bytes_.emplace_back())) return false;
        if (waiting_ == 1 && endsLine && !isDigit(pair_[0])) return false;
        if (waiting_ == 2 || endsLine) waiting_ = 0;
        if (endsLine) {
            column_ = 0;
            ++line_;
        } else {
            pair_[waiting_++] = c;
            ++column_;
        }
        return true;
    }

    Damage damage() const {
        BS_MESSAGE.issueError("Illegal hex value %s in column %d.\n",
                              std::string(pair_ + isDigit(pair_[0]), pair_ + waiting_), column_);
        return {line_, "a character is no hexadecimal digit"};
    }

    BS_BITSTREAM& bits_;
    std::vector<std::uint8_t> bytes_;
    char pair_[2] = {};
    int waiting_ = 0;  // characters of the pair
    std::uint64_t line_ = 1;
    std::uint64_t column_ = 0;  // characters of the line so far
};

// Plain digits without a format. True for a failure.
bool readInto(BS_PROMFILE& file, const RecordFormat* format) {
    file.current.reset();
    InputFile in(file.filename);
    if (!in.isOpen()) return file.BS_PROMFILE::read();
    auto bits = std::make_unique<BS_BITSTREAM>();
    bits->reserve(in.remainingBytes() / 2);
    Sequence sequence;
    const Damage damage = format ? readRecords(in, *format, *bits, sequence) : PlainHexReader(*bits).read(in);
    if (in.failed()) return file.BS_PROMFILE::read();
    if (damage.reason) {
        BS_MESSAGE.issueError("Prom file %s is damaged in line %u: %s.\n", file.filename, damage.line,
                              damage.reason);
        return true;
    }
    if (const auto& move = sequence.firstMove()) {
        BS_MESSAGE.issueWarning(
            "File %s is read without its addresses: what belongs to 0x%x comes to 0x%x.\n", file.filename,
            move->from, move->to);
    }
    const std::span<std::uint8_t> bytes = bits->bytes();
    if (file.swap) platform::reverseBitsOfBytes(bytes.data(), bytes.data(), bytes.size());
    file.current = std::move(bits);
    return false;
}

}  // namespace

bool BS_MCSFILE::read() { return readInto(*this, &kMcs); }
bool BS_EXOFILE::read() { return readInto(*this, &kExo); }
bool BS_TEKFILE::read() { return readInto(*this, &kTek); }
bool BS_HEXFILE::read() { return readInto(*this, nullptr); }
