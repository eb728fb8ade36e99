#pragma once

#include <functional>
#include <istream>
#include <memory>
#include <ostream>
#include <string>

#include "platform/Export.h"

namespace ksl::iostreams {

using input = std::istream;
using output = std::ostream;

// A file, by its path or by an open descriptor. The descriptor stays the caller's: he closes it after
// the stream that works on it.
struct DORVEL_API location {
    location(const char* path) : path(path) {}
    location(int descriptor) : descriptor(descriptor) {}

    const char* path = nullptr;
    int descriptor = -1;
};

// All that stands between a stream and its file. It writes out what it still holds when it is
// destroyed. A failed read or write leaves the system's error number in errno.
class DORVEL_API chain : public std::streambuf {
public:
    // The eight characters that name a container's version; empty for a plain file.
    virtual std::string tag() const { return {}; }
    // Copies up to `size` of the next bytes of an input and stays where it is. The answer is their number.
    virtual std::streamsize look_ahead(char* to, std::streamsize size);
};

// A stream on the chain that its builder pushes. When the file can't be opened, the stream is in a failed
// state; some builders also throw, such as that of a container whose key is missing.
template <class Side>
class DORVEL_API filtering_stream final : public Side {
public:
    using builder = std::function<void(const location&, filtering_stream&)>;

    filtering_stream(const location& file, const builder& build, std::ios_base::iostate exceptions = {});
    ~filtering_stream() override;

    // Throws std::logic_error when the stream has its chain already.
    void push(std::unique_ptr<chain> links);

    std::string tag() const { return chain_ ? chain_->tag() : std::string(); }
    std::streamsize look_ahead(char* to, std::streamsize size) {
        return chain_ ? chain_->look_ahead(to, size) : 0;
    }

private:
    std::unique_ptr<chain> chain_;
};

extern template class filtering_stream<input>;
extern template class filtering_stream<output>;

}  // namespace ksl::iostreams
