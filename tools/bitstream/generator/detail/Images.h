#pragma once

#include <memory>
#include <optional>

#include "tools/bitstream/generator/detail/Request.h"

namespace bitimage {

// What the PROMs are to hold.
struct Images {
    DARRAY_BS_PROMPTR list;  // in the order of the command line, processor data last
    bool startAtZero = false;
    int spiWidth = 0;  // 2 or 4 when a bit file asks for so many data lines
};

// Nothing after error messages.
std::optional<Images> readImages(const UT_CMDARGS& args, const Request& request);

// Appends one without data.
BS_PROM& addImage(Images& images, const Request& request, bool up, std::int64_t start);

}  // namespace bitimage
