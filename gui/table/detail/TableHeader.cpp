/*
 * Paints the sort arrow and the emphasis of columns, and turns mouse presses into column selection
 * by the table or resizing by Qt. Each left press lets Qt decide whether a section was hit;
 * pressedColumn_ keeps the answer, -1 for none, and steers the moves and the release that follow.
 * While the pointer is beyond the header's ends, a timer repeats selectUpToPointer with the last
 * pointerX_.
 */
#include "gui/table/detail/TableHeader.h"

#include <QMouseEvent>
#include <QPainter>

#include "gui/table/detail/Gq_QTable.h"

namespace gui {

TableHeader::TableHeader(Gq_QTable& table) : QHeaderView(Qt::Horizontal, &table), table_(table) {
    setObjectName("right table header");
    setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    setMinimumSectionSize(0);
    setDefaultSectionSize(Gq_QTable::kColumnWidth);
    setSectionsClickable(true);
    autoScrollTimer_.setInterval(Gq_QTable::kAutoScrollInterval);
    autoScrollTimer_.callOnTimeout(this, &TableHeader::selectUpToPointer);
}

void TableHeader::showSortOrder(int column, Qt::SortOrder order) {
    sortColumn_ = column;
    sortOrder_ = order;
    viewport()->update();
}

bool TableHeader::isEmphasized(int column) const {
    return !table_.selectsRows() && (column == table_.current().column || table_.isColumnSelected(column));
}

void TableHeader::paintSection(QPainter* painter, const QRect& rect, int column) const {
    QFont labelFont = font();
    if (isEmphasized(column)) labelFont.setBold(true);
    painter->setFont(labelFont);
    QHeaderView::paintSection(painter, rect, column);
}

void TableHeader::initStyleOptionForIndex(QStyleOptionHeader* option, int column) const {
    QHeaderView::initStyleOptionForIndex(option, column);
    if (column == sortColumn_) {
        const bool ascending = sortOrder_ == Qt::AscendingOrder;
        // Qt's own header pairs ascending order with SortDown too, so styles draw the arrow users
        // know.
        option->sortIndicator = ascending ? QStyleOptionHeader::SortDown : QStyleOptionHeader::SortUp;
    }
    if (column == sortColumn_ || (!table_.selectsRows() && table_.isColumnSelected(column)))
        option->state |= QStyle::State_Sunken;
}

void TableHeader::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    // Qt tells a press on a section from one on a grip.
    pressedColumn_ = -1;
    // Qt emits sectionPressed from within its own handler, so the connection is needed for that
    // one call only, and pressedColumn_ is set when the call returns.
    const auto watch =
        connect(this, &QHeaderView::sectionPressed, this, [this](int column) { pressedColumn_ = column; });
    QHeaderView::mousePressEvent(event);
    disconnect(watch);
    if (pressedColumn_ >= 0) table_.pressColumn(pressedColumn_, event->modifiers());
}

void TableHeader::mouseMoveEvent(QMouseEvent* event) {
    if (pressedColumn_ < 0 || event->buttons() != Qt::LeftButton) return QHeaderView::mouseMoveEvent(event);
    pointerX_ = event->pos().x();
    if (pointerX_ >= 0 && pointerX_ < width())
        autoScrollTimer_.stop();
    else if (!autoScrollTimer_.isActive())
        autoScrollTimer_.start();
    selectUpToPointer();
}

void TableHeader::selectUpToPointer() {
    // The clamp lets the pointer count as at most one pixel outside: with a width of 300 and an
    // offset of 40, an x of 450 becomes 300 and looks up 340. Each tick thus reaches only the next
    // column.
    table_.dragToColumn(table_.nearestCell({offset() + std::clamp(pointerX_, -1, width()), 0}).column);
}

void TableHeader::mouseReleaseEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    autoScrollTimer_.stop();
    const int pressed = std::exchange(pressedColumn_, -1);
    QHeaderView::mouseReleaseEvent(event);
    // Without a pressed section Qt may have resized a column, so the stretching is worked out
    // again. A click needs the release inside the header as well, since logicalIndexAt looks at x
    // alone.
    if (pressed < 0)
        table_.stretchColumns();
    else if (pressed == logicalIndexAt(event->pos()) && rect().contains(event->pos()))
        table_.clickColumn(pressed);
}

void TableHeader::mouseDoubleClickEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    int grip = -1;
    const auto watch =
        connect(this, &QHeaderView::sectionHandleDoubleClicked, this, [&](int column) { grip = column; });
    QHeaderView::mouseDoubleClickEvent(event);
    disconnect(watch);
    // Away from the grips it is the second of two quick clicks.
    grip < 0 ? mousePressEvent(event) : fitToLabels(grip);
}

void TableHeader::fitToLabels(int column) {
    while (column >= 0 && sectionSize(column) == 0) --column;
    if (column < 0) return;
    // The selected columns are fitted along with the one at the grip; those of size zero are
    // skipped, or they would reappear. The sorted column gets the header's height extra for its
    // arrow: a hint of 60 and a height of 24 give 84.
    for (int each = 0; each < count(); ++each) {
        if (each != column && (sectionSize(each) == 0 || !table_.isColumnSelected(each))) continue;
        const int arrow = each == sortColumn_ ? height() : 0;
        resizeSection(each, std::max(sectionSizeHint(each) + arrow, Gq_QTable::kSmallestColumnWidth));
    }
}

}  // namespace gui
