// What the registry makes of the events of the whole application: context help, tool tips and dropped files.
#include <QApplication>
#include <QDropEvent>
#include <QMenu>
#include <QMenuBar>
#include <QMimeData>
#include <QScopedValueRollback>
#include <QToolBar>
#include <QToolTip>

#include "gui/appfw/commands/Gq_CmdManager.h"
#include "gui/appfw/commands/Gq_ToolButton.h"
#include "gui/appfw/commands/MenuItems.h"

namespace {

// The widget, or the ancestor of it, that stands directly in a tool bar; null outside tool bars.
QWidget* toolBarChildOf(QWidget* widget) {
    for (; widget && !widget->isWindow(); widget = widget->parentWidget()) {
        if (qobject_cast<QToolBar*>(widget->parentWidget())) return widget;
    }
    return nullptr;
}

bool liesInToolBar(QWidget& widget) { return qobject_cast<QToolBar*>(&widget) || toolBarChildOf(&widget); }

QStringList localFilesOf(const QDropEvent& event) {
    QStringList files;
    for (const QUrl& url : event.mimeData()->urls()) {
        if (url.isLocalFile()) files << url.toLocalFile();
    }
    return files;
}

// Not with the proposed action: a file manager deletes the files that it believes to have moved. It goes by
// what the last move over the window has answered.
void acceptAsCopy(QDropEvent& event) {
    event.setDropAction(Qt::CopyAction);
    event.accept();
}

bool acceptDragOfUrls(QDropEvent& event) {
    if (!event.mimeData()->hasUrls()) return false;
    acceptAsCopy(event);
    return true;
}

}  // namespace

// Sees every event of the program, so the type is all that it looks at for most of them.
bool Gq_CmdManager::eventFilter(QObject* receiver, QEvent* event) {
    switch (event->type()) {
        case QEvent::Shortcut:
            return filterShortcut(*receiver, *event);
        case QEvent::KeyPress:
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonRelease:
        case QEvent::ToolTip:
        case QEvent::Leave:
        case QEvent::StatusTip:
        case QEvent::DragEnter:
        case QEvent::DragMove:
        case QEvent::Drop:
            // The widget's QWindow gets a copy first.
            return receiver->isWidgetType() && filterWidgetEvent(static_cast<QWidget&>(*receiver), *event);
        default:
            return false;
    }
}

bool Gq_CmdManager::filterWidgetEvent(QWidget& widget, QEvent& event) {
    switch (event.type()) {
        case QEvent::KeyPress:
            return filterKeyPress(widget, event);
        case QEvent::MouseButtonPress:
            return shiftF1Mode_ && filterShiftF1Press(widget, event);
        case QEvent::MouseButtonRelease:
            return shiftF1Mode_ && filterShiftF1Release(widget, static_cast<QMouseEvent&>(event));
        case QEvent::ToolTip:
            return filterToolTip(widget, static_cast<QHelpEvent&>(event));
        case QEvent::Leave:
            if (&widget == widgetWithTip_) {
                widgetWithTip_ = nullptr;
                emit clearStatusLineHelp();
            }
            return false;
        case QEvent::StatusTip:
            // Qt follows each highlighted item with its own, empty, status tip.
            return static_cast<QStatusTipEvent&>(event).tip().isEmpty() &&
                   served_.contains(QApplication::activePopupWidget());
        case QEvent::Drop:
            return !deliveringDrop_ && filterDrop(widget, static_cast<QDropEvent&>(event));
        default:
            return acceptDragOfUrls(static_cast<QDropEvent&>(event));
    }
}

// Qt triggers neither item when a command with a shortcut stands in two menus.
bool Gq_CmdManager::filterShortcut(QObject& receiver, QEvent& event) {
    auto* const item = qobject_cast<QAction*>(&receiver);
    if (!static_cast<QShortcutEvent&>(event).isAmbiguous() || !isDefined(gui::itemId(item))) return false;
    item->trigger();
    return true;
}

bool Gq_CmdManager::filterKeyPress(QWidget& widget, QEvent& event) {
    exitShiftF1Mode();
    const auto* menu = qobject_cast<QMenu*>(&widget);
    if (!menu || !served_.contains(&widget) ||
        static_cast<QKeyEvent&>(event).keyCombination() != QKeyCombination(Qt::Key_F1))
        return false;
    highlightedId_ = gui::itemId(menu->activeAction());
    privateOnPopupMenuF1();
    return true;
}

void Gq_CmdManager::enterShiftF1Mode() {
    if (!std::exchange(shiftF1Mode_, true)) QApplication::setOverrideCursor(Qt::WhatsThisCursor);
}

void Gq_CmdManager::exitShiftF1Mode() {
    if (!std::exchange(shiftF1Mode_, false)) return;
    QApplication::restoreOverrideCursor();
    pressedWidget_ = nullptr;
}

bool Gq_CmdManager::filterShiftF1Press(QWidget& widget, QEvent& event) {
    if (liesInToolBar(widget) || qobject_cast<QMenu*>(&widget) || qobject_cast<QMenuBar*>(&widget))
        return false;
    pressedWidget_ = &widget;
    event.accept();
    return true;
}

// Enabled buttons and items are left to themselves: their activation shows the help.
bool Gq_CmdManager::filterShiftF1Release(QWidget& widget, QMouseEvent& event) {
    const QPointer<QWidget> alive = &widget;
    if (liesInToolBar(widget)) {
        QWidget* const child = toolBarChildOf(&widget);
        const bool clicksItself = qobject_cast<Gq_ToolButton*>(child) && child->isEnabled();
        if (!clicksItself && commandOf(child) >= minCmdId()) privateOnCmdActivated(commandOf(child));
    } else if (const auto* menu = qobject_cast<QMenu*>(&widget)) {
        const QAction* item = menu->actionAt(event.position().toPoint());
        if (!item || item->isEnabled()) return false;
        highlightedId_ = gui::itemId(item);
        exitShiftF1Mode();
        privateOnPopupMenuF1();
    } else if (!qobject_cast<QMenuBar*>(&widget)) {
        const bool isClick = &widget == pressedWidget_;
        exitShiftF1Mode();
        if (!isClick) return false;
        emit shiftF1HelpRequested(&widget);
        event.accept();
        return true;
    }
    return !alive;
}

bool Gq_CmdManager::f1HelpIsHandledByToolBar() {
    if (!qobject_cast<Gq_ToolButton*>(toolBarChildOf(QApplication::widgetAt(QCursor::pos())))) return false;
    privateOnToolBarF1();
    return true;
}

void Gq_CmdManager::privateOnToolBarF1() {
    const int id = commandOf(QApplication::widgetAt(QCursor::pos()));
    if (id < minCmdId()) return;
    emit clearStatusLineHelp();
    showCommandHelp(id);
}

bool Gq_CmdManager::filterToolTip(QWidget& widget, QHelpEvent& event) {
    const QPointer<QWidget> child = toolBarChildOf(&widget);
    if (!child || !served_.contains(child->parent()) || commandOf(child) < minCmdId()) return false;
    QString statusLine, toolTip;
    requestCmdStatusLineAndToolTipText(commandOf(child), statusLine, toolTip);
    if (!child) return true;
    if (toolTip.isEmpty()) return false;

    QToolTip::showText(event.globalPos(), toolTip, child, child->rect());
    widgetWithTip_ = child;
    emit showStatusLineHelp(statusLine);
    event.accept();
    return true;
}

void Gq_CmdManager::setDropFallbacks(std::function<QWidget*()> window,
                                     std::function<bool(const QString&)> openFile) {
    dropWindow_ = std::move(window);
    openDroppedFile_ = std::move(openFile);
}

bool Gq_CmdManager::filterDrop(QWidget& widget, QDropEvent& event) {
    const QStringList files = localFilesOf(event);
    if (files.isEmpty()) return false;
    const QScopedValueRollback busy(deliveringDrop_, true);

    event.ignore();
    QApplication::sendEvent(&widget, &event);
    // Not with sendEvent, which takes every drop to the widget that accepted the drag.
    QObject* const window = dropWindow_ ? dropWindow_() : nullptr;
    if (!event.isAccepted() && window) window->event(&event);
    if (event.isAccepted()) return true;

    for (const QString& file : files) {
        if (openDroppedFile_) openDroppedFile_(file);
    }
    acceptAsCopy(event);
    return true;
}
