#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/portability/streams/Port_Stream.h"

class BS_BITSTREAM;
namespace platform {
class FileReplacement;
}

namespace bitimage {

// How much is read, converted and written at a time.
constexpr std::size_t kPieceSize = 0x10000;

// A file that is open for reading as long as the object lives. It gives no messages.
class InputFile {
public:
    explicit InputFile(const std::string& path);
    ~InputFile();
    InputFile(const InputFile&) = delete;
    InputFile& operator=(const InputFile&) = delete;

    bool isOpen() const { return stream_ != nullptr; }
    // A read has met a damaged place, not the end.
    bool failed() const { return failed_; }

    // Each text is valid until the next read.

    // The first bytes of what is left, which stay there.
    std::string_view peek(std::size_t count);
    // Empty at the end.
    std::string_view nextPiece();
    // Of any length, without its line end; nothing behind the last one.
    std::optional<std::string_view> nextLine();
    // The next `count` bytes, fewer at the end.
    std::string_view take(std::size_t count);
    // What stands before the next `end`, which is passed over; nothing when there is none.
    std::optional<std::string_view> takeUpTo(char end);
    // Appends up to `most` bytes and answers how many there were. Memory is taken only for those.
    std::uint64_t appendTo(BS_BITSTREAM& bits, std::uint64_t most = UINT64_MAX);

    // What is left, 0 for a file that doesn't tell.
    std::uint64_t remainingBytes() const;

private:
    // Adds up to `count` bytes to those that wait; false when there were none.
    bool readMore(std::size_t count);

    Port::Stream* stream_;
    std::vector<char> buffer_;
    std::string_view waiting_;  // read into the buffer, but not handed out
    bool failed_ = false;
};

// A file that appears, in the place of an old one, only when finish() succeeds; see
// platform::FileReplacement. One for its owner only takes the place of a link, too.
class OutputFile {
public:
    enum class Readers { AsBefore, OwnerOnly };

    explicit OutputFile(const std::string& path, Readers readers = Readers::AsBefore);
    ~OutputFile();
    OutputFile(const OutputFile&) = delete;
    OutputFile& operator=(const OutputFile&) = delete;

    bool isOpen() const { return stream_.getfid() >= 0; }
    // For others to write to, behind all that was written here.
    Port::Stream& stream();

    void write(std::string_view text);
    void write(std::span<const std::uint8_t> bytes);
    // For text that is made in its place: room for `size` characters, and then where they ended.
    char* room(std::size_t size) {
        if (size > buffer_.size() - used_) makeRoom(size);
        return buffer_.data() + used_;
    }
    void took(const char* end) { used_ = static_cast<std::size_t>(end - buffer_.data()); }

    // False, after an error message, when not everything has reached the file.
    bool finish();

private:
    void passOn();
    void makeRoom(std::size_t size);

    const std::string path_;
    std::unique_ptr<platform::FileReplacement> file_;
    Port::Stream stream_{Port::Stream::Write};
    std::vector<char> buffer_;
    std::size_t used_ = 0;
};

// Opens a file, lets `write` fill it, and finishes it. False after an error message.
bool writeFile(const std::string& path, const std::function<void(OutputFile&)>& write);

}  // namespace bitimage
