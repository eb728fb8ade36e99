/*
 * Keeps the ordered list of a menu bar's menus and drops an entry when its menu dies. add()
 * connects to the menu's destroyed signal and remove() cuts that connection again. clear(), which
 * the destructor also calls, empties the list entry by entry and, for an owner, discards each
 * menu.
 */
#include "gui/appfw/commands/Gq_MenuData.h"

#include <QMenu>

namespace {

// Not at once: a command of this very menu may be what has brought us here.
void discard(QMenu& popup) {
    for (QObject* bar : popup.menuAction()->associatedObjects())
        if (bar->isWidgetType()) static_cast<QWidget*>(bar)->removeAction(popup.menuAction());
    popup.deleteLater();
}

}  // namespace

Gq_MenuData::Gq_MenuData(bool isPopupMenuOwner, QObject* parent, const char* name)
    : QObject(parent), isPopupMenuOwner_(isPopupMenuOwner) {
    setObjectName(name);
}

Gq_MenuData::~Gq_MenuData() { clear(); }

void Gq_MenuData::add(const QString& text, QMenu* popup) {
    // Null is compared like any menu, so a second entry without a menu is refused too.
    if (std::ranges::find(entries_, popup, &Entry::popup) != entries_.end()) {
        qWarning("Gq_MenuData::add: the menu of \"%s\" is listed already", qPrintable(text));
        return;
    }
    entries_.append({text, popup, popup});
    if (popup) connect(popup, &QObject::destroyed, this, &Gq_MenuData::onPopupMenuDestroyed);
}

void Gq_MenuData::remove(QMenu* popup) {
    const bool wasListed = entries_.removeIf([&](const Entry& entry) { return entry.popup == popup; }) != 0;
    if (wasListed && popup) popup->disconnect(this);
}

void Gq_MenuData::clear(bool deletePopups) {
    while (!entries_.isEmpty()) {
        QMenu* const popup = entries_.first().popup;
        remove(popup);
        if (deletePopups && popup) discard(*popup);
    }
}

void Gq_MenuData::onPopupMenuDestroyed(QObject* object) {
    entries_.removeIf([&](const Entry& entry) { return entry.address == object; });
}
