/*
 * Takes the view's Qt events and passes them to d_, which does the actual work. Mouse, drag and
 * context menu events with a position go through gui::deliverInContents to a contents hook first,
 * and the hook's default calls d_. Painting likewise passes through drawContentsOffset(). The
 * focus handlers leave flags in d_, such as inMenu and mouse.justGotFocus, for other handlers to
 * read.
 */
#include <QApplication>
#include <QDrag>
#include <QMetaMethod>
#include <QPainter>

#include "gui/listview/detail/ContentsEvents.h"
#include "gui/listview/detail/Gq_ListViewPrivate.h"

// How Qt's events reach the hooks of Gq_ListView, and the hooks' defaults.

bool Gq_ListView::event(QEvent* event) {
    // The viewport takes drags whatever the view does: a single item may want them.
    if (event->type() == QEvent::AcceptDropsChange) return true;
    // Qt posts this to a parent when the size hint of a child may have changed.
    if (event->type() == QEvent::LayoutRequest) triggerUpdate();
    return QAbstractScrollArea::event(event);
}

bool Gq_ListView::eventFilter(QObject* watched, QEvent* event) {
    if (watched == d_->rename.editor) return d_->filterEditorEvent(*event);
    // updateGeometries() reserves no height for a hidden header, so showing or hiding it calls for
    // an update. The ToParent events also arrive while the view itself isn't visible.
    if (watched == header() &&
        (event->type() == QEvent::ShowToParent || event->type() == QEvent::HideToParent))
        triggerUpdate();
    return QAbstractScrollArea::eventFilter(watched, event);
}

void Gq_ListView::changeEvent(QEvent* event) {
    QAbstractScrollArea::changeEvent(event);
    if (event->type() == QEvent::FontChange) d_->reconfigureItems();
    if (event->type() == QEvent::StyleChange) styleChange();
    // The argument is the state before the change: when the window has just become inactive,
    // isActiveWindow() is false and wasActive true.
    if (event->type() == QEvent::ActivationChange) windowActivationChange(!isActiveWindow());
}

void Gq_ListView::styleChange() { d_->reconfigureItems(); }

void Gq_ListView::windowActivationChange(bool wasActive) {
    // Otherwise the timer would go on selecting in a window that is no longer active.
    if (wasActive) d_->autoScrollTimer.stop();
    if (!palette().isEqual(QPalette::Active, QPalette::Inactive)) viewport()->update();
}

void Gq_ListView::showEvent(QShowEvent*) { d_->updateGeometries(); }

void Gq_ListView::resizeEvent(QResizeEvent* event) { viewportResizeEvent(event); }

void Gq_ListView::viewportResizeEvent(QResizeEvent*) { d_->updateGeometries(); }

void Gq_ListView::scrollContentsBy(int dx, int dy) {
    // The header lies outside the viewport and doesn't scroll with it, so it gets the new offset
    // itself. The scroll bars already hold their new values here.
    header()->setOffset(horizontalScrollBar()->value());
    viewport()->scroll(dx, dy);
    d_->placeEditor();
}

void Gq_ListView::paintEvent(QPaintEvent* event) {
    // Bringing the layout up to date may sort the model and measure items, so it happens before a
    // painter is open on the viewport.
    d_->layout();
    const QPoint origin = gui::contentsOrigin(*this);
    // From viewport to contents coordinates: with an origin of (0, 100), a strip exposed at y 20
    // is contents y 120.
    const QRect area = event->rect().translated(origin);
    QPainter painter(viewport());
    drawContentsOffset(&painter, origin.x(), origin.y(), area.x(), area.y(), area.width(), area.height());
}

void Gq_ListView::drawContentsOffset(QPainter* painter, int ox, int oy, int cx, int cy, int cw, int ch) {
    d_->paint(*painter, QPoint(ox, oy), QRect(cx, cy, cw, ch));
}

void Gq_ListView::paintEmptyArea(QPainter* painter, const QRect& rect) {
    painter->fillRect(rect, viewport()->palette().brush(viewport()->backgroundRole()));
}

QVariant Gq_ListView::inputMethodQuery(Qt::InputMethodQuery query) const {
    if (query != Qt::ImCursorRectangle || !d_->current) return QAbstractScrollArea::inputMethodQuery(query);
    // The input method expects coordinates of the view, not of the contents. A cell at contents y
    // 300, with the origin at 100 and the viewport at y 24, gives 224.
    return d_->focusCell(d_->current).translated(viewport()->pos() - gui::contentsOrigin(*this));
}

void Gq_ListView::keyPressEvent(QKeyEvent* event) { d_->keyPress(*event); }

void Gq_ListView::focusInEvent(QFocusEvent* event) {
    d_->inMenu = false;
    viewport()->update();
    // When a click brings the focus, no current item is chosen here; the flags tell the press that
    // follows. With any other reason the first item becomes current if there was none, so that
    // keys have a place to start from.
    if (event->reason() == Qt::MouseFocusReason) {
        d_->mouse.justGotFocus = true;
        d_->mouse.mayRename = false;
    } else if (!d_->current) {
        d_->current = firstChild();
        if (d_->current) emit currentChanged(d_->current);
    }
}

void Gq_ListView::focusOutEvent(QFocusEvent* event) {
    const bool toPopup = event->reason() == Qt::PopupFocusReason;
    // An open popup takes the mouse, and the release may never get here. The button therefore
    // counts as up, and scrolling stops.
    if (toPopup) {
        d_->mouse.buttonDown = false;
        d_->autoScrollTimer.stop();
    }
    // Qt has already switched to the new focus widget when it sends this event; null means that no
    // widget has the focus.
    const QWidget* const next = QApplication::focusWidget();
    d_->inMenu = toPopup || (next && next->inherits("QMenuBar"));
    viewport()->update();
}

void Gq_ListView::mousePressEvent(QMouseEvent* event) {
    gui::deliverInContents(*this, event, *this, &Gq_ListView::contentsMousePressEvent);
}

void Gq_ListView::mouseReleaseEvent(QMouseEvent* event) {
    gui::deliverInContents(*this, event, *this, &Gq_ListView::contentsMouseReleaseEvent);
}

void Gq_ListView::mouseDoubleClickEvent(QMouseEvent* event) {
    gui::deliverInContents(*this, event, *this, &Gq_ListView::contentsMouseDoubleClickEvent);
}

void Gq_ListView::mouseMoveEvent(QMouseEvent* event) {
    gui::deliverInContents(*this, event, *this, &Gq_ListView::contentsMouseMoveEvent);
}

void Gq_ListView::dragEnterEvent(QDragEnterEvent* event) {
    gui::deliverInContents(*this, event, *this, &Gq_ListView::contentsDragEnterEvent);
}

void Gq_ListView::dragMoveEvent(QDragMoveEvent* event) {
    gui::deliverInContents(*this, event, *this, &Gq_ListView::contentsDragMoveEvent);
}

// A leave event carries no position, so there is nothing to translate.
void Gq_ListView::dragLeaveEvent(QDragLeaveEvent* event) { contentsDragLeaveEvent(event); }

void Gq_ListView::dropEvent(QDropEvent* event) {
    gui::deliverInContents(*this, event, *this, &Gq_ListView::contentsDropEvent);
}

void Gq_ListView::contextMenuEvent(QContextMenuEvent* event) {
    gui::deliverInContents(*this, event, *this, &Gq_ListView::contentsContextMenuEvent);
}

void Gq_ListView::contentsMousePressEvent(QMouseEvent* event) { d_->mousePress(*event); }

void Gq_ListView::contentsMouseReleaseEvent(QMouseEvent* event) { d_->mouseRelease(*event); }

void Gq_ListView::contentsMouseDoubleClickEvent(QMouseEvent* event) { d_->mouseDoubleClick(*event); }

void Gq_ListView::contentsMouseMoveEvent(QMouseEvent* event) { d_->mouseMove(*event); }

void Gq_ListView::contentsDragEnterEvent(QDragEnterEvent* event) { d_->dragEnter(*event); }

void Gq_ListView::contentsDragMoveEvent(QDragMoveEvent* event) { d_->dragMove(*event); }

void Gq_ListView::contentsDragLeaveEvent(QDragLeaveEvent*) { d_->dragLeave(); }

void Gq_ListView::contentsDropEvent(QDropEvent* event) { d_->drop(*event); }

void Gq_ListView::contentsContextMenuEvent(QContextMenuEvent* event) {
    // With nobody connected the event stays unaccepted, and Qt offers it to the parent widget.
    event->setAccepted(isSignalConnected(QMetaMethod::fromSignal(&Gq_ListView::contextMenuRequested)));
    if (event->isAccepted()) d_->requestContextMenu(*event);
}

void Gq_ListView::doAutoScroll() { d_->selectUpToPointer(); }

QDrag* Gq_ListView::dragObject() { return nullptr; }

void Gq_ListView::startDrag() {
    // The default dragObject() returns null, and then no drag starts. The QDrag isn't deleted
    // here, as Qt disposes of it after the drag.
    if (QDrag* const drag = dragObject()) drag->exec(Qt::CopyAction | Qt::MoveAction);
}
