/*
 * Walks the rows of a view's tree one by one and passes over items that the flags rule out.
 * Construction and assignment settle on a matching item, and all increments and decrements end in
 * step(). The iterator holds a shared handle to a pointer, not the item itself, so it has ended as
 * soon as that pointer is null.
 */
#include "gui/listview/Gq_ListViewItemIterator.h"

#include <algorithm>

#include "gui/listview/detail/Gq_ListViewPrivate.h"

namespace {

using Iterator = Gq_ListViewItemIterator;

struct Filter {
    int wantsTrue;
    int wantsFalse;
    bool (Gq_ListViewItem::*property)() const;
};

// NotChecked has no entry because each item satisfies it; matches() deals with Checked by itself.
constexpr Filter kFilters[] = {
    {Iterator::Visible, Iterator::Invisible, &Gq_ListViewItem::isVisible},
    {Iterator::Selected, Iterator::Unselected, &Gq_ListViewItem::isSelected},
    {Iterator::Selectable, Iterator::NotSelectable, &Gq_ListViewItem::isSelectable},
    {Iterator::DragEnabled, Iterator::DragDisabled, &Gq_ListViewItem::dragEnabled},
    {Iterator::DropEnabled, Iterator::DropDisabled, &Gq_ListViewItem::dropEnabled},
    {Iterator::Expandable, Iterator::NotExpandable, &Gq_ListViewItem::isExpandable},
};

bool matches(const Gq_ListViewItem& item, int flags) {
    const auto refuses = [&](const Filter& filter) {
        if (!(flags & (filter.wantsTrue | filter.wantsFalse))) return false;
        // Selected alone on an unselected item picks wantsTrue, 0x4 & 0x4, and refuses it; both
        // flags of a pair together refuse each item.
        return (flags & ((item.*filter.property)() ? filter.wantsFalse : filter.wantsTrue)) != 0;
    };
    return !(flags & Iterator::Checked) && std::ranges::none_of(kFilters, refuses);
}

}  // namespace

Gq_ListViewItemIterator::Gq_ListViewItemIterator(Gq_ListViewItem* item, int flags)
    : item_(Gq_ListViewPrivate::handleOf(item)), flags_(flags) {
    // A sort that is due has to run here, since step() goes by the rows as they stand.
    if (item) item->enforceSortOrderBackToRoot();
    if (isOutOfSync()) ++*this;
}

Gq_ListViewItemIterator::Gq_ListViewItemIterator(Gq_ListView* view, int flags)
    : Gq_ListViewItemIterator(view ? view->firstChild() : nullptr, flags) {}

Gq_ListViewItemIterator& Gq_ListViewItemIterator::operator=(const Gq_ListViewItemIterator& other) {
    item_ = other.item_;
    flags_ = other.flags_;
    if (isOutOfSync()) ++*this;
    return *this;
}

bool Gq_ListViewItemIterator::isOutOfSync() const { return item() && !matches(*item(), flags_); }

// Never sorts: a loop that changes texts would otherwise sort the model at every step.
void Gq_ListViewItemIterator::step(bool forwards) {
    Gq_ListViewItem* reached = item();
    const Gq_ListViewPrivate* const tree = reached ? reached->tree() : nullptr;
    if (!tree) return item_.reset();
    do {
        // The first pass starts from the row that the item has now, which a sort may have changed
        // since the last step.
        reached =
            tree->item(forwards ? tree->shape.next(reached->row_) : tree->shape.previous(reached->row_));
    } while (reached && !matches(*reached, flags_));
    item_ = Gq_ListViewPrivate::handleOf(reached);
}

Gq_ListViewItemIterator& Gq_ListViewItemIterator::operator++() { return *this += 1; }

Gq_ListViewItemIterator Gq_ListViewItemIterator::operator++(int) {
    // The copy constructor leaves the flags behind, so the returned iterator steps to each item
    // and gives no warning.
    Gq_ListViewItemIterator old = *this;
    ++*this;
    return old;
}

Gq_ListViewItemIterator& Gq_ListViewItemIterator::operator+=(int steps) {
    // Zero or a negative count does nothing, so += -1 doesn't walk back.
    for (; steps > 0 && item(); --steps) step(true);
    return *this;
}

Gq_ListViewItemIterator& Gq_ListViewItemIterator::operator--() { return *this -= 1; }

Gq_ListViewItemIterator Gq_ListViewItemIterator::operator--(int) {
    Gq_ListViewItemIterator old = *this;
    --*this;
    return old;
}

Gq_ListViewItemIterator& Gq_ListViewItemIterator::operator-=(int steps) {
    for (; steps > 0 && item(); --steps) step(false);
    return *this;
}

Gq_ListViewItem* Gq_ListViewItemIterator::operator*() const {
    if (isOutOfSync()) qWarning("Gq_ListViewItemIterator::operator*() curr out of sync");
    return item();
}

Gq_ListViewItem* Gq_ListViewItemIterator::current() const {
    if (isOutOfSync()) qWarning("Gq_ListViewItemIterator::current() curr out of sync");
    return item();
}
