/*
 * Turns Qt's events into moves of the current cell, edits and the owner's signals. A mouse press
 * records a gesture; the moves after it hand it over to a drag or extend the selection, and the
 * release ends it and emits the click. Keys are tried as navigation first, then as Return, Tab or
 * F2, and printable text opens an editor. Cells are looked up in contents coordinates, which are
 * the viewport's plus origin(). Slots and edits that run on the way may delete the table, so
 * handlers that go on afterwards watch it through a QPointer.
 */
#include <QApplication>
#include <QMetaMethod>
#include <QScrollBar>
#include <QToolTip>

#include "gui/appfw/basics/Gq_String.h"
#include "gui/listview/detail/ContentsEvents.h"
#include "gui/table/detail/Gq_QTable.h"

namespace {

// Ctrl, Alt and Meta mark a command. The first character is judged as UCS-4, since one outside the
// basic plane is stored as two surrogates and neither half counts as printable. The test for empty
// text must come before front().
bool isTyping(const QKeyEvent& event) {
    const bool isCommand = event.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
    return !isCommand && !event.text().isEmpty() && QChar::isPrint(event.text().toUcs4().front());
}

}  // namespace

bool Gq_QTable::viewportEvent(QEvent* event) {
    if (event->type() != QEvent::ToolTip) return QTableView::viewportEvent(event);
    showToolTip(*static_cast<QHelpEvent*>(event));
    return true;
}

void Gq_QTable::showToolTip(const QHelpEvent& event) {
    const Cell cell = cellAt(event.pos() + origin());
    if (toolTipMode == Gq_BigTable::NoToolTip || !hasCell(cell)) return;
    // Unless the mode is ToolTipAlways, a tip needs a cell whose hint is wider than its column:
    // 120 in a column of 100 gets one, 100 doesn't. Otherwise the text stays empty, and showText
    // then hides a tip still on screen.
    const bool isWanted = toolTipMode == Gq_BigTable::ToolTipAlways ||
                          owner.getCellSizeHint(cell.row, cell.column).width() > columnWidth(cell.column);
    const QString tip = isWanted ? owner.getToolTipText(cell.row, cell.column) : QString();
    // A cell's own text is data; only a tip that the program has written may be markup.
    const bool isCellText = !tip.isEmpty() && tip == owner.getText(cell.row, cell.column);
    QToolTip::showText(event.globalPos(), isCellText ? gui::shownAsText(tip) : tip, viewport(),
                       cellRect(cell).translated(-origin()));
}

void Gq_QTable::changeEvent(QEvent* event) {
    if (event->type() == QEvent::EnabledChange && !isEnabled()) finishEditing(true);
    QTableView::changeEvent(event);
}

void Gq_QTable::focusInEvent(QFocusEvent*) { viewport()->update(); }

void Gq_QTable::focusOutEvent(QFocusEvent*) { viewport()->update(); }

// A dead key or an input method has made a text. An editor that took the focus earlier would end their work.
void Gq_QTable::inputMethodEvent(QInputMethodEvent* event) {
    if (!event->commitString().isEmpty()) editByTyping(*event);
}

QVariant Gq_QTable::inputMethodQuery(Qt::InputMethodQuery query) const {
    // Qt wants widget coordinates here, and the viewport sits below the header. A cell at 300 in
    // the contents, with an origin of 200 and a viewport at 24, gives 124.
    if (query == Qt::ImCursorRectangle && hasCell(current_))
        return cellRect(current_).translated(viewport()->pos() - origin());
    return QTableView::inputMethodQuery(query);
}

void Gq_QTable::keyPressEvent(QKeyEvent* event) {
    // What an editor has passed over is none of the table's business.
    if (!hasCell({0, 0}) || (editor_ && editor_->hasFocus())) return event->ignore();
    // Accepted before the key is dispatched; a branch that has no use for it takes that back with
    // ignore(), which lets the key go on to the parent.
    event->accept();
    if (const std::optional<Cell> target = targetOfKey(*event)) {
        if (hasCell(*target)) moveByKey(*target, event->modifiers() & Qt::ShiftModifier);
        return;
    }
    switch (event->key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
            return event->modifiers() & Qt::AltModifier ? event->ignore() : owner.activateNextCell();
        case Qt::Key_Tab:
        case Qt::Key_Backtab:
            if (event->modifiers() & Qt::ControlModifier) return event->ignore();
            if (const auto target = cellAfterTab(event->key() == Qt::Key_Tab ? 1 : -1))
                moveByKey(*target, false);
            return;
        case Qt::Key_F2:
            return owner.beginEditCell(current_.row, current_.column, true);
        default:
            return isTyping(*event) ? editByTyping(*event) : event->ignore();
    }
}

void Gq_QTable::mousePressEvent(QMouseEvent* event) {
    const QPointer<Gq_QTable> alive = this;
    const QPoint point = event->pos() + origin();
    // This must be asked before the edit ends. A press on the edited cell, beside its editor, then
    // only closes the editor instead of opening it again at once.
    const bool hitsEditedCell = editor_ && cellAt(point) == edited_;
    gesture_.reset();
    finishEditing(true);
    if (!alive) return;

    const Qt::KeyboardModifiers modifiers = event->modifiers() & (Qt::ShiftModifier | Qt::ControlModifier);
    // This path leaves no gesture behind, so the moves and the release that follow do nothing, and
    // no click is emitted.
    if (mode == Gq_BigTable::MultiRow && modifiers & Qt::ControlModifier &&
        selection.cutRow(cellAt(point).row))
        return announceSelection();
    const Cell cell = nearestCell(point);
    if (!hasCell(cell)) return;

    const bool isLeft = event->button() == Qt::LeftButton, wasSelected = selection.contains(cell);
    // Filled before moveCurrent, while current_ is still the cell from before the press. With
    // dragSelects on, a drag can start only from a selected or the current cell. A plain left
    // press on a selected cell keeps the whole selection for a possible drag, and leaves it to the
    // release to narrow it to that cell.
    gesture_ = Gesture{.pressed = cell,
                       .pressPosition = event->pos(),
                       .startsDrag = dragsEnabled && (!dragSelects || wasSelected || cell == current_),
                       .replacesSelectionLater = isLeft && wasSelected && !modifiers};
    moveCurrent(cell, selectByPress(cell, modifiers));
    if (alive) emit owner.pressed(cell.row, cell.column, event->button(), point);
    if (alive && editsOnSingleClick && isLeft && !(modifiers & Qt::ShiftModifier) && !hitsEditedCell)
        editBySingleClick(cellAt(point), point);
}

void Gq_QTable::mouseMoveEvent(QMouseEvent* event) {
    if (!gesture_ || !(event->buttons() & Qt::LeftButton)) return;
    if (gesture_->startsDrag) {
        const int distance = (event->pos() - gesture_->pressPosition).manhattanLength();
        if (distance <= QApplication::startDragDistance()) return;
        // Dropped before the drag starts, so that a release arriving later isn't taken for a
        // click.
        gesture_.reset();
        return owner.startDrag();
    }
    if (mode == Gq_BigTable::MultiRow && event->modifiers() & Qt::ControlModifier)
        gesture_->replacesSelectionLater = false;
    // Kept for selectUpToPointer, which also has to work when no new mouse event brings a
    // position.
    gesture_->lastPosition = event->pos();
    if (viewport()->rect().contains(event->pos()))
        autoScrollTimer_.stop();
    else if (!autoScrollTimer_.isActive())
        autoScrollTimer_.start();
    selectUpToPointer();
}

void Gq_QTable::mouseReleaseEvent(QMouseEvent* event) {
    autoScrollTimer_.stop();
    const std::optional<Gesture> gesture = std::exchange(gesture_, std::nullopt);
    if (!gesture) return;
    const QPointer<Gq_QTable> alive = this;
    // A click counts only if the current cell is still the pressed one; after selecting by
    // dragging to another cell none is emitted.
    if (gesture->pressed == current_)
        emit owner.clicked(current_.row, current_.column, event->button(), event->pos() + origin());
    if (alive && gesture->replacesSelectionLater && hasCell(current_) && replaceSelection(current_))
        announceSelection();
}

void Gq_QTable::mouseDoubleClickEvent(QMouseEvent* event) {
    const QPoint point = event->pos() + origin();
    const Cell cell = cellAt(point);
    if (event->button() != Qt::LeftButton || !hasCell(cell)) return;
    // Where one click edits, it is the second of two, and must toggle a check box as the first did.
    const QPointer<Gq_QTable> alive = this;
    editsOnSingleClick ? mousePressEvent(event) : owner.beginEditCell(cell.row, cell.column, true);
    if (alive) emit owner.doubleClicked(cell.row, cell.column, event->button(), point);
}

// One pixel for each unit of the wheel's angle. Scrolling sideways is left to Qt.
void Gq_QTable::wheelEvent(QWheelEvent* event) {
    const QPoint angle = event->angleDelta();
    if (std::abs(angle.x()) >= std::abs(angle.y())) return QTableView::wheelEvent(event);
    // An angle of -120 moves an origin of 200 to 320; setValue keeps the result within the bar's
    // range.
    verticalScrollBar()->setValue(origin().y() - angle.y());
    event->accept();
}

void Gq_QTable::contextMenuEvent(QContextMenuEvent* event) {
    // With nobody connected to the signal the event stays ignored, and the parent may show a menu
    // of its own.
    event->setAccepted(owner.isSignalConnected(QMetaMethod::fromSignal(&Gq_BigTable::contextMenuRequested)));
    if (!event->isAccepted()) return;
    if (event->reason() == QContextMenuEvent::Keyboard) {
        const QPoint centre = hasCell(current_) ? cellRect(current_).center() - origin() : QPoint();
        emit owner.contextMenuRequested(current_.row, current_.column, viewport()->mapToGlobal(centre));
        return;
    }
    const Cell cell = cellAt(event->pos() + origin());
    emit owner.contextMenuRequested(cell.row, cell.column, event->globalPos());
}

void Gq_QTable::dragEnterEvent(QDragEnterEvent* event) {
    gui::deliverInContents(*this, event, owner, &Gq_BigTable::contentsDragEnterEvent);
}

void Gq_QTable::dragMoveEvent(QDragMoveEvent* event) {
    gui::deliverInContents(*this, event, owner, &Gq_BigTable::contentsDragMoveEvent);
}

void Gq_QTable::dragLeaveEvent(QDragLeaveEvent* event) { owner.contentsDragLeaveEvent(event); }

void Gq_QTable::dropEvent(QDropEvent* event) {
    gui::deliverInContents(*this, event, owner, &Gq_BigTable::contentsDropEvent);
}

// The current cell shows where a drop would land; the selection stays.
void Gq_QTable::followDrag(QDropEvent& event) {
    // Somebody who filters events may have kept the entry to himself.
    if (!currentBeforeDrag_) currentBeforeDrag_ = current_;
    event.accept();
    moveCurrent(nearestCell(event.position().toPoint()));
}

void Gq_QTable::restoreCurrentAfterDrag() {
    const std::optional<Cell> before = std::exchange(currentBeforeDrag_, std::nullopt);
    // The remembered cell may have vanished during the drag. Then the current cell is cleared by
    // storeCurrent, which emits no currentChanged.
    if (before) hasCell(*before) ? moveCurrent(*before) : storeCurrent({});
}
