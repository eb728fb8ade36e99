// The commands' items in menus and their widgets in tool bars.
#include <QMenu>
#include <QToolBar>
#include <ranges>

#include "gui/appfw/commands/Gq_CmdManager.h"
#include "gui/appfw/commands/Gq_ToolButton.h"
#include "gui/appfw/commands/MenuItems.h"

void Gq_CmdManager::insertCmd(QMenu* menu, int id, const QString& text, const QString& accel, bool withImage,
                              const QIcon& imageSet, int index) {
    // A name that is unknown, or known only through getCmdId, ends here too: the overload by name
    // passes on what findCmdId gives, and nothing is added.
    if (!menu || !isDefined(id)) return;
    QAction* const item = gui::insertItem(menu, id, index);
    item->setText(text.isEmpty() ? getText(id) : text);
    if (withImage) item->setIcon(imageSet.isNull() ? getIconSet(id) : imageSet);
    const QKeySequence keys(accel);
    // An empty `accel` makes an empty sequence, so a caller can replace the command's shortcut
    // here but can't take it away.
    gui::setItemShortcut(item, keys.isEmpty() ? command(id).accel : keys);
    // Called for each item, but startServing lets only the first call for a menu connect anything.
    connectToPopupMenu(menu);
}

void Gq_CmdManager::insertCmd(QMenu* menu, const char* name, const QString& text, const QString& accel,
                              bool withImage, const QIcon& imageSet, int index) {
    insertCmd(menu, findCmdId(name), text, accel, withImage, imageSet, index);
}

Gq_ToolButton* Gq_CmdManager::insertCmd(QToolBar* toolBar, int id, const QString& text,
                                        const QIcon& imageSet) {
    if (!toolBar || !isDefined(id)) return nullptr;
    auto* const button = new Gq_ToolButton(toolBar, id);
    connect(button, &QToolButton::clicked, this, &Gq_CmdManager::privateOnToolButtonClicked);
    const QIcon icon = imageSet.isNull() ? getIconSet(id) : imageSet;
    // An icon without a name was never loaded; one with a name waits for its picture.
    button->setIcon(icon.isNull() && icon.name().isEmpty() ? loadIconSet(id) : icon);
    button->setText(text.isEmpty() ? getText(id) : text);
    button->setShortcut({});  // the text's '&' would take an Alt key from the menu bar
    // filterToolTip shows command tips only in tool bars that are listed in served_.
    startServing(toolBar);
    return button;
}

Gq_ToolButton* Gq_CmdManager::insertCmd(QToolBar* toolBar, const char* name, const QString& text,
                                        const QIcon& imageSet) {
    return insertCmd(toolBar, findCmdId(name), text, imageSet);
}

void Gq_CmdManager::insertSeparator(QMenu* menu, int index) {
    if (menu) gui::insertItem(menu, gui::kNoItemId, index)->setSeparator(true);
}

QWidget* Gq_CmdManager::insertSeparator(QToolBar* toolBar) {
    return toolBar ? toolBar->widgetForAction(toolBar->addSeparator()) : nullptr;
}

bool Gq_CmdManager::startServing(QObject* object) {
    if (served_.contains(object)) return false;
    served_.insert(object);
    connect(object, &QObject::destroyed, this, &Gq_CmdManager::privateOnObjectDestroyed);
    return true;
}

// The address must go with the object. A new menu at the same address would otherwise count as
// served and never be connected.
void Gq_CmdManager::privateOnObjectDestroyed(QObject* object) { served_.remove(object); }

void Gq_CmdManager::connectToPopupMenu(QMenu* menu) {
    if (!menu || !startServing(menu)) return;
    connect(menu, &QMenu::aboutToShow, this, &Gq_CmdManager::privateOnPopupMenuAboutToShow);
    connect(menu, &QMenu::aboutToHide, this, &Gq_CmdManager::privateOnPopupMenuAboutToHide);
    // A menu also tells of the items of its sub-menus, which a command may have deleted by then.
    connect(menu, &QMenu::triggered, this, [this, menu](QAction* item) {
        // For a click in a sub-menu, the menus above it emit triggered() as well. Only the menu
        // that holds the item passes the test, so one click gives one activation. contains()
        // compares addresses alone, so the id is read only from an item that still stands in the
        // menu.
        if (menu->actions().contains(item) && gui::itemId(item) != gui::kNoItemId)
            privateOnCmdActivated(gui::itemId(item));
    });
    connect(menu, &QMenu::hovered, this, [this, menu](QAction* item) {
        if (menu->actions().contains(item)) privateOnPopupMenuCmdHighlighted(gui::itemId(item));
    });
}

void Gq_CmdManager::privateOnPopupMenuAboutToShow() {
    // sender() names the menu only while its signal is delivered, so this can't be called
    // directly.
    emit popupMenuAboutToShow(qobject_cast<QMenu*>(sender()));
}

void Gq_CmdManager::privateOnPopupMenuAboutToHide() {
    highlightedId_ = 0;
    emit clearStatusLineHelp();
}

void Gq_CmdManager::privateOnPopupMenuCmdHighlighted(int cmdId) {
    // Kept for privateOnPopupMenuF1. The request fills both texts, but a menu shows only the
    // status line.
    highlightedId_ = cmdId;
    QString statusLine, toolTip;
    requestCmdStatusLineAndToolTipText(cmdId, statusLine, toolTip);
    emit showStatusLineHelp(statusLine);
}

void Gq_CmdManager::privateOnPopupMenuF1() {
    // The id comes from the last hovered item, or from the event filter, which sets it just before
    // it calls this. 0 means that no item is highlighted.
    if (highlightedId_ > 0) showCommandHelp(highlightedId_);
}

void Gq_CmdManager::privateOnCmdActivated(int cmdId) {
    if (shiftF1Mode_) {
        // Menu items and tool buttons both come through here, so this one test turns either into a
        // request for help. The mode ends first, so that the help appears with the normal cursor
        // and normal clicks.
        exitShiftF1Mode();
        showCommandHelp(cmdId);
    } else {
        emit cmdActivated(cmdId);
    }
}

void Gq_CmdManager::privateOnToolButtonClicked() {
    if (const auto* button = qobject_cast<Gq_ToolButton*>(sender()))
        privateOnCmdActivated(button->getCmdId());
}

void Gq_CmdManager::associateToolBarWidgetWithCmd(QToolBar*, QWidget* widget, const char* name) {
    if (!widget || !isDefined(name)) return;
    // A widget may have several entries, and the newest counts. Associated with "a" and then "b",
    // it stands for "b"; once "b" is unassociated, it stands for "a" again.
    associations_.push_back({findCmdId(name), widget});
    // A second association of the widget adds no second connection; one call of the slot drops all
    // its entries.
    connect(widget, &QObject::destroyed, this, &Gq_CmdManager::privateOnToolBarWidgetDestroyed,
            Qt::UniqueConnection);
}

void Gq_CmdManager::unassociateToolBarWidgetWithCmd(QToolBar*, QWidget* widget, const char* name) {
    const int id = findCmdId(name);
    std::erase_if(associations_,
                  [&](const Association& entry) { return entry.id == id && entry.widget == widget; });
}

void Gq_CmdManager::privateOnToolBarWidgetDestroyed(QObject* object) {
    std::erase_if(associations_, [&](const Association& entry) { return entry.widget == object; });
}

QWidget* Gq_CmdManager::getToolBarWidgetAssociatedWithCmd(QToolBar* toolBar, const char* name) const {
    const int id = findCmdId(name);
    for (const Association& entry : associations_) {
        // Finds only direct children of the tool bar, and the oldest entry wins when several fit.
        if (entry.id == id && entry.widget->parent() == toolBar) return qobject_cast<QWidget*>(entry.widget);
    }
    return nullptr;
}

int Gq_CmdManager::getCmdAssociatedWithToolBarWidget(QToolBar*, QWidget* widget) const {
    // The nearest widget with an entry wins, even over a newer entry of an ancestor. So the inner
    // parts of a compound widget answer with its command.
    for (; widget; widget = widget->parentWidget()) {
        for (const Association& entry : std::views::reverse(associations_)) {
            if (entry.widget == widget) return entry.id;
        }
    }
    return -1;
}

int Gq_CmdManager::commandOf(QWidget* widget) const {
    const auto* button = qobject_cast<Gq_ToolButton*>(widget);
    // A command button's own id goes before any association. A null widget gives -1, which callers
    // rule out by comparing with minCmdId().
    return button ? button->getCmdId() : getCmdAssociatedWithToolBarWidget(nullptr, widget);
}
