#pragma once

#include <QAbstractTableModel>
#include <memory>
#include <vector>

#include "gui/table/Gq_BigTableColumnItem.h"
#include "gui/table/detail/RowRecords.h"

namespace gui {

// All that moves with a column, but for what Qt's header keeps: its width and whether it is hidden.
struct TableColumn {
    QString label;                                // null: it shows its number
    std::unique_ptr<Gq_BigTableColumnItem> item;  // made when it is first needed
    bool sortable = false;
    bool readOnly = false;
    bool stretchable = false;
};

// The rows and columns of a Gq_BigTable as a QTableView reads them. The cells' texts are there for screen
// readers; the column items paint without them.
class TableModel : public QAbstractTableModel {
public:
    TableModel(const Gq_BigTable& table, QObject* parent) : QAbstractTableModel(parent), table_(table) {}

    RowRecords& records() { return records_; }
    void setRowCount(int rows);

    // Null outside the table.
    TableColumn* column(int column);
    void addColumns(int first, int count, bool sortable, bool readOnly);
    void dropColumns(int first, int count);

    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;

private:
    const Gq_BigTable& table_;
    RowRecords records_;
    std::vector<TableColumn> columns_;
};

}  // namespace gui
