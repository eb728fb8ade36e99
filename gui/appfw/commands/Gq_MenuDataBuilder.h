#pragma once

#include <QIcon>
#include <vector>

#include "gui/appfw/commands/Gq_MenuData.h"
#include "platform/Export.h"

// Fills a Gq_MenuData with menus of commands:
//
//     Gq_MenuDataBuilder(data, window).begin()
//         .beginPopup(tr("&File")).item("file-open").item("-").item("file-exit").endPopup()
//         .end();
class DORVEL_API Gq_MenuDataBuilder {
public:
    // The menus become children of `parent`.
    Gq_MenuDataBuilder(Gq_MenuData& data, QWidget* parent) : data_(data), parent_(parent) {}

    Gq_MenuDataBuilder& begin() { return *this; }
    // Inside another menu this makes a sub-menu. A null parent is the builder's.
    Gq_MenuDataBuilder& beginPopup(const QString& text, QWidget* parent = nullptr);
    // Inserts a command as Gq_CmdManager::insertCmd does. A name that begins with '-' appends a separator.
    // Does nothing outside a menu.
    Gq_MenuDataBuilder& item(const char* cmdName, const QString& text, const QString& accel,
                             bool showIcon = true, const QIcon& iconSet = {}, int index = -1);
    Gq_MenuDataBuilder& item(const char* cmdName, bool showIcon = true, const QIcon& iconSet = {},
                             int index = -1);
    Gq_MenuDataBuilder& endPopup();
    Gq_MenuDataBuilder& end() { return *this; }

private:
    Gq_MenuData& data_;
    QWidget* parent_;
    std::vector<QMenu*> open_;  // the innermost last
};
