#pragma once

#include <vector>

#include "tools/bitstream/generator/detail/Request.h"

namespace bitimage {

// Checks where the images stand, and writes each PROM's file and reports. With one list of images the PROMs
// follow each other in its address space; otherwise each has a list of its own. No list is empty. False after
// error messages.
bool writeProms(const Request& request, const std::vector<DARRAY_BS_PROMPTR>& lists, int spiWidth);

}  // namespace bitimage
