#include "foundation/streams/detail/PlainChain.h"

#include <algorithm>
#include <cstring>

namespace ksl::iostreams {
namespace {

constexpr std::streamsize kBufferSize = 64 * 1024;

}  // namespace

PlainInput::PlainInput(device::file_source source)
    : source_(std::move(source)), buffer_(std::make_unique_for_overwrite<char[]>(kBufferSize)) {
    end_ = std::max<std::int64_t>(source_.seek(0, std::ios_base::cur), 0);
}

PlainInput::int_type PlainInput::underflow() {
    if (gptr() < egptr()) return traits_type::to_int_type(*gptr());
    const auto count = source_.read(buffer_.get(), kBufferSize);
    if (count <= 0) return traits_type::eof();
    end_ += count;
    setg(buffer_.get(), buffer_.get(), buffer_.get() + count);
    return traits_type::to_int_type(*gptr());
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
        } else if (size - done >= kBufferSize) {
            const auto count = source_.read(to + done, size - done);
            if (count <= 0) break;
            end_ += count;
            done += count;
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
    if (way == std::ios_base::cur) {
        offset += position;
        way = std::ios_base::beg;
    }
    if (way == std::ios_base::beg && offset <= end_ && offset >= end_ - (egptr() - eback())) {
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
        return written < 0 ? pos_type(off_type(-1)) : pos_type(written + (pptr() - pbase()));
    }
    return sync() == 0 ? file_.seek(offset, way) : off_type(-1);
}

PlainOutput::pos_type PlainOutput::seekpos(pos_type position, std::ios_base::openmode which) {
    return seekoff(off_type(position), std::ios_base::beg, which);
}

}  // namespace ksl::iostreams
