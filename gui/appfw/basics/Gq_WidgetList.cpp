#include "gui/appfw/basics/Gq_WidgetList.h"

#include <algorithm>
#include <utility>

Gq_WidgetList::Gq_WidgetList(const Gq_WidgetList& other) : QObject() { *this = other; }

Gq_WidgetList::~Gq_WidgetList() { clear(); }

Gq_WidgetList& Gq_WidgetList::operator=(const Gq_WidgetList& other) {
    if (this == &other) return *this;
    clear();
    for (qsizetype index = 0; index < other.widgets_.size(); ++index) push_back(other.widgets_[index]);
    return *this;
}

void Gq_WidgetList::insert(qsizetype position, QWidget* widget) {
    if (!widget) return;
    widgets_.insert(position, widget);
    connect(widget, &QObject::destroyed, this, &Gq_WidgetList::onWidgetDestroyed, Qt::UniqueConnection);
    emit widgetAdded(widget);
}

void Gq_WidgetList::remove(QWidget* widget) {
    if (!widgets_.removeOne(widget)) return;
    if (!contains(widget)) unwatch(widget);
    emit widgetRemoved(widget);
}

void Gq_WidgetList::clear() {
    const QList<QWidget*> removed = std::exchange(widgets_, {});
    // All before the first signal, whose receiver may delete widgets.
    for (QWidget* widget : removed) unwatch(widget);
    for (QWidget* widget : removed) emit widgetRemoved(widget);
}

void Gq_WidgetList::onWidgetDestroyed(QObject* widget) {
    const auto entry = std::find(widgets_.cbegin(), widgets_.cend(), widget);
    if (entry == widgets_.cend()) return;
    QWidget* const dying = *entry;
    for (qsizetype count = widgets_.removeAll(dying); count > 0; --count) emit widgetRemoved(dying);
}

void Gq_WidgetList::unwatch(QWidget* widget) {
    disconnect(widget, &QObject::destroyed, this, &Gq_WidgetList::onWidgetDestroyed);
}
