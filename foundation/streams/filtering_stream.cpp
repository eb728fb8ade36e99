/*
 * Joins a standard stream to the chain that a builder makes for it. The constructor hands the
 * stream to the builder, and push() takes over the chain and makes it the stream's buffer.
 */
#include "foundation/streams/filtering_stream.h"

#include <locale>
#include <stdexcept>

namespace ksl::iostreams {
namespace {

struct EmptyBuilder : std::bad_function_call {
    const char* what() const noexcept override { return "call to empty boost::function"; }
};

}  // namespace

std::streamsize chain::look_ahead(char* to, std::streamsize size) {
    // This needs a chain that can go back; PlainInput has its own way, which also serves pipes.
    const pos_type place = pubseekoff(0, std::ios_base::cur, std::ios_base::in);
    const std::streamsize count = sgetn(to, size);
    pubseekpos(place, std::ios_base::in);
    return count;
}

template <class Side>
filtering_stream<Side>::filtering_stream(const location& file, const builder& build,
                                         std::ios_base::iostate exceptions)
    : Side(nullptr) {
    if (!build) throw EmptyBuilder();
    this->imbue(std::locale::classic());
    build(file, *this);
    // Set last, so that build runs without them. If no chain was pushed, the stream is still bad,
    // and this throws when badbit is among them.
    this->exceptions(exceptions);
}

template <class Side>
filtering_stream<Side>::~filtering_stream() = default;

template <class Side>
void filtering_stream<Side>::push(std::unique_ptr<chain> links) {
    if (chain_) throw std::logic_error("chain complete");
    chain_ = std::move(links);
    // rdbuf() also clears the bad state that the stream has had since it began without a buffer.
    this->rdbuf(chain_.get());
}

template class filtering_stream<input>;
template class filtering_stream<output>;

}  // namespace ksl::iostreams
