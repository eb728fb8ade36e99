#pragma once

#include <QHeaderView>
#include <QTimer>

class Gq_QTable;

namespace gui {

// The column header of a Gq_BigTable: it shows the sort order, the current and the selected columns, and
// lets the user sort, select and size them.
class TableHeader : public QHeaderView {
public:
    explicit TableHeader(Gq_QTable& table);

    // Kept here, since Qt turns its own indicator at every click. Column -1 is none.
    int sortColumn() const { return sortColumn_; }
    Qt::SortOrder sortOrder() const { return sortOrder_; }
    void showSortOrder(int column, Qt::SortOrder order);

protected:
    void paintSection(QPainter* painter, const QRect& rect, int column) const override;
    void initStyleOptionForIndex(QStyleOptionHeader* option, int column) const override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;

private:
    bool isEmphasized(int column) const;
    void selectUpToPointer();
    void fitToLabels(int column);

    Gq_QTable& table_;
    int sortColumn_ = -1;
    Qt::SortOrder sortOrder_ = Qt::AscendingOrder;
    int pressedColumn_ = -1;
    int pointerX_ = 0;
    QTimer autoScrollTimer_;
};

}  // namespace gui
