#pragma once

#include <cstdint>
#include <iosfwd>
#include <memory>
#include <string>
#include <vector>

#include "platform/Export.h"

namespace PelRT {

// One line of a list of identification codes.
class DORVEL_API Pel_OneDeviceData {
public:
    static constexpr std::uint32_t IDCODE_BIT_LEN = 32;

    // `idcode` has the most significant bit first; every character but '0' and '1' stands for any value.
    Pel_OneDeviceData(std::string idcode, std::string name, std::int32_t irLength, std::int32_t familyType,
                      std::int32_t subType, bool isUserEntry);

    std::int32_t getIRLength() const { return irLength_; }
    std::int32_t getFamilyType() const { return familyType_; }
    std::int32_t getSubType() const { return subType_; }
    const std::string& getName() const { return name_; }
    bool isUserEntry() const { return isUserEntry_; }

    bool isMatch(std::int32_t code) const { return (static_cast<std::uint32_t>(code) & mask_) == value_; }
    static std::string intIdcodeToString(std::int32_t code);

private:
    friend class Pel_DeviceData;

    std::string idcode_;
    std::uint32_t mask_;  // the bits that the text fixes
    std::uint32_t value_;
    std::string name_;
    std::int32_t irLength_, familyType_, subType_;
    bool isUserEntry_;
};

// Devices by identification code. Where several entries match a code, the one whose pattern is fixed at the
// first difference wins. Among equal patterns the user's latest text wins, and in one text the first line.
//
// The text of a list has a device on each line, its fields separated by commas and white space:
//     XXXX_0000011_000110000_001100100001  6  3 0  name   # comment
// that is the code, the IR length (65535 at most), family type and sub type, and a name of at least two
// characters. A malformed line is a std::logic_error that names the file and the line, counted from 0; the
// lines before it are kept.
class DORVEL_API Pel_DeviceData {
public:
    void addEntriesFromFile(const std::string& fileName, std::istream& text, bool isUserEntry);
    // Adds the entries of a file, which must exist, and those under the key IDCODELIST of the ".acd" file
    // beside it, if there is one.
    void addEntriesFromFile(const std::string& fileName, bool isUserEntry);
    void resetEntries() { entries_.clear(); }

    // The best match for a code; null when no entry matches. Valid until the entries are reset.
    const Pel_OneDeviceData* findByIdcode(std::int32_t code) const;
    // These answer from the same entry; where there is none they give 0 and the empty text.
    std::int32_t getIRLength(std::int32_t code) const;
    std::string getDeviceName(std::int32_t code) const;
    void getFamilyTypeByIdcode(std::int32_t code, std::int32_t& familyType, std::int32_t& subType) const;

    // Makes the entry of one line of a list; null for a line without one.
    static std::unique_ptr<Pel_OneDeviceData> readInEntry(const std::string& fileName,
                                                          std::uint32_t lineNumber, std::string_view line,
                                                          bool isUserEntry);
    [[noreturn]] static void throwLogicError(const std::string& fileName, std::uint32_t lineNumber,
                                             const std::string& reason);
    // Whether `a` is tried before `b`.
    static bool entryCompare(const Pel_OneDeviceData* a, const Pel_OneDeviceData* b);

private:
    void add(const std::string& fileName, std::string_view text, bool isUserEntry);

    std::vector<std::unique_ptr<Pel_OneDeviceData>> entries_;  // best match first
};

}  // namespace PelRT
