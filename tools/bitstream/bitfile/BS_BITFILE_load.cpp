// Tells the forms of bit files apart and reads them.
#include <algorithm>
#include <cstring>

#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/process/UT_TIME.h"
#include "foundation/portability/text/UT_STR.h"
#include "tools/bitstream/bitfile/BS_BITFILE.h"
#include "tools/bitstream/bitfile/detail/Forms.h"
#include "tools/bitstream/detail/DeviceData.h"
#include "tools/bitstream/detail/Files.h"
#include "tools/bitstream/detail/Messages.h"
#include "tools/bitstream/detail/Texts.h"

using namespace bitimage;

namespace {

// Far more than any file holds, and safe to compute with.
constexpr std::int64_t kMostBits = std::int64_t{1} << 56;

// Issues an error and answers what a failed reader does.
bool refuse(const char* format, const auto&... values) {
    BS_MESSAGE.issueError(format, values...);
    return true;
}

bool refuseCutHeader(const std::string& file) { return refuse("Bitfile %s ends within its header.\n", file); }
bool refuseBitCount(const std::string& file) {
    return refuse("Invalid number of bits in bitfile %s\n", file);
}

// False after an error message.
bool hasContent(InputFile& in, const std::string& file) {
    if (!in.isOpen()) {
        refuse(Port::File::exist(file) ? "Can't read bitfile %s\n" : "Can't find bitfile %s\n", file);
        return false;
    }
    const bool isEmpty = in.peek(1).empty();
    if (isEmpty) refuse("Empty bitfile %s\n", file);
    return !isEmpty;
}

BS_BITFORMAT formOf(InputFile& in) {
    std::string_view line = in.peek(kTextTitle.size());
    line = line.substr(0, line.find('\n'));
    if (line.starts_with(kNeoLead)) return BS_NEO;
    if (equalWithoutCase(line, kTextTitle)) return BS_RBT;
    if (line.starts_with(kTaggedLead.substr(0, 2)))
        return line.starts_with(kTaggedLead.substr(0, 3)) ? BS_4K : BS_UNKNOWN;
    return line.size() > 3 && line[1] == kFixedLead[1] && line[3] == kFixedLead[3] ? BS_3K : BS_UNKNOWN;
}

// The fields of a binary header. What the file lacks is empty or 0, and from then on the reader stays failed.
class HeaderReader {
public:
    explicit HeaderReader(InputFile& in) : in_(in) {}

    bool failed() const { return failed_; }
    void skip(std::size_t size) { take(size); }

    std::uint32_t number(std::size_t size) {
        std::uint32_t value = 0;
        for (const char byte : take(size)) value = value << 8 | static_cast<std::uint8_t>(byte);
        return value;
    }
    std::int32_t signedNumber() { return static_cast<std::int32_t>(number(4)); }

    // Up to a zero.
    std::string text() {
        const auto text = in_.takeUpTo('\0');
        failed_ |= !text;
        return std::string(text.value_or(""));
    }
    std::string fixedText(std::size_t size) {
        const std::string_view field = take(size);
        return std::string(field.substr(0, field.find('\0')));
    }
    // Neither tag nor length is needed to read it.
    std::string taggedText() {
        skip(1 + 2);
        return text();
    }

private:
    std::string_view take(std::size_t size) {
        const std::string_view bytes = in_.take(size);
        failed_ |= bytes.size() < size;
        return bytes;
    }

    InputFile& in_;
    bool failed_ = false;
};

struct BinaryHeader {
    std::string design, part, date, time;
    std::int64_t bytes = 0;
};

BinaryHeader readFixedHeader(HeaderReader& in) {
    BinaryHeader header;
    in.skip(kFixedLead.size());
    header.part = in.fixedText(kFixedNameSize);
    header.date = in.fixedText(kFixedDateSize);
    header.time = in.fixedText(kFixedDateSize);
    header.design = in.fixedText(kFixedNameSize);
    in.skip(kFixedSpareSize);
    header.bytes = kFixedBlockSize * in.number(1) - 1;
    return header;
}

BinaryHeader readTaggedHeader(HeaderReader& in) {
    in.skip(2);
    in.text();
    in.skip(2);
    BinaryHeader header{in.taggedText(), in.taggedText(), in.taggedText(), in.taggedText()};
    in.skip(1);
    header.bytes = in.number(4);
    return header;
}

int numberAt(const std::string& text, std::size_t offset, std::size_t digits = 2) {
    return offset < text.size() ? UT_STR::AToI(text.substr(offset, digits).c_str()) : 0;
}

// From "yyyy/mm/dd" or "yy/mm/dd" and "hh:mm:ss".
std::string dateTextOf(const BinaryHeader& header) {
    constexpr int kFirstYear = 1900, kCentury = 100, kOldestShortYear = 70;
    const bool hasCentury = header.date.size() == "yyyy/mm/dd"sv.size();
    const std::size_t yearDigits = hasCentury ? 4 : 2;
    const int year = numberAt(header.date, 0, yearDigits);
    UT_TIME::Tm calendar{};
    calendar.tm_year = hasCentury ? year - kFirstYear : year < kOldestShortYear ? year + kCentury : year;
    calendar.tm_mon = numberAt(header.date, yearDigits + 1) - 1;
    calendar.tm_mday = numberAt(header.date, yearDigits + 4);
    calendar.tm_hour = numberAt(header.time, 0);
    calendar.tm_min = numberAt(header.time, 3);
    calendar.tm_sec = numberAt(header.time, 6);
    calendar.tm_isdst = -1;
    return bitimage::dateTextOf(UT_TIME::MkTime(&calendar));
}

// The header of the text form, line by line.
class LabelReader {
public:
    explicit LabelReader(InputFile& in) : in_(in) {}

    // What stands behind the label of the next line. Nothing, and the line stays the next one, when it has
    // another label.
    std::optional<std::string> value(std::string_view label) {
        if (!waits_) line_ = in_.nextLine().value_or("");
        waits_ = !line_.starts_with(label);
        if (waits_) return std::nullopt;
        return std::string(trimmed(line_.substr(label.size())));
    }
    // Its first word.
    std::string word(std::string_view label) {
        const std::string text = value(label).value_or("");
        return text.substr(0, text.find_first_of(kBlanks));
    }

private:
    InputFile& in_;
    std::string_view line_;
    bool waits_ = false;
};

bool isDateText(const std::string& text) {
    int year = 0;
    return UT_STR::SScanf(text.c_str(), "%*s %*s %*d %*d:%*d:%*d %d", &year) == 1;
}

// Appends a bit for each digit of a text: 1 for '1', 0 for the others.
void appendDigits(BS_BITSTREAM& bits, std::string_view text) {
    constexpr std::uint64_t kLowestBits = 0x0101010101010101, kZeroDigits = '0' * kLowestBits;
    constexpr std::uint64_t kGathering = 0x8040201008040201;  // moves the eight lowest bits to the top byte
    std::vector<std::uint8_t> bytes(text.size() / 8);
    std::uint8_t* out = bytes.data();
    std::uint64_t pending = 0;
    int count = 0;  // of the pending bits
    while (!text.empty()) {
        std::uint64_t eight = 0;
        if (text.size() >= sizeof eight) std::memcpy(&eight, text.data(), sizeof eight);
        if ((eight & ~kLowestBits) == kZeroDigits) {
            pending = pending << 8 | (eight & kLowestBits) * kGathering >> 56;
            *out++ = static_cast<std::uint8_t>(pending >> count);
            text.remove_prefix(sizeof eight);
            continue;
        }
        if (platform::isDigit(text.front())) {
            pending = pending << 1 | (text.front() == '1');
            count = (count + 1) % 8;
            if (count == 0) *out++ = static_cast<std::uint8_t>(pending);
        }
        text.remove_prefix(1);
    }
    bits.addbuffer(out - bytes.data(), bytes.data());
    bits.addvalue(pending, count);
}

}  // namespace

BS_BITFORMAT BS_BITFILE::isbitfile(const char* file) {
    const std::string path = file ? file : "";
    InputFile in(path);
    return hasContent(in, path) ? formOf(in) : BS_UNKNOWN;
}

bool BS_BITFILE::getfileheader(const char* file, char** part, std::int64_t* bits, char** date) {
    BS_BITFILE header;
    const bool failed = header.load(file, true, false);
    *part = failed ? nullptr : UT_STR::Dup(header.partName.c_str());
    *bits = failed ? 0 : header.getnumstreambits();
    *date = failed ? nullptr : UT_STR::Dup(header.dateText.c_str());
    return !failed;
}

bool BS_BITFILE::load(const char* file, bool headerOnly, bool lookup) {
    fileName = std::string(file ? file : "");
    InputFile in(fileName);
    if (!hasContent(in, fileName)) return true;
    lookup |= !headerOnly;
    switch (format = formOf(in)) {
        case BS_NEO:
            return loadneobits(in, headerOnly);
        case BS_RBT:
            return loadrawbits(in, headerOnly, lookup);
        case BS_3K:
        case BS_4K:
            return loaddorbits(in, headerOnly, lookup);
        default:
            return refuse("Bad bitfile format for file %s.\n", fileName);
    }
}

bool BS_BITFILE::loadneobits(InputFile& in, bool headerOnly) {
    HeaderReader header(in);
    header.skip(sizeof kNeoLead);
    designName = header.text();
    archName = header.text();
    partName = header.text();
    dateText = header.text();
    rows = header.signedNumber();
    cols = header.signedNumber();
    const std::int32_t bits = header.signedNumber();
    if (header.failed()) return refuseCutHeader(fileName);
    return bits < 0 ? refuseBitCount(fileName) : loadBytes(in, bits, headerOnly);
}

bool BS_BITFILE::loaddorbits(InputFile& in, bool headerOnly, bool lookup) {
    const bool isTagged = in.peek(1).starts_with('\0');
    HeaderReader fields(in);
    const BinaryHeader header = isTagged ? readTaggedHeader(fields) : readFixedHeader(fields);
    if (fields.failed()) return refuseCutHeader(fileName);
    designName = header.design;
    partName = header.part;
    dateText = dateTextOf(header);
    if (lookup && lookUpPart(false)) return true;
    return header.bytes < 1 ? refuseBitCount(fileName) : loadBytes(in, 8 * header.bytes, headerOnly);
}

bool BS_BITFILE::loadBytes(InputFile& in, std::int64_t bits, bool headerOnly) {
    stream.setnumbits(bits, false);
    if (headerOnly) return false;
    const std::uint64_t expected = stream.getnumbytes();
    resetstream();
    const std::uint64_t found = in.appendTo(stream, expected);
    if (found == expected) return false;
    return refuse("Bitfile %s ends after %u of its %u configuration bytes.\n", fileName, found, expected);
}

bool BS_BITFILE::loadrawbits(InputFile& in, bool headerOnly, bool lookup) {
    if (!beginsWithoutCase(in.nextLine().value_or(""), kTextTitle))
        return refuse("Invalid rawbits bitfile %s\n", fileName);
    LabelReader header(in);
    header.value("Created by Dedudivid");
    const auto name = header.value("Design name:");
    if (!name) return refuse("Invalid design name in bitfile %s\n", fileName);
    designName = *name;
    archName = header.word("Architecture:");
    if (archName.empty()) return refuse("Invalid architecture in bitfile %s\n", fileName);
    partName = header.word("Part:");
    if (partName.empty()) return refuse("Invalid part in bitfile %s\n", fileName);
    if (lookup && lookUpPart(true)) return true;
    typeText = header.word("Type:");
    dateText = header.value("Date:").value_or("") + '\n';
    if (!isDateText(dateText)) return refuse("Invalid date in bitfile %s\n", fileName);
    std::int64_t bits = 0;
    UT_STR::SScanf(header.word("Bits:").c_str(), "%lld", &bits);
    if (bits < 1 || bits > kMostBits) return refuseBitCount(fileName);

    stream.setnumbits(headerOnly ? bits : 0, false);
    if (headerOnly) return false;
    stream.reserve(in.remainingBytes() / 8);
    for (auto piece = in.nextPiece(); !piece.empty(); piece = in.nextPiece()) appendDigits(stream, piece);
    return stream.getnumbits() != bits && refuse("Incorrect number of bits in bitfile %s\n", fileName);
}

bool BS_BITFILE::lookUpPart(bool architectureIsGiven) {
    const PM_PIC part = identifyPart(partName);
    const bool isKnown = part.get_device() && part.get_pm();
    if (architectureIsGiven && !(isKnown && equalWithoutCase(part.get_pm(), archName)))
        return refuse("Invalid architecture/part in bitfile %s\n", fileName);
    if (!isKnown) return refuse("Invalid part %s in bitfile %s.\n", partName, fileName);
    if (!architectureIsGiven) archName = part.get_pm();
    // A part that is named without its package has no regular name.
    if (const auto regularName = part.get_partname(); !regularName.empty()) partName = regularName.c_str();

    deviceData = bitstreamDataOf(part);
    if (deviceData) {
        rows = deviceData->GetInt32ByKey("BMROWS");
        cols = deviceData->GetInt32ByKey("BMCOLS");
        expressCompatible = deviceData->GetInt32ByKey("EXPRESSMODE") > 0;
    }
    return (rows < 1 || cols < 1) && refuse("Unsupported part %s in bitfile %s\n", partName, fileName);
}
