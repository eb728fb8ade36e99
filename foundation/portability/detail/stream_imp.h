#pragma once

#include <cerrno>
#include <istream>
#include <ostream>

#include "foundation/portability/streams/Port_Stream.h"
#include "foundation/streams/filtering_stream.h"
#include "platform/files/Descriptor.h"

namespace Port {

// What all copies of a Port::Stream share.
struct stream_imp {
    using Input = ksl::iostreams::filtering_stream<ksl::iostreams::input>;
    using Output = ksl::iostreams::filtering_stream<ksl::iostreams::output>;

    explicit stream_imp(Stream::Access access, int descriptor = -1)
        : access(access), descriptor(descriptor), owner(descriptor > STDERR_FILENO ? descriptor : -1) {}

    Stream::Access access;
    Stream::DeleteObserver observer;
    int descriptor;
    // Closes it, unless it is a standard stream, after the streams below have written their last.
    platform::Descriptor owner;
    std::unique_ptr<Input> ownInput;
    std::unique_ptr<Output> ownOutput;
    // The side that the stream has, if any: its own or a standard stream.
    std::istream* input = nullptr;
    std::ostream* output = nullptr;
    int error = 0;  // the first read or write that failed stays

    bool isOnFile() const { return ownInput || ownOutput; }
    bool canRead() const { return input && !input->eof(); }
    std::string tag() const {
        return ownInput ? ownInput->tag() : ownOutput ? ownOutput->tag() : std::string();
    }
};

// One operation on the input side: begins without an error, and reports at its end the first read that ever
// failed on this stream.
class Reading {
public:
    explicit Reading(stream_imp& stream) : stream_(stream) { errno = 0; }
    Reading(const Reading&) = delete;
    ~Reading() {
        if (stream_.error == 0) stream_.error = errno;
        errno = stream_.error;
    }

private:
    stream_imp& stream_;
};

// One operation on the output side: begins without an error, and reports at its end the first write
// that this stream ever lost.
class Writing {
public:
    explicit Writing(stream_imp& stream) : stream_(stream) { errno = 0; }
    Writing(const Writing&) = delete;
    ~Writing() {
        if (!stream_.output) {
            errno = stream_.error;
            return;
        }
        // What failed on the way, such as a move in a pipe, is no error where the bytes have arrived.
        if (stream_.error == 0 && !stream_.output->good()) stream_.error = errno != 0 ? errno : EIO;
        errno = stream_.output->good() ? 0 : stream_.error;
    }
    std::ostream* operator->() const { return stream_.output; }
    explicit operator bool() const { return stream_.output != nullptr; }

private:
    stream_imp& stream_;
};

}  // namespace Port
