/*
 * Turns a key press into a move of the current item, a change of selection, an opened or closed
 * item, a scroll or a signal. keyPress lets interpretKey choose a handler, which either acts at
 * once or returns a KeyOutcome with a target item. A target goes on to moveByKey, which makes it
 * current and lets selectAfterMove adapt the selection to mode and modifiers. Item methods and
 * connected slots may delete items on the way, so items are held as ItemHandle and tested again
 * after such calls. The handlers share search_, which navigating keys reset so that the next
 * letter begins a new word.
 */
#include <QKeyEvent>
#include <QScrollBar>

#include "gui/listview/detail/Gq_ListViewPrivate.h"

void Gq_ListViewPrivate::keyPress(QKeyEvent& event) {
    if (view.isRenaming()) return;
    Item* const first = view.firstChild();
    if (!first) return event.ignore();
    // Without a current item the key is spent on making the first one current. The handlers below
    // rely on this and use current without testing it.
    if (!current) return view.setCurrentItem(first);

    const Watch watch(*this);
    const KeyOutcome outcome = interpretKey(event);
    // The handlers may have run slots that emptied the view, and then neither current nor the
    // outcome's target may be touched.
    if (watch.itemsGone()) return;
    // With a target this is not needed, because in Single mode setCurrentItem moves the selection
    // along.
    if (outcome.selectsCurrent && selectionMode == Gq_ListView::Single && !outcome.target)
        view.setSelected(current, true);
    // A typed capital letter comes with Shift held, which must not be taken for extending a range,
    // so the search asks for its modifiers to be dropped.
    if (outcome.target) moveByKey(outcome, outcome.ignoresModifiers ? Qt::NoModifier : event.modifiers());
}

Gq_ListViewPrivate::KeyOutcome Gq_ListViewPrivate::interpretKey(QKeyEvent& event) {
    // A null target is allowed: Up on the topmost item gives an outcome that changes nothing.
    const auto moveTo = [this](Item* target, bool isSingleStep = false) {
        search_.reset();
        return KeyOutcome{.target = target, .isSingleStep = isSingleStep};
    };
    switch (event.key()) {
        case Qt::Key_Space:
            return pressSpace();
        case Qt::Key_Return:
        case Qt::Key_Enter:
            return pressReturn(event);
        case Qt::Key_Plus:
        case Qt::Key_Minus:
            return openByKey(event.key() == Qt::Key_Plus);
        case Qt::Key_Escape:
            event.ignore();
            return {};
        case Qt::Key_Backspace:
        case Qt::Key_Delete:
            search_.reset();
            return {.selectsCurrent = true};
        case Qt::Key_Left:
            return pressLeft();
        case Qt::Key_Right:
            return pressRight();
        case Qt::Key_Up:
            return moveTo(current->itemAbove(), true);
        case Qt::Key_Down:
            return moveTo(current->itemBelow(), true);
        case Qt::Key_Home:
            // Home and End start just outside the rows, at -1 and at rowCount(), and step inward
            // from there.
            return moveTo(nearestReachable(-1, 1));
        case Qt::Key_End:
            return moveTo(nearestReachable(rowCount(), -1));
        case Qt::Key_PageUp:
            return moveTo(pageTarget(-1));
        case Qt::Key_PageDown:
            return moveTo(pageTarget(1));
        default:
            return typeText(event);
    }
}

Gq_ListViewPrivate::KeyOutcome Gq_ListViewPrivate::pressSpace() {
    search_.reset();
    const ItemHandle item = current;
    if (!item->isEnabled()) return {};
    // A position left over from a mouse press must not be taken for the place of this activation.
    mouse.activation.reset();
    item->activate();
    // The multi-selection modes toggle the item here; Single relies on selectsCurrent, which
    // keyPress carries out.
    if (item && view.isMultiSelection()) view.setSelected(item, !item->isSelected());
    if (item) emit view.spacePressed(item);
    return {.selectsCurrent = true};
}

Gq_ListViewPrivate::KeyOutcome Gq_ListViewPrivate::pressReturn(QKeyEvent& event) {
    search_.reset();
    // An item that can't be selected uses Return to open or close, and the key then stays
    // accepted. isOpen() is asked as well, so an open item that is no longer expandable can still
    // be closed.
    if (current->isEnabled() && !current->isSelectable() && (current->isExpandable() || current->isOpen())) {
        view.setOpen(current, !current->isOpen());
        return {};
    }
    // A dialog around the view still gets the key for its default button.
    event.ignore();
    if (current->isEnabled()) emit view.returnPressed(current);
    return {.selectsCurrent = true};
}

Gq_ListViewPrivate::KeyOutcome Gq_ListViewPrivate::openByKey(bool open) {
    search_.reset();
    // A key that asks for the present state, or Plus on an item with nothing to open, leaves the
    // selection alone too.
    if (current->isOpen() == open || (open && !current->isExpandable())) return {};
    view.setOpen(current, open);
    return {.selectsCurrent = true};
}

Gq_ListViewPrivate::KeyOutcome Gq_ListViewPrivate::pressLeft() {
    // Left works in stages: on an open item at depth 2 the first press closes it, the second goes
    // to its parent, and at depth 0 the key scrolls.
    if (current->isOpen()) return openByKey(false);
    search_.reset();
    if (current->depth() > 0) return {.target = current->parent()};
    view.horizontalScrollBar()->triggerAction(QScrollBar::SliderSingleStepSub);
    return {.selectsCurrent = true};
}

Gq_ListViewPrivate::KeyOutcome Gq_ListViewPrivate::pressRight() {
    if (current->isExpandable() && !current->isOpen()) return openByKey(true);
    search_.reset();
    if (current->isExpandable()) {
        Item* const below = current->itemBelow();
        // An open item may have no shown children. The line below is then a sibling or a stranger,
        // and Right scrolls instead of moving there.
        if (below && shape.isAncestor(current->row_, below->row_)) return {.target = below};
    }
    view.horizontalScrollBar()->triggerAction(QScrollBar::SliderSingleStepAdd);
    return {.selectsCurrent = true};
}

// The edge of the viewport, or a page further for a current item that is there already or out of sight.
Gq_ListViewItem* Gq_ListViewPrivate::pageTarget(int direction) {
    const gui::RowLayout& rows = layout();
    if (rows.lineCount() == 0) return nullptr;
    const int top = view.verticalScrollBar()->value(), page = view.viewport()->height();
    const int currentLine = rows.nearestLine(current->itemPos());
    int line = rows.nearestLine(direction < 0 ? top : top + page - 1);
    if (line == currentLine || !view.itemRect(current).isValid())
        line = rows.nearestLine(rows.top(currentLine) + direction * page);
    // A current row taller than the page can contain the new position as well, so the key moves at
    // least one line, unless it is at the end already.
    if (line == currentLine) line = std::clamp(line + direction, 0, rows.lineCount() - 1);
    while (line != currentLine && !item(rows.row(line))->isEnabled()) line += line < currentLine ? 1 : -1;
    // The loop above walks back over disabled items, at worst to the current item itself, which
    // setCurrentItem leaves as it is.
    return item(rows.row(line));
}

Gq_ListViewPrivate::KeyOutcome Gq_ListViewPrivate::typeText(QKeyEvent& event) {
    const QString typed = event.text();
    if (event.key() == Qt::Key_A && event.modifiers() & Qt::ControlModifier) {
        search_.reset();
        view.selectAll(true);
        return {};
    }
    // The whole first code point is tested, because half of a surrogate pair would not count as
    // printable. The test for empty text has to come first, as front() needs an element.
    if (typed.isEmpty() || !QChar::isPrint(typed.toUcs4().front())) {
        // Shift comes by itself between the letters of a word.
        if (event.key() != Qt::Key_Shift) search_.reset();
        event.ignore();
        if (event.key() == Qt::Key_F2) current->startRename(0);
        return {};
    }
    const auto found = search_.find(typed, gui::KeyboardSearch::Clock::now(), current->row_, rowCount(),
                                    [this](int row) { return searchTextOf(row); });
    return {.target = found ? item(*found) : nullptr, .ignoresModifiers = true};
}

QString Gq_ListViewPrivate::searchTextOf(int row) const {
    if (!isReachable(row)) return {};
    // The sorted column is searched first, then the columns in the order they are shown. Only a
    // null text passes on to the next column; an empty but non-null one ends the lookup.
    QString text = wantedOrder.column == kUnsorted ? QString() : item(row)->text(wantedOrder.column);
    for (int index = 0; text.isNull() && index < header->count(); ++index)
        text = item(row)->text(header->mapToSection(index));
    return text;
}

void Gq_ListViewPrivate::moveByKey(const KeyOutcome& outcome, Qt::KeyboardModifiers modifiers) {
    // Taken before the move, since the lines below replace both anchor and current, while
    // selectAfterMove needs the old ones.
    const ItemHandle target = outcome.target, old = current, oldAnchor = anchor;
    if (!target->isEnabled()) return;
    // Shift keeps the anchor, so a range grows from a fixed end: after Down to row 3, two presses
    // of Shift+Down select 3 to 4 and then 3 to 5.
    if (!(modifiers & Qt::ShiftModifier) || !anchor) anchor = target;
    view.setCurrentItem(target);
    if (target && target->isSelectable()) selectAfterMove(old, target, oldAnchor, modifiers);
    if (!target) return;
    // Held down, the arrows come faster than the view need scroll.
    if (outcome.isSingleStep)
        makeVisibleTimer.start();
    else
        view.ensureItemVisible(target);
}

void Gq_ListViewPrivate::selectAfterMove(Item* old, Item* target, Item* oldAnchor,
                                         Qt::KeyboardModifiers modifiers) {
    const bool shift = modifiers & Qt::ShiftModifier, control = modifiers & Qt::ControlModifier;
    bool changed = false;
    if (selectionMode == Gq_ListView::Extended && shift) {
        // Without an old anchor the range starts at the former current item and is added to the
        // selection. Control also keeps what is selected outside the range.
        changed = selectRange(oldAnchor ? oldAnchor : old, target, oldAnchor && !control);
    } else if (selectionMode == Gq_ListView::Extended && !control) {
        changed = selectOnly(target);
    } else if (selectionMode == Gq_ListView::Multi && shift) {
        // The item that is left is skipped, as only newly reached ones are toggled: from row 2 to
        // row 5 these are 3, 4 and 5.
        for (const ItemHandle& passed : itemsBetween(old, target))
            if (passed && passed != old) changed |= selectQuietly(passed, !passed->isSelected());
    }
    if (changed) announceSelection();
}
