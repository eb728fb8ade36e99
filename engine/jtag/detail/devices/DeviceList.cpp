/*
 * Parses the lines of a device list into records and finds the record that fits an IDCODE. add()
 * appends what it reads and then sorts all records; find() returns the first that matches. The
 * sort order therefore decides which of several fitting entries wins.
 */
#include "engine/jtag/detail/devices/DeviceList.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <stdexcept>
#include <tuple>

namespace PelRT {
namespace {

constexpr std::string_view kWhiteSpace = " \t\n\v\f\r";
// White space and the comma. A run of them parts two fields just once, so "8,,3" is read as 8 and
// 3 with no empty field between.
constexpr std::string_view kSeparators = ", \t\n\v\f\r";
constexpr std::size_t kCodeLength = 32;
constexpr std::uint32_t kLongestIr = 65535;

// Cuts the text up to one of `ends` from the front of `line`.
std::string_view take(std::string_view& line, std::string_view ends) {
    // The character that ended the field stays in `line`. When none is left, the field is the
    // whole rest.
    const std::string_view field = line.substr(0, line.find_first_of(ends));
    line.remove_prefix(field.size());
    return field;
}

void skip(std::string_view& line, std::string_view characters) {
    // The minimum covers a line with nothing else in it, where the search gives npos; the line
    // then becomes empty.
    line.remove_prefix(std::min(line.find_first_not_of(characters), line.size()));
}

std::string takeCode(std::string_view& line) {
    skip(line, kWhiteSpace);
    std::string code;
    for (const char c : take(line, kSeparators)) {
        // A comment empties the line, so the fields that follow come out empty too and
        // readRecord() sees no entry.
        if (c == '#') {
            line = {};
            break;
        }
        if (std::string_view("01Xx").find(c) != std::string_view::npos) {
            code += c;
        } else if (c != '_') {
            // An underscore only groups digits and is dropped: "0001_01XX" becomes "000101XX".
            // Anything else outside "01Xx" is an error.
            throw std::logic_error("invalid character in idcode.");
        }
    }
    return code;
}

// Nothing when the line ends before the number or the number does not fit.
std::optional<std::uint32_t> takeNumber(std::string_view& line, const char* name) {
    skip(line, kSeparators);
    const std::string_view digits = take(line, kSeparators);
    if (digits.find_first_not_of("0123456789") != std::string_view::npos) {
        throw std::logic_error(std::string("non-digit character in ") + name + '.');
    }
    std::uint32_t number = 0;
    const auto end = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    // An empty field fails as no number and 4294967296 as out of range; both give nothing, and the
    // caller decides whether that is an error.
    return end.ec == std::errc() ? std::optional(number) : std::nullopt;
}

std::uint32_t bitsWhere(const std::string& pattern, std::string_view characters) {
    std::uint32_t bits = 0;
    // The first character ends up as the highest bit. For "1X0", the characters "01" give 101, the
    // mask of fixed bits, and "1" gives 100, their values.
    for (const char c : pattern) bits = bits << 1 | (characters.find(c) != std::string_view::npos);
    return bits;
}

// Nothing for a line without an entry.
std::optional<DeviceRecord> readRecord(std::string_view line, bool isUserEntry) {
    const std::string code = takeCode(line);
    const auto irLength = takeNumber(line, "register length");
    const auto familyType = takeNumber(line, "family type");
    const auto familySubType = takeNumber(line, "sub type");
    skip(line, kSeparators);
    const std::string_view name = take(line, "# \t\n\v\f\r");

    // A blank line or one with only a comment ends here. A line that has some of the fields goes
    // on to the check below and is an error.
    if (code.empty() && !irLength && !familyType && name.empty()) return std::nullopt;
    if (code.size() != kCodeLength || !irLength || *irLength > kLongestIr || !familyType || !familySubType ||
        name.size() < 2) {
        throw std::logic_error("bad data.");
    }
    return DeviceRecord{code,        bitsWhere(code, "01"), bitsWhere(code, "1"), *irLength,
                        *familyType, *familySubType,        std::string(name),    isUserEntry};
}

}  // namespace

void DeviceList::add(std::string_view text, const std::string& source, bool isUserEntry) {
    if (text.ends_with('\x1A')) text.remove_suffix(1);  // an old mark for the end of a text file
    // The error is kept rather than thrown at once, so that the lines already added are still
    // sorted in and can be found. The first bad line ends the loop, and lines are counted from 0.
    std::string error;
    for (std::size_t number = 0; !text.empty() && error.empty(); ++number) {
        const std::string_view line = take(text, "\n");
        // Removes the line end that take() left; the last line may lack one.
        text.remove_prefix(std::min<std::size_t>(text.size(), 1));
        try {
            if (auto record = readRecord(line, isUserEntry)) records_.push_back(std::move(*record));
        } catch (const std::logic_error& reason) {
            error =
                "Input error in file: " + source + " line:" + std::to_string(number) + " - " + reason.what();
        }
    }
    // In ASCII '0' and '1' come before 'X' and 'x', so where two patterns first differ, one with a
    // fixed bit precedes one that leaves it open: "0001..." comes before "000X...". For equal
    // patterns the user's entry is first, as false sorts before true, and otherwise the order of
    // adding stays. The views spare a copy of each pattern.
    std::stable_sort(records_.begin(), records_.end(), [](const DeviceRecord& a, const DeviceRecord& b) {
        return std::tuple(std::string_view(a.pattern), !a.isUserEntry) <
               std::tuple(std::string_view(b.pattern), !b.isUserEntry);
    });
    if (!error.empty()) throw std::logic_error(error);
}

const DeviceRecord* DeviceList::find(std::uint32_t idcode) const {
    const auto found = std::find_if(records_.begin(), records_.end(), [idcode](const DeviceRecord& record) {
        // Bits that the pattern leaves open are masked away: with mask 101 and value 100, both 100
        // and 110 match.
        return (idcode & record.mask) == record.value;
    });
    // The pointer leads into the list itself. A later add() sorts the records anew, so it must not
    // be used beyond that.
    return found == records_.end() ? nullptr : &*found;
}

}  // namespace PelRT
