#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>

namespace Port {

// What stands in front of each compressed record, in 24 characters: "DvrV", the two digits of the version,
// 'E' for enciphered or 'D', 'M' for base64 or 'B' for bytes, and in 8 characters each the numbers of plain
// and of stored bytes, hexadecimal with blanks on the left.
struct RecordHeader {
    static constexpr std::size_t kSize = 24;

    unsigned int major;
    unsigned int minor;
    bool enciphered;
    bool base64;
    std::uint64_t plainSize;
    std::uint64_t storedSize;

    // Nothing for null and for what is no header. The upper bit of the characters doesn't count.
    static std::optional<RecordHeader> read(const unsigned char* characters);
    void write(unsigned char* characters) const;
};

}  // namespace Port
