#pragma once

#include <cstdint>
#include <string_view>

// What readers and writers of bit files agree on. Numbers stand most significant byte first.
namespace bitimage {

using namespace std::string_view_literals;

// BS_NEO: this byte; design, architecture, part and date, each with a zero; rows, columns and the number of
// bits in 32 bits each; the bytes.
constexpr char kNeoLead = 0x19;

// BS_RBT: the title, lines of a label and a value, then the bits.
constexpr std::string_view kTextTitle = "Dorvel ASCII Dedudivid";

// BS_3K: the lead, part, date (yy/mm/dd), time, design and spare room, all filled up with zeros; then blocks,
// whose first byte counts them.
constexpr std::string_view kFixedLead = "\xF0\x0F\xF0\x0F\xF0\x0F\xF0\x0F\0"sv;
constexpr std::size_t kFixedNameSize = 13;
constexpr std::size_t kFixedDateSize = 9;
constexpr std::size_t kFixedSpareSize = 64;
constexpr std::int64_t kFixedBlockSize = 32;

// BS_4K: the lead; design, part, date (yyyy/mm/dd) and time under the tags 'a' to 'd', each with a length of
// 16 bits and a zero; under 'e' the number of bytes in 32 bits; the bytes.
constexpr std::string_view kTaggedLead = "\0\x09\x0F\xF0\x0F\xF0\x0F\xF0\x0F\xF0\0\0\x01"sv;

}  // namespace bitimage
