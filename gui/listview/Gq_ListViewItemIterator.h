#pragma once

#include <memory>

#include "platform/Export.h"

class Gq_ListView;
class Gq_ListViewItem;

// Walks the items of a Gq_ListView in pre-order, whether their parents are open or not:
//
//     for (Gq_ListViewItemIterator it(view, Gq_ListViewItemIterator::Selected); *it; ++it)
//
// It stays with its item when the model is sorted, and ends when the view is cleared or deleted.
class DORVEL_API Gq_ListViewItemIterator {
public:
    // An item is visited when all that are given hold.
    enum IteratorFlag {
        Visible = 0x1,
        Invisible = 0x2,
        Selected = 0x4,
        Unselected = 0x8,
        Selectable = 0x10,
        NotSelectable = 0x20,
        DragEnabled = 0x40,
        DragDisabled = 0x80,
        DropEnabled = 0x100,
        DropDisabled = 0x200,
        Expandable = 0x400,
        NotExpandable = 0x800,
        Checked = 0x1000,  // no item is
        NotChecked = 0x2000,
    };

    Gq_ListViewItemIterator() = default;
    // Starts at that item, or at the first after it that matches.
    Gq_ListViewItemIterator(Gq_ListViewItem* item, int flags = 0);
    Gq_ListViewItemIterator(Gq_ListView* view, int flags = 0);
    // A copy has no flags; an assignment takes them over.
    Gq_ListViewItemIterator(const Gq_ListViewItemIterator& other) : item_(other.item_) {}
    Gq_ListViewItemIterator& operator=(const Gq_ListViewItemIterator& other);

    // A step beyond the last item, or before the first, ends the iterator for good.
    Gq_ListViewItemIterator& operator++();
    Gq_ListViewItemIterator operator++(int);
    Gq_ListViewItemIterator& operator+=(int steps);
    Gq_ListViewItemIterator& operator--();
    Gq_ListViewItemIterator operator--(int);
    Gq_ListViewItemIterator& operator-=(int steps);

    // Null at the end. Warns when the item has stopped matching the flags.
    Gq_ListViewItem* operator*() const;
    Gq_ListViewItem* current() const;

private:
    Gq_ListViewItem* item() const { return item_ ? *item_ : nullptr; }
    bool isOutOfSync() const;
    void step(bool forwards);

    std::shared_ptr<Gq_ListViewItem*> item_;
    int flags_ = 0;
};
