#include "foundation/portability/detail/RecordHeader.h"

#include <algorithm>
#include <charconv>
#include <string>

#include "foundation/portstd/Port_Printf.h"

namespace Port {
namespace {

std::uint64_t countIn(std::string_view field) {
    field.remove_prefix(std::min(field.find_first_not_of(' '), field.size()));
    std::uint64_t count = 0;
    std::from_chars(field.data(), field.data() + field.size(), count, 16);
    return count;
}

}  // namespace

std::optional<RecordHeader> RecordHeader::read(const unsigned char* characters) {
    if (!characters) return std::nullopt;
    std::string text(characters, characters + kSize);
    for (char& c : text) c = static_cast<char>(c & 0x7F);
    const char major = text[4], minor = text[5];
    const bool known = (major == '3' && minor >= '0' && minor <= '8') || (major == '8' && minor == '0');
    if (!text.starts_with("DvrV") || !known) return std::nullopt;
    const std::string_view fields = text;
    return RecordHeader{.major = static_cast<unsigned int>(major - '0'),
                        .minor = static_cast<unsigned int>(minor - '0'),
                        .enciphered = text[6] == 'E',
                        .base64 = text[7] == 'M',
                        .plainSize = countIn(fields.substr(8, 8)),
                        .storedSize = countIn(fields.substr(16, 8))};
}

void RecordHeader::write(unsigned char* characters) const {
    std::string text = "DvrV";
    text += static_cast<char>('0' + major);
    text += static_cast<char>('0' + minor);
    text += enciphered ? 'E' : 'D';
    text += base64 ? 'M' : 'B';
    text += formatted("%8llx", plainSize).substr(0, 8) + formatted("%8llx", storedSize).substr(0, 8);
    std::ranges::copy(text, characters);
}

}  // namespace Port
