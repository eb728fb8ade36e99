/*
 * Holds a tree of named nodes and offers it to a view as one flat list: a row number is a node's
 * place in pre-order over the whole tree, whatever its parent. The outline is parsed once into
 * linked nodes, then number() fills rows_, which turns an index back into its node; sorting
 * reorders the children and numbers everything anew. Tests can reach into nodes, flags and
 * counters directly to set up a case or check what the view did.
 */
#pragma once

#include <QStringList>
#include <algorithm>
#include <deque>
#include <functional>
#include <vector>

#include "gui/listview/Gq_ItemDelegate.h"

namespace gui::test {

// A model of two columns, name and note, made from an outline such as "a .a1 ..a11 b": a dot for each level.
class TreeModel : public Gq_IAbstractTreeModel {
public:
    struct Node {
        QString texts[2];
        Node* parent = nullptr;
        std::vector<Node*> children;
        QMap<int, QVariant> roles;
        int row = -1;
        int flags = Qt::ItemIsSelectable | Qt::ItemIsEditable;
        bool selected = false;
    };

    explicit TreeModel(const QString& outline = {}) {
        std::vector<Node*> path{&root_};
        for (QString name : outline.split(' ', Qt::SkipEmptyParts)) {
            // Cuts the path back to the new node's parent: "..a11" has two dots and keeps three
            // entries, the root, a and a1. A name may go at most one level deeper than the one
            // before, or the path would be filled up with null parents.
            path.resize(name.count('.') + 1);
            Node& node = nodes_.emplace_back();
            node.texts[0] = name.remove('.');
            // Gives 1, 2, 0, 1 and so on, so notes repeat from the fourth node and sorting by them
            // meets ties.
            node.texts[1] = QString::number(nodes_.size() % 3);
            node.parent = path.back();
            node.parent->children.push_back(&node);
            path.push_back(&node);
        }
        number(root_);
    }
    ~TreeModel() override = default;

    Node& node(const QString& name) {
        // The name has to be in the outline, as the search result is dereferenced; of equal names
        // the first row wins.
        return **std::ranges::find(rows_, name, [](const Node* each) { return each->texts[0]; });
    }
    QString selection() const {
        QStringList names;
        for (const Node* each : rows_)
            if (each->selected) names << each->texts[0];
        return names.join(' ');
    }

    Gq::QModelIndex index(int row, int column, const Gq::QModelIndex&) const override {
        const bool exists = row >= 0 && row < std::ssize(rows_) && column >= 0 && column < 2;
        return exists ? createIndex(row, column, givesPointers ? rows_[row] : nullptr) : Gq::QModelIndex();
    }
    Gq::QModelIndex parent(const Gq::QModelIndex& child) const override {
        // For a top-level node the parent is the root, whose row of -1 makes the index invalid.
        return index(at(child).parent->row, 0, {});
    }
    Gq::QModelIndex nextSibling(int row, int column, const Gq::QModelIndex&) const override {
        const auto& siblings = rows_.at(row)->parent->children;
        // Siblings needn't be neighbours in rows_, where descendants lie between them, so the
        // search runs over the parent's children.
        const auto next = std::ranges::find(siblings, rows_[row]) + 1;
        return index(next == siblings.end() ? -1 : (*next)->row, column, {});
    }
    int rowCount(const Gq::QModelIndex&) const override { return rows_.size(); }
    int columnCount(const Gq::QModelIndex&) const override { return 2; }
    bool hasChildren(const Gq::QModelIndex& index) const override { return !at(index).children.empty(); }
    QVariant headerData(int section, Qt::Orientation, int) const override {
        return section == 0 ? QVariant("Name") : QVariant();
    }
    bool setHeaderData(int, Qt::Orientation, int, const QVariant&) override { return false; }

    QVariant data(const Gq::QModelIndex& index, int role) const override {
        if (role == Qt::TextAlignmentRole) return index.column() == 1 ? QVariant(Qt::AlignRight) : QVariant();
        if (role == Qt::DisplayRole || role == Qt::EditRole) return at(index).texts[index.column()];
        return index.column() == 0 ? at(index).roles.value(role) : QVariant();
    }
    bool setData(const Gq::QModelIndex& index, int role, const QVariant& value) override {
        if (role != Qt::EditRole)
            at(index).roles[role] = value;
        else if (!value.toString().isEmpty())
            at(index).texts[index.column()] = value.toString();
        // Runs after a refused empty text as well as after a change.
        if (onSetData) onSetData();
        return role != Qt::EditRole || !value.toString().isEmpty();
    }
    QMap<int, QVariant> itemData(const Gq::QModelIndex& index) const override {
        QMap<int, QVariant> roles = index.column() == 0 ? at(index).roles : QMap<int, QVariant>();
        roles[Qt::DisplayRole] = data(index, Qt::DisplayRole);
        return roles;
    }
    int flags(const Gq::QModelIndex& index) const override { return at(index).flags; }

    void sort(int column, const Gq::QModelIndex&, Qt::SortOrder order) override {
        ++sorts;
        const auto before = [&](const Node* a, const Node* b) {
            return order == Qt::AscendingOrder ? a->texts[column] < b->texts[column]
                                               : b->texts[column] < a->texts[column];
        };
        // The root isn't in nodes_, so its children are sorted apart. A stable sort keeps ties in
        // their old order, in descending order too, because the comparison swaps its sides instead
        // of being negated.
        std::ranges::stable_sort(root_.children, before);
        for (Node& each : nodes_) std::ranges::stable_sort(each.children, before);
        // number() appends and takes the row from the size, so it must start from an empty list.
        rows_.clear();
        number(root_);
    }
    bool equal(const Gq::QModelIndex& left, const Gq::QModelIndex& right) const override {
        return data(left, Qt::DisplayRole) == data(right, Qt::DisplayRole);
    }
    bool lessThan(const Gq::QModelIndex& left, const Gq::QModelIndex& right) const override {
        return data(left, Qt::DisplayRole).toString() < data(right, Qt::DisplayRole).toString();
    }

    void setSelectable(const Gq::QModelIndex& index, bool on) override {
        setFlag(index, Qt::ItemIsSelectable, on);
    }
    void setEditable(const Gq::QModelIndex& index, bool on) override {
        setFlag(index, Qt::ItemIsEditable, on);
    }
    void setSelected(const Gq::QModelIndex& index, bool select) override { at(index).selected = select; }
    bool isSelected(const Gq::QModelIndex& index) const override { return at(index).selected; }
    Gq_IAbstractItemDelegate* itemDelegate() const override { return delegate; }

    int sorts = 0;
    // When false, an index carries just row and column, which is all that at() needs.
    bool givesPointers = true;
    std::function<void()> onSetData;
    Gq_IAbstractItemDelegate* delegate = &standardDelegate_;

private:
    // Throws for an index that a view must never hand over.
    Node& at(const Gq::QModelIndex& index) const { return *rows_.at(index.isValid() ? index.row() : -1); }
    void setFlag(const Gq::QModelIndex& index, int flag, bool on) {
        at(index).flags = on ? at(index).flags | flag : at(index).flags & ~flag;
    }
    void number(const Node& parent) {
        for (Node* child : parent.children) {
            child->row = rows_.size();
            rows_.push_back(child);
            number(*child);
        }
    }

    Node root_;
    // A deque, because appending leaves the addresses of earlier nodes valid, and parents,
    // children and rows_ hold such pointers.
    std::deque<Node> nodes_;
    std::vector<Node*> rows_;
    Gq_ItemDelegate standardDelegate_;
};

}  // namespace gui::test
