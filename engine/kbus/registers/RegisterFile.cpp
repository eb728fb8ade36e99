/*
 * Turns a register CSV file into named registers and moves their values between hexadecimal text
 * and the words of a slave. The constructor first reads the lines that are in use into slices_,
 * then groups them by name in registers_. Each Register holds pointers into slices_, so that
 * container has to be complete and unchanged from then on. Reading and writing go through
 * callbacks for single words, so nothing here knows how a word is fetched. print() works from
 * slices_ and the kept header, not from the registers.
 */
#include "engine/kbus/registers/RegisterFile.h"

#include <algorithm>
#include <ostream>
#include <stdexcept>

#include "engine/kbus/detail/CsvFile.h"
#include "engine/util/Pel_NumberUtil.h"
#include "foundation/portstd/Port_Printf.h"
#include "platform/bytes/HexDigits.h"

namespace PelRT {
namespace {

constexpr CsvFormat kFormat{"Unable to open PelKbus register file: ", "\n"};

// The places count from 0 in the order of the file, so kColumns comes out as 9, the fewest fields
// that parseLine() accepts. A new column has to go before it.
enum Column : std::size_t {
    kName,
    kAddress,
    kOrder,
    kLowEndBit,
    kHighEndBit,
    kTextBeforeAccess,
    kAccess,
    kTextBehindAccess,
    kIsUsed,
    kColumns
};

bool holds(const std::string& field, char letter) { return field.find(letter) != std::string::npos; }

// The conversion takes any character for a digit and drops what overflows, so "0x10" would be the word
// 0x4810.
std::uint32_t addressOf(const std::string& field) {
    constexpr std::size_t kMostDigits = 8;
    const auto isDigit = [](char c) { return platform::valueOfHexDigit(c) != platform::kNoHexDigit; };
    // Leading zeros don't count toward the limit: "000000012C" has ten characters but three digits
    // that matter. In a field of zeros nothing else is found, and min() turns npos into the
    // field's length.
    const std::size_t zeros = std::min(field.find_first_not_of('0'), field.size());
    if (field.size() - zeros > kMostDigits || !std::ranges::all_of(field, isDigit)) {
        throw std::logic_error("Expected an address of up to 8 hexadecimal digits, without 0x");
    }
    return Pel_NumberUtil::hexStr2UInt(field.c_str());
}

std::uint32_t bitNumber(const std::string& field) {
    constexpr std::int32_t kHighestBit = 31;
    const std::int32_t bit = leadingInteger(field);
    // The bounds are checked while the number is still signed, since a negative one would become
    // huge in the cast. read() and write() shift 32-bit words by these numbers, and a shift by 32
    // or more is undefined.
    if (bit < 0 || bit > kHighestBit) throw std::logic_error("Expected a bit number from 0 to 31");
    return static_cast<std::uint32_t>(bit);
}

// An address that is one letter gets a zero before it.
std::string addressText(std::uint32_t address) {
    return Port::formatted(address >= 0xA && address <= 0xF ? "0%x" : "%x", address);
}

}  // namespace

// Both ends belong to the slice, so 4 and 7 give 4 bits, in either order. Taking the smaller from
// the larger keeps the unsigned difference from wrapping.
std::uint32_t RegisterSlice::width() const {
    return std::max(lowEndBit, highEndBit) - std::min(lowEndBit, highEndBit) + 1;
}

// Index 0 is the least significant bit of the slice. With ends 4 and 7, index 3 is bit 7 of the
// word; with ends 7 and 4 the slice runs backwards and index 3 is bit 4. The index has to be less
// than width().
std::uint32_t RegisterSlice::wordBit(std::uint32_t index) const {
    return lowEndBit <= highEndBit ? lowEndBit + index : lowEndBit - index;
}

std::string Register::read(const ReadWord& readWord) const {
    std::string bits;
    for (const RegisterSlice* const slice : slices) {
        const std::uint32_t word = readWord(slice->address);
        // Counts from width() - 1 down to 0, so the bits are appended with the most significant
        // first. The test comes before the decrement, which lets an unsigned index stop at 0.
        for (std::uint32_t index = slice->width(); index-- > 0;) {
            bits += (word >> slice->wordBit(index) & 1) ? '1' : '0';
        }
    }
    std::string value;
    return Pel_NumberUtil::binStr2HexStr(bits.c_str(), value);
}

// The value is spread as a row of binary digits, taken one by one in the order in which read()
// collects them. The iterator isn't checked against the end, so the row needs a digit for each bit
// of all slices; `width` is their sum. For a slice with ends 4 and 7 and the value "A" (1010),
// newBits is 0xA0, ownBits is 0xF0 and the kept bits are 0xFFFFFF0F.
void Register::write(const std::string& value, const ChangeWord& changeWord) const {
    std::string bits;
    auto nextBit = Pel_NumberUtil::hexStr2BinStr(value.c_str(), width, bits).begin();
    for (const RegisterSlice* const slice : slices) {
        std::uint32_t newBits = 0;
        std::uint32_t ownBits = 0;
        for (std::uint32_t index = slice->width(); index-- > 0;) {
            const std::uint32_t bit = 1u << slice->wordBit(index);
            ownBits |= bit;
            if (*nextBit++ == '1') newBits |= bit;
        }
        changeWord(slice->address, newBits, ~ownBits);
    }
}

RegisterFile::RegisterFile(std::uint32_t session, const std::string& fileName) {
    header_ =
        readCsvFile(session, fileName, kFormat, [this](const CsvLine& line) { return parseLine(line); });
    collectRegisters();
}

const Register* RegisterFile::findRegister(const std::string& name) const {
    const auto entry = registers_.find(name);
    // Lines without a name are still gathered under the empty key, where registers() shows them.
    // The pointer given out lives as long as this object.
    return name.empty() || entry == registers_.end() ? nullptr : &entry->second;
}

// Lines that parseLine() left out don't appear, so each line printed can end its access columns
// with y. The access letters come out as r before w, whatever their order was in the file.
void RegisterFile::print(std::ostream& out) const {
    out << header_ << '\n';
    for (const RegisterSlice& slice : slices_) {
        out << slice.name << ',' << addressText(slice.address)
            << Port::formatted(",%u,%u,%u,", slice.order, slice.lowEndBit, slice.highEndBit)
            << slice.textBeforeAccess << ',' << (slice.isReadable ? "r" : "") << (slice.isWritable ? "w" : "")
            << ',' << slice.textBehindAccess << ",y" << slice.trailingText << '\n';
    }
}

bool RegisterFile::parseLine(const CsvLine& line) {
    const Fields& fields = line.fields;
    if (fields.size() < kColumns) return false;
    // Tested before the other fields are converted, so a line that is left out may hold a bad
    // address or bit number. The answer is true because such a line is no error.
    if (holds(fields[kIsUsed], 'n')) return true;
    // Takes the text from the last comma on, comma included, so that print() can append it as it
    // is. A line of exactly nine fields has none.
    const std::string_view trailing = fields.size() > kColumns ? line.text.substr(line.text.rfind(',')) : "";
    slices_.push_back({.name = fields[kName],
                       .address = addressOf(fields[kAddress]),
                       .order = static_cast<std::uint32_t>(leadingInteger(fields[kOrder])),
                       .lowEndBit = bitNumber(fields[kLowEndBit]),
                       .highEndBit = bitNumber(fields[kHighEndBit]),
                       .textBeforeAccess = fields[kTextBeforeAccess],
                       .isReadable = holds(fields[kAccess], 'r'),
                       .isWritable = holds(fields[kAccess], 'w'),
                       .textBehindAccess = fields[kTextBehindAccess],
                       .trailingText = std::string(trailing)});
    return true;
}

// Of two slices with the same order the later one in the file is the more significant.
void RegisterFile::collectRegisters() {
    registers_.reserve(slices_.size());
    // Walks the file backwards so that the later of two slices comes first, and the stable sort
    // below leaves equal orders that way. Slices X and Y, in this sequence and both of order 0,
    // end up as Y, X, with Y the more significant.
    for (auto slice = slices_.crbegin(); slice != slices_.crend(); ++slice) {
        Register& whole = registers_[slice->name];
        whole.slices.push_back(&*slice);
        whole.width += slice->width();
        whole.lowestAddress = std::min(whole.lowestAddress, slice->address);
        whole.highestAddress = std::max(whole.highestAddress, slice->address);
    }
    for (auto& [name, whole] : registers_) {
        std::ranges::stable_sort(whole.slices, std::greater(), &RegisterSlice::order);
    }
}

}  // namespace PelRT
