/*
 * Passes bytes between a file and a stream through a buffer, without changing them. Reading
 * collects bytes until enough are held, and the first ones can be tested once and turned down.
 * end_ ties the buffer to the file: the reader stands at end_ less what is still unread, which
 * lets short seeks stay inside the buffer. Writing gathers bytes until the buffer is full, a sync
 * or a seek needs them in the file, or the object goes.
 */
#include "foundation/streams/detail/PlainChain.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <utility>

#include "foundation/streams/detail/Block.h"

namespace ksl::iostreams {
namespace {

constexpr std::streamsize kBufferSize = 64 * 1024;

}  // namespace

PlainInput::PlainInput(device::file_source source) : source_(std::move(source)), buffer_(kBufferSize) {
    // A pipe answers -1 here, and its positions then count from 0.
    end_ = std::max<std::int64_t>(source_.seek(0, std::ios_base::cur), 0);
}

PlainInput::int_type PlainInput::underflow() {
    return hold(1) ? traits_type::to_int_type(*gptr()) : traits_type::eof();
}

// Reads until the buffer holds so many bytes from the present position on. False when there are fewer.
bool PlainInput::hold(std::streamsize size) {
    while (held() < size) {
        if (!readMore() || !isAccepted()) return false;
    }
    return true;
}

bool PlainInput::readMore() {
    const std::streamsize before = held();
    // The unread bytes move to the front, where the new ones join them in one piece. A buffer full
    // of unread bytes is doubled, at first from 65536 to 131072. Bytes already consumed are out of
    // reach of a seek within the buffer after this.
    if (before > 0) std::memmove(buffer_.data(), gptr(), static_cast<std::size_t>(before));
    if (static_cast<std::size_t>(before) == buffer_.size()) buffer_.resize(2 * buffer_.size());
    char* const first = buffer_.data();
    const auto count = source_.read(first + before, static_cast<std::streamsize>(buffer_.size()) - before);
    setg(first, first, first + before + std::max<std::streamsize>(count, 0));
    end_ += std::max<std::streamsize>(count, 0);
    return count > 0;
}

bool PlainInput::isAccepted() {
    const auto begin = [this] { return std::string_view(gptr(), static_cast<std::size_t>(held())); };
    if (!isRefused_) return true;
    // Who writes a plain text into the pipe may be waiting for an answer to its first bytes.
    while (begin().size() < kTagSize && kTagBegin.starts_with(begin().substr(0, kTagBegin.size())) &&
           readMore()) {
    }
    // The pointer is cleared before the call, so the test runs once for the whole input. When the
    // input ends early, the tag is shorter than kTagSize.
    if (!std::exchange(isRefused_, nullptr)(begin().substr(0, kTagSize))) return true;
    source_.close();
    setg(nullptr, nullptr, nullptr);
    errno = ESPIPE;
    return false;
}

std::streamsize PlainInput::look_ahead(char* to, std::streamsize size) {
    hold(size);
    const std::streamsize count = std::min(held(), size);
    if (count > 0) std::memcpy(to, gptr(), static_cast<std::size_t>(count));
    return count;
}

// Large reads go straight to the caller's memory.
std::streamsize PlainInput::xsgetn(char* to, std::streamsize size) {
    std::streamsize done = 0;
    while (done < size) {
        const std::streamsize held = std::min<std::streamsize>(egptr() - gptr(), size - done);
        if (held > 0) {
            std::memcpy(to + done, gptr(), static_cast<std::size_t>(held));
            setg(eback(), gptr() + held, egptr());
            done += held;
        } else if (size - done >= kBufferSize && !isRefused_) {
            // Reading past the buffer has to wait until isAccepted() has seen the first bytes,
            // since it looks only there.
            const auto count = source_.read(to + done, size - done);
            if (count <= 0) break;
            end_ += count;
            done += count;
            // What the buffer holds no longer ends at end_, so seekoff() must not find it.
            setg(nullptr, nullptr, nullptr);
        } else if (underflow() == traits_type::eof()) {
            break;
        }
    }
    return done;
}

PlainInput::pos_type PlainInput::seekoff(off_type offset, std::ios_base::seekdir way,
                                         std::ios_base::openmode) {
    const std::int64_t position = end_ - (egptr() - gptr());
    // The source stands at end_, ahead of the reader, so a relative offset is made absolute before
    // the source sees it.
    if (way == std::ios_base::cur) {
        offset += position;
        way = std::ios_base::beg;
    }
    if (way == std::ios_base::beg && offset <= end_ && offset >= end_ - (egptr() - eback())) {
        // With end_ at 5000 and 3000 bytes in the buffer, offsets from 2000 to 5000 stay here:
        // 4200 puts the reader 800 bytes before the end. This also works for pipes.
        setg(eback(), egptr() - (end_ - offset), egptr());
        return offset;
    }
    const auto moved = source_.seek(offset, way);
    if (moved < 0) return pos_type(off_type(-1));
    end_ = moved;
    setg(nullptr, nullptr, nullptr);
    return moved;
}

PlainInput::pos_type PlainInput::seekpos(pos_type position, std::ios_base::openmode which) {
    return seekoff(off_type(position), std::ios_base::beg, which);
}

PlainOutput::PlainOutput(Descriptor file)
    : file_(std::move(file)), buffer_(std::make_unique_for_overwrite<char[]>(kBufferSize)) {
    setp(buffer_.get(), buffer_.get() + kBufferSize);
}

PlainOutput::~PlainOutput() { sync(); }

int PlainOutput::sync() {
    const auto held = static_cast<std::size_t>(pptr() - pbase());
    // The put area is emptied before the write, so the bytes of a failed write are not tried
    // again.
    setp(buffer_.get(), buffer_.get() + kBufferSize);
    return file_.writeAll(buffer_.get(), held) ? 0 : -1;
}

PlainOutput::int_type PlainOutput::overflow(int_type next) {
    if (sync() != 0) return traits_type::eof();
    if (!traits_type::eq_int_type(next, traits_type::eof())) sputc(traits_type::to_char_type(next));
    return traits_type::not_eof(next);
}

std::streamsize PlainOutput::xsputn(const char* from, std::streamsize size) {
    if (size > epptr() - pptr()) {
        if (sync() != 0) return 0;
        // sync() has just written what was held, so these bytes follow it in the right order.
        if (size >= kBufferSize) return file_.writeAll(from, static_cast<std::size_t>(size)) ? size : 0;
    }
    std::memcpy(pptr(), from, static_cast<std::size_t>(size));
    pbump(static_cast<int>(size));
    return size;
}

PlainOutput::pos_type PlainOutput::seekoff(off_type offset, std::ios_base::seekdir way,
                                           std::ios_base::openmode) {
    if (way == std::ios_base::cur && offset == 0) {
        const auto written = file_.seek(0, std::ios_base::cur);
        // Asking for the position writes nothing: 100 bytes in the file and 20 in the buffer give
        // 120.
        return written < 0 ? pos_type(off_type(-1)) : pos_type(written + (pptr() - pbase()));
    }
    return sync() == 0 ? file_.seek(offset, way) : off_type(-1);
}

PlainOutput::pos_type PlainOutput::seekpos(pos_type position, std::ios_base::openmode which) {
    return seekoff(off_type(position), std::ios_base::beg, which);
}

}  // namespace ksl::iostreams
