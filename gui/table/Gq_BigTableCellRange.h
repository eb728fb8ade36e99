#pragma once

#include <algorithm>

// A rectangle of cells in a Gq_BigTable, with both corners.
class Gq_BigTableCellRange {
public:
    // An inactive range has no cells, and -1 for every row and column.
    constexpr Gq_BigTableCellRange() = default;
    // Takes any two opposite corners; the first is the anchor.
    constexpr Gq_BigTableCellRange(int topRow, int leftCol, int bottomRow, int rightCol)
        : anchorRow_(topRow), anchorCol_(leftCol), otherRow_(bottomRow), otherCol_(rightCol) {}

    constexpr int topRow() const { return std::min(anchorRow_, otherRow_); }
    constexpr int leftCol() const { return std::min(anchorCol_, otherCol_); }
    constexpr int bottomRow() const { return std::max(anchorRow_, otherRow_); }
    constexpr int rightCol() const { return std::max(anchorCol_, otherCol_); }
    constexpr int anchorRow() const { return anchorRow_; }
    constexpr int anchorCol() const { return anchorCol_; }
    constexpr bool isActive() const { return topRow() >= 0 && leftCol() >= 0; }

    // Whether both have the same cells, whichever corner is the anchor.
    constexpr bool operator==(const Gq_BigTableCellRange& other) const {
        return topRow() == other.topRow() && leftCol() == other.leftCol() &&
               bottomRow() == other.bottomRow() && rightCol() == other.rightCol();
    }

private:
    int anchorRow_ = -1;
    int anchorCol_ = -1;
    int otherRow_ = -1;
    int otherCol_ = -1;
};
