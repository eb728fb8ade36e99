#pragma once

#include <memory>

#include "foundation/streams/detail/Descriptor.h"
#include "foundation/streams/file_source.h"

namespace ksl::iostreams {

// The bytes of a file as they are.
class PlainInput final : public chain {
public:
    explicit PlainInput(device::file_source source);

protected:
    int_type underflow() override;
    std::streamsize xsgetn(char* to, std::streamsize size) override;
    pos_type seekoff(off_type offset, std::ios_base::seekdir way, std::ios_base::openmode) override;
    pos_type seekpos(pos_type position, std::ios_base::openmode which) override;

private:
    device::file_source source_;
    std::unique_ptr<char[]> buffer_;
    std::int64_t end_ = 0;  // file position of the buffer's end
};

class PlainOutput final : public chain {
public:
    explicit PlainOutput(Descriptor file);
    ~PlainOutput() override;

protected:
    int_type overflow(int_type next) override;
    std::streamsize xsputn(const char* from, std::streamsize size) override;
    int sync() override;
    pos_type seekoff(off_type offset, std::ios_base::seekdir way, std::ios_base::openmode) override;
    pos_type seekpos(pos_type position, std::ios_base::openmode which) override;

private:
    Descriptor file_;
    std::unique_ptr<char[]> buffer_;
};

}  // namespace ksl::iostreams
