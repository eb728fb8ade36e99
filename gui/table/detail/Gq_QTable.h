#pragma once

#include <QPointer>
#include <QTableView>
#include <QTimer>
#include <set>

#include "gui/table/Gq_BigTable.h"
#include "gui/table/detail/CellSelection.h"
#include "gui/table/detail/TableHeader.h"
#include "gui/table/detail/TableModel.h"

// The scroll view inside a Gq_BigTable. QTableView does row geometry, scrolling and accessibility; selection,
// input and editing are done here, since Qt's selection model is too slow for so many rows. It emits the big
// table's signals and calls its hooks. Each group of functions has a source file of its own.
//
// What follows a signal or a hook first asks whether the table lives: a program may have put a question to
// the user there, and the event loop that waits for the answer deletes a window that is closed meanwhile.
class Gq_QTable : public QTableView {
    Q_OBJECT

public:
    using Cell = gui::Cell;
    using Range = Gq_BigTableCellRange;

    static constexpr int kColumnWidth = 100;
    static constexpr int kRowHeight = 20;
    static constexpr int kSmallestColumnWidth = 20;
    static constexpr std::chrono::milliseconds kAutoScrollInterval{100};

    explicit Gq_QTable(Gq_BigTable& owner);
    ~Gq_QTable() override;

    // Gq_QTable.cpp: rows, columns, geometry and painting. Points and rectangles are in contents coordinates.
    gui::TableModel& cells() const { return *model_; }
    gui::TableHeader& header() const { return *header_; }
    int rows() const { return model_->rowCount(); }
    int columns() const { return model_->columnCount(); }
    bool hasRow(int row) const { return row >= 0 && row < rows(); }
    bool hasColumn(int column) const { return column >= 0 && column < columns(); }
    bool hasCell(Cell cell) const { return hasRow(cell.row) && hasColumn(cell.column); }
    void setRows(int count);
    void addColumns(int first, int count);
    void dropColumns(int first, int count);
    void setColumnShown(int column, bool shown);
    void stretchColumns();
    void layOutHeader();
    void clickColumn(int column);
    QSize sizeHint() const override;
    QPoint origin() const;
    // Row or column is -1 where there is none.
    Cell cellAt(QPoint point) const;
    Cell nearestCell(QPoint point) const;
    QRect cellRect(Cell cell) const;
    void showCell(Cell cell);
    void updateCell(Cell cell);
    void paintCell(QPainter& painter, Cell cell);
    void paintFocus(QPainter& painter, const QRect& cell) const;
    void paintEmptyArea(QPainter& painter, const QRect& area) const;

    // TableSelecting.cpp: the current cell and the selection, as the program and the user change them.
    Cell current() const { return current_; }
    bool selectsRows() const { return mode == Gq_BigTable::SingleRow || mode == Gq_BigTable::MultiRow; }
    bool isColumnSelected(int column) const;
    void setCurrentCell(Cell cell);
    // Adds it as the mode allows, and tells whether it did; emits nothing.
    bool select(const Range& range);
    void announceSelection();
    void pressColumn(int column, Qt::KeyboardModifiers modifiers);
    void dragToColumn(int column);
    void activateNextCell();

    // TableEvents.cpp: the defaults of the big table's drag and drop hooks.
    void followDrag(QDropEvent& event);
    void restoreCurrentAfterDrag();

    // TableEditing.cpp: the one editor.
    Cell editedCell() const { return editor_ ? edited_ : Cell(); }
    QWidget* editorOf(Cell cell) const { return cell == edited_ ? editor_.data() : nullptr; }
    bool isLocked(Cell cell) const;
    QWidget* beginEdit(Cell cell, bool replace);
    void endEdit(Cell cell, bool accept);
    // Through the big table's hook.
    void finishEditing(bool accept);
    bool filterEditorEvent(QObject* watched, QEvent& event);

    Gq_BigTable& owner;
    gui::CellSelection selection;
    std::set<int> readOnlyRows;
    std::unique_ptr<Gq_BigTableSortComparator> comparator;
    Gq_BigTable::SelectionMode mode = Gq_BigTable::MultiRow;
    Gq_BigTable::ToolTipMode toolTipMode = Gq_BigTable::ToolTipIfTruncated;
    int headerHeight = 0;
    bool showsGrid = true;
    bool readOnly = false;
    bool sortable = true;
    bool releasesRecords = false;
    bool dragsEnabled = false;
    bool dragSelects = false;
    bool editsOnSingleClick = false;

protected:
    void updateGeometries() override;
    void resizeEvent(QResizeEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

    // TableEvents.cpp. QTableView gets no key, click or focus: it would select, edit and invent a current
    // cell.
    bool viewportEvent(QEvent* event) override;
    void changeEvent(QEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dragMoveEvent(QDragMoveEvent* event) override;
    void dragLeaveEvent(QDragLeaveEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private:
    // From a press to its release.
    struct Gesture {
        Cell pressed{};
        QPoint pressPosition{};  // viewport
        QPoint lastPosition{};
        bool startsDrag = false;
        // The press was on the selection, which stays until it is clear that it won't be dragged.
        bool replacesSelectionLater = false;
    };

    void countsChanged(Cell wantedCurrent);
    void showToolTip(const QHelpEvent& event);

    Range rangeAt(Cell cell) const;
    Cell cornerAt(Cell cell) const;
    bool replaceSelection(Cell cell);
    bool extendSelection(Cell cell);
    bool selectByPress(Cell cell, Qt::KeyboardModifiers modifiers);
    void storeCurrent(Cell cell);
    void moveCurrent(Cell cell, bool selectionChanged = false);
    void moveByKey(Cell target, bool extends);
    void selectUpToPointer();
    int shownRow(int from, int step) const;
    int shownColumn(int from, int step) const;
    std::optional<Cell> targetOfKey(const QKeyEvent& event) const;
    Cell cellAfterReturn(const Range& within) const;
    std::optional<Cell> cellAfterTab(int step) const;

    void editBySingleClick(Cell cell, QPoint point);
    void editByTyping(QEvent& event);
    bool filterEditorKey(QKeyEvent& event);
    void placeEditor();

    gui::TableModel* const model_;
    gui::TableHeader* const header_;
    Cell current_;
    std::optional<Cell> currentBeforeDrag_;  // while something is dragged over the table
    std::optional<Gesture> gesture_;
    QTimer autoScrollTimer_;

    QPointer<QWidget> editor_;
    Cell edited_;
    bool editReplaces_ = false;
    bool endingEdit_ = false;
};
