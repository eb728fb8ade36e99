#include "foundation/streams/filtering_stream.h"

#include <locale>
#include <stdexcept>

namespace ksl::iostreams {
namespace {

struct EmptyBuilder : std::bad_function_call {
    const char* what() const noexcept override { return "call to empty boost::function"; }
};

}  // namespace

template <class Side>
filtering_stream<Side>::filtering_stream(const location& file, const builder& build,
                                         std::ios_base::iostate exceptions)
    : Side(nullptr) {
    if (!build) throw EmptyBuilder();
    this->imbue(std::locale::classic());
    build(file, *this);
    this->exceptions(exceptions);
}

template <class Side>
filtering_stream<Side>::~filtering_stream() = default;

template <class Side>
void filtering_stream<Side>::push(std::unique_ptr<chain> links) {
    if (chain_) throw std::logic_error("chain complete");
    chain_ = std::move(links);
    this->rdbuf(chain_.get());
}

template class filtering_stream<input>;
template class filtering_stream<output>;

}  // namespace ksl::iostreams
