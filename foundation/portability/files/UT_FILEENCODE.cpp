#include "foundation/portability/files/UT_FILEENCODE.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <string_view>

#include "foundation/portability/detail/ByteSet.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/messages/Port_MsgManData.h"

namespace {

constexpr std::string_view kMarker = "\x94\x6C\x07\x21\x55";
constexpr std::size_t kPiece = 256 * 1024;

// To the byte at place k of an encoded text, 59k + 101 is added. Stored files depend on it.
void shiftBytes(char* bytes, std::size_t count, std::size_t place, int direction) {
    std::array<char, 256> shifts;  // they come back after so many
    for (std::size_t i = 0; i < shifts.size(); ++i)
        shifts[i] = static_cast<char>((59 * (place + i) + 101) * static_cast<std::size_t>(direction));
    const auto shift = [&](std::size_t i) { bytes[i] = static_cast<char>(bytes[i] + shifts[i]); };
    for (; count >= shifts.size(); count -= shifts.size(), bytes += shifts.size()) {
        for (std::size_t i = 0; i < shifts.size(); ++i) shift(i);
    }
    for (std::size_t i = 0; i < count; ++i) shift(i);
}

unsigned char* bytesOf(char* text) { return reinterpret_cast<unsigned char*>(text); }
const unsigned char* bytesOf(const char* text) { return reinterpret_cast<const unsigned char*>(text); }

}  // namespace

bool UT_FILEENCODE::load(const char* path) {
    // Archives and containers only claim a size; the file system knows that of a plain file.
    const auto size = std::max<std::int64_t>(Port::File::getsize_noopen(path), 0);
    Port::Stream* const file = Port::File::open(path, Port::Stream::Read, false);
    if (!file) return false;
    atEnd_ = false;
    const std::size_t start = text_.size();
    text_.reserve(start + static_cast<std::size_t>(size) + kPiece);

    char begin[kMarker.size()];
    const auto peeked = static_cast<std::size_t>(file->peek(bytesOf(begin), sizeof begin));
    if (peeked < sizeof begin) {
        PORT_MESSAGE("Portability")
            .issueInternal(
                "Number of bytes peeked does not match number of bytes requested.  Corrupted file?\n");
    }
    const bool encoded = std::string_view(begin, peeked) == kMarker;
    if (encoded) file->skip(sizeof begin);

    std::size_t count = 0;
    do {
        const std::size_t end = text_.size();
        text_.resize(end + kPiece);
        count = static_cast<std::size_t>(file->read(bytesOf(text_.data() + end), kPiece));
        text_.resize(end + count);
    } while (count == kPiece);
    const bool whole = Port::File::close(file);
    if (encoded) decodebuff(start, 0);
    return whole;
}

bool UT_FILEENCODE::dump(const char* path, bool encode) const {
    Port::Stream* const file = Port::File::open(path, Port::Stream::Write, true);
    if (!file) return false;
    if (!encode) {
        file->write(bytesOf(text_.data()), text_.size());
        return Port::File::close(file);
    }
    file->write(bytesOf(kMarker.data()), kMarker.size());
    for (std::size_t place = 0; place < text_.size(); place += kPiece) {
        std::vector<char> piece(text_.begin() + place,
                                text_.begin() + std::min(place + kPiece, text_.size()));
        shiftBytes(piece.data(), piece.size(), place, 1);
        file->write(bytesOf(piece.data()), piece.size());
    }
    return Port::File::close(file);
}

void UT_FILEENCODE::writeline(const char* text) {
    const std::string_view line = text;
    text_.insert(text_.end(), line.begin(), line.end());
    if (!line.empty() && line.back() != '\n') text_.push_back('\n');
}

std::size_t UT_FILEENCODE::take(char* out, std::size_t count) {
    if (count > 0) std::memcpy(out, text_.data() + offset_, count);
    offset_ += count;
    atEnd_ = offset_ == text_.size();
    return count;
}

std::size_t UT_FILEENCODE::readline(char* out, std::size_t size) {
    if (size == 0) return 0;
    *out = '\0';
    if (atEnd_) return 0;
    const std::string_view rest(text_.data() + offset_, std::min(size, text_.size() - offset_));
    const std::size_t lineEnd = rest.find('\n');
    const std::size_t count = take(out, lineEnd == rest.npos ? rest.size() : lineEnd + 1);
    if (count == 0 || count == size) return count;
    std::size_t length = std::min(lineEnd, count);
    if (length > 0 && out[length - 1] == '\r') --length;
    out[length] = '\0';
    return std::strlen(out);
}

std::size_t UT_FILEENCODE::readkey(char* out, std::size_t size, const char* delimiters) {
    if (atEnd_) return 0;
    const Port::ByteSet ends({delimiters, std::strlen(delimiters) + 1});
    const auto first = text_.begin() + static_cast<std::ptrdiff_t>(offset_);
    const auto last = first + static_cast<std::ptrdiff_t>(std::min(size, text_.size() - offset_));
    const auto end = std::find_if(first, last, [&](char byte) { return ends.has(byte); });
    return take(out, static_cast<std::size_t>(end - first) + (end == last ? 0 : 1));
}

std::size_t UT_FILEENCODE::peek(char* out, std::size_t size) const {
    if (atEnd_) return 0;
    const std::size_t count = std::min(size, text_.size() - offset_);
    std::copy_n(text_.begin() + static_cast<std::ptrdiff_t>(offset_), count, out);
    return count;
}

bool UT_FILEENCODE::rewind() {
    atEnd_ = false;
    return setfoffset(0);
}

bool UT_FILEENCODE::setfoffset(std::int64_t offset) {
    if (offset < 0 || static_cast<std::uint64_t>(offset) >= text_.size()) return false;
    offset_ = static_cast<std::size_t>(offset);
    return true;
}

void UT_FILEENCODE::shift(std::size_t start, std::size_t length, int direction) {
    start = std::min(start, text_.size());
    const std::size_t rest = text_.size() - start;
    shiftBytes(text_.data() + start, length == 0 ? rest : std::min(length, rest), 0, direction);
}
