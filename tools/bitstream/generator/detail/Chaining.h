#pragma once

#include "tools/bitstream/generator/detail/Request.h"

// Loads the bit files that an image lists and makes their daisy chain its data. False after error messages.
namespace bitimage {

// Also notes parts and encryption in the image's list, and how many SPI data lines a file asks for.
bool chainbitfiles(const Request& request, BS_PROM& image, int& spiWidth);
// By the chain operations of BS_BITFILE, not those of the families.
bool oldchainbitfiles(const Request& request, BS_PROM& image);

}  // namespace bitimage
