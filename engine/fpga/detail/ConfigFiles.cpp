#include "engine/fpga/detail/ConfigFiles.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cstring>
#include <string>
#include <string_view>

#include "engine/util/Pel_Util.h"
#include "platform/ByteReader.h"

namespace PelRT {
namespace {

// For the packets that some algorithms insert behind the sync word.
constexpr std::size_t kSpareBytes = 20;

constexpr char kBadData[] = "Bad configuration data.";
constexpr std::uint8_t kEndOfFile = 0x1A;  // closes files made by old tools

[[noreturn]] void refuse(const char* format, std::uint64_t line, const std::string& reason) {
    throw ConfigFileError(std::string("Input error in ") + format + "-file:  line:" + std::to_string(line) +
                          " - " + reason);
}

// Length, and a text that a zero closes.
void skipHeaderField(platform::ByteReader& in) {
    const auto text = in.bytes(in.u16BigEndian());
    if (in.failed()) throw ConfigFileError(kBadData);
    if (text.empty() || text.back() != 0) throw ConfigFileError("Bad configuration file header data.");
}

}  // namespace

Pel_ByteBuffer readBitFile(std::span<const std::uint8_t> file) {
    platform::ByteReader in(file);
    skipHeaderField(in);
    in.skip(3);
    for (int i = 0; i < 4; ++i) {  // design, part, date and time, each with the letter of the next field
        skipHeaderField(in);
        in.skip(1);
    }
    const auto stream = in.bytes(in.u32BigEndian());
    if (in.failed()) throw ConfigFileError(kBadData);
    if (in.remaining() > 0 && (in.remaining() > 1 || in.u8() != kEndOfFile)) {
        throw ConfigFileError("More configuration data bits in file than declared in header");
    }
    Pel_ByteBuffer data(stream.data(), stream.size(), kSpareBytes, 0);
    data.swapBitOrderWithinEachByte();
    return data;
}

namespace {

constexpr std::uint8_t kNoDigit = 0xFF;
constexpr auto kHexDigits = [] {
    std::array<std::uint8_t, 256> values;
    values.fill(kNoDigit);
    for (std::uint8_t i = 0; i < 10; ++i) values['0' + i] = i;
    for (std::uint8_t i = 0; i < 6; ++i)
        values['A' + i] = values['a' + i] = static_cast<std::uint8_t>(10 + i);
    return values;
}();

struct McsRecord {
    std::uint64_t address;
    std::string_view digits;  // of the data
    std::uint64_t line;
};

// The data records of a file, one after the other.
class McsReader {
public:
    explicit McsReader(std::span<const std::uint8_t> file) : in_(file), file_(file) {}

    // False behind the record that ends the file.
    bool next(McsRecord& record) {
        for (;;) {
            findRecord();
            const std::uint64_t count = number(2), address = number(4), type = number(2);
            switch (type) {
                case 0:
                    record = {base_ + address, in_.text(2 * count), line_};
                    if (in_.failed()) throw ConfigFileError(kBadData);
                    return true;
                case 1:
                    return false;
                case 2:
                    base_ = number(4) << 4;
                    break;
                case 4:
                    base_ = number(4) << 16;
                    break;
                default:
                    break;
            }
        }
    }

private:
    void findRecord() {
        const auto rest = file_.subspan(in_.position());
        const auto* const colon =
            static_cast<const std::uint8_t*>(std::memchr(rest.data(), ':', rest.size()));
        if (!colon) throw ConfigFileError(kBadData);
        line_ += static_cast<std::uint64_t>(std::count(rest.data(), colon, '\n'));
        in_.skip(static_cast<std::uint64_t>(colon - rest.data()) + 1);
    }

    std::uint64_t number(unsigned digits) {
        const auto text = in_.bytes(digits);
        if (in_.failed()) throw ConfigFileError(kBadData);
        std::uint64_t value = 0;
        for (const std::uint8_t digit : text) {
            if (kHexDigits[digit] == kNoDigit) refuse("mcs", line_, "Bad Syntax");
            value = value << 4 | kHexDigits[digit];
        }
        return value;
    }

    platform::ByteReader in_;
    std::span<const std::uint8_t> file_;
    std::uint64_t line_ = 1;
    std::uint64_t base_ = 0;  // of the addresses in data records
};

void decode(const McsRecord& record, std::uint8_t* out) {
    std::uint8_t wrong = 0;
    for (std::size_t i = 0; i < record.digits.size(); i += 2) {
        const std::uint8_t high = kHexDigits[static_cast<std::uint8_t>(record.digits[i])];
        const std::uint8_t low = kHexDigits[static_cast<std::uint8_t>(record.digits[i + 1])];
        wrong |= high | low;
        *out++ = static_cast<std::uint8_t>(high << 4 | low);
    }
    if (wrong > 0xF) refuse("mcs", record.line, "Bad Syntax");
}

}  // namespace

Pel_ByteBuffer readMcsFile(std::span<const std::uint8_t> file, std::uint64_t mostBytes) {
    std::uint64_t size = 0;
    McsRecord record;
    for (McsReader in(file); in.next(record);)
        size = std::max(size, record.address + record.digits.size() / 2);
    if (size > mostBytes) throw ConfigFileError(kBadData);
    Pel_ByteBuffer image(size, kSpareBytes, 0);
    for (McsReader in(file); in.next(record);) decode(record, image.uPtr() + record.address);
    return image;
}

namespace {

constexpr std::uint64_t kMostHeaderLines = 50;

// The number behind "Bits:" in one of the first lines; `text` then begins behind that line, `line` is its
// number. Without such a line, in a short text, there are none.
std::uint64_t readBitCount(std::string_view& text, std::uint64_t& line) {
    constexpr std::string_view kKey = "bits:";
    while (!text.empty()) {
        if (++line > kMostHeaderLines) refuse("rbt", line, "Cannot find 'bit count' declaration.");
        const std::size_t end = std::min(text.find('\n'), text.size());
        const std::string_view header = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        const auto key = std::search(header.begin(), header.end(), kKey.begin(), kKey.end(),
                                     [](char a, char b) { return lowerCase(a) == b; });
        if (key == header.end()) continue;
        const char* digits = &*key + kKey.size();
        const char* const last = header.data() + header.size();
        while (digits < last && (*digits == ' ' || *digits == '\t')) ++digits;
        if (digits < last && *digits == '+') ++digits;
        std::int64_t bits = 0;
        const auto result = std::from_chars(digits, last, bits);
        if (result.ec == std::errc::result_out_of_range || bits < 0) refuse("rbt", line, "Bad 'bit count'.");
        return static_cast<std::uint64_t>(bits);
    }
    return 0;
}

constexpr std::uint64_t kEighthOfOnes = 0x0101010101010101;

// Eight characters at once when each is a '0' or a '1', the first one in the lowest bit.
bool takeByte(const char* characters, std::uint8_t& bits) {
    std::uint64_t word;
    std::memcpy(&word, characters, sizeof word);
    if ((word & ~kEighthOfOnes) != '0' * kEighthOfOnes) return false;
    // The multiplication brings the lowest bit of character i to bit 56 + i.
    bits = static_cast<std::uint8_t>((word & kEighthOfOnes) * 0x0102040810204080 >> 56);
    return true;
}

bool isBlankOrControl(char c) {
    return static_cast<unsigned char>(c) <= ' ' || c == '\x7F';
}

}  // namespace

Pel_ByteBuffer readRbtFile(std::span<const std::uint8_t> file) {
    std::string_view text(reinterpret_cast<const char*>(file.data()), file.size());
    text = text.substr(0, text.find('\0'));
    std::uint64_t line = 0;
    const std::uint64_t bits = readBitCount(text, line);
    const std::uint64_t bytes = bits / 8 + (bits % 8 != 0);
    text = text.substr(0, text.find_first_of("\x1A\xFF"));

    // A file that declares more than it holds gets no memory for it.
    Pel_ByteBuffer data(std::min<std::uint64_t>(bytes, text.size() / 8), kSpareBytes, 0);
    std::uint8_t* const out = data.uPtr();
    std::uint64_t stored = 0;
    unsigned byte = 0, count = 0;  // of the bits collected so far
    for (std::size_t i = 0; i < text.size();) {
        std::uint8_t whole = 0;
        if (count == 0 && text.size() - i >= 8 && takeByte(text.data() + i, whole)) {
            byte = whole;
            count = 8;
            i += 8;
        } else {
            const char c = text[i++];
            if (c == '0' || c == '1')
                byte |= static_cast<unsigned>(c - '0') << count++;
            else if (c == '\n')
                ++line;
            else if (!isBlankOrControl(c))
                refuse("rbt", line, std::string("Bad Syntax at char'") + c + "'.");
        }
        if (count < 8) continue;
        if (stored == bytes) refuse("rbt", line, "More data bits in file than declared in header");
        out[stored++] = static_cast<std::uint8_t>(byte);
        byte = count = 0;
    }
    if (stored < bytes) refuse("rbt", line, "Unexpectant end-of-file.");
    return data;
}

}  // namespace PelRT
