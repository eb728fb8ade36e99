#pragma once

#include <span>
#include <vector>

namespace gui {

// Who is whose parent among the rows of a tree model. Answers that name no row are kNone; the rows that
// it is asked about must exist.
class TreeShape {
public:
    static constexpr int kRoot = -1;
    static constexpr int kNone = -2;

    TreeShape() : TreeShape(std::span<const int>()) {}
    // From the parent of every row, kRoot for a top-level one. Only an earlier row can be a parent: a row
    // that names another is a stray, and so are its descendants.
    explicit TreeShape(std::span<const int> parents);

    int rowCount() const { return static_cast<int>(nodes_.size()) - 1; }
    bool isStray(int row) const { return row != kRoot && parent(row) == kNone; }

    int parent(int row) const { return node(row).parent; }
    int firstChild(int row) const { return node(row).firstChild; }
    int nextSibling(int row) const { return node(row).nextSibling; }
    int childCount(int row) const { return node(row).childCount; }
    // 0 at the top level; -1 for the root and for strays.
    int depth(int row) const { return node(row).depth; }
    bool isAncestor(int ancestor, int row) const;

    // The next row in pre-order that lies below `within`; without `descend` the children of `row` are
    // passed over.
    int next(int row, bool descend = true, int within = kRoot) const;
    // The row before in pre-order; never the root.
    int previous(int row) const;

private:
    struct Node {
        int parent = kNone;
        int firstChild = kNone;
        int lastChild = kNone;
        int previousSibling = kNone;
        int nextSibling = kNone;
        int childCount = 0;
        int depth = -1;
    };

    const Node& node(int row) const { return nodes_[row + 1]; }
    Node& node(int row) { return nodes_[row + 1]; }

    std::vector<Node> nodes_;  // the root, then the rows
};

}  // namespace gui
