#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace PelRT {

struct DeviceRecord {
    std::string pattern;  // 32 characters '0', '1' and 'X' or 'x' (any value), most significant bit first
    std::uint32_t mask;   // the bits that the pattern fixes
    std::uint32_t value;
    std::uint32_t irLength;
    std::uint32_t familyType;
    std::uint32_t familySubType;
    std::string name;
    bool isUserEntry;
};

// Devices by identification code. Where several entries match a code, the one whose pattern is fixed at the
// first difference wins, and among equal patterns the user's entry.
//
// The text of a list has a device on each line, its fields separated by commas and white space:
//     XXXX_0000011_000110000_001100100001  6  3 0  name   # comment
// that is the code, the IR length (65535 at most), family type and sub type, and a name of at least two
// characters.
class DeviceList {
public:
    // Throws std::logic_error for a malformed line, named by `source` and its number counted from 0; the
    // lines before it are kept.
    void add(std::string_view text, const std::string& source, bool isUserEntry);

    // Null when no entry matches. Valid until the next change of the list.
    const DeviceRecord* find(std::uint32_t idcode) const;

private:
    std::vector<DeviceRecord> records_;  // best match first
};

}  // namespace PelRT
