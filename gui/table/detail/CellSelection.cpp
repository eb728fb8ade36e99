/*
 * Keeps the selected ranges in a list and answers questions about cells from an index that is
 * built on demand. Adding only appends; the next question folds the new ranges into bands, whose
 * rows are merged into runs. Whatever changes or removes a listed range must drop the index, since
 * merged runs can't be taken apart.
 */
#include "gui/table/detail/CellSelection.h"

namespace gui {

// With runs 0-4 and 10-12, adding 5-9 stretches the first run to 9, then swallows the second,
// which leaves 0-12.
void CellSelection::Band::add(int top, int bottom) {
    // Kept apart from the runs: ranges 0-4 and 5-9 merge into one run, yet neither has all of the
    // column.
    if (top == 0) reachFromTop = std::max(reachFromTop, bottom);
    auto next = runs.upper_bound(top);
    auto run = next != runs.begin() && std::prev(next)->second >= top - 1
                   ? std::prev(next)
                   : runs.emplace_hint(next, top, bottom);
    run->second = std::max(run->second, bottom);
    for (; next != runs.end() && next->first - 1 <= run->second; next = runs.erase(next))
        run->second = std::max(run->second, next->second);
}

bool CellSelection::Band::contains(int row) const {
    const auto next = runs.upper_bound(row);
    return next != runs.begin() && std::prev(next)->second >= row;
}

const std::map<CellSelection::BandKey, CellSelection::Band>& CellSelection::bands() const {
    for (; indexed_ < ranges_.size(); ++indexed_) {
        const Range& range = ranges_[indexed_];
        const bool single = range.topRow() == range.bottomRow() && range.leftCol() == range.rightCol();
        bands_[{range.leftCol(), range.rightCol(), single}].add(range.topRow(), range.bottomRow());
    }
    return bands_;
}

void CellSelection::forgetBands() {
    bands_.clear();
    indexed_ = 0;
}

std::optional<CellSelection::Range> CellSelection::openRange() const {
    return open_ ? std::optional(ranges_[*open_]) : std::nullopt;
}

void CellSelection::open(const Range& range) {
    open_ = ranges_.size();
    add(range);
}

bool CellSelection::extendOpenRange(Cell corner) {
    if (!open_) return false;
    Range& range = ranges_[*open_];
    // The anchor stays and only the opposite corner moves, so the range can shrink as well as
    // grow.
    const Range extended(range.anchorRow(), range.anchorCol(), corner.row, corner.column);
    if (extended == range) return false;
    range = extended;
    forgetBands();
    return true;
}

bool CellSelection::remove(const Range& range) {
    const Range unwanted = range;  // `range` may be one of those that move up
    // Every equal range goes. The open index moves down by the equal ones before it: 3, with
    // matches at 0 and 2, becomes 1.
    if (open_ && ranges_[*open_] == unwanted)
        open_.reset();
    else if (open_)
        *open_ -= std::count(ranges_.begin(), ranges_.begin() + *open_, unwanted);
    if (std::erase(ranges_, unwanted) == 0) return false;
    forgetBands();
    return true;
}

bool CellSelection::clear() {
    const bool hadRanges = !isEmpty();
    *this = {};
    return hadRanges;
}

bool CellSelection::cutRow(int row) {
    const auto found = std::ranges::find_if(
        ranges_, [row](const Range& range) { return range.topRow() <= row && row <= range.bottomRow(); });
    if (found == ranges_.end()) return false;
    // Copied, since remove() invalidates `found`. Rows 2-6 cut at 4 leave 2-3 and 5-6 at the end
    // of the list; cut at 2, only 3-6.
    const Range old = *found;
    remove(old);
    if (row > old.topRow()) add({old.topRow(), old.leftCol(), row - 1, old.rightCol()});
    if (row < old.bottomRow()) add({row + 1, old.leftCol(), old.bottomRow(), old.rightCol()});
    return true;
}

bool CellSelection::contains(Cell cell) const {
    for (const auto& [key, band] : bands())
        if (key.left <= cell.column && cell.column <= key.right && band.contains(cell.row)) return true;
    return false;
}

// Single cells have bands of their own, so a run merged from several of them isn't taken for a
// larger range.
bool CellSelection::containsInLargerRange(Cell cell) const {
    for (const auto& [key, band] : bands())
        if (!key.singleCells && key.left <= cell.column && cell.column <= key.right &&
            band.contains(cell.row))
            return true;
    return false;
}

bool CellSelection::containsRow(int row, int columnCount) const {
    for (const auto& [key, band] : bands())
        if (key.left == 0 && key.right == columnCount - 1 && band.contains(row)) return true;
    return false;
}

bool CellSelection::containsColumn(int column, int rowCount) const {
    for (const auto& [key, band] : bands())
        if (key.left <= column && column <= key.right && band.reachFromTop >= rowCount - 1) return true;
    return false;
}

}  // namespace gui
