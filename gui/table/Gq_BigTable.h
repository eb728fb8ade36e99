#pragma once

#include <QVariant>
#include <QWidget>
#include <vector>

#include "gui/table/Gq_BigTableCellRange.h"
#include "gui/table/Gq_BigTableColumnItem.h"
#include "gui/table/Gq_BigTableSortComparator.h"

class Gq_QTable;
class QAbstractScrollArea;
class QDrag;

// A table of millions of rows. It keeps one pointer a row, to a record of the caller's, and asks the hooks of
// its subclass for a cell's content when it paints, edits or sorts. A null record is an empty row, and no
// hook is asked about it.
//
// Setters ignore a row or column that doesn't exist; queries answer -1, false or a null value. *Contents*
// coordinates count from the corner of cell (0, 0). A hook that reads must not change the table.
class DORVEL_API Gq_BigTable : public QWidget {
    Q_OBJECT

public:
    using RowDataPointer = void*;
    using RowVector = std::vector<RowDataPointer>;

    // What can be selected at a time: one range of cells, several ranges, one whole row, several rows (the
    // default), or nothing.
    enum SelectionMode { Single, Multi, SingleRow, MultiRow, NoSelection };
    enum ToolTipMode { NoToolTip, ToolTipIfTruncated, ToolTipAlways };
    enum DataOrder { NoOrder = -1, Ascending, Descending };

    explicit Gq_BigTable(QWidget* parent = nullptr, const char* name = nullptr);
    // A subclass with a releaseRowData calls setNumRows(0) in its own destructor: here it is too late for
    // that.
    ~Gq_BigTable() override;

    // The hooks that read a record; the two that write are among the slots. Sort text and tip are the text
    // unless they are overridden. The column items name the auxiliary data that they ask for.
    virtual QString getText(RowDataPointer rowData, int col) const;
    virtual Port::StringBase<char> getSortText(RowDataPointer rowData, int col) const;
    virtual QString getToolTipText(RowDataPointer rowData, int col) const;
    virtual QVariant getAuxiliaryData(RowDataPointer rowData, int col, const QString& auxName) const;

    // A subclass that overrides a hook hides the function of the same name for rows: it needs
    // `using Gq_BigTable::getText;` to go on calling this one.
    QString getText(int row, int col) const;
    QString getToolTipText(int row, int col) const;
    QVariant getAuxiliaryData(int row, int col, const QString& auxName) const;

    int getNumRows() const;
    RowDataPointer getRowData(int row) const;
    // The last row that has the record.
    int getRow(RowDataPointer rowData) const;
    void getRowVector(RowVector& out) const;
    bool isReleaseRowDataMode() const;
    int getRowHeight(int row) const;
    int getRowY(int row) const;
    int getRowAt(int y) const;
    int getFirstVisibleRow() const;
    int getLastVisibleRow() const;
    bool isRowReadOnly(int row) const;

    int getNumColumns() const;
    // A column without a label shows its number, counted from 1.
    QString getColumnLabel(int col) const;
    int getColumnWidth(int col) const;
    int getColumnX(int col) const;
    int getColumnAt(int x) const;
    int getFirstVisibleColumn() const;
    int getLastVisibleColumn() const;
    bool isColumnHidden(int col) const;
    bool isColumnStretchable(int col) const;
    bool isColumnReadOnly(int col) const;
    bool isColumnSortable(int col) const;
    // A Gq_BigTableTextPixmapColumnItem until another is set.
    Gq_BigTableColumnItem* getColumnItem(int col) const;

    QRect getCellGeometry(int row, int col) const;
    virtual QSize getCellSizeHint(int row, int col) const;
    // By default a cell is read-only when its row or its column is. isTableReadOnly has no part in it.
    virtual bool isCellReadOnly(int row, int col) const;

    // -1 until the user or the program has chosen a cell.
    int getCurrentRow() const;
    int getCurrentColumn() const;
    bool isEditCell() const;
    int getEditRow() const;
    int getEditColumn() const;

    SelectionMode getSelectionMode() const;
    int getNumSelectedCellRanges() const;
    Gq_BigTableCellRange getSelectedCellRange(int index) const;
    // Answers the records range by range, so that a row in two ranges comes twice. Null records are left out.
    void getSelectedRows(RowVector& out) const;
    bool isCellSelected(int row, int col) const;
    // Whether a single selected range covers the whole row or column.
    bool isRowSelected(int row) const;
    bool isColumnSelected(int col) const;

    static DataOrder reverseDataOrder(DataOrder order);
    int getCurrentSortColumn() const;
    DataOrder getCurrentDataOrder() const;
    // A Gq_BigTablePortStringSortComparator until another is set.
    Gq_BigTableSortComparator* getSortComparator() const;

    QAbstractScrollArea* getScrollView();
    // The size of the area that shows the cells.
    QSize getContentsSize() const;
    // These convert between contents coordinates and this widget's own, which begin with the header.
    QPoint contentsToViewport(const QPoint& point) const;
    QPoint viewportToContents(const QPoint& point) const;
    int getHorizontalHeaderHeight() const;
    bool isHorizontalHeaderVisible() const;
    bool isShowGrid() const;
    bool isTableReadOnly() const;
    bool isTableSortable() const;
    bool isDragEnabled() const;
    bool isDragSelectEnabled() const;
    bool isSingleClickEditMode() const;
    ToolTipMode getToolTipMode() const;

    // Ctrl+C copies the current cell's text, in place of any shortcut of the window.
    bool eventFilter(QObject* watched, QEvent* event) override;

public slots:
    virtual void setText(RowDataPointer rowData, int col, const QString& text);
    virtual void setAuxiliaryData(RowDataPointer rowData, int col, const QString& auxName,
                                  const QVariant& variant);
    void setText(int row, int col, const QString& text);
    void setAuxiliaryData(int row, int col, const QString& auxName, const QVariant& variant);

    // Drops an open edit, the selection and the sort indicator. New rows are empty.
    virtual void setNumRows(int numRows);
    // Drops an edit of the row's old record, but neither releases that record nor repaints.
    virtual void setRowData(int row, RowDataPointer rowData);
    // Empties the table first: in release mode all old records are released, also those that come again.
    virtual void setRowVector(const RowVector& rowVector);
    // In release mode the records that leave through setNumRows go to releaseRowData.
    virtual void setReleaseRowDataMode(bool releaseRowData);
    // A row is 20 pixels high at first, whatever the font.
    virtual void setRowHeight(int row, int height);
    // Locks the row, not its record: sorting and setRowVector may bring another record there.
    virtual void setRowReadOnly(int row, bool isReadOnly);
    // Gives back the memory behind getRow, which builds it again.
    virtual void rebuildPointerMap();

    // These three drop an open edit and the selection. All that belongs to a column moves with it; the hooks
    // are asked with the new numbers.
    virtual void setNumColumns(int numCols);
    virtual void insertColumns(int col, int count = 1);
    virtual void removeColumn(int col);
    // The table takes the item over, unless there is no such column.
    virtual void setColumnItem(int col, Gq_BigTableColumnItem* item);
    virtual void setColumnLabel(int col, const QString& label);
    virtual void setColumnWidth(int col, int width);
    // Makes the column as wide as its label and its widest cell, and measures every row for that.
    virtual void setColumnWidthToFit(int col);
    virtual void setColumnReadOnly(int column, bool isReadOnly);
    // The stretchable columns share the width that the others leave.
    virtual void setColumnStretchable(int col, bool isStretchable);
    virtual void setColumnSortable(int col, bool isSortable);
    virtual void hideColumn(int col);
    virtual void showColumn(int col);

    // A row or column beyond the last stands for the last. In the row modes the row is selected too, without
    // selectionChanged.
    virtual void setCurrentCell(int row, int col);
    virtual void ensureCellVisible(int row, int col);
    virtual void updateCell(int row, int col);
    void updateTable();
    // Opens an editor on the cell. An edit that is open on another cell is accepted first.
    virtual void beginEditCell(int row, int col, bool initEditorValueFromCell);
    virtual void endEditCell(bool copyEditorValueToCell);

    virtual void setSelectionMode(SelectionMode mode);
    // These add ranges, of whole rows in the row modes; in Single and SingleRow in place of the old one.
    virtual void selectCell(int row, int col);
    virtual void selectRow(int row);
    virtual void selectColumn(int col);
    virtual void addSelectedCellRange(const Gq_BigTableCellRange& cellRange);
    virtual void setSelectedRows(const RowVector& rowVector);
    // Takes out the ranges that are equal to it.
    virtual void removeSelectedCellRange(const Gq_BigTableCellRange& cellRange);
    virtual void clearSelection();

    // What a click on the header does: sorts ascending, or only reverses the rows when that column is the
    // sorted one. An open edit is dropped.
    virtual void sortColumn(int col, bool keepSelection);
    // These two only drop an open edit and move the records. Empty rows come first when ascending; equal ones
    // keep their order.
    virtual void fullSort(int col, DataOrder dataOrder);
    virtual void reverseItemOrderSort(int col);
    // Only sets the indicator, and only in a sortable table.
    virtual void setCurrentSortColumnAndDataOrder(int col, DataOrder dataOrder);
    // The table takes the comparator over. Null brings the default back.
    virtual void setSortComparator(Gq_BigTableSortComparator* sortComparator);
    virtual void setTableSortable(bool isSortable);

    virtual void setTableReadOnly(bool isReadOnly);
    virtual void setSingleClickEditMode(bool singleClick);
    virtual void setDragEnabled(bool dragEnabled);
    // With dragging enabled: a pull at a cell that isn't selected selects, and doesn't start a drag.
    virtual void setDragSelectEnabled(bool dragSelect);
    virtual void setShowGrid(bool show);
    virtual void setToolTipMode(ToolTipMode mode);
    // The height grows again for a label that needs more, unless it is 0.
    virtual void setHorizontalHeaderHeight(int height);
    // A hidden header keeps its room.
    virtual void setHorizontalHeaderVisibility(bool isVisible);

signals:
    void currentChanged(int row, int col);
    // The positions are in contents coordinates.
    void clicked(int row, int col, int button, const QPoint& mousePos);
    void doubleClicked(int row, int col, int button, const QPoint& mousePos);
    void pressed(int row, int col, int button, const QPoint& mousePos);
    void selectionChanged();
    // Emitted when an edit has been accepted and also, before anything is written, when the user changes a
    // check box or combo box.
    void valueChanged(int row, int col);
    // The position is global. The row is -1 over the header and below the rows.
    void contextMenuRequested(int row, int col, const QPoint& pos);
    // Emitted only after setAcceptDrops(true).
    void dropped(QDropEvent* de);
    void sortAboutToStart(int col);
    void sortFinished(int col);

protected slots:
    virtual void showEditCellComboBoxListBox();

protected:
    // Called in release mode for each record that leaves through setNumRows: the place to delete it.
    virtual void releaseRowData(int row, RowDataPointer rowData);

    // The painter's origin is the corner of the cell, which is `cr` in contents coordinates.
    virtual void paintCell(QPainter* p, int row, int col, const QRect& cr, bool selected, const QPalette& cg);
    virtual void paintCellGrid(QPainter* p, int row, int col, const QRect& cr, bool selected,
                               const QPalette& cg);
    virtual void paintCellFocus(QPainter* p, const QRect& cr);
    // Paints what no cell covers of that rectangle; the painter is in contents coordinates.
    virtual void paintEmptyArea(QPainter* p, int cx, int cy, int cw, int ch);

    // Opens an editor and answers it, or null when the cell can't be edited. `replace` tells that the user
    // has begun to type over the cell.
    virtual QWidget* beginEdit(int row, int col, bool replace);
    // Has the column item make an editor; null for a cell that is read-only.
    virtual QWidget* createEditor(int row, int col, bool initFromCell) const;
    virtual void endEdit(int row, int col, bool accept, bool replace);
    virtual void setCellContentFromEditor(int row, int col);
    // Where Return leads: down, then to the next column. It stays within a selected range, also a single row.
    virtual void activateNextCell();

    // What startDrag drags; none by default.
    virtual QDrag* getDragObject();
    virtual void startDrag();
    // These get their positions in contents coordinates.
    virtual void contentsDragEnterEvent(QDragEnterEvent* event);
    virtual void contentsDragMoveEvent(QDragMoveEvent* event);
    virtual void contentsDragLeaveEvent(QDragLeaveEvent* event);
    virtual void contentsDropEvent(QDropEvent* event);

    bool event(QEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    friend class Gq_QTable;
    friend class Gq_BigTableComboColumnItem;

    void acceptEditThatIsLocked();

    Gq_QTable* table_ = nullptr;
};
