#include "tools/bitstream/prom/detail/Records.h"

#include <algorithm>

#include "tools/bitstream/detail/Texts.h"
#include "tools/bitstream/prom/detail/Runs.h"

namespace bitimage {
namespace {

using Tail = RecordForm::Tail;

constexpr std::size_t kLongestHeader = 4;

constexpr char kTooShort[] = "the record is cut short";
constexpr char kTooLong[] = "the record is longer than it says";
constexpr char kWrongChecksum[] = "the checksum is wrong";

std::uint8_t negatedSum(Bytes header, Bytes data) {
    return static_cast<std::uint8_t>(-(sumOf(header) + sumOf(data)));
}
std::uint8_t invertedSum(Bytes header, Bytes data) {
    return static_cast<std::uint8_t>(~(sumOf(header) + sumOf(data)));
}

std::uint8_t digitSum(Bytes bytes) {
    unsigned sum = 0;
    for (const std::uint8_t byte : bytes) sum += byte / 16 + byte % 16;
    return static_cast<std::uint8_t>(sum);
}
std::uint8_t digitSumOfData(Bytes, Bytes data) { return digitSum(data); }

template <const RecordForm& kForm>
char* putRecord(char* out, std::int64_t address, Bytes data, McsType type) {
    std::uint8_t bytes[kLongestHeader];
    const std::span<std::uint8_t> header(bytes, kForm.headerSize);
    header[kForm.countAt] = static_cast<std::uint8_t>(data.size() + kForm.alsoCounted);
    for (std::size_t i = kForm.addressSize; i-- > 0; address >>= 8)
        header[kForm.addressAt + i] = static_cast<std::uint8_t>(address);
    if (kForm.tail == Tail::Type) header.back() = type;
    if (kForm.tail == Tail::DigitSum) header.back() = digitSum(header.first(header.size() - 1));

    for (const char c : kForm.lead) *out++ = c;
    out = putHex(putHex(putHex(out, header), data), kForm.checksum(header, data));
    *out++ = '\n';
    return out;
}

}  // namespace

// lead, size of the header, place of the count, place and size of the address, also counted
constexpr RecordForm kMcsRecord = {":", 4, 0, 1, 2, 0, Tail::Type, negatedSum};
constexpr RecordForm kTekRecord = {"/", 4, 2, 0, 2, 0, Tail::DigitSum, digitSumOfData};
constexpr RecordForm kS1Record = {"S1", 3, 0, 1, 2, 3, Tail::None, invertedSum};
constexpr RecordForm kS2Record = {"S2", 4, 0, 1, 3, 4, Tail::None, invertedSum};
constexpr RecordForm kS9Record = {"S9", 3, 0, 1, 2, 3, Tail::None, invertedSum};
constexpr RecordForm kS8Record = {"S8", 4, 0, 1, 3, 4, Tail::None, invertedSum};

template <const RecordForm& kForm>
[[gnu::flatten]] void writeRecords(OutputFile& out, std::int64_t address, Bytes data, std::size_t size,
                                   McsType type) {
    const std::size_t longestLine = kForm.lead.size() + 2 * (kForm.headerSize + size + 1) + 1;
    do {
        const Bytes part = data.first(std::min(size, data.size()));
        out.took(putRecord<kForm>(out.room(longestLine), address, part, type));
        address += std::ssize(part);
        data = data.subspan(part.size());
    } while (!data.empty());
}

template void writeRecords<kMcsRecord>(OutputFile&, std::int64_t, Bytes, std::size_t, McsType);
template void writeRecords<kTekRecord>(OutputFile&, std::int64_t, Bytes, std::size_t, McsType);
template void writeRecords<kS1Record>(OutputFile&, std::int64_t, Bytes, std::size_t, McsType);
template void writeRecords<kS2Record>(OutputFile&, std::int64_t, Bytes, std::size_t, McsType);

std::int64_t numberOf(Bytes bytes) {
    std::uint64_t number = 0;
    for (const std::uint8_t byte : bytes) number = number << 8 | byte;
    return static_cast<std::int64_t>(number);
}

const char* RecordParser::parse(const RecordForm& form, std::string_view line) {
    std::string_view digits = line.substr(form.lead.size());
    while (digits.ends_with(' ') || digits.ends_with('\t')) digits.remove_suffix(1);
    if (digits.size() > 2 * kLongestRecord) return kTooLong;
    if (!decodeHex(digits, bytes_)) return "a character is no hexadecimal digit";
    if (digits.size() < 2 * form.headerSize || bytes_[form.countAt] < form.alsoCounted) return kTooShort;

    const Bytes header(bytes_, form.headerSize);
    data_ = {bytes_ + header.size(), header[form.countAt] - form.alsoCounted};
    address_ = numberOf(header.subspan(form.addressAt, form.addressSize));
    type_ = form.tail == Tail::Type ? static_cast<McsType>(header.back()) : kData;
    if (form.tail == Tail::DigitSum) {
        if (header.back() != digitSum(header.first(header.size() - 1))) return kWrongChecksum;
        const bool isEndRecord = data_.empty() && digits.size() == 2 * header.size();
        if (isEndRecord) return nullptr;
    }
    const std::size_t checksumAt = header.size() + data_.size(), expected = 2 * (checksumAt + 1);
    if (digits.size() != expected) return digits.size() < expected ? kTooShort : kTooLong;
    return bytes_[checksumAt] == form.checksum(header, data_) ? nullptr : kWrongChecksum;
}

}  // namespace bitimage
