#pragma once

#include <map>
#include <optional>
#include <vector>

#include "gui/table/Gq_BigTableCellRange.h"

namespace gui {

struct Cell {
    int row = -1;
    int column = -1;
    bool operator==(const Cell&) const = default;
};

// The selected cells of a table: ranges in the order in which they were made, which may overlap. Questions
// about a cell take logarithmic time, however many ranges there are.
class CellSelection {
public:
    using Range = Gq_BigTableCellRange;

    const std::vector<Range>& ranges() const { return ranges_; }
    bool isEmpty() const { return ranges_.empty(); }
    // The range that Shift and a drag extend.
    std::optional<Range> openRange() const;

    void add(const Range& range) { ranges_.push_back(range); }
    // Adds a range as the open one.
    void open(const Range& range);
    // Those that answer a bool tell whether anything changed.
    bool extendOpenRange(Cell corner);
    bool remove(const Range& range);
    bool clear();
    // Takes the row out of the first range that has it.
    bool cutRow(int row);

    bool contains(Cell cell) const;
    bool containsInLargerRange(Cell cell) const;
    // Only one range that has all of the row, or of the column, counts.
    bool containsRow(int row, int columnCount) const;
    bool containsColumn(int column, int rowCount) const;

private:
    // The ranges that have the same columns, and are either all single cells or all larger.
    struct BandKey {
        int left;
        int right;
        bool singleCells;
        auto operator<=>(const BandKey&) const = default;
    };
    struct Band {
        std::map<int, int> runs;  // first row to last row; they neither overlap nor touch
        int reachFromTop = -1;    // the last row of the longest range that begins at row 0

        void add(int top, int bottom);
        bool contains(int row) const;
    };

    const std::map<BandKey, Band>& bands() const;
    void forgetBands();

    std::vector<Range> ranges_;
    std::optional<std::size_t> open_;
    // An index of the first `indexed_` ranges, which catches up when it is asked.
    mutable std::map<BandKey, Band> bands_;
    mutable std::size_t indexed_ = 0;
};

}  // namespace gui
