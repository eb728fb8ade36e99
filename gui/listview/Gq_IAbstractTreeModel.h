#pragma once

#include "gui/listview/Gq_IAbstractItemModel.h"

class Gq_IAbstractItemDelegate;

// A model that also keeps which of its nodes are selected, and names who paints and edits its cells.
class DORVEL_API Gq_IAbstractTreeModel : public Gq_IAbstractItemModel {
public:
    // These two change what `flags` answers.
    virtual void setSelectable(const Gq::QModelIndex& index, bool enable) = 0;
    virtual void setEditable(const Gq::QModelIndex& index, bool enable) = 0;

    // The selection belongs to the node: `isSelected` is asked with every one of its columns.
    virtual void setSelected(const Gq::QModelIndex& index, bool select) = 0;
    virtual bool isSelected(const Gq::QModelIndex& index) const = 0;

    // The delegate stays the model's. Without one, cells are neither painted nor edited.
    virtual Gq_IAbstractItemDelegate* itemDelegate() const = 0;

protected:
    Gq_IAbstractTreeModel() = default;
    Gq_IAbstractTreeModel(const Gq_IAbstractTreeModel&) = default;
    Gq_IAbstractTreeModel& operator=(const Gq_IAbstractTreeModel&) = default;
    ~Gq_IAbstractTreeModel() override = default;
};
