#pragma once

#include <cstdint>
#include <optional>

#include "cable/support/vectors/ScanValue.h"

namespace DorCommNS {

// The arguments of one Communications::write(). A null array is absent; absent TDI is zeros.
struct ScanPiece {
    const std::uint8_t* tdi;
    const std::uint8_t* tdiMask;
    std::uint64_t bits;
    const std::uint8_t* tdo;
    const std::uint8_t* tdoMask;
    std::uint64_t tdoBits;
};

// The pieces of one scan, joined for one statement. All values that there are have the same size: a piece
// without a mask counts with all its bits, one without TDO isn't compared.
struct GatheredScan {
    ScanValue tdi;
    std::optional<ScanValue> tdiMask, tdo, tdoMask;
    int pieces = 0;

    void add(const ScanPiece& piece);
};

}  // namespace DorCommNS
