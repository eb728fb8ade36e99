/*
 * Follows the mouse through press, move, release and double click, and turns them into selection,
 * opening, renaming, dragging and signals. mousePress records in mouse what was hit and how;
 * mouseMove reads that to choose between dragging the pressed item and selecting up to the
 * pointer, and mouseRelease compares the item below it with the pressed one to tell a click. Event
 * positions are in contents coordinates, while mouse.lastPosition is relative to the viewport.
 * Slots may remove items between two signals, so a Watch is asked before the next one is sent.
 */
#include <QApplication>
#include <QMouseEvent>

#include "gui/listview/detail/ContentsEvents.h"
#include "gui/listview/detail/Gq_ListViewPrivate.h"

namespace {

constexpr Qt::KeyboardModifiers kSelectionModifiers = Qt::ShiftModifier | Qt::ControlModifier;

bool hasControl(const QMouseEvent& event) { return event.modifiers() & Qt::ControlModifier; }

QPoint globalPoint(const QMouseEvent& event) { return event.globalPosition().toPoint(); }

}  // namespace

int Gq_ListViewPrivate::columnUnder(const Item* item, int contentsX) const {
    return item ? header->sectionAt(contentsX) : -1;
}

// Without an item the column is -1, so the first test fails and contentsLeft is not asked about a
// null item.
bool Gq_ListViewPrivate::isInIndentation(const Item* item, int contentsX) const {
    return columnUnder(item, contentsX) == 0 && contentsX < contentsLeft(item);
}

// The style says whether items open at the press or at the release.
bool Gq_ListViewPrivate::hitsExpander(const Item* item, const QMouseEvent& event) const {
    const int x = event.pos().x();
    // The expander takes the last treeStep pixels before the contents: with contents at 60 and a
    // step of 20, x from 40 to 59 hits it.
    return isInIndentation(item, x) && item->isExpandable() && x >= contentsLeft(item) - treeStep &&
           view.style()->styleHint(QStyle::SH_ListViewExpand_SelectMouseType, nullptr, &view) == event.type();
}

void Gq_ListViewPrivate::toggleByExpander(ItemHandle item) {
    // Read before setOpen, which changes the answer.
    const bool closes = item->isOpen();
    view.setOpen(item, !closes);
    if (!item) return;
    // Closing an ancestor of the current item would leave the current item hidden, so the closed
    // one takes its place.
    if (!current || (closes && shape.isAncestor(item->row_, current->row_))) view.setCurrentItem(item);
}

void Gq_ListViewPrivate::mousePress(const QMouseEvent& event) {
    const Watch watch(*this);
    ItemHandle item = itemAtY(event.pos().y());
    // The press that brought the focus does not lead to a rename. The flag is used up here, so the
    // next press may.
    mouse.mayRename = !std::exchange(mouse.justGotFocus, false);
    if (view.isRenaming() && item != rename.item) {
        mouse.mayRename = false;
        // Ending the rename runs item code that may remove items, hence the watch before going on.
        endRename();
        if (watch.itemsGone()) return;
    }
    mouse.ignoreDoubleClick = false;
    mouse.buttonDown = true;
    mouse.pressPosition = event.pos();
    mouse.pressedOnEmptyArea = !item;
    mouse.pressedWithControl = hasControl(event);
    mouse.pressedWasSelected = false;
    // A disabled item takes no selection and sends no signal. The button is noted as down all the
    // same, so a sweep that starts here can select the enabled items it reaches.
    if (item && !item->isEnabled()) return;
    // Renaming takes a press on an item that was both current and selected beforehand.
    if (item != current || !view.isSelected(item)) mouse.mayRename = false;

    if (!item) {
        if (!hasControl(event)) view.clearSelection();
    } else if (event.button() != Qt::RightButton || !hasControl(event)) {
        if (!(event.modifiers() & Qt::ShiftModifier)) anchor = item;
        if (hitsExpander(item, event)) {
            // Moving on from an expander must not sweep a selection, and a quick second press must
            // not open or close the item as a double click.
            mouse.buttonDown = false;
            mouse.ignoreDoubleClick = true;
            // The item is taken out of the variable, so the signals below report a press on no
            // item.
            if (event.button() == Qt::LeftButton) toggleByExpander(std::exchange(item, nullptr));
        } else {
            selectByPress(item, event);
        }
    }
    if (!watch.itemsGone()) announcePress(item, event);
}

void Gq_ListViewPrivate::selectByPress(ItemHandle item, const QMouseEvent& event) {
    // In Multi mode the first item decides for the whole sweep: a press on a selected item
    // deselects it, and selectUpToPointer then deselects what it passes.
    mouse.selectOnPress = selectionMode != Gq_ListView::Multi || !item->isSelected();
    // Relative to the item's contents and valid during activate(): a press at (45, 108) on an item
    // with contents at 40 and top at 100 gives (5, 8).
    mouse.activation = event.pos() - QPoint(contentsLeft(item), item->itemPos());
    item->activate();
    if (!item) return;
    mouse.activation.reset();

    // Shift without an anchor starts its range at the item that was current before this press.
    const ItemHandle oldCurrent = current;
    view.setCurrentItem(item);
    if (!item) return;
    // In Extended mode setCurrentItem leaves the selection alone, so this is still the state
    // before the press, which mouseRelease needs.
    mouse.pressedWasSelected = item->isSelected();
    if (!item->isSelectable()) return;
    if (selectionMode == Gq_ListView::Extended)
        extendByPress(item, oldCurrent, event.modifiers());
    else
        view.setSelected(item, mouse.selectOnPress);
}

void Gq_ListViewPrivate::extendByPress(Item* item, const Item* oldCurrent, Qt::KeyboardModifiers modifiers) {
    const bool shift = modifiers & Qt::ShiftModifier, control = modifiers & Qt::ControlModifier;
    bool changed = false;
    // Control together with Shift keeps the selection outside the range. On the item that was
    // current already, Shift just adds it, and Control alone toggles it.
    if (shift && oldCurrent && oldCurrent != item)
        changed = selectRange(anchor ? anchor : oldCurrent, item, !control);
    else if (shift || control)
        changed = selectQuietly(item, shift || !item->isSelected());
    else if (!item->isSelected())  // a selected one may be about to be dragged with all the others
        changed = selectOnly(item);
    if (changed) announceSelection();
}

void Gq_ListViewPrivate::announcePress(ItemHandle item, const QMouseEvent& event) {
    mouse.pressed = item;
    const Watch watch(*this);
    const QPoint point = globalPoint(event);
    const int column = columnUnder(item, event.pos().x());
    // The watch decides whether to go on, not the item, which is null for a press on the empty
    // area.
    emit view.pressed(item);
    if (!watch.itemsGone()) emit view.pressed(item, point, column);
    if (!watch.itemsGone()) emit view.mouseButtonPressed(event.button(), item, point, column);
    if (!watch.itemsGone() && event.button() == Qt::RightButton)
        emit view.rightButtonPressed(item, point, column);
}

void Gq_ListViewPrivate::mouseRelease(const QMouseEvent& event) {
    // A drag or a double click has cleared buttonDown already, so with a pressed item their
    // release is no click. With nothing pressed, a release on no item still counts.
    const bool isClick = std::exchange(mouse.buttonDown, false) || !mouse.pressed;
    const ItemHandle pressed = std::exchange(mouse.pressed, nullptr);
    autoScrollTimer.stop();

    const Watch watch(*this);
    ItemHandle item = itemAtY(event.pos().y());
    const bool leftOnPressed = event.button() == Qt::LeftButton && item && item == pressed;
    const bool isPlain = leftOnPressed && !(event.modifiers() & kSelectionModifiers);
    // The press left the other selected items alone in case of a drag. Since none came, a plain
    // click on row 3 of the selected rows 2 to 4 now leaves just row 3. pullPressedItem clears
    // pressedWasSelected, so a real drag keeps them.
    if (isPlain && selectionMode == Gq_ListView::Extended && item == current && mouse.pressedWasSelected) {
        if (selectOnly(item)) announceSelection();
        if (watch.itemsGone()) return;
    }
    if (item && !item->isEnabled()) return;
    if (leftOnPressed && hitsExpander(item, event)) toggleByExpander(item);
    if (watch.itemsGone()) return;

    // The indentation counts as no item, so a release there neither starts a rename nor clicks the
    // pressed item.
    if (isInIndentation(item, event.pos().x())) item = nullptr;
    if (isPlain && item && mouse.mayRename && item->isSelected()) {
        mouse.renameColumn = columnUnder(item, event.pos().x());
        // The wait leaves time for a second click, whose mouseDoubleClick stops the timer.
        renameTimer.start(QApplication::doubleClickInterval());
    }
    if (isClick && item == pressed) announceClick(item, event);
}

void Gq_ListViewPrivate::announceClick(ItemHandle item, const QMouseEvent& event) {
    const Watch watch(*this);
    const QPoint point = globalPoint(event);
    const int column = columnUnder(item, event.pos().x());
    emit view.clicked(item);
    if (!watch.itemsGone()) emit view.clicked(item, point, column);
    if (!watch.itemsGone()) emit view.mouseButtonClicked(event.button(), item, point, column);
    if (watch.itemsGone() || event.button() != Qt::RightButton) return;
    if (!item && !hasControl(event)) view.clearSelection();
    if (!watch.itemsGone()) emit view.rightButtonClicked(item, point, column);
}

void Gq_ListViewPrivate::mouseDoubleClick(const QMouseEvent& event) {
    renameTimer.stop();
    mouse.mayRename = false;
    if (event.button() != Qt::LeftButton) return;
    mouse.buttonDown = false;
    const ItemHandle item = itemAtY(event.pos().y());
    // The release that follows is no click of its own.
    mouse.pressed = item;
    // The flag was set by a press on an expander, which has done its work already.
    if (std::exchange(mouse.ignoreDoubleClick, false) || (item && !item->isEnabled())) return;

    // This signal comes before the item opens or closes and is sent for the empty area too; the
    // one with the item alone comes afterwards. Slots may delete the item in between, so it is
    // tested each time.
    emit view.doubleClicked(item, globalPoint(event), columnUnder(item, event.pos().x()));
    if (item && (item->isOpen() || item->isExpandable())) view.setOpen(item, !item->isOpen());
    if (item) emit view.doubleClicked(item);
}

// NoSelection has no selected items to require, so being draggable is enough there.
bool Gq_ListViewPrivate::pressedMayBeDragged() const {
    return mouse.pressed && mouse.pressed->dragEnabled() &&
           (mouse.pressed->isSelected() || selectionMode == Gq_ListView::NoSelection);
}

void Gq_ListViewPrivate::mouseMove(const QMouseEvent& event) {
    const ItemHandle item = itemAtY(event.pos().y());
    if (item && !item->isEnabled()) return;
    // A release may have gone elsewhere; a move without buttons shows that the sweep is over.
    if (event.buttons() == Qt::NoButton) mouse.buttonDown = false;
    const bool pulls = mouse.buttonDown && pressedMayBeDragged();
    if (item != mouse.highlighted && !pulls) {
        const Watch watch(*this);
        mouse.highlighted = item;
        emit item ? view.onItem(item) : view.onViewport();
        if (watch.itemsGone()) return;
    }
    if (pulls) return pullPressedItem(event);
    if (!mouse.buttonDown) return;

    // Kept relative to the viewport, so that with the pointer at rest the same position means a
    // new row after scrolling.
    mouse.lastPosition = event.pos() - gui::contentsOrigin(view);
    const int y = mouse.lastPosition.y();
    // The timer is started only if it is idle, because each start begins its interval anew and
    // steady movement would hold it back.
    if (y >= 0 && y < view.viewport()->height())
        autoScrollTimer.stop();
    else if (!autoScrollTimer.isActive())
        autoScrollTimer.start();
    selectUpToPointer();
}

void Gq_ListViewPrivate::pullPressedItem(const QMouseEvent& event) {
    if ((event.pos() - mouse.pressPosition).manhattanLength() <= QApplication::startDragDistance()) return;
    // Cleared before the drag starts, so that a later release is no click, starts no rename and
    // keeps the selection.
    mouse.buttonDown = mouse.mayRename = mouse.pressedWasSelected = false;
    view.startDrag();
}

void Gq_ListViewPrivate::selectUpToPointer() {
    const gui::RowLayout& rows = layout();
    // One pixel beyond the viewport's edge lies the row that is scrolled to next.
    const int y =
        view.verticalScrollBar()->value() + std::clamp(mouse.lastPosition.y(), -1, view.viewport()->height());
    // In a viewport 100 high and scrolled to 200, y lies between 199 and 300. A sweep that began
    // on the empty area selects nothing until it reaches the rows.
    if (!current || rows.lineCount() == 0 || (mouse.pressedOnEmptyArea && y >= rows.totalHeight())) return;
    const ItemHandle target = item(rows.row(rows.nearestLine(y)));
    makeVisibleTimer.start();
    if (target == current) return;

    bool changed = false;
    if (selectionMode == Gq_ListView::Multi) {
        for (const ItemHandle& passed : itemsBetween(current, target))
            changed |= selectQuietly(passed, mouse.selectOnPress);
    } else if (selectionMode == Gq_ListView::Extended) {
        // The range is computed afresh from the anchor: a sweep from row 2 to 6 and back to 4
        // leaves 2 to 4 selected. If Control was held at the press, 5 and 6 stay selected too.
        changed = selectRange(anchor ? anchor : current, target, !mouse.pressedWithControl);
    }
    if (changed) announceSelection();
    // The current item moves last, because the Multi branch above starts from the old one. In
    // Single mode this call is what selects the target.
    if (target) view.setCurrentItem(target);
}

void Gq_ListViewPrivate::requestContextMenu(const QContextMenuEvent& event) {
    if (event.reason() != QContextMenuEvent::Keyboard) {
        Item* const item = itemAtY(event.pos().y());
        emit view.contextMenuRequested(item, event.globalPos(), columnUnder(item, event.pos().x()));
        return;
    }
    if (!current) return;
    const QPoint origin = gui::contentsOrigin(view);
    // A menu asked for by key has no pointer position, so it opens at the middle of the current
    // row's height and of the leftmost visible column, or of the view if all columns show the
    // focus. A row at 240 with height 20 in a view scrolled to 200 gives y 50.
    const int across =
        allColumnsShowFocus ? view.width() : header->sectionSize(header->sectionAt(origin.x()));
    const QPoint point(std::min(across / 2, view.viewport()->width()),
                       current->itemPos() - origin.y() + current->height() / 2);
    emit view.contextMenuRequested(current, view.viewport()->mapToGlobal(point), -1);
}
