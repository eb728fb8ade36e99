#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>
#include <vector>

#include "platform/Export.h"

// Text files held in memory and read again by lines or up to a delimiter. Several files can be loaded
// one behind the other; they then read as one text. A file may be stored encoded, which hides its text
// from a casual look.
//
// A read that reaches the end of the text sets the end flag. From then on reads give nothing until
// rewind() or another load().
class DORVEL_API UT_FILEENCODE {
public:
    UT_FILEENCODE() = default;
    UT_FILEENCODE(const UT_FILEENCODE&) = delete;
    UT_FILEENCODE& operator=(const UT_FILEENCODE&) = default;

    // Appends a file. The answer is false when it can't be opened, or when it is damaged; then its beginning
    // has been appended.
    bool load(const char* path);
    // Writes the whole text to a new file, encoded if asked for. The answer is false when not all of it got
    // there.
    bool dump(const char* path, bool encode) const;
    // Appends a text with a line end, if it has none; an empty one adds nothing.
    void writeline(const char* text);

    // Copies the next line without its end and with a zero behind it, and answers its length. When exactly
    // `size` bytes were read, they are as they stand in the text and no zero follows; the next call goes on
    // with the line.
    std::size_t readline(char* out, std::size_t size);
    // Copies the next bytes, at most `size`, up to a delimiter or zero byte, which is included, and answers
    // their number. No zero is added.
    std::size_t readkey(char* out, std::size_t size, const char* delimiters);
    // Copies up to `size` of the next bytes and stays where it is. The answer is their number.
    std::size_t peek(char* out, std::size_t size) const;
    // All that was loaded, wherever reading stands; valid until it changes.
    std::string_view text() const { return {text_.data(), text_.size()}; }

    bool geteof() const { return atEnd_; }
    bool rewind();  // false for an empty text
    std::int64_t getfoffset() const { return static_cast<std::int64_t>(offset_); }
    // Leaves the end flag alone. False for an offset that is outside the text.
    bool setfoffset(std::int64_t offset);

    // Encode or decode a part of the text as if a file began there; length 0 means up to the end.
    void encodebuff(std::size_t start, std::size_t length) { shift(start, length, 1); }
    void decodebuff(std::size_t start, std::size_t length) { shift(start, length, -1); }

private:
    std::size_t take(char* out, std::size_t count);
    void shift(std::size_t start, std::size_t length, int direction);

    std::vector<char> text_;
    std::size_t offset_ = 0;
    bool atEnd_ = false;
};
