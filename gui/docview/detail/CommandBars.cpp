/*
 * Keeps the menus, tool bars and status bar of a main window in step with the commands that its
 * route can handle. The state of an item is asked for with a Gq_MvCmdWidget, which travels along
 * the route and comes back filled in. Popups are brought up to date by updatePopup, and items with
 * a matching shortcut just before the key takes effect. All instances share one list, from which
 * the one in the active window is chosen to run a command.
 */
#include "gui/docview/detail/CommandBars.h"

#include <QKeyEvent>
#include <QMenuBar>
#include <QStatusBar>
#include <QToolBar>

#include "gui/appfw/commands/Gq_ToolButton.h"
#include "gui/appfw/commands/MenuItems.h"
#include "gui/docview/detail/Commands.h"

namespace gui {
namespace {

// The list is never freed, so an instance that is destroyed late, while the program ends, can
// still take itself out.
std::vector<CommandBars*>& allBars() {
    static auto* const all = new std::vector<CommandBars*>;
    return *all;
}

// QMainWindow::statusBar would make one.
QStatusBar* statusBarOf(const QMainWindow& window) {
    return window.findChild<QStatusBar*>(QString(), Qt::FindDirectChildrenOnly);
}

// Loosely, since it only chooses which items are brought up to date: Shift turns Tab into Backtab, and the
// keypad adds a modifier.
bool mayBeTriggeredBy(const QAction& item, QKeyCombination pressed) {
    // Ctrl+S and a plain S both match an item whose shortcut starts with S. A key outside the
    // Latin range, such as a Cyrillic letter, matches any item that has a shortcut, since its code
    // can't be compared with the Latin one.
    const Qt::Key key = pressed.key() == Qt::Key_Backtab ? Qt::Key_Tab : pressed.key();
    const bool isLatin = key < 0x80 || key >= Qt::Key_Escape;
    return std::ranges::any_of(item.shortcuts(),
                               [&](const QKeySequence& keys) { return !isLatin || keys[0].key() == key; });
}

}  // namespace

CommandBars::CommandBars(QMainWindow& window, Gq_MvCmdTarget& route, std::function<void(int)> run)
    : window_(window), route_(route), run_(std::move(run)) {
    // A static local is initialized once, so the first instance makes the connection for all of
    // them.
    [[maybe_unused]] static const auto once =
        connect(Gq_CmdManager::getInstance(), &Gq_CmdManager::cmdActivated, &CommandBars::runInActiveWindow);
    allBars().push_back(this);
    // Installed on the application, the filter sees the events of all its widgets, not just those
    // of this window.
    qApp->installEventFilter(this);
}

CommandBars::~CommandBars() { std::erase(allBars(), this); }

// If every window listened for itself, a command that activates another window would run again there.
void CommandBars::runInActiveWindow(int cmdId) {
    const auto active =
        std::ranges::find_if(allBars(), [](CommandBars* bars) { return isInActiveWindow(bars->window_); });
    // Runs a copy of the function, since the command may close the window and destroy the original
    // during the call.
    if (active != allBars().end()) std::function((*active)->run_)(cmdId);
}

bool CommandBars::answersFor(int cmdId) const {
    return cmdId >= Gq_CmdManager::minCmdId() && isInActiveWindow(window_);
}

void CommandBars::setMenus(const Gq_MenuData* data) {
    QList<QPointer<QAction>> wanted;
    for (int index = 0; data && index < data->getSize(); ++index) {
        QMenu* const popup = data->getPopupMenu(index);
        if (!popup) continue;
        // Set before the comparison below, so that a new text shows even when the menus stay the
        // same.
        popup->setTitle(data->getText(index));
        wanted << popup->menuAction();
    }
    if (wanted == menus_) return;

    QMenuBar& bar = *window_.menuBar();
    // The new menus take the place of the old ones, and other menus in the bar stay where they
    // are. With File, Edit, Help, of which the first two are ours, place is 0; after the removal
    // Help stands there, and the new ones go before it. Without old menus they go to the front. If
    // nothing follows, the action is null and insertAction appends.
    const qsizetype place = std::max<qsizetype>(bar.actions().indexOf(menus_.value(0)), 0);
    for (QAction* old : std::exchange(menus_, wanted))
        if (old) bar.removeAction(old);
    QAction* const following = bar.actions().value(place);
    for (QAction* menu : wanted) bar.insertAction(following, menu);
}

// The update comes first, because a handler that calls setEnabled has settled the matter.
// Otherwise the route is asked whether it handles the command at all.
void CommandBars::askAbout(Gq_MvCmdWidget& widget, bool needsHandler) {
    ask(route_, Gq_MvCmdRequest::UpdateCmdWidgetRequest, widget);
    if (!needsHandler)
        widget.setHasHandlerTrue();
    else if (!widget.setEnabledWasCalled())
        ask(route_, Gq_MvCmdRequest::HasCmdHandlerRequest, widget);
}

void CommandBars::updateToolBars() {
    for (QToolBar* bar : window_.findChildren<QToolBar*>(Qt::FindDirectChildrenOnly)) {
        for (QWidget* child : bar->findChildren<QWidget*>(Qt::FindDirectChildrenOnly)) {
            if (!child->isVisible()) continue;
            auto* const button = qobject_cast<Gq_ToolButton*>(child);
            const int cmdId =
                button ? button->getCmdId()
                       : Gq_CmdManager::getInstance()->getCmdAssociatedWithToolBarWidget(bar, child);
            if (cmdId < Gq_CmdManager::minCmdId()) continue;

            Gq_MvCmdWidget state(cmdId, {});
            // Only a Gq_ToolButton has to find a handler; any other widget is taken to have one.
            askAbout(state, button != nullptr);
            // Compares the child's own state. isEnabled would also be false for a child of a
            // disabled bar.
            if (child->isEnabledTo(bar) != state.shouldBeEnabled())
                child->setEnabled(state.shouldBeEnabled());
            if (!button || !state.setCheckWasCalled()) continue;
            // A button can be checked only while it is checkable, so that is turned on first. An
            // unchecked one is made plain again at the end, or a click would check it before the
            // command has answered.
            if (state.isChecked()) button->setCheckable(true);
            button->setChecked(state.isChecked());
            button->setCheckable(state.isChecked());
        }
    }
}

void CommandBars::updateItem(QAction& item, Gq_MenuManipulator& replacements) {
    if (itemId(&item) < Gq_CmdManager::minCmdId()) return;
    Gq_MvCmdWidget state(itemId(&item), item.text());
    askAbout(state, true);
    item.setEnabled(state.shouldBeEnabled());
    if (state.setCheckWasCalled()) {
        item.setCheckable(true);
        item.setChecked(state.isChecked());
    }
    // Replacements are only collected here; updatePopup makes them after its loop. They take
    // precedence over a new text.
    if (state.getMenuManipulatorRef().hasReplacements())
        replacements.append(state.getMenuManipulatorRef());
    else if (state.setMenuTextWasCalled())
        item.setText(state.getMenuText());
}

void CommandBars::updatePopup(QMenu* popup) {
    // The items put in last time are removed first, even if the window is inactive, so that the
    // loop below asks about the original ones.
    undoReplacements(popup);
    if (!popup || !isInActiveWindow(window_)) return;
    Gq_MenuManipulator replacements;
    for (QAction* item : popup->actions()) updateItem(*item, replacements);
    if (!replacements.hasReplacements()) return;

    replacements.doReplacements(popup);
    // True only for a new entry. undoReplacements empties an entry but leaves it in the map, so
    // opening the popup again doesn't connect a second time.
    if (replacements_.insert_or_assign(popup, replacements).second)
        connect(popup, &QObject::destroyed, this, [this, popup] { replacements_.erase(popup); });
}

void CommandBars::undoReplacements(QMenu* popup) {
    const auto found = replacements_.find(popup);
    if (found == replacements_.end() || !found->second.hasReplacements()) return;
    // The entry is emptied before the menu is changed. Submenus are visited afterwards, among the
    // restored items, and only if this popup had replacements itself.
    std::exchange(found->second, {}).undoReplacements(popup);
    for (const QAction* item : popup->actions()) undoReplacements(item->menu());
}

// A shortcut works by the state that its item had when the menu was last open, unless that is renewed here.
bool CommandBars::eventFilter(QObject* receiver, QEvent* event) {
    if (event->type() != QEvent::ShortcutOverride || !isInActiveWindow(window_)) return false;
    const QWidget* const first =
        QApplication::focusWidget() ? QApplication::focusWidget() : QApplication::activeWindow();
    // Qt offers the event to the focus widget and then to its parents; the comparison lets one key
    // press cause one update. The answer stays false, so the key goes on its way.
    if (receiver == first && window_.menuWidget())
        updateItemsWithShortcut(*window_.menuWidget(), static_cast<QKeyEvent*>(event)->keyCombination());
    return false;
}

void CommandBars::updateItemsWithShortcut(const QWidget& menu, QKeyCombination key) {
    // What is collected here is dropped: the items of a popup are exchanged only in updatePopup.
    Gq_MenuManipulator unused;
    for (QAction* item : menu.actions()) {
        if (item->menu())
            updateItemsWithShortcut(*item->menu(), key);
        else if (mayBeTriggeredBy(*item, key))
            updateItem(*item, unused);
    }
}

void CommandBars::answerTexts(int cmdId) {
    Gq_MvCmdWidget answer(cmdId, {});
    // Stays silent unless this window is active and something on the route has taken the request.
    if (answersFor(cmdId) && ask(route_, Gq_MvCmdRequest::CmdStatusLineAndToolTipTextRequest, answer))
        Gq_CmdManager::getInstance()->answerStatusLineAndToolTipTextRequest(answer.getCmdStatusLineText(),
                                                                            answer.getCmdToolTipText());
}

void CommandBars::answerHelp(int cmdId) {
    Gq_MvCmdWidget answer(cmdId, {});
    if (answersFor(cmdId) && ask(route_, Gq_MvCmdRequest::CmdHelpFileNameAndTopicRequest, answer))
        Gq_CmdManager::getInstance()->answerCmdHelpFileNameAndTopicRequest(answer.getCmdHelpFileName(),
                                                                           answer.getCmdHelpTopic());
}

void CommandBars::showStatus(const QString& text) {
    if (QStatusBar* const bar = statusBarOf(window_); bar && isInActiveWindow(window_))
        bar->showMessage(text);
}

bool CommandBars::isStatusBarShown() const {
    const QStatusBar* const bar = statusBarOf(window_);
    // Unlike isVisible, this still holds for a bar whose window has itself been hidden.
    return bar && !bar->isHidden();
}

}  // namespace gui
