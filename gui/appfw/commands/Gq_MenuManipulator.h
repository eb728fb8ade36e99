#pragma once

#include <QAction>
#include <QIcon>
#include <QList>
#include <QMenu>
#include <QPointer>

#include "platform/Export.h"

// Lets one item of a menu stand for a list that is known only when the menu opens, such as the recent files.
// Record what takes each item's place, apply it to the menu, and undo it before it is applied again.
class DORVEL_API Gq_MenuManipulator {
public:
    // Adds one more item to those that replace the item `cmdId`. `popup`, if any, is its sub-menu, and stays
    // the caller's.
    void addReplacement(int cmdId, int id, const QString& text, const QString& accel = {},
                        const QIcon& iconSet = {}, QMenu* popup = nullptr, bool checked = false,
                        bool enabled = true);
    bool hasReplacements() const { return !replacements_.isEmpty(); }
    // Where both replace the same item, this one's list holds.
    void append(const Gq_MenuManipulator& other) { replacements_ += other.replacements_; }
    void clear() { replacements_.clear(); }

    void doReplacements(QMenu* popup);
    // Puts the menu's own items back as they were.
    void undoReplacements(QMenu* popup);

    // Copies items and sub-menus to `index`, -1 being the end; with `skipExisting` only those whose ids are
    // new.
    static void copyItems(QMenu* dest, const QMenu* src, int index = -1, bool skipExisting = true);
    // Two separators in a row mark a place for further items. The index of the second one, or -1.
    static int findCustomizationPoint(const QMenu* popup);
    // Leaves one separator of each such place, and none at the end.
    static void removeCustomizationPoints(QMenu* popup);

private:
    struct Item {
        int id;
        QString text;
        QString accel;
        QIcon icon;
        QPointer<QMenu> popup;
        bool checked;
        bool enabled;
    };
    // A replacement that stands in a menu.
    struct Applied {
        int position;
        QPointer<QAction> original;
        QList<QPointer<QAction>> inserted;
    };
    struct Replacement {
        int cmdId;
        QList<Item> items;
        QList<Applied> applied;  // more than one when the menu has the item more than once
    };

    static QAction* insert(QMenu* popup, const Item& item, int index);

    QList<Replacement> replacements_;
};
