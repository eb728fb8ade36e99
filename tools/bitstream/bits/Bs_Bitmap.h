#pragma once

#include <cstdint>
#include <vector>

#include "platform/Export.h"

// The bits of a configuration by row and column, all 0 at first. A place outside the map ends the process.
class DORVEL_API Bs_Bitmap {
public:
    Bs_Bitmap(int rows, int cols);

    int getrows() const { return rows_; }
    int getcols() const { return cols_; }
    bool holds(int row, int col) const { return row >= 0 && row < rows_ && col >= 0 && col < cols_; }

    void set(int row, int col, std::uint8_t value);
    std::uint8_t get(int row, int col) const;
    // Fills the map: every eight columns of every row get the bits of `value`, the first column the most
    // significant one.
    void clearmap(std::uint8_t value);

private:
    std::size_t bytesPerRow() const { return (static_cast<std::size_t>(cols_) + 7) / 8; }
    std::size_t byteOf(int row, int col) const;

    int rows_;
    int cols_;
    std::vector<std::uint8_t> bits_;
};
