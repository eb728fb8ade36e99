#pragma once

#include <QAbstractScrollArea>
#include <QScrollBar>
#include <QtEvents>

// The list view and the big table hand their hooks events in *contents* coordinates, which count from the
// corner of all that can be scrolled to.
namespace gui {

// Where the viewport's corner lies in the contents.
inline QPoint contentsOrigin(const QAbstractScrollArea& area) {
    return {area.horizontalScrollBar()->value(), area.verticalScrollBar()->value()};
}

inline QMouseEvent shifted(const QMouseEvent& event, QPoint by) {
    return {event.type(),    event.position() + by, event.globalPosition(), event.button(),
            event.buttons(), event.modifiers(),     event.pointingDevice()};
}

inline QContextMenuEvent shifted(const QContextMenuEvent& event, QPoint by) {
    return {event.reason(), event.pos() + by, event.globalPos(), event.modifiers()};
}

template <std::derived_from<QDropEvent> Event>
Event shifted(const Event& event, QPoint by) {
    return {event.position().toPoint() + by, event.possibleActions(), event.mimeData(), event.buttons(),
            event.modifiers()};
}

// Calls the hook with a copy of a viewport's event, and takes its answer over into the original.
template <class Event, class Receiver>
void deliverInContents(const QAbstractScrollArea& area, Event* event, Receiver& receiver,
                       void (Receiver::*hook)(Event*)) {
    constexpr bool kIsDrag = std::derived_from<Event, QDropEvent>;
    Event copy = shifted(*event, contentsOrigin(area));
    copy.setAccepted(event->isAccepted());
    if constexpr (kIsDrag) copy.setDropAction(event->dropAction());
    (receiver.*hook)(&copy);
    event->setAccepted(copy.isAccepted());
    if constexpr (kIsDrag) event->setDropAction(copy.dropAction());
}

}  // namespace gui
