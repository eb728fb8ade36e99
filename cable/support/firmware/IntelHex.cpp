/*
 * Reads Intel HEX text into records of an address and its bytes, and looks up a version number in
 * such a file. readIntelHex() loads the file and leaves the rest to parseIntelHex(), which checks
 * one line at a time through parseLine(). A damaged line, an address out of range or a missing end
 * record discards what was read so far. hexFileVersion() works on its own and searches the raw
 * lines.
 */
#include "cable/support/firmware/IntelHex.h"

#include <charconv>
#include <numeric>
#include <sstream>

#include "cable/support/Messages.h"
#include "cable/support/Settings.h"
#include "foundation/portstd/Port_Printf.h"
#include "platform/ByteReader.h"
#include "platform/files/FileContent.h"

namespace DorCommNS {
namespace {

constexpr std::uint64_t kLargestFile = 1 << 20;
constexpr std::uint32_t kMemorySize = 0x10000;

enum RecordType : std::uint8_t { kData = 0, kEndOfFile = 1, kSegmentAddress = 2 };

struct Line {
    std::uint32_t address;
    std::uint8_t type;
    std::vector<std::uint8_t> bytes;
};

// What follows the colon; blanks may stand between its fields.
std::optional<Line> parseLine(std::string digits) {
    // The '\r' remains from Windows line ends, as getline() removes only the '\n'.
    std::erase_if(digits, [](char letter) { return letter == ' ' || letter == '\r'; });
    if (digits.size() % 2 != 0) return std::nullopt;
    std::vector<std::uint8_t> bytes(digits.size() / 2);
    for (std::size_t i = 0; i < bytes.size(); ++i) {
        const char* const pair = &digits[2 * i];
        // from_chars() stops at the first character that is no hex digit, so "1G" would pass as 1
        // if the end weren't compared.
        if (std::from_chars(pair, pair + 2, bytes[i], 16).ptr != pair + 2) return std::nullopt;
    }
    platform::ByteReader in(bytes);
    const std::uint8_t count = in.u8();
    const std::uint16_t address = in.u16BigEndian();
    const std::uint8_t type = in.u8();
    const auto data = in.bytes(count);
    in.skip(1);  // the checksum
    // The checksum brings the sum of all bytes to a multiple of 256. In the end record 00000001FF,
    // 1 + 255 gives 256.
    if (!in.complete() || std::accumulate(bytes.begin(), bytes.end(), 0u) % 256 != 0) return std::nullopt;
    return Line{address, type, {data.begin(), data.end()}};
}

// The result converts to an empty optional of any type, so a caller can report and return in one
// statement. `error` may be null.
std::nullopt_t refuse(std::string* error, std::string reason) {
    if (error) *error = std::move(reason);
    return std::nullopt;
}

}  // namespace

std::optional<std::vector<HexRecord>> parseIntelHex(std::string_view text, bool skipsOtherLines,
                                                    std::string* error) {
    std::vector<HexRecord> records;
    std::uint32_t base = 0;
    std::istringstream lines{std::string(text)};
    std::string characters;
    // Skipped lines count too, so the number in a message is that of the line in the text.
    for (int number = 1; std::getline(lines, characters); ++number) {
        const bool isRecord = characters.starts_with(':');
        if (!isRecord && skipsOtherLines) continue;
        // Unless other lines are skipped, one without a colon counts as damaged, even an empty
        // one.
        std::optional<Line> line = isRecord ? parseLine(characters.substr(1)) : std::nullopt;
        if (!line) return refuse(error, Port::formatted("Error loading file: line %d is damaged\n", number));
        // Whatever follows the end record isn't looked at.
        if (line->type == kEndOfFile) return records;
        // The segment counts in steps of 16 bytes: 0x0100 moves the following data up by 0x1000,
        // until another such record comes.
        if (line->type == kSegmentAddress) base = platform::ByteReader(line->bytes).u16BigEndian() * 16u;
        if (line->type != kData) continue;
        const std::uint32_t address = base + line->address;
        // A record may end exactly at the limit: 16 bytes at 0xFFF0 fit, 17 don't. The check also
        // ensures that the cast below loses nothing.
        if (address >= kMemorySize || address + line->bytes.size() > kMemorySize) {
            return refuse(error, "Error loading file: address out of range\n");
        }
        records.push_back({static_cast<std::uint16_t>(address), std::move(line->bytes)});
    }
    return refuse(error, "Error loading file: it has no end record\n");
}

std::optional<std::vector<HexRecord>> readIntelHex(const std::string& path, bool skipsOtherLines,
                                                   std::string* error) {
    if (const std::optional<std::string> text = platform::fileContent(path, kLargestFile)) {
        return parseIntelHex(*text, skipsOtherLines, error);
    }
    return refuse(
        error,
        Port::formatted(
            "Can't open %s file.\nPlease make sure that the file exists in the specified location\n", path));
}

int hexFileVersion(const std::string& path) {
    constexpr std::string_view kVersionRecord = ":0219B9";
    // The colon, two digits of length, four of address and two of type take the places 0 to 8. The
    // two data bytes follow as four digits.
    constexpr std::size_t kDataAt = 9, kDigits = 4;
    // A file that can't be read acts like an empty one and gives the version 0.
    std::istringstream lines(platform::fileContent(path, kLargestFile).value_or(""));
    for (std::string line; std::getline(lines, line);) {
        // The line is compared as it stands, so blanks between the fields, which parseLine()
        // accepts, would hide the record.
        if (!beginsWith(line, kVersionRecord) || line.size() < kDataAt + kDigits) continue;
        std::uint16_t version = 0;
        // The highest byte comes first: the digits 0102 give 258. Without a hex digit at the
        // start, the version stays 0.
        std::from_chars(&line[kDataAt], &line[kDataAt + kDigits], version, 16);
        CABLE_MESSAGE.issueStatus("File version of %s = %d.\n", path, version);
        return version;
    }
    return 0;
}

}  // namespace DorCommNS
