/*
 * Changes the selection and the current cell for mouse, keyboard and header, and works out where a
 * key leads. Shift and dragging extend the selection's open range, which starts at an anchor.
 * Callers such as moveByKey and selectUpToPointer alter the selection first and pass moveCurrent a
 * flag, so currentChanged goes out before selectionChanged. Moving ends a running edit, which may
 * delete the table or change its rows, so moveCurrent checks both again before it stores the cell.
 * In the row modes, rangeAt and select widen a range to all columns.
 */
#include <QKeyEvent>

#include "gui/table/detail/Gq_QTable.h"

namespace {

// The range has the cell, and others beside it.
bool isPartOf(gui::Cell cell, const Gq_BigTableCellRange& range) {
    // QRect includes both corner points, so a range of a single cell has the size 1 by 1 and gives
    // false.
    const QRect cells(QPoint(range.leftCol(), range.topRow()), QPoint(range.rightCol(), range.bottomRow()));
    return cells.contains(cell.column, cell.row) && cells.size() != QSize(1, 1);
}

}  // namespace

bool Gq_QTable::isColumnSelected(int column) const {
    return rows() > 0 && selection.containsColumn(column, rows());
}

Gq_BigTableCellRange Gq_QTable::rangeAt(Cell cell) const {
    return {cell.row, selectsRows() ? 0 : cell.column, cell.row, cornerAt(cell).column};
}

// Where a range ends that is extended to the cell.
gui::Cell Gq_QTable::cornerAt(Cell cell) const {
    return {cell.row, selectsRows() ? columns() - 1 : cell.column};
}

bool Gq_QTable::select(const Range& range) {
    if (mode == Gq_BigTable::NoSelection || !hasCell({range.topRow(), range.leftCol()})) return false;
    const auto row = [this](int wanted) { return std::min(wanted, rows() - 1); };
    const auto column = [this](int wanted) { return std::min(wanted, columns() - 1); };
    // The anchor may be any corner, and the other end is the one opposite: for rows 2 to 5
    // anchored at 5 it is 2. Ends beyond the table are cut back, so a bottom row of 20 becomes 9
    // in a table of 10 rows, but the top left cell must exist.
    const int otherRow = range.anchorRow() == range.topRow() ? range.bottomRow() : range.topRow();
    const int otherColumn = range.anchorCol() == range.leftCol() ? range.rightCol() : range.leftCol();

    if (mode == Gq_BigTable::Single || mode == Gq_BigTable::SingleRow) selection.clear();
    selection.add({row(range.anchorRow()), selectsRows() ? 0 : column(range.anchorCol()), row(otherRow),
                   selectsRows() ? columns() - 1 : column(otherColumn)});
    return true;
}

void Gq_QTable::announceSelection() {
    viewport()->update();
    header_->viewport()->update();
    emit owner.selectionChanged();
}

bool Gq_QTable::replaceSelection(Cell cell) {
    if (mode == Gq_BigTable::NoSelection) return selection.clear();
    // Compared before clearing, so that the caller announces real changes only. The range is
    // opened anew even when it is equal, which makes it the one that a later Shift extends.
    const bool changes = selection.ranges() != std::vector{rangeAt(cell)};
    selection.clear();
    selection.open(rangeAt(cell));
    return changes;
}

bool Gq_QTable::extendSelection(Cell cell) {
    if (mode == Gq_BigTable::NoSelection) return false;
    if (mode == Gq_BigTable::SingleRow) return replaceSelection(cell);
    const bool opens = !selection.openRange();
    if (opens && mode == Gq_BigTable::Single) selection.clear();
    // Without an open range the extension starts at the current cell, or at the target if there is
    // none. Opening counts as a change even where the extension then adds nothing.
    if (opens) selection.open(rangeAt(hasCell(current_) ? current_ : cell));
    return selection.extendOpenRange(cornerAt(cell)) || opens;
}

bool Gq_QTable::selectByPress(Cell cell, Qt::KeyboardModifiers modifiers) {
    if (modifiers & Qt::ShiftModifier) return extendSelection(cell);
    // A plain press on a selected cell changes nothing yet; the gesture's replacesSelectionLater
    // takes care of it on release or on the first move.
    if (!(modifiers & Qt::ControlModifier)) return !selection.contains(cell) && replaceSelection(cell);
    if (mode != Gq_BigTable::Multi && mode != Gq_BigTable::MultiRow) return replaceSelection(cell);
    selection.open(rangeAt(cell));
    return true;
}

void Gq_QTable::storeCurrent(Cell cell) {
    // Both the cell left and the cell entered are repainted. Nothing here emits the owner's
    // signals, scrolls or ends an edit; moveCurrent adds that.
    updateCell(std::exchange(current_, cell));
    updateCell(current_);
    header_->viewport()->update();
    // Qt's own current cell is what a screen reader follows.
    selectionModel()->setCurrentIndex(model_->index(cell.row, cell.column), QItemSelectionModel::NoUpdate);
}

// The selection has been changed already, so that the slots of both signals see all of the new state.
void Gq_QTable::moveCurrent(Cell cell, bool selectionChanged) {
    const QPointer<Gq_QTable> alive = this;
    if (cell != current_) finishEditing(true);
    if (alive && cell != current_ && hasCell(cell)) {
        storeCurrent(cell);
        showCell(cell);
        emit owner.currentChanged(cell.row, cell.column);
    }
    if (alive && selectionChanged) announceSelection();
}

void Gq_QTable::setCurrentCell(Cell wanted) {
    // Only the upper side is cut back: row 50 of 10 rows becomes 9.
    const Cell cell{std::min(wanted.row, rows() - 1), std::min(wanted.column, columns() - 1)};
    if (!hasCell(cell) || cell == current_) return;
    // In the row modes the current cell has to stand in a selected row, so its row is selected
    // before the move.
    if (selectsRows() && !selection.containsRow(cell.row, columns())) {
        if (mode == Gq_BigTable::SingleRow) selection.clear();
        selection.open(rangeAt(cell));
        viewport()->update();
    }
    moveCurrent(cell);
}

void Gq_QTable::moveByKey(Cell target, bool extends) {
    bool changed = false;
    if (extends)
        changed = extendSelection(target);
    else if (!selectsRows())
        changed = selection.clear();
    else if (target.row != current_.row || !selection.containsRow(target.row, columns()))
        changed = replaceSelection(target);
    // moveCurrent scrolls only when the cell changes; this brings the current cell back into sight
    // when a key at the table's edge leads nowhere.
    showCell(target);
    moveCurrent(target, changed);
}

void Gq_QTable::selectUpToPointer() {
    if (!gesture_) return autoScrollTimer_.stop();
    // One pixel beyond the viewport's edge lies the cell that is scrolled to next.
    const QPoint pointer(std::clamp(gesture_->lastPosition.x(), -1, viewport()->width()),
                         std::clamp(gesture_->lastPosition.y(), -1, viewport()->height()));
    const Cell target = nearestCell(pointer + origin());
    if (!hasCell(target)) return;
    // The first move after a press on a selected cell makes up for the postponed replacement, so
    // that the extension starts from the pressed cell and not from an older range.
    bool changed =
        std::exchange(gesture_->replacesSelectionLater, false) && replaceSelection(gesture_->pressed);
    if (target != current_) changed |= extendSelection(target);
    showCell(target);
    moveCurrent(target, changed);
}

void Gq_QTable::pressColumn(int column, Qt::KeyboardModifiers modifiers) {
    if (selectsRows() || !hasCell({0, column})) return;
    // Shift turns the open range into whole columns from its anchor to the pressed one: an anchor
    // in column 2 and a press on 5 select 2 to 5 in every row. The current cell stays.
    if (const auto open = selection.openRange(); open && modifiers & Qt::ShiftModifier) {
        selection.remove(*open);
        selection.open({0, open->anchorCol(), rows() - 1, column});
        return announceSelection();
    }
    const bool adds = mode == Gq_BigTable::Multi && modifiers & (Qt::ShiftModifier | Qt::ControlModifier);
    if (!adds) selection.clear();
    if (mode == Gq_BigTable::NoSelection) return viewport()->update();

    selection.remove({0, column, rows() - 1, column});
    selection.open({0, column, rows() - 1, column});
    moveCurrent({0, column}, true);
}

void Gq_QTable::dragToColumn(int column) {
    if (selectsRows() || !hasCell({0, column})) return;
    // Taking the row at the viewport's top makes the table scroll sideways to the column without
    // jumping to another row.
    showCell({std::max(cellAt(origin()).row, 0), column});
    if (selection.extendOpenRange({rows() - 1, column})) announceSelection();
}

// The first row or column after `from` that has a size; -1 when there is none.
int Gq_QTable::shownRow(int from, int step) const {
    // The start itself isn't tested, so -1 with step 1 finds the first shown row, and rows() with
    // step -1 the last.
    for (int row = from + step; hasRow(row); row += step)
        if (rowHeight(row) > 0) return row;
    return -1;
}

int Gq_QTable::shownColumn(int from, int step) const {
    for (int column = from + step; hasColumn(column); column += step)
        if (columnWidth(column) > 0) return column;
    return -1;
}

// Nothing for a key that doesn't navigate; the current cell at the table's edge.
std::optional<gui::Cell> Gq_QTable::targetOfKey(const QKeyEvent& event) const {
    const Cell first{shownRow(-1, 1), shownColumn(-1, 1)};
    const bool control = event.modifiers() & Qt::ControlModifier;
    // A page is the viewport's height, measured from the current cell's top: from 500 with a
    // height of 300, Page Down looks up the row at 800.
    const auto rowAfterPage = [this](int direction) {
        return nearestCell(cellRect(current_).topLeft() + QPoint(0, direction * viewport()->height())).row;
    };
    const auto [row, column] = current_;
    Cell target;
    switch (event.key()) {
        case Qt::Key_Up:
            target = {shownRow(row, -1), column};
            break;
        case Qt::Key_Down:
            target = {shownRow(row, 1), column};
            break;
        case Qt::Key_Left:
            target = {row, shownColumn(column, -1)};
            break;
        case Qt::Key_Right:
            target = {row, shownColumn(column, 1)};
            break;
        case Qt::Key_PageUp:
            target = {rowAfterPage(-1), column};
            break;
        case Qt::Key_PageDown:
            target = {rowAfterPage(1), column};
            break;
        case Qt::Key_Home:
            target = {control ? first.row : row, first.column};
            break;
        case Qt::Key_End:
            target = {control ? shownRow(rows(), -1) : row, shownColumn(columns(), -1)};
            break;
        default:
            return std::nullopt;
    }
    // Checked after the switch, so that other keys still yield nothing when there is no current
    // cell. A search that ended in -1 gives no cell, and the current one is returned.
    if (!hasCell(current_)) return first;
    return hasCell(target) ? target : current_;
}

// Down the column, then to the top of the next one, and from the last back to the first.
gui::Cell Gq_QTable::cellAfterReturn(const Range& within) const {
    // Within rows 2 to 4 and columns 1 to 2, (4, 1) leads to (2, 2), and (4, 2) back to (2, 1).
    const int row = shownRow(current_.row, 1);
    if (row >= 0 && row <= within.bottomRow()) return {row, current_.column};
    int column = shownColumn(current_.column, 1);
    if (column < 0 || column > within.rightCol()) column = shownColumn(within.leftCol() - 1, 1);
    return {shownRow(within.topRow() - 1, 1), column};
}

void Gq_QTable::activateNextCell() {
    if (!hasCell(current_)) return setCurrentCell({0, 0});
    const auto open = selection.openRange();
    // Inside an open range of several cells the walk stays within it and keeps the selection. A
    // range of one cell doesn't count, or the walk could never leave it.
    const bool staysInside = open && isPartOf(current_, *open);
    const Cell target = cellAfterReturn(staysInside ? *open : Range(0, 0, rows() - 1, columns() - 1));
    if (!hasCell(target)) return;
    staysInside ? moveCurrent(target) : moveByKey(target, false);
}

std::optional<gui::Cell> Gq_QTable::cellAfterTab(int step) const {
    // Read-only columns are passed over. The search keeps to the row and ends at its edge without
    // wrapping; a missing current row counts as row 0.
    for (int column = shownColumn(current_.column, step); column >= 0; column = shownColumn(column, step))
        if (!model_->column(column)->readOnly) return Cell{std::max(current_.row, 0), column};
    return std::nullopt;
}
