#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "tools/bitstream/detail/Files.h"

// The lines of MCS, EXO and TEK files: a lead, then a header, the data and a checksum, all as pairs of
// hexadecimal digits.
namespace bitimage {

using Bytes = std::span<const std::uint8_t>;

// One kind of record: where the three formats differ.
struct RecordForm {
    std::string_view lead;
    std::size_t headerSize;
    std::size_t countAt;    // places in the header
    std::size_t addressAt;  // most significant byte first
    std::size_t addressSize;
    std::size_t alsoCounted;  // bytes that the count takes in beside the data
    // The last byte of a header that has room behind count and address: its type, or a checksum of its own.
    enum class Tail { None, Type, DigitSum } tail;
    std::uint8_t (*checksum)(Bytes header, Bytes data);
};

extern const RecordForm kMcsRecord, kTekRecord;
// Data, and the end of the file, with addresses of 16 and of 24 bits.
extern const RecordForm kS1Record, kS2Record, kS9Record, kS8Record;

// The types of MCS records.
enum McsType : std::uint8_t { kData = 0, kEndOfFile = 1, kSegment = 2, kUpperAddress = 4, kLastType = 5 };

// As many records of `size` bytes as the data need, or one without data. An address has to fit the form,
// which is one with data; it is a template argument so that the loop is made for it.
template <const RecordForm& kForm>
void writeRecords(OutputFile& out, std::int64_t address, Bytes data, std::size_t size, McsType type = kData);

// The number that these bytes are, the most significant one first.
std::int64_t numberOf(Bytes bytes);

// Takes lines apart.
class RecordParser {
public:
    // What is wrong with a line that begins with the form's lead; null for a sound one.
    const char* parse(const RecordForm& form, std::string_view line);

    // Of the last line.
    Bytes data() const { return data_; }
    std::int64_t address() const { return address_; }
    McsType type() const { return type_; }

private:
    static constexpr std::size_t kLongestRecord = 4 + UINT8_MAX + 1;

    std::uint8_t bytes_[kLongestRecord];
    Bytes data_;
    std::int64_t address_ = 0;
    McsType type_ = kData;
};

}  // namespace bitimage
