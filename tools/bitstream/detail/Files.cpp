#include "tools/bitstream/detail/Files.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <utility>

#include "foundation/portability/files/Port_File.h"
#include "platform/files/FileReplacement.h"
#include "tools/bitstream/bits/BS_BITSTREAM.h"
#include "tools/bitstream/detail/Messages.h"

namespace bitimage {
namespace {

constexpr std::size_t kOutputBufferSize = 4 * kPieceSize;
constexpr unsigned kOwnerOnly = 0600;

std::span<const std::uint8_t> asBytes(std::string_view text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

}  // namespace

InputFile::InputFile(const std::string& path) : stream_(Port::File::open(path, Port::Stream::Read, false)) {}

InputFile::~InputFile() { Port::File::close(stream_); }

bool InputFile::readMore(std::size_t count) {
    const std::size_t kept = waiting_.size();
    if (kept > 0 && waiting_.data() != buffer_.data()) std::memmove(buffer_.data(), waiting_.data(), kept);
    if (buffer_.size() < kept + count) buffer_.resize(kept + count);
    const std::int64_t got = stream_->read(reinterpret_cast<unsigned char*>(buffer_.data()) + kept, count);
    failed_ |= stream_->geterror() != 0;
    waiting_ = {buffer_.data(), kept + static_cast<std::size_t>(got)};
    return got > 0;
}

std::string_view InputFile::peek(std::size_t count) {
    if (waiting_.size() < count) readMore(count - waiting_.size());
    return waiting_.substr(0, count);
}

std::string_view InputFile::nextPiece() {
    if (waiting_.empty()) readMore(kPieceSize);
    return std::exchange(waiting_, {});
}

std::string_view InputFile::take(std::size_t count) {
    const std::string_view taken = peek(count);
    waiting_.remove_prefix(taken.size());
    return taken;
}

std::optional<std::string_view> InputFile::takeUpTo(char end) {
    std::size_t size = waiting_.find(end);
    while (size == waiting_.npos) {
        const std::size_t searched = waiting_.size();
        if (!readMore(kPieceSize)) return std::nullopt;
        size = waiting_.find(end, searched);
    }
    return take(size + 1).substr(0, size);
}

std::optional<std::string_view> InputFile::nextLine() {
    auto line = takeUpTo('\n');
    if (!line && !waiting_.empty()) line = nextPiece();
    if (line && line->ends_with('\r')) line->remove_suffix(1);
    return line;
}

std::uint64_t InputFile::appendTo(BS_BITSTREAM& bits, std::uint64_t most) {
    bits.reserve(std::min(most, remainingBytes()));
    std::uint64_t count = 0;
    while (count < most && (!waiting_.empty() || readMore(kPieceSize))) {
        const std::string_view piece = waiting_.substr(0, most - count);
        bits.addbytes(asBytes(piece));
        waiting_.remove_prefix(piece.size());
        count += piece.size();
    }
    return count;
}

std::uint64_t InputFile::remainingBytes() const {
    const std::int64_t position = stream_->getfoffset();
    const std::int64_t unread = position < 0 ? 0 : stream_->getsize() - position;
    return waiting_.size() + static_cast<std::uint64_t>(std::max<std::int64_t>(unread, 0));
}

OutputFile::OutputFile(const std::string& path, Readers readers)
    : path_(Port::FilePath(path).text()), buffer_(kOutputBufferSize) {
    using platform::FileReplacement;
    if (!Port::File::canwrite(path_)) return;
    if (readers == Readers::AsBefore) {
        file_ = std::make_unique<FileReplacement>(path_);
    } else {
        file_ = std::make_unique<FileReplacement>(path_, kOwnerOnly, FileReplacement::Replaces::Name);
    }
    if (file_->isOpen()) stream_.set_fid(file_->duplicate().release());
}

OutputFile::~OutputFile() = default;

Port::Stream& OutputFile::stream() {
    passOn();
    return stream_;
}

void OutputFile::write(std::string_view text) {
    char* const place = room(text.size());
    took(place + text.copy(place, text.size()));
}

void OutputFile::write(std::span<const std::uint8_t> bytes) {
    if (bytes.size() >= kPieceSize) return stream().write(bytes.data(), bytes.size());
    write({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

void OutputFile::passOn() {
    stream_.write(reinterpret_cast<const unsigned char*>(buffer_.data()), std::exchange(used_, 0));
}

void OutputFile::makeRoom(std::size_t size) {
    passOn();
    if (size > buffer_.size()) buffer_.resize(size);
}

bool OutputFile::finish() {
    passOn();
    int error = Port::File::close(&stream_) ? 0 : Port::File::geterror();
    if (error == 0 && !file_->commit()) error = errno;
    if (error == 0) return true;
    BS_MESSAGE.issueError("Unable to write file %s: %s.\n", path_, std::generic_category().message(error));
    return false;
}

bool writeFile(const std::string& path, const std::function<void(OutputFile&)>& write) {
    OutputFile out(path);
    if (!out.isOpen()) {
        BS_MESSAGE.issueError("Unable to open file %s.\n", path);
        return false;
    }
    write(out);
    return out.finish();
}

}  // namespace bitimage
