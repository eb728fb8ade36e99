/*
 * Runs the editor with which an item is renamed in place. startRename ends an earlier rename, gets
 * an editor from the model's delegate, records it in rename and shows it over the cell;
 * filterEditorEvent watches it for the keys and the loss of focus that finish the work. endRename
 * passes the decision to the item, and closeEditor clears rename and hands the editor back to the
 * delegate. Many of these steps can run foreign code, so item and editor are tested again after
 * them.
 */
#include <QLineEdit>

#include "gui/listview/Gq_IAbstractItemDelegate.h"
#include "gui/listview/detail/ContentsEvents.h"
#include "gui/listview/detail/Gq_ListViewPrivate.h"

void Gq_ListViewPrivate::startRename(Item* target, int column) {
    const ItemHandle item = target;
    renameTimer.stop();
    // Starting again on the same item drops what was typed; for another item the view's own
    // setting decides.
    endRename(rename.item == item ? Gq_ListView::Reject : renameAction);
    if (item) view.ensureItemVisible(item);
    if (item) view.setCurrentItem(item);
    // The calls above may have deleted or hidden the item, and a rename may still be under way,
    // for instance one that is being committed.
    if (!item || view.isRenaming() || !rowRect(item).isValid()) return;
    Gq_IAbstractItemDelegate* const delegate = model->itemDelegate();
    if (!delegate) return;

    QStyleOptionViewItem option = options;
    option.state |= QStyle::State_HasFocus | QStyle::State_Enabled;
    QWidget* const editor = delegate->editor(&view, option, model, item->cell(column));
    if (!editor) return;
    delegate->setEditorData(editor, model, item->cell(column));
    // Has to be set before editorRect and placeEditor, which read it.
    rename = {item, editor, column};

    // The cell's left edge comes into sight before its right one.
    const QRect rect = editorRect();
    QScrollBar& bar = *view.horizontalScrollBar();
    // With a viewport of 200 and the bar at 0, a cell from 250 to 349 scrolls to 150. One from 250
    // to 549 would ask for 350, but is held at its left edge, 250.
    bar.setValue(std::min(std::max(bar.value(), rect.right() + 1 - view.viewport()->width()), rect.left()));

    editor->setParent(view.viewport());
    editor->installEventFilter(&view);
    placeEditor();
    view.viewport()->setFocusProxy(editor);
    editor->show();
    editor->setFocus();
}

// In contents coordinates.
QRect Gq_ListViewPrivate::editorRect() {
    QRect rect = rowRect(rename.item);
    if (!rect.isValid()) return rect;
    rect.setLeft(header->sectionPos(rename.column));
    rect.setWidth(header->sectionSize(rename.column) - 1);
    // setLeft leaves the right edge where it is, so indentation and pixmap narrow the editor and
    // don't shift it. A column at 0 of size 120 ends at 118 in each case.
    if (rename.column == 0) rect.setLeft(contentsLeft(rename.item) + itemMargin - 1);
    if (const QPixmap* pixmap = rename.item->pixmap(rename.column))
        rect.setLeft(rect.left() + pixmap->deviceIndependentSize().toSize().width());
    return rect;
}

void Gq_ListViewPrivate::placeEditor() {
    // A sort that is due may drop the rename.
    if (view.isRenaming()) layout();
    // Tested anew, because layout() may just have ended the rename.
    if (!view.isRenaming()) return;
    QRect rect = editorRect().translated(-gui::contentsOrigin(view));
    rect.setRight(std::min(rect.right(), view.viewport()->width() - 1));
    if (rename.editor) rename.editor->setGeometry(rect);
}

void Gq_ListViewPrivate::endRename(Gq_ListView::RenameAction action) {
    // During a commit this does nothing, so a loss of focus caused by it can't end the rename
    // twice.
    if (!view.isRenaming() || rename.isCommitting) return;
    if (action == Gq_ListView::Accept)
        rename.item->okRename(rename.column);
    else
        rename.item->cancelRename(rename.column);
}

// The delegate may delete the editor, so the view lets go of it first.
void Gq_ListViewPrivate::closeEditor() {
    const QPointer<QWidget> editor = std::exchange(rename, {}).editor;
    view.viewport()->setFocusProxy(&view);
    if (!editor) return;
    // The filter goes first, since moving the focus and hiding the editor would send it a FocusOut
    // that leads back here.
    editor->removeEventFilter(&view);
    if (view.focusWidget() == editor) view.setFocus();
    Gq_IAbstractItemDelegate* const delegate = model ? model->itemDelegate() : nullptr;
    // The focus change above may have led to the editor's deletion.
    if (!editor) return;
    editor->hide();
    if (delegate) delegate->releaseEditor(editor);
}

bool Gq_ListViewPrivate::filterEditorEvent(QEvent& event) {
    // Editors of another kind deal with their keys and focus themselves.
    if (!qobject_cast<QLineEdit*>(rename.editor)) return false;
    if (event.type() == QEvent::FocusOut &&
        static_cast<QFocusEvent&>(event).reason() != Qt::PopupFocusReason) {
        // Qt is still handing the focus over, and must not lose the editor meanwhile.
        QTimer::singleShot(0, &view, [this, editor = rename.editor] {
            // By now another editor may have opened, and its rename must go on.
            if (editor && editor == rename.editor) endRename();
        });
    }
    if (event.type() != QEvent::KeyPress) return false;
    const int key = static_cast<QKeyEvent&>(event).key();
    if (key != Qt::Key_Return && key != Qt::Key_Enter && key != Qt::Key_Escape) return false;
    event.accept();
    endRename(key == Qt::Key_Escape ? Gq_ListView::Reject : Gq_ListView::Accept);
    // The line edit doesn't get to see the key that ended it.
    return true;
}
