#pragma once

#include "platform/Export.h"
#include "tools/bitstream/bitfile/BitstreamTypes.h"

class BS_BITSTREAM;

namespace bitimage {

// Appends to the stream of a device the packets that make it pass `rest` on to the devices behind it.
// Families up to FAMILY_BRISCA3A have such packets; for the others `rest` is appended as it is. A rest too
// long for a packet, and a parallel chain of a family that has none, end the process.
DORVEL_API void passOn(BS_BITSTREAM& stream, FAMILY family, const BS_BITSTREAM& rest, BS_CHAINTYPE type);

// Whether a device can feed others in a parallel BPI chain.
constexpr bool passesOnInParallel(FAMILY family) {
    return family == FAMILY_BRISCA3E || family == FAMILY_TORNEL5 || family == FAMILY_BRISCA3A;
}

}  // namespace bitimage
