#pragma once

#include "foundation/streams/filtering_stream.h"

namespace ksl::iostreams {

// Chain builders for filtering_stream. Each takes the open mode (std::ios_base::openmode as a number).

// The bytes of a file as they are.
class DORVEL_API basic_file {
public:
    explicit basic_file(int mode) : mode_(mode) {}
    void operator()(const location& file, filtering_stream<input>& stream) const;
    void operator()(const location& file, filtering_stream<output>& stream) const;

private:
    int mode_;
};

}  // namespace ksl::iostreams
