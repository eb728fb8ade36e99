#pragma once

#include <algorithm>
#include <climits>
#include <vector>

namespace gui {

// The rows that a list view shows, from top to bottom. A *line* is a place in that order.
class RowLayout {
public:
    explicit RowLayout(int rowCount = 0) : lineOfRow_(rowCount, -1) {}

    void append(int row, int height) {
        lineOfRow_[row] = lineCount();
        rows_.push_back(row);
        tops_.push_back(tops_.back() + std::min(height, INT_MAX - tops_.back()));
    }

    int lineCount() const { return static_cast<int>(rows_.size()); }
    int totalHeight() const { return tops_.back(); }
    int row(int line) const { return rows_[line]; }
    int top(int line) const { return tops_[line]; }
    int height(int line) const { return tops_[line + 1] - tops_[line]; }

    // -1 for a row that isn't shown.
    int lineOf(int row) const { return row >= 0 && row < std::ssize(lineOfRow_) ? lineOfRow_[row] : -1; }
    // -1 above the first line and below the last.
    int lineAt(int y) const {
        if (y >= totalHeight()) return -1;
        return static_cast<int>(std::ranges::upper_bound(tops_, y) - tops_.begin()) - 1;
    }
    // The first or last line for what lies outside; -1 only when there is none.
    int nearestLine(int y) const { return lineAt(std::clamp(y, 0, std::max(totalHeight() - 1, 0))); }

private:
    std::vector<int> rows_;
    std::vector<int> tops_{0};  // one more than lines
    std::vector<int> lineOfRow_;
};

}  // namespace gui
