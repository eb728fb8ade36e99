/*
 * Turns the group paths of the parts into a tree and shows it to a list view as one flat run of
 * rows. readGroups makes the root, countParts creates the other groups while it sums up the
 * pieces, and numberRows lays the tree out depth first. An index carries the address of its group,
 * which holds while the deque grows, but readGroups replaces the groups and so ends the indexes
 * given out before. Renaming goes to the document, not to the tree.
 */
#include "examples/parts_editor/GroupTree.h"

#include <QApplication>
#include <QLineEdit>
#include <algorithm>

QWidget* GroupDelegate::editor(QWidget* parent, const QStyleOptionViewItem& option,
                               const Gq_IAbstractTreeModel* model, const Gq::QModelIndex& index) {
    QWidget* const editor = Gq_ItemDelegate::editor(parent, option, model, index);
    if (auto* const lineEdit = qobject_cast<QLineEdit*>(editor))
        connect(lineEdit, &QLineEdit::textEdited, list, [this] { list->setModified(true); });
    return editor;
}

// What follows a second '/' is part of the subgroup's name.
GroupTree::Group& GroupTree::groupAt(const QString& path) {
    // The recursion ends at the path "", which readGroups has entered before. "Power" hangs below
    // the root, and "Power/Filters/X" below "Power" with the name "Filters/X".
    if (Group* const known = byPath_.value(path)) return *known;
    const qsizetype slash = path.indexOf('/', 1);
    Group& above = groupAt(slash < 0 ? QString() : path.left(slash));
    Group& group = groups_.emplace_back();
    group.path = path;
    group.name = path.mid(slash + 1);
    group.parent = &above;
    above.children.push_back(&group);
    return *(byPath_[path] = &group);
}

void GroupTree::readGroups(PartsList& list) {
    delegate_.list = &list;
    groups_.assign(1, {});
    groups_.front().name = QObject::tr("All parts");
    byPath_ = {{QString(), &groups_.front()}};
    countParts();
    rows_.clear();
    numberRows(groups_.front());
}

void GroupTree::countParts() {
    for (Group& group : groups_) {
        group.pieces = 0;
        group.allFitted = true;
    }
    for (const Part* part : delegate_.list->parts()) {
        // A part counts in its own group and in those above it: 4 pieces in "Power/Filters" and 6
        // in "Power" make 10 for "Power". One unfitted part clears allFitted up to the root.
        for (Group* group = &groupAt(part->group); group; group = group->parent) {
            group->pieces += part->count;
            group->allFitted &= part->fitted;
        }
    }
}

void GroupTree::numberRows(Group& group) {
    group.row = static_cast<int>(rows_.size());
    rows_.push_back(&group);
    for (Group* child : group.children) numberRows(*child);
}

// The row counts through the whole tree, not below a parent, so the parent is ignored.
GroupTree::Index GroupTree::index(int row, int column, const Index&) const {
    const bool exists = row >= 0 && row < rowCount({}) && column >= 0 && column < ColumnCount;
    return exists ? createIndex(row, column, rows_[row]) : Index();
}

GroupTree::Index GroupTree::parent(const Index& child) const {
    return groupOf(child).parent ? index(groupOf(child).parent->row, 0) : Index();
}

GroupTree::Index GroupTree::nextSibling(int row, int column, const Index&) const {
    // Descendants stand between siblings: with Power in row 1 and its Filters in row 2, the next
    // sibling is in row 3. The given row must exist.
    for (int later = row + 1; later < rowCount({}); ++later)
        if (rows_[later]->parent == rows_[row]->parent) return index(later, column);
    return {};
}

QVariant GroupTree::headerData(int section, Qt::Orientation, int) const {
    return section == Name ? QObject::tr("Group") : QObject::tr("Pieces");
}

QVariant GroupTree::decorationOf(const Group& group) {
    if (!group.parent) return {};
    if (group.parent->parent) return group.allFitted;
    // The hue hangs on the name alone, so a group has the same colour in each view.
    return QColor::fromHsv(qChecksum(group.name.toUtf8()) % 360, 130, 225);
}

QVariant GroupTree::data(const Index& index, int role) const {
    // Asked without a node.
    if (role == Qt::TextAlignmentRole)
        return (Qt::AlignVCenter | (index.column() == Pieces ? Qt::AlignRight : Qt::AlignLeft)).toInt();
    const Group& group = groupOf(index);
    if (role == Qt::DisplayRole || role == Qt::EditRole)
        return index.column() == Name ? QVariant(group.name) : QVariant(group.pieces);
    // Without it a check box would stand on the grey of a window.
    if (role == Qt::BackgroundRole) return QApplication::palette().base().color();
    return role == Qt::DecorationRole && index.column() == Name ? decorationOf(group) : QVariant();
}

// The document has the groups read anew, so the node is gone when this returns.
bool GroupTree::setData(const Index& index, int role, const QVariant& value) {
    const Group group = groupOf(index);
    // A slash would open another level, and a tab or line break would spoil the line in the file;
    // simplified() makes blanks of the latter.
    const QString name = value.toString().replace('/', ' ').simplified();
    if (role != Qt::EditRole || !(flags(index) & Qt::ItemIsEditable) || name.isEmpty() || name == group.name)
        return false;
    // A path ends with the group's name, so chopping "Filters" off "Power/Filters" leaves "Power/"
    // for the new name. Taking a sibling's name merges the two groups.
    delegate_.list->renameGroup(group.path, group.path.chopped(group.name.size()) + name);
    return true;
}

QMap<int, QVariant> GroupTree::itemData(const Index& index) const {
    QMap<int, QVariant> roles;
    for (const int role : {Qt::DisplayRole, Qt::DecorationRole, Qt::BackgroundRole})
        roles[role] = data(index, role);
    return roles;
}

int GroupTree::flags(const Index& index) const {
    const bool renames = index.column() == Name && groupOf(index).parent;
    return (Qt::ItemIsSelectable | (renames ? Qt::ItemIsEditable : Qt::NoItemFlags)).toInt();
}

void GroupTree::sort(int column, const Index&, Qt::SortOrder order) {
    for (Group& group : groups_) {
        // The comparisons find groups by their old row numbers, so rows_ must stay as it is until
        // the children of all groups are sorted.
        std::ranges::stable_sort(group.children, [&](const Group* a, const Group* b) {
            const Index first = index(a->row, column), second = index(b->row, column);
            return order == Qt::AscendingOrder ? lessThan(first, second) : greaterThan(first, second);
        });
    }
    rows_.clear();
    numberRows(groups_.front());
}

bool GroupTree::equal(const Index& left, const Index& right) const {
    return !lessThan(left, right) && !greaterThan(left, right);
}

bool GroupTree::lessThan(const Index& left, const Index& right) const {
    const Group &a = groupOf(left), &b = groupOf(right);
    return left.column() == Name ? a.name.compare(b.name, Qt::CaseInsensitive) < 0 : a.pieces < b.pieces;
}
