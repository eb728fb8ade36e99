#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "foundation/streams/detail/Descriptor.h"
#include "foundation/streams/file_source.h"

namespace ksl::iostreams {

// The bytes of a file as they are.
class PlainInput final : public chain {
public:
    explicit PlainInput(device::file_source source);

    // For a pipe, whose first bytes are known only when somebody reads them: when they are a tag of this
    // kind, the input fails with ESPIPE.
    void refuse(bool (*isRefused)(std::string_view tag)) { isRefused_ = isRefused; }

    std::streamsize look_ahead(char* to, std::streamsize size) override;

protected:
    int_type underflow() override;
    std::streamsize xsgetn(char* to, std::streamsize size) override;
    pos_type seekoff(off_type offset, std::ios_base::seekdir way, std::ios_base::openmode) override;
    pos_type seekpos(pos_type position, std::ios_base::openmode which) override;

private:
    bool hold(std::streamsize size);
    bool readMore();
    bool isAccepted();
    std::streamsize held() const { return egptr() - gptr(); }

    device::file_source source_;
    std::vector<char> buffer_;
    std::int64_t end_ = 0;  // file position of the end of what the buffer holds
    bool (*isRefused_)(std::string_view tag) = nullptr;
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
