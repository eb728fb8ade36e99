#include "foundation/streams/chain_builders.h"

#include "foundation/streams/detail/PlainChain.h"

namespace ksl::iostreams {
namespace {

Descriptor openSink(const location& file, int mode) {
    if (!file.path) return Descriptor(file.descriptor);
    return Descriptor(file.path, std::ios_base::openmode(mode) | std::ios_base::out);
}

}  // namespace

void basic_file::operator()(const location& file, filtering_stream<input>& stream) const {
    device::file_source source(file, mode_);
    if (source.is_open()) stream.push(std::make_unique<PlainInput>(std::move(source)));
}

void basic_file::operator()(const location& file, filtering_stream<output>& stream) const {
    auto sink = openSink(file, mode_);
    if (sink.isOpen()) stream.push(std::make_unique<PlainOutput>(std::move(sink)));
}

}  // namespace ksl::iostreams
