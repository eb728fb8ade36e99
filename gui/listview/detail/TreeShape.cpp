/*
 * Links the rows in one forward pass, each to its parent, siblings and children, so that the walks
 * in pre-order follow links and need no stack or recursion.
 */
#include "gui/listview/detail/TreeShape.h"

namespace gui {

TreeShape::TreeShape(std::span<const int> parents) : nodes_(parents.size() + 1) {
    for (int row = 0; row < rowCount(); ++row) {
        const int parentRow = parents[row];
        if (parentRow < kRoot || parentRow >= row || isStray(parentRow)) continue;
        Node& above = node(parentRow);
        // Replacing the whole node loses nothing, since children come later than their parent.
        node(row) = {.parent = parentRow, .previousSibling = above.lastChild, .depth = above.depth + 1};
        (above.lastChild == kNone ? above.firstChild : node(above.lastChild).nextSibling) = row;
        above.lastChild = row;
        ++above.childCount;
    }
}

bool TreeShape::isAncestor(int ancestor, int row) const {
    for (int above = parent(row); above != kNone; above = parent(above))
        if (above == ancestor) return true;
    return false;
}

int TreeShape::next(int row, bool descend, int within) const {
    if (descend && firstChild(row) != kNone) return firstChild(row);
    // Stopping at `within` before its own sibling is looked at keeps the walk inside; a parent of
    // kNone ends the other climbs.
    for (; row != within && row != kNone; row = parent(row))
        if (nextSibling(row) != kNone) return nextSibling(row);
    return kNone;
}

int TreeShape::previous(int row) const {
    int before = node(row).previousSibling;
    if (before == kNone) return parent(row) == kRoot ? kNone : parent(row);
    while (node(before).lastChild != kNone) before = node(before).lastChild;
    return before;
}

}  // namespace gui
