#pragma once

#include <QMap>
#include <QVariant>

#include "gui/listview/QModelIndex.h"
#include "platform/Export.h"

// The cells that a program offers to a Gq_ListView.
//
// Rows are counted through the whole model, in pre-order: a node's first child has the next row, and a
// subtree is a run of rows. So a row alone names a node, and a model ignores the `parent` arguments.
// Give every node an internal pointer of its own: by it open state and current item follow a sort.
//
// Roles are Qt::ItemDataRole (display, decoration, edit, font, text alignment, background, foreground);
// an invalid or null value means "not set". A model sends no notifications: a view reads the shape when it
// is bound and after `sort`, and values whenever it needs them.
class DORVEL_API Gq_IAbstractItemModel {
public:
    // Invalid when there is no such cell. (-1, -1) asks for the root, which is normally invalid too.
    virtual Gq::QModelIndex index(int row, int column, const Gq::QModelIndex& parent) const = 0;
    // Invalid for a top-level node.
    virtual Gq::QModelIndex parent(const Gq::QModelIndex& index) const = 0;
    // Invalid for a last child.
    virtual Gq::QModelIndex nextSibling(int row, int column, const Gq::QModelIndex& parent) const = 0;
    // The number of all nodes.
    virtual int rowCount(const Gq::QModelIndex& parent) const = 0;
    virtual int columnCount(const Gq::QModelIndex& parent) const = 0;
    virtual bool hasChildren(const Gq::QModelIndex& index) const = 0;

    virtual QVariant headerData(int section, Qt::Orientation orientation, int role) const = 0;
    virtual bool setHeaderData(int section, Qt::Orientation orientation, int role, const QVariant& value) = 0;
    bool setHeaderData(int section, Qt::Orientation orientation, const QVariant& value) {
        return setHeaderData(section, orientation, Qt::EditRole, value);
    }

    // A column's alignment is asked with row 0 and a null internal pointer, even of an empty model.
    virtual QVariant data(const Gq::QModelIndex& index, int role) const = 0;
    // True when the value was accepted and changed the cell.
    virtual bool setData(const Gq::QModelIndex& index, int role, const QVariant& value) = 0;
    bool setData(const Gq::QModelIndex& index, const QVariant& value) {
        return setData(index, Qt::EditRole, value);
    }
    // The values of all roles that are set, by role.
    virtual QMap<int, QVariant> itemData(const Gq::QModelIndex& index) const = 0;
    // Of Qt::ItemFlag only ItemIsSelectable and ItemIsEditable are read.
    virtual int flags(const Gq::QModelIndex& index) const = 0;

    // Orders the children of every node, and numbers the rows anew.
    virtual void sort(int column, const Gq::QModelIndex& parent, Qt::SortOrder order) = 0;
    virtual bool equal(const Gq::QModelIndex& left, const Gq::QModelIndex& right) const = 0;
    virtual bool lessThan(const Gq::QModelIndex& left, const Gq::QModelIndex& right) const = 0;
    bool greaterThan(const Gq::QModelIndex& left, const Gq::QModelIndex& right) const {
        return lessThan(right, left);
    }

protected:
    Gq_IAbstractItemModel() = default;
    Gq_IAbstractItemModel(const Gq_IAbstractItemModel&) = default;
    Gq_IAbstractItemModel& operator=(const Gq_IAbstractItemModel&) = default;
    virtual ~Gq_IAbstractItemModel() = default;

    Gq::QModelIndex createIndex(int row, int column, void* data) const { return {row, column, data}; }
};
