#include "engine/jtag/Pel_DeviceData.h"

#include <algorithm>
#include <bitset>
#include <charconv>
#include <istream>
#include <iterator>
#include <optional>
#include <stdexcept>
#include <tuple>

#include "platform/files/FileContent.h"
#include "utilities/staticreaders/StaticAcdRead.h"

namespace PelRT {
namespace {

constexpr std::string_view kWhiteSpace = " \t\n\v\f\r";
constexpr std::string_view kSeparators = ", \t\n\v\f\r";
constexpr std::uint64_t kLargestList = 64 << 20;
constexpr std::uint32_t kLongestIr = 65535;

// Cuts the text up to one of `ends` from the front of `line`.
std::string_view take(std::string_view& line, std::string_view ends) {
    const std::string_view field = line.substr(0, line.find_first_of(ends));
    line.remove_prefix(field.size());
    return field;
}

void skip(std::string_view& line, std::string_view characters) {
    line.remove_prefix(std::min(line.find_first_not_of(characters), line.size()));
}

std::string takeCode(std::string_view& line) {
    skip(line, kWhiteSpace);
    std::string code;
    for (const char c : take(line, kSeparators)) {
        if (c == '#') {
            line = {};
            break;
        }
        if (std::string_view("01Xx").find(c) != std::string_view::npos) {
            code += c;
        } else if (c != '_') {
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
    return end.ec == std::errc() ? std::optional(number) : std::nullopt;
}

std::uint32_t bitsWhere(const std::string& pattern, std::string_view characters) {
    std::uint32_t bits = 0;
    for (const char c : pattern) bits = bits << 1 | (characters.find(c) != std::string_view::npos);
    return bits;
}

std::unique_ptr<Pel_OneDeviceData> readEntry(std::string_view line, bool isUserEntry) {
    const std::string code = takeCode(line);
    const auto irLength = takeNumber(line, "register length");
    const auto familyType = takeNumber(line, "family type");
    const auto familySubType = takeNumber(line, "sub type");
    skip(line, kSeparators);
    const std::string_view name = take(line, "# \t\n\v\f\r");

    if (code.empty() && !irLength && !familyType && name.empty()) return nullptr;
    if (code.size() != Pel_OneDeviceData::IDCODE_BIT_LEN || !irLength || *irLength > kLongestIr ||
        !familyType || !familySubType || name.size() < 2) {
        throw std::logic_error("bad data.");
    }
    return std::make_unique<Pel_OneDeviceData>(code, std::string(name), *irLength, *familyType,
                                               *familySubType, isUserEntry);
}

}  // namespace

Pel_OneDeviceData::Pel_OneDeviceData(std::string idcode, std::string name, std::int32_t irLength,
                                     std::int32_t familyType, std::int32_t subType, bool isUserEntry)
    : idcode_(std::move(idcode)),
      mask_(bitsWhere(idcode_, "01")),
      value_(bitsWhere(idcode_, "1")),
      name_(std::move(name)),
      irLength_(irLength),
      familyType_(familyType),
      subType_(subType),
      isUserEntry_(isUserEntry) {}

std::string Pel_OneDeviceData::intIdcodeToString(std::int32_t code) {
    return std::bitset<IDCODE_BIT_LEN>(static_cast<std::uint32_t>(code)).to_string();
}

std::unique_ptr<Pel_OneDeviceData> Pel_DeviceData::readInEntry(const std::string& fileName,
                                                               std::uint32_t lineNumber,
                                                               std::string_view line, bool isUserEntry) {
    try {
        return readEntry(line, isUserEntry);
    } catch (const std::logic_error& reason) {
        throwLogicError(fileName, lineNumber, reason.what());
    }
}

void Pel_DeviceData::throwLogicError(const std::string& fileName, std::uint32_t lineNumber,
                                     const std::string& reason) {
    throw std::logic_error("Input error in file: " + fileName + " line:" + std::to_string(lineNumber) +
                           " - " + reason);
}

bool Pel_DeviceData::entryCompare(const Pel_OneDeviceData* a, const Pel_OneDeviceData* b) {
    return std::tuple(std::string_view(a->idcode_), !a->isUserEntry_) <
           std::tuple(std::string_view(b->idcode_), !b->isUserEntry_);
}

void Pel_DeviceData::addEntriesFromFile(const std::string& fileName, std::istream& text, bool isUserEntry) {
    add(fileName, std::string(std::istreambuf_iterator<char>(text), {}), isUserEntry);
}

void Pel_DeviceData::addEntriesFromFile(const std::string& fileName, bool isUserEntry) {
    const auto list = platform::fileContent(fileName, kLargestList);
    if (!list) throw std::logic_error("Error: Unable to open " + fileName);
    add(fileName, *list, isUserEntry);

    const StaticAcdRead more(fileName.c_str(), nullptr, nullptr, true, false, true);
    if (const char* const value = more.getkeyeddata("IDCODELIST")) {
        std::string text = value;
        std::ranges::replace(text, ':', '\n');
        add(more.getlocation(), text, isUserEntry);
    }
}

void Pel_DeviceData::add(const std::string& fileName, std::string_view text, bool isUserEntry) {
    const auto known = std::ssize(entries_);
    const auto sort = [&] {
        if (isUserEntry) std::ranges::rotate(entries_, entries_.begin() + known);  // the latest text wins
        std::ranges::stable_sort(entries_, entryCompare, [](const auto& entry) { return entry.get(); });
    };
    if (text.ends_with('\x1A')) text.remove_suffix(1);  // an old mark for the end of a text file
    try {
        for (std::uint32_t number = 0; !text.empty(); ++number) {
            const std::string_view line = take(text, "\n");
            text.remove_prefix(std::min<std::size_t>(text.size(), 1));
            if (auto entry = readInEntry(fileName, number, line, isUserEntry))
                entries_.push_back(std::move(entry));
        }
    } catch (const std::logic_error&) {
        sort();
        throw;
    }
    sort();
}

const Pel_OneDeviceData* Pel_DeviceData::findByIdcode(std::int32_t code) const {
    const auto found =
        std::ranges::find_if(entries_, [code](const auto& entry) { return entry->isMatch(code); });
    return found == entries_.end() ? nullptr : found->get();
}

std::int32_t Pel_DeviceData::getIRLength(std::int32_t code) const {
    const Pel_OneDeviceData* const entry = findByIdcode(code);
    return entry ? entry->getIRLength() : 0;
}

std::string Pel_DeviceData::getDeviceName(std::int32_t code) const {
    const Pel_OneDeviceData* const entry = findByIdcode(code);
    return entry ? entry->getName() : "";
}

void Pel_DeviceData::getFamilyTypeByIdcode(std::int32_t code, std::int32_t& familyType,
                                           std::int32_t& subType) const {
    const Pel_OneDeviceData* const entry = findByIdcode(code);
    familyType = entry ? entry->getFamilyType() : 0;
    subType = entry ? entry->getSubType() : 0;
}

}  // namespace PelRT
