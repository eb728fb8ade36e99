#pragma once

#include <QList>
#include <QObject>

#include "platform/Export.h"

class QMenu;

// The entries of a menu bar, in order: a text and the menu under it. A menu that is destroyed loses its
// entry.
class DORVEL_API Gq_MenuData : public QObject {
    Q_OBJECT

public:
    // The owner deletes the menus when it is cleared or destroyed: they leave the menu bar at once, and go
    // when the event loop runs, so that a command may clear the menu that it was chosen from.
    explicit Gq_MenuData(bool isPopupMenuOwner = false, QObject* parent = nullptr,
                         const char* name = nullptr);
    ~Gq_MenuData() override;

    bool isPopupMenuOwner() const { return isPopupMenuOwner_; }
    void setPopupMenuOwnerFlag(bool owner) { isPopupMenuOwner_ = owner; }

    int getSize() const { return static_cast<int>(entries_.size()); }
    // Null for an index out of range.
    QString getText(int index) const { return entries_.value(index).text; }
    QMenu* getPopupMenu(int index) const { return entries_.value(index).popup; }

    // A menu that is listed already is refused with a warning.
    void add(const QString& text, QMenu* popup);
    // Doesn't delete the menu.
    void remove(QMenu* popup);
    void clear(bool deletePopups);
    void clear() { clear(isPopupMenuOwner()); }

    QObject* qObject() { return this; }

private slots:
    void onPopupMenuDestroyed(QObject* object);

private:
    struct Entry {
        QString text;
        QMenu* popup = nullptr;
        const QObject* address = nullptr;  // of a dying menu nothing else is left to compare
    };

    QList<Entry> entries_;
    bool isPopupMenuOwner_;
};
