#include <algorithm>
#include <array>
#include <string_view>

#include "engine/fpga/stream/ConfigFiles.h"
#include "platform/ByteReader.h"
#include "platform/bytes/HexDigits.h"

namespace PelRT {
namespace {

constexpr char kBadData[] = "Bad configuration data.";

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
        const auto colon = std::ranges::find(rest, ':');
        if (colon == rest.end()) throw ConfigFileError(kBadData);
        line_ += static_cast<std::uint64_t>(std::count(rest.begin(), colon, '\n'));
        in_.skip(static_cast<std::uint64_t>(colon - rest.begin()) + 1);
    }

    std::uint64_t number(unsigned digits) {
        const auto text = in_.bytes(digits);
        if (in_.failed()) throw ConfigFileError(kBadData);
        std::uint64_t value = 0;
        for (const std::uint8_t digit : text) {
            if (platform::kHexDigitValues[digit] == platform::kNoHexDigit)
                throw ConfigFileError("mcs", line_, "Bad Syntax");
            value = value << 4 | platform::kHexDigitValues[digit];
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
        const std::uint8_t high = platform::kHexDigitValues[static_cast<std::uint8_t>(record.digits[i])];
        const std::uint8_t low = platform::kHexDigitValues[static_cast<std::uint8_t>(record.digits[i + 1])];
        wrong |= high | low;
        *out++ = static_cast<std::uint8_t>(high << 4 | low);
    }
    if (wrong > 0xF) throw ConfigFileError("mcs", record.line, "Bad Syntax");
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

}  // namespace PelRT
