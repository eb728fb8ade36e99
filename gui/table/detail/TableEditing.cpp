#include <QApplication>
#include <QKeyEvent>

#include "gui/table/detail/Gq_QTable.h"

bool Gq_QTable::isLocked(Cell cell) const {
    return readOnly || owner.isRowReadOnly(cell.row) || owner.isColumnReadOnly(cell.column);
}

QWidget* Gq_QTable::beginEdit(Cell cell, bool replace) {
    if (endingEdit_ || editorOf(cell) || !hasCell(cell) || isLocked(cell)) return nullptr;
    const QPointer<Gq_QTable> alive = this;
    finishEditing(true);
    if (!alive || editor_ || !hasCell(cell)) return nullptr;

    showCell(cell);
    QWidget* const editor = owner.createEditor(cell.row, cell.column, !replace);
    if (!editor) return nullptr;
    editor_ = editor;
    edited_ = cell;
    editReplaces_ = replace;
    if (editor->parentWidget() != viewport()) editor->setParent(viewport());
    editor->installEventFilter(&owner);
    placeEditor();
    editor->show();
    editor->setFocus();
    // A click on the header leaves the focus where it is: sorting drops an edit, and doesn't accept it.
    header_->setFocusProxy(editor);
    updateCell(cell);
    return editor_;
}

// The grid's lines stay in sight.
void Gq_QTable::placeEditor() {
    if (editor_) editor_->setGeometry(cellRect(edited_).translated(-origin()).adjusted(0, 0, -1, -1));
}

void Gq_QTable::finishEditing(bool accept) {
    if (editor_ && !endingEdit_) owner.endEdit(edited_.row, edited_.column, accept, editReplaces_);
}

void Gq_QTable::endEdit(Cell cell, bool accept) {
    if (!editorOf(cell) || endingEdit_) return;
    // Writing the value may change the rows, and losing the focus ends an edit too.
    endingEdit_ = true;
    const QPointer<Gq_QTable> alive = this;
    if (accept) owner.setCellContentFromEditor(cell.row, cell.column);
    if (!alive) return;
    edited_ = {};
    header_->setFocusProxy(this);
    if (QWidget* const editor = std::exchange(editor_, nullptr)) {
        editor->removeEventFilter(&owner);
        editor->disconnect(&owner);
        const QWidget* const focused = window()->focusWidget();
        if (focused == editor || editor->isAncestorOf(focused)) setFocus();
        editor->hide();
        editor->deleteLater();
    }
    endingEdit_ = false;
    updateCell(cell);
    if (accept) emit owner.valueChanged(cell.row, cell.column);
}

void Gq_QTable::editBySingleClick(Cell cell, QPoint point) {
    if (!hasCell(cell)) return;
    const QPointer<Gq_QTable> alive = this;
    owner.getColumnItem(cell.column)->setSingleClickActivationPoint(point);
    owner.beginEditCell(cell.row, cell.column, true);
    // A click that opened no editor must not toggle the next one that a key opens.
    if (alive && !editor_ && hasColumn(cell.column))
        owner.getColumnItem(cell.column)->setSingleClickActivationPoint({-1, -1});
}

void Gq_QTable::editByTyping(QEvent& event) {
    QWidget* const editor =
        hasCell(current_) ? owner.beginEdit(current_.row, current_.column, true) : nullptr;
    if (!editor) return event.ignore();
    QCoreApplication::sendEvent(editor, &event);
}

bool Gq_QTable::filterEditorEvent(QObject* watched, QEvent& event) {
    if (!editor_ || watched != editor_) return false;
    if (event.type() == QEvent::KeyPress) return filterEditorKey(static_cast<QKeyEvent&>(event));
    if (event.type() != QEvent::FocusOut) return false;
    // Some platforms activate the window of a combo box's list, and give that as the reason.
    const bool toPopup = static_cast<QFocusEvent&>(event).reason() == Qt::PopupFocusReason ||
                         QApplication::activePopupWidget();
    if (!toPopup) finishEditing(true);
    return false;
}

bool Gq_QTable::filterEditorKey(QKeyEvent& event) {
    const int key = event.key();
    const bool isReturn = key == Qt::Key_Return || key == Qt::Key_Enter;
    const bool isTab =
        (key == Qt::Key_Tab || key == Qt::Key_Backtab) && !(event.modifiers() & Qt::ControlModifier);
    // Who began by typing over the cell leaves it by the arrows; who opened it moves within its text.
    const bool navigates = editReplaces_ && targetOfKey(event);
    if (key != Qt::Key_Escape && !isReturn && !isTab && !navigates) return false;

    const QPointer<Gq_QTable> alive = this;
    event.accept();
    finishEditing(key != Qt::Key_Escape);
    if (!alive || key == Qt::Key_Escape) return true;
    const Cell left = current_;
    keyPressEvent(&event);
    event.accept();
    if (alive && isTab && current_ != left) owner.beginEditCell(current_.row, current_.column, true);
    return true;
}
