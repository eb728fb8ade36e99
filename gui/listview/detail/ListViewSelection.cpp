/*
 * Changes which items are selected and reports it. selectQuietly, selectOnly and selectRange
 * return whether anything changed and leave the signal to the caller, who sends one through
 * announceSelection for a whole batch. In Single mode the selection is tied to the current item,
 * so setSelected and setCurrentItem each move both. Selecting runs the item's own code, which may
 * refuse or delete items, hence the handles and the repeated tests.
 */
#include "gui/listview/detail/Gq_ListViewPrivate.h"

bool Gq_ListViewPrivate::selectQuietly(Item* item, bool select) {
    if (!item || item->isSelected() == select) return false;
    const ItemHandle changed = item;
    changed->setSelected(select);
    // Read back from the item, since setSelected may have been refused or may have deleted it.
    return changed && changed->isSelected() == select;
}

bool Gq_ListViewPrivate::selectOnly(const Item* only) {
    bool changed = false;
    // The |= makes the call for each row, where || would stop at the first change. A null `only`
    // deselects everything.
    for (int row = 0; row < rowCount(); ++row) changed |= selectQuietly(item(row), item(row) == only);
    return changed;
}

// From `from` to `to` in that direction, with both, and between them only what is shown.
std::vector<gui::ItemHandle> Gq_ListViewPrivate::itemsBetween(const Item* from, const Item* to) {
    const gui::RowLayout& rows = layout();
    const int first = rowOf(from), last = rowOf(to);
    std::vector<ItemHandle> items;
    // An end that is not in this view gives an empty list, and selectRange then selects nothing.
    if (first < 0 || last < 0) return items;
    const int step = first <= last ? 1 : -1;
    // Stopping at last + step includes the last row, and equal ends give that one row: 5 to 3
    // visits 5, 4 and 3.
    for (int row = first; row != last + step; row += step)
        if (row == first || row == last || rows.lineOf(row) >= 0) items.emplace_back(item(row));
    return items;
}

bool Gq_ListViewPrivate::selectRange(const Item* from, const Item* to, bool deselectOthers) {
    // Marking the range first lets one pass settle each row, so items that stay selected are not
    // touched: going from 3 to 6 to a range of 2 to 4 changes just 2, 5 and 6.
    std::vector<bool> inRange(rowCount());
    for (const ItemHandle& member : itemsBetween(from, to)) inRange[member->row_] = true;
    bool changed = false;
    for (int row = 0; row < std::ssize(inRange); ++row)
        if (inRange[row] || deselectOthers) changed |= selectQuietly(item(row), inRange[row]);
    return changed;
}

void Gq_ListViewPrivate::announceSelection() {
    view.viewport()->update();
    emit view.selectionChanged();
}

void Gq_ListView::setSelectionMode(SelectionMode mode) {
    if (mode == d_->selectionMode) return;
    if (isMultiSelection() && (mode == Single || mode == NoSelection)) {
        const QPointer<Gq_ListView> alive = this;
        // Has to happen while the old mode is still set, because selectAll would otherwise deal
        // with the current item alone.
        clearSelection();
        // A slot may have deleted the view, and d_ with it.
        if (!alive) return;
        if (mode == Single && d_->current) d_->current->setSelected(true);
        repaintItem(d_->current);
    }
    d_->selectionMode = mode;
}

Gq_ListView::SelectionMode Gq_ListView::selectionMode() const { return d_->selectionMode; }

void Gq_ListView::setMultiSelection(bool multi) {
    // Asking for multi-selection leaves Extended mode as it is.
    if (!multi || !isMultiSelection()) setSelectionMode(multi ? Multi : Single);
}

bool Gq_ListView::isMultiSelection() const { return selectionMode() == Multi || selectionMode() == Extended; }

void Gq_ListView::setSelected(Gq_ListViewItem* target, bool select) {
    if (d_->rowOf(target) < 0 || selectionMode() == NoSelection) return;
    if (target->isSelected() == select || !target->isSelectable()) return;

    const gui::ItemHandle item = target;
    const bool becomesCurrent = selectionMode() == Single && item != d_->current;
    if (becomesCurrent) {
        // Ending the rename runs item code that may delete the item about to be selected.
        d_->endRename();
        if (!item) return;
        d_->selectQuietly(d_->current, false);
        repaintItem(d_->current);
        // Set directly and not through setCurrentItem, which would select the item and send its
        // signals by itself; here they follow below, after the selection has changed.
        d_->current = item;
    }
    d_->selectQuietly(item, select);
    repaintItem(item);
    if (item && select && selectionMode() == Single) emit selectionChanged(item);
    if (item) emit selectionChanged();
    if (item && becomesCurrent) emit currentChanged(item);
}

bool Gq_ListView::isSelected(const Gq_ListViewItem* item) const { return item && item->isSelected(); }

Gq_ListViewItem* Gq_ListView::selectedItem() const {
    return selectionMode() == Single && isSelected(d_->current) ? currentItem() : nullptr;
}

void Gq_ListView::setCurrentItem(Gq_ListViewItem* target) {
    if (d_->rowOf(target) < 0 || target == d_->current || !target->isEnabled()) return;
    const gui::ItemHandle item = target;
    d_->endRename();
    if (!item) return;

    // The exchange comes before the repaints and signals, so they find the new item current.
    const gui::ItemHandle old = std::exchange(d_->current, item);
    repaintItem(old);
    repaintItem(item);
    if (hasFocus()) updateMicroFocus(Qt::ImCursorRectangle);
    if (selectionMode() == Single) {
        const bool deselected = d_->selectQuietly(old, false);
        const bool selected = d_->selectQuietly(item, true);
        if (item && selected) emit selectionChanged(item);
        // The two results are kept apart: if the new item doesn't take the selection, the loss of
        // the old one is still reported.
        if (item && (selected || deselected)) emit selectionChanged();
    }
    if (item) emit currentChanged(item);
}

Gq_ListViewItem* Gq_ListView::currentItem() const { return d_->current; }

void Gq_ListView::setSelectionAnchor(Gq_ListViewItem* item) {
    if (d_->rowOf(item) >= 0 && item->isSelectable()) d_->anchor = item;
}

void Gq_ListView::selectAll(bool select) {
    // Outside the multi-selection modes at most the current item is concerned, and setSelected
    // sends the signals itself.
    if (!isMultiSelection()) return setSelected(d_->current, select);
    bool changed = false;
    for (int row = 0; row < d_->rowCount(); ++row)
        if (!d_->shape.isStray(row)) changed |= d_->selectQuietly(d_->item(row), select);
    if (changed) d_->announceSelection();
}

void Gq_ListView::clearSelection() { selectAll(false); }

void Gq_ListView::invertSelection() {
    if (!isMultiSelection()) return;
    // Each row is turned round by its own state, so with 1 and 3 selected out of 0 to 4, the
    // result is 0, 2 and 4. Stray rows are left out, as in selectAll.
    for (int row = 0; row < d_->rowCount(); ++row)
        if (!d_->shape.isStray(row)) d_->selectQuietly(d_->item(row), !d_->item(row)->isSelected());
    d_->announceSelection();
}
