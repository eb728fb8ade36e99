#pragma once

#include <QHash>

#include "examples/parts_editor/PartsList.h"
#include "gui/listview/Gq_ItemDelegate.h"

// What is being typed makes the document modified already: Save is enabled, and closing asks.
class GroupDelegate : public Gq_ItemDelegate {
public:
    QWidget* editor(QWidget* parent, const QStyleOptionViewItem& option, const Gq_IAbstractTreeModel* model,
                    const Gq::QModelIndex& index) override;

    PartsList* list = nullptr;
};

// The groups of a parts list as a list view reads them: "All parts", below it the groups with a colour each,
// below those the subgroups, ticked when all their parts are fitted. Each view has its own, since the order
// and the selection are kept here.
class GroupTree : public Gq_IAbstractTreeModel {
public:
    using Index = Gq::QModelIndex;
    enum Column { Name, Pieces, ColumnCount };

    ~GroupTree() override = default;

    // Only while no list view is bound to it.
    void readGroups(PartsList& list);
    void countParts();
    // "" for all parts.
    static QString pathOf(const Index& index) { return groupOf(index).path; }

    Index index(int row, int column, const Index& parent = {}) const override;
    Index parent(const Index& child) const override;
    Index nextSibling(int row, int column, const Index& parent) const override;
    int rowCount(const Index&) const override { return static_cast<int>(rows_.size()); }
    int columnCount(const Index&) const override { return ColumnCount; }
    bool hasChildren(const Index& index) const override { return !groupOf(index).children.empty(); }

    QVariant headerData(int section, Qt::Orientation, int role) const override;
    bool setHeaderData(int, Qt::Orientation, int, const QVariant&) override { return false; }
    QVariant data(const Index& index, int role) const override;
    bool setData(const Index& index, int role, const QVariant& value) override;
    QMap<int, QVariant> itemData(const Index& index) const override;
    int flags(const Index& index) const override;

    void sort(int column, const Index&, Qt::SortOrder order) override;
    bool equal(const Index& left, const Index& right) const override;
    bool lessThan(const Index& left, const Index& right) const override;

    void setSelectable(const Index&, bool) override {}
    void setEditable(const Index&, bool) override {}
    void setSelected(const Index& index, bool select) override { groupOf(index).selected = select; }
    bool isSelected(const Index& index) const override { return groupOf(index).selected; }
    Gq_IAbstractItemDelegate* itemDelegate() const override { return &delegate_; }

private:
    struct Group {
        QString path;
        QString name;
        Group* parent = nullptr;
        std::vector<Group*> children;
        int row = 0;
        qint64 pieces = 0;
        bool allFitted = true;
        bool selected = false;
    };

    static Group& groupOf(const Index& index) { return *static_cast<Group*>(index.data()); }
    static QVariant decorationOf(const Group& group);
    Group& groupAt(const QString& path);
    void numberRows(Group& group);

    std::deque<Group> groups_;  // the first is that of all parts
    QHash<QString, Group*> byPath_;
    std::vector<Group*> rows_;
    mutable GroupDelegate delegate_;
};
