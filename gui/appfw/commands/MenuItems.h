#pragma once

#include "platform/Export.h"

class QAction;
class QKeySequence;
class QMenu;

// The toolkit's menus have one QAction for each item, a child of its menu. The item's id, for a command that
// of Gq_CmdManager, is the action's data().
namespace gui {

inline constexpr int kNoItemId = -1;

// The id of an item; kNoItemId for a separator, a plain sub-menu or null.
DORVEL_API int itemId(const QAction* item);
// The first item of this menu itself with the id; null when there is none.
DORVEL_API QAction* findItem(const QMenu* menu, int id);

// Makes an item at `index`; at the end when the menu has no such index.
QAction* insertItem(QMenu* menu, int id, int index);
// Enter stands for both keys of that name.
void setItemShortcut(QAction* item, const QKeySequence& keys);

}  // namespace gui
