#include "tools/netlist/database/files/detail/FileInput.h"

#include "foundation/portability/streams/Port_Stream.h"

namespace netlist {

namespace {

constexpr std::size_t kWindowBytes = 64 * 1024;

// A pipe has an offset too, but no size.
bool canGoBack(const Port::Stream& stream) { return stream.is_compressed() || stream.getsize() >= 0; }

}  // namespace

FileInput::FileInput(Port::Stream& stream)
    : stream_(stream), start_(canGoBack(stream) ? stream.getfoffset() : -1), buffer_(kWindowBytes) {}

FileInput::~FileInput() {
    if (start_ >= 0) stream_.setfoffset(start_ + static_cast<std::int64_t>(consumed()));
}

void FileInput::refill(std::size_t count) {
    beforeWindow_ = consumed();
    const auto rest = window_.bytes(window_.remaining());
    if (!rest.empty()) std::memmove(buffer_.data(), rest.data(), rest.size());
    const std::size_t wanted = start_ >= 0 ? buffer_.size() : count;
    const std::int64_t added = stream_.read(buffer_.data() + rest.size(), wanted - rest.size());
    window_ = platform::ByteReader(buffer_.data(), rest.size() + static_cast<std::size_t>(added));
    require(window_.remaining() >= count);
}

double FileInput::f64() {
    const std::uint64_t high = u32();
    return std::bit_cast<double>(high << 32 | u32());
}

std::string FileInput::text(std::size_t longest) {
    std::string found;
    while (found.size() <= longest) {
        const auto next = static_cast<char>(u8());
        if (next == '\0') break;
        found += next;
    }
    return found;
}

}  // namespace netlist
