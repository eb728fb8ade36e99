/*
 * Changes menus that are already filled: it swaps items for registered replacements and back,
 * copies items between menus, and handles the places marked by two adjoining separators.
 * doReplacements() notes each original and its position, and undoReplacements() works from these
 * notes, so it needs the same menu with its items still in the same order.
 */
#include "gui/appfw/commands/Gq_MenuManipulator.h"

#include <algorithm>

#include "gui/appfw/commands/Gq_CmdManager.h"
#include "gui/appfw/commands/MenuItems.h"

namespace {

// Not at once: the item's own signal may be what has brought us here.
void discard(QMenu* popup, QAction* item) {
    popup->removeAction(item);
    // An action with another parent belongs elsewhere and is only taken out.
    if (item->parent() == popup) item->deleteLater();
}

void copyItem(const QAction& source, QMenu* dest, int index) {
    QAction* const copy = gui::insertItem(dest, gui::itemId(&source), index);
    copy->setSeparator(source.isSeparator());
    copy->setText(source.text());
    if (source.menu()) {
        // Sub-menus are copied in depth, so the copy doesn't depend on the life of the source's
        // menu.
        auto* const popup = new QMenu(dest);
        Gq_CmdManager::getInstance()->connectToPopupMenu(popup);
        Gq_MenuManipulator::copyItems(popup, source.menu());
        copy->setMenu(popup);
        return;
    }
    copy->setShortcuts(source.shortcuts());
    copy->setIcon(source.icon());
    copy->setWhatsThis(source.whatsThis());
    copy->setEnabled(source.isEnabled());
    copy->setCheckable(source.isCheckable());
    copy->setChecked(source.isChecked());
    copy->setVisible(source.isVisible());
}

}  // namespace

void Gq_MenuManipulator::addReplacement(int cmdId, int id, const QString& text, const QString& accel,
                                        const QIcon& iconSet, QMenu* popup, bool checked, bool enabled) {
    // Further calls for the same command add items, which will stand in the order of the calls.
    const auto found = std::ranges::find(replacements_, cmdId, &Replacement::cmdId);
    Replacement& replacement = found != replacements_.end() ? *found : replacements_.emplace_back();
    replacement.cmdId = cmdId;
    replacement.items.append({id, text, accel, iconSet, popup, checked, enabled});
}

QAction* Gq_MenuManipulator::insert(QMenu* popup, const Item& item, int index) {
    QAction* const action = gui::insertItem(popup, item.id, index);
    if (item.popup) action->setMenu(item.popup.data());
    action->setText(item.text);
    gui::setItemShortcut(action, QKeySequence(item.accel));
    action->setIcon(item.icon);
    action->setCheckable(item.checked);
    action->setChecked(item.checked);
    action->setEnabled(item.enabled);
    return action;
}

void Gq_MenuManipulator::doReplacements(QMenu* popup) {
    if (!popup) return;
    int position = 0;
    // actions() gives a copy of the list, so the loop may change the menu and never visits the
    // items it inserts. `position` counts in the changed menu: with B of A, B, C replaced by X and
    // Y, B is noted at 1, X and Y go to 1 and 2, and C is passed at 3.
    for (QAction* original : popup->actions()) {
        const int id = gui::itemId(original);
        const auto replacement = std::ranges::find(replacements_, id, &Replacement::cmdId);
        if (id == gui::kNoItemId || replacement == replacements_.end()) {
            ++position;
            continue;
        }
        Applied applied{position, original, {}};
        popup->removeAction(original);
        for (const Item& item : replacement->items) applied.inserted << insert(popup, item, position++);
        replacement->applied << applied;
    }
}

void Gq_MenuManipulator::undoReplacements(QMenu* popup) {
    if (!popup) return;
    QList<Applied> all;
    for (Replacement& replacement : replacements_) all += std::exchange(replacement.applied, {});
    // From the bottom, so that the positions above stay true.
    std::ranges::sort(all, std::greater(), &Applied::position);
    // If A, B, C became A, X, Y, Z, with B noted at 1 and C at 3, Z goes first and C is appended,
    // as nothing stands at 3 any more. Then X and Y go, and B is put before C at 1.
    for (const Applied& applied : all) {
        for (QAction* item : applied.inserted) {
            if (item) discard(popup, item);
        }
        if (applied.original) popup->insertAction(popup->actions().value(applied.position), applied.original);
    }
}

void Gq_MenuManipulator::copyItems(QMenu* dest, const QMenu* src, int index, bool skipExisting) {
    if (!dest || !src) return;
    for (const QAction* source : src->actions()) {
        if (skipExisting && gui::findItem(dest, gui::itemId(source))) continue;
        copyItem(*source, dest, index);
        // Moves on so that the items keep their order; -1 stays and appends each one.
        if (index >= 0 && index < dest->actions().size()) ++index;
    }
}

int Gq_MenuManipulator::findCustomizationPoint(const QMenu* popup) {
    const QList<QAction*> items = popup ? popup->actions() : QList<QAction*>();
    for (int index = 1; index < items.size(); ++index) {
        // The index of the second separator, so that an item inserted there lands between the two:
        // 2 for Open, separator, separator, Exit.
        if (items[index - 1]->isSeparator() && items[index]->isSeparator()) return index;
    }
    return -1;
}

void Gq_MenuManipulator::removeCustomizationPoints(QMenu* popup) {
    for (int index = findCustomizationPoint(popup); index >= 0; index = findCustomizationPoint(popup)) {
        const QList<QAction*> items = popup->actions();
        discard(popup, items[index]);
        // A pair at the end of the menu goes entirely, so that no separator is left hanging there.
        // Elsewhere one stays, and a run of three takes two rounds.
        if (index == items.size() - 1) discard(popup, items[index - 1]);
    }
}
