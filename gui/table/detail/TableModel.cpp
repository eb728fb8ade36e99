/*
 * Supplies Qt with the table's dimensions and the texts of its cells and headers, and wraps each
 * insertion or removal it makes in the begin and end calls that attached views rely on.
 */
#include "gui/table/detail/TableModel.h"

#include <algorithm>

#include "gui/table/Gq_BigTable.h"

namespace gui {

// By insertion and removal, since a reset would leave the old heights to new rows.
void TableModel::setRowCount(int rows) {
    const int old = records_.count();
    if (rows == old) return;
    // Qt's ranges include both ends: going from 5 rows to 8 inserts 5 to 7, and going back removes
    // 5 to 7.
    rows > old ? beginInsertRows({}, old, rows - 1) : beginRemoveRows({}, rows, old - 1);
    records_.resize(rows);
    rows > old ? endInsertRows() : endRemoveRows();
}

TableColumn* TableModel::column(int column) {
    return column >= 0 && column < columnCount() ? &columns_[column] : nullptr;
}

void TableModel::addColumns(int first, int count, bool sortable, bool readOnly) {
    beginInsertColumns({}, first, first + count - 1);
    for (int added = 0; added < count; ++added)
        columns_.push_back({.label = {}, .item = {}, .sortable = sortable, .readOnly = readOnly});
    // A column owns its item and can't be copied, so new ones are appended singly and rotated into
    // place: A B C x y becomes A x y B C for first 1 and count 2.
    std::rotate(columns_.begin() + first, columns_.end() - count, columns_.end());
    endInsertColumns();
}

void TableModel::dropColumns(int first, int count) {
    beginRemoveColumns({}, first, first + count - 1);
    columns_.erase(columns_.begin() + first, columns_.begin() + first + count);
    endRemoveColumns();
}

int TableModel::rowCount(const QModelIndex& parent) const { return parent.isValid() ? 0 : records_.count(); }

int TableModel::columnCount(const QModelIndex& parent) const {
    return parent.isValid() ? 0 : static_cast<int>(columns_.size());
}

QVariant TableModel::data(const QModelIndex& index, int role) const {
    if (!index.isValid() || role != Qt::DisplayRole) return {};
    return table_.getText(index.row(), index.column());
}

QVariant TableModel::headerData(int section, Qt::Orientation orientation, int role) const {
    if (role != Qt::DisplayRole || section < 0) return {};
    if (orientation == Qt::Vertical) return QString::number(section + 1);
    if (section >= columnCount()) return {};
    const QString& label = columns_[section].label;
    // Only a null label falls back to the number; an empty one stays blank.
    return label.isNull() ? QString::number(section + 1) : label;
}

}  // namespace gui
