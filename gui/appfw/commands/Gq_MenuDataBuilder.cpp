/*
 * Builds nested menus from a chain of calls, with open_ as the stack of unfinished ones.
 * beginPopup() hangs a new menu under the top one, or lists it in the data when the stack is
 * empty, and pushes it. item() fills the top menu and endPopup() pops it.
 */
#include "gui/appfw/commands/Gq_MenuDataBuilder.h"

#include <QMenu>

#include "gui/appfw/commands/Gq_CmdManager.h"

Gq_MenuDataBuilder& Gq_MenuDataBuilder::beginPopup(const QString& text, QWidget* parent) {
    auto* const popup = new QMenu(text, parent ? parent : parent_);
    if (open_.empty()) {
        data_.add(text, popup);
    } else {
        open_.back()->addMenu(popup);
    }
    open_.push_back(popup);
    return *this;
}

Gq_MenuDataBuilder& Gq_MenuDataBuilder::item(const char* cmdName, const QString& text, const QString& accel,
                                             bool showIcon, const QIcon& iconSet, int index) {
    if (open_.empty()) return *this;
    if (cmdName && *cmdName == '-') {
        Gq_CmdManager::getInstance()->insertSeparator(open_.back());
    } else {
        Gq_CmdManager::getInstance()->insertCmd(open_.back(), cmdName, text, accel, showIcon, iconSet, index);
    }
    return *this;
}

Gq_MenuDataBuilder& Gq_MenuDataBuilder::item(const char* cmdName, bool showIcon, const QIcon& iconSet,
                                             int index) {
    // Empty texts let insertCmd take the command's own.
    return item(cmdName, QString(), QString(), showIcon, iconSet, index);
}

Gq_MenuDataBuilder& Gq_MenuDataBuilder::endPopup() {
    // One endPopup() too many does nothing.
    if (!open_.empty()) open_.pop_back();
    return *this;
}
