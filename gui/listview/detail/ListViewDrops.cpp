#include <QDropEvent>
#include <algorithm>

#include "gui/listview/detail/Gq_ListViewPrivate.h"

bool Gq_ListViewPrivate::takesDrop(const Item* item, const QDropEvent& event) const {
    return item && item->dropEnabled() && item->acceptDrop(event.mimeData());
}

// While something is dragged over the view the item under it is current, which no signal tells.
void Gq_ListViewPrivate::hover(ItemHandle item) {
    view.repaintItem(std::exchange(current, item));
    view.repaintItem(item);
    if (!item) return autoOpenTimer.stop();
    autoOpenTimer.start();
    item->dragEntered();
}

void Gq_ListViewPrivate::dragEnter(QDragEnterEvent& event) {
    // A refused entry would keep all later moves from the view, also those onto an item that takes the drop.
    const bool anyTakesDrops =
        std::ranges::any_of(rows_, [](const auto& item) { return item->dropEnabled(); });
    event.setAccepted(view.acceptDrops() || anyTakesDrops);
    if (!event.isAccepted()) return;
    const Watch watch(*this);
    endRename();
    if (watch.itemsGone()) return;
    currentBeforeDrag_ = current;
    hover(itemAtY(event.position().toPoint().y()));
}

void Gq_ListViewPrivate::dragMove(QDragMoveEvent& event) {
    const Watch watch(*this);
    const ItemHandle item = itemAtY(event.position().toPoint().y());
    // Somebody who filters events may have kept the entry to himself.
    if (!currentBeforeDrag_) currentBeforeDrag_ = current;
    if (item != current) {
        if (current) current->dragLeft();
        if (!watch.itemsGone()) hover(item);
    }
    event.setAccepted(!watch.itemsGone() && (takesDrop(item, event) || view.acceptDrops()));
}

void Gq_ListViewPrivate::restoreCurrentAfterDrag() {
    if (!currentBeforeDrag_) return;
    autoOpenTimer.stop();
    const ItemHandle before = *std::exchange(currentBeforeDrag_, std::nullopt);
    const Watch watch(*this);
    if (before) view.setCurrentItem(before);
    if (!watch.itemsGone() && !before) view.repaintItem(std::exchange(current, nullptr));
}

void Gq_ListViewPrivate::dragLeave() {
    if (!currentBeforeDrag_) return;
    const Watch watch(*this);
    if (current) current->dragLeft();
    if (!watch.itemsGone()) restoreCurrentAfterDrag();
}

void Gq_ListViewPrivate::drop(QDropEvent& event) {
    const Watch watch(*this);
    const ItemHandle item = itemAtY(event.position().toPoint().y());
    restoreCurrentAfterDrag();
    if (watch.itemsGone()) return event.ignore();

    const bool forItem = takesDrop(item, event);
    event.setAccepted(forItem || view.acceptDrops());
    if (forItem)
        item->dropped(&event);
    else if (event.isAccepted())
        emit view.dropped(&event);
}
