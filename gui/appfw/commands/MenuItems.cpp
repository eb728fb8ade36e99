/*
 * Keeps command ids in the data() of a menu's actions: insertItem writes an id there, and itemId
 * reads it back for findItem.
 */
#include "gui/appfw/commands/MenuItems.h"

#include <QMenu>

namespace gui {

int itemId(const QAction* item) {
    return item && item->data().typeId() == QMetaType::Int ? item->data().toInt() : kNoItemId;
}

QAction* findItem(const QMenu* menu, int id) {
    // Separators and plain sub-menus also yield kNoItemId, so a search for it would return one of
    // them.
    if (!menu || id == kNoItemId) return nullptr;
    for (QAction* item : menu->actions()) {
        if (itemId(item) == id) return item;
    }
    return nullptr;
}

QAction* insertItem(QMenu* menu, int id, int index) {
    auto* const item = new QAction(menu);
    if (id != kNoItemId) item->setData(id);
    // An index outside the list, such as -1, gives null here, and inserting before null appends.
    menu->insertAction(menu->actions().value(index), item);
    return item;
}

void setItemShortcut(QAction* item, const QKeySequence& keys) {
    if (keys.count() == 1 && keys[0].key() == Qt::Key_Enter) {
        item->setShortcuts({keys, QKeyCombination(keys[0].keyboardModifiers(), Qt::Key_Return)});
    } else {
        item->setShortcut(keys);
    }
}

}  // namespace gui
