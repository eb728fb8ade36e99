#pragma once

#include <cerrno>
#include <istream>
#include <ostream>

#include "foundation/portability/streams/Port_Stream.h"
#include "foundation/streams/filtering_stream.h"
#include "platform/files/Descriptor.h"
#include "platform/files/FileReplacement.h"

namespace Port {

// What all copies of a Port::Stream share.
struct stream_imp {
    using Input = ksl::iostreams::filtering_stream<ksl::iostreams::input>;
    using Output = ksl::iostreams::filtering_stream<ksl::iostreams::output>;

    explicit stream_imp(Stream::Access access, int descriptor = -1)
        : access(access), descriptor(descriptor), owner(descriptor > STDERR_FILENO ? descriptor : -1) {}
    ~stream_imp() { publish(); }

    // Lets the replacement, if there is one, take the place of the old file. Not when a write was lost.
    void publish();

    Stream::Access access;
    Stream::DeleteObserver observer;
    std::unique_ptr<platform::FileReplacement> replacement;  // what is written, until it is published
    int descriptor;
    platform::Descriptor
        owner;  // closes it, unless it is a standard stream, after the streams below have written their last
    std::unique_ptr<Input> ownInput;
    std::unique_ptr<Output> ownOutput;
    // The side that the stream has, if any: its own or a standard stream.
    std::istream* input = nullptr;
    std::ostream* output = nullptr;
    int writeError = 0;  // the first one stays

    bool isOnFile() const { return ownInput || ownOutput; }
    bool canRead() const { return input && !input->eof(); }
    std::string tag() const {
        return ownInput ? ownInput->tag() : ownOutput ? ownOutput->tag() : std::string();
    }
};

inline stream_imp& implementationOf(Stream& stream) { return *stream.imp_; }

// One operation on the output side: begins without an error, and reports at its end the first write
// that this stream ever lost.
class Writing {
public:
    explicit Writing(stream_imp& stream) : stream_(stream) { errno = 0; }
    Writing(const Writing&) = delete;
    ~Writing() {
        if (!stream_.output || stream_.output->good()) return;
        if (stream_.writeError == 0) stream_.writeError = errno != 0 ? errno : EIO;
        errno = stream_.writeError;
    }
    std::ostream* operator->() const { return stream_.output; }
    explicit operator bool() const { return stream_.output != nullptr; }

private:
    stream_imp& stream_;
};

}  // namespace Port
