#pragma once

#include <QList>
#include <QWidget>
#include <cstddef>

#include "platform/Export.h"

// Widgets that belong to somebody else, in order. A widget that is destroyed leaves the list by itself.
// A widget may be listed several times; each entry is announced when it comes and when it goes.
class DORVEL_API Gq_WidgetList : public QObject {
    Q_OBJECT

public:
    using iterator = QList<QWidget*>::iterator;
    using const_iterator = QList<QWidget*>::const_iterator;

    Gq_WidgetList() = default;
    Gq_WidgetList(const Gq_WidgetList& other);
    ~Gq_WidgetList() override;
    Gq_WidgetList& operator=(const Gq_WidgetList& other);

    // Null is ignored.
    void push_back(QWidget* widget) { insert(widgets_.size(), widget); }
    void pushBack(QWidget* widget) { push_back(widget); }
    void push_front(QWidget* widget) { insert(0, widget); }
    void pushFront(QWidget* widget) { push_front(widget); }
    // Removes the widget's first entry.
    void remove(QWidget* widget);
    bool contains(QWidget* widget) const { return widgets_.contains(widget); }
    // The list is empty before the first signal.
    void clear();

    std::size_t size() const { return static_cast<std::size_t>(widgets_.size()); }
    std::size_t getSize() const { return size(); }
    iterator begin() { return widgets_.begin(); }
    iterator end() { return widgets_.end(); }
    const_iterator begin() const { return widgets_.begin(); }
    const_iterator end() const { return widgets_.end(); }

    QObject* qObject() { return this; }

signals:
    void widgetAdded(QWidget* widget);
    // The widget may be dying or gone: only its address is sure.
    void widgetRemoved(QWidget* widget);

protected slots:
    void onWidgetDestroyed(QObject* widget);

private:
    void insert(qsizetype position, QWidget* widget);
    void unwatch(QWidget* widget);

    QList<QWidget*> widgets_;
};
