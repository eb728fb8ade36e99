/*
 * Joins the pieces of a scan into values of equal size; a mask or TDO that first turns up late is
 * filled in for the bits before it.
 */
#include "cable/comm/files/GatheredScan.h"

#include <algorithm>

namespace DorCommNS {
namespace {

void append(ScanValue& value, const std::uint8_t* bits, std::uint64_t count, bool levelWhenAbsent) {
    if (bits) {
        value.append(bits, count);
    } else {
        value.extendTo(value.size() + count, levelWhenAbsent);
    }
}

}  // namespace

void GatheredScan::add(const ScanPiece& piece) {
    const std::uint64_t before = tdi.size();
    ++pieces;
    append(tdi, piece.tdi, piece.bits, false);

    if (piece.tdiMask && !tdiMask) tdiMask.emplace(before, true);
    if (tdiMask) append(*tdiMask, piece.tdiMask, piece.bits, true);

    const std::uint64_t compared = piece.tdo ? std::min(piece.tdoBits, piece.bits) : 0;
    if (compared == 0 && !tdo) return;
    if (!tdo) {
        tdo.emplace(before, false);
        // Earlier bits had no TDO: after 8 such bits, a compared piece of 8 gives the mask 8
        // zeros, then 8 ones.
        if (before > 0) tdoMask.emplace(before, false);
    }
    // A TDO shorter than its piece needs a mask too, which leaves the rest uncompared.
    if (!tdoMask && (piece.tdoMask || compared < piece.bits)) tdoMask.emplace(before, true);
    tdo->append(piece.tdo, compared);
    tdo->extendTo(tdi.size(), false);
    if (!tdoMask) return;
    append(*tdoMask, piece.tdoMask, compared, true);
    tdoMask->extendTo(tdi.size(), false);
}

}  // namespace DorCommNS
