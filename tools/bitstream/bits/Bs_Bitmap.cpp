/*
 * Stores the map row by row, each row beginning with a new byte. Both set() and get() find their
 * byte through byteOf(), which checks the place first.
 */
#include "tools/bitstream/bits/Bs_Bitmap.h"

#include <algorithm>

#include "tools/bitstream/detail/Messages.h"

namespace {

constexpr std::uint8_t maskOf(int col) { return static_cast<std::uint8_t>(0x80 >> col % 8); }

}  // namespace

Bs_Bitmap::Bs_Bitmap(int rows, int cols)
    : rows_(std::max(rows, 0)), cols_(std::max(cols, 0)), bits_(rows_ * bytesPerRow()) {}

// The check comes before the arithmetic, because a column that is too large could otherwise give
// an offset within another row.
std::size_t Bs_Bitmap::byteOf(int row, int col) const {
    if (!holds(row, col))
        BS_MESSAGE.issueFatal(bitimage::kFailure, "bitmap: bad row/col (%d, %d).", row, col);
    return row * bytesPerRow() + col / 8;
}

void Bs_Bitmap::set(int row, int col, std::uint8_t value) {
    std::uint8_t& byte = bits_[byteOf(row, col)];
    byte = value ? byte | maskOf(col) : byte & ~maskOf(col);
}

std::uint8_t Bs_Bitmap::get(int row, int col) const {
    const std::uint8_t byte = bits_[byteOf(row, col)];
    return (byte & maskOf(col)) != 0;
}

void Bs_Bitmap::clearmap(std::uint8_t value) { std::ranges::fill(bits_, value); }
