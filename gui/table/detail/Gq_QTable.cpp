/*
 * Sets up the view, keeps its state valid when rows and columns come and go, and paints. A change
 * of counts first ends the edit, then changes the model, and last lets countsChanged() repair the
 * current cell, the selection and the layout. For painting, QTableView calls the delegate, which
 * leads back to paintCell() and from there to the big table's hook; paintEvent() then adds the
 * empty area and the focus frame. Positions are in contents coordinates, which differ from the
 * viewport's by origin().
 */
#include "gui/table/detail/Gq_QTable.h"

#include <QAbstractItemDelegate>
#include <QLayout>
#include <QPaintEvent>
#include <QPainter>
#include <QScrollBar>

namespace {

constexpr QSize kInitialSize(640, 480);
constexpr int kHeaderHeightBesideText = 4;
constexpr int kFocusFrameReach = 2;
constexpr int kSmallTableExtent = 500;
constexpr QSize kRoomBesideCells(5, 5);

class CellPainter : public QAbstractItemDelegate {
public:
    explicit CellPainter(Gq_QTable& table) : QAbstractItemDelegate(&table), table_(table) {}

    void paint(QPainter* painter, const QStyleOptionViewItem&, const QModelIndex& index) const override {
        table_.paintCell(*painter, {index.row(), index.column()});
    }
    QSize sizeHint(const QStyleOptionViewItem&, const QModelIndex& index) const override {
        return table_.owner.getCellSizeHint(index.row(), index.column());
    }

private:
    Gq_QTable& table_;
};

// Where an index is after `count` places were inserted at `first`, or removed there for a negative count;
// -1 when it was removed.
int shiftedIndex(int index, int first, int count) {
    // An index of -1, for no column, passes through here. With two places removed at 3, index 5
    // becomes 3, while 4 would become 2, which is below 3, and so gives -1.
    if (index < first) return index;
    return index + count < first ? -1 : index + count;
}

}  // namespace

Gq_QTable::Gq_QTable(Gq_BigTable& owner)
    : QTableView(&owner),
      owner(owner),
      headerHeight(fontMetrics().height() + kHeaderHeightBesideText),
      model_(new gui::TableModel(owner, this)),
      header_(new gui::TableHeader(*this)) {
    setObjectName("imp");
    setLayoutDirection(Qt::LeftToRight);
    setSelectionMode(QAbstractItemView::NoSelection);
    setEditTriggers(NoEditTriggers);
    setAutoScroll(false);
    setShowGrid(false);
    // origin() takes the scroll bars' values for pixels, so both directions must scroll by pixel.
    setHorizontalScrollMode(ScrollPerPixel);
    setVerticalScrollMode(ScrollPerPixel);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
    setFocusPolicy(Qt::WheelFocus);
    setAttribute(Qt::WA_InputMethodEnabled);
    setItemDelegate(new CellPainter(*this));

    verticalHeader()->setObjectName("left table header");
    verticalHeader()->hide();
    verticalHeader()->setMinimumSectionSize(0);
    verticalHeader()->setDefaultSectionSize(kRowHeight);

    setHorizontalHeader(header_);
    header_->setFixedHeight(headerHeight);
    // This has to follow setHorizontalHeader(), which makes the connections that are cut here.
    for (const char* signal :
         {SIGNAL(sectionPressed(int)), SIGNAL(sectionEntered(int)), SIGNAL(sectionHandleDoubleClicked(int))})
        disconnect(header_, signal, this, nullptr);
    connect(header_, &QHeaderView::sectionResized, this, &Gq_QTable::placeEditor);
    setModel(model_);

    autoScrollTimer_.setInterval(kAutoScrollInterval);
    autoScrollTimer_.callOnTimeout(this, &Gq_QTable::selectUpToPointer);
    resize(kInitialSize);
}

// The header is a child and is deleted after this class's own members; a late signal from it must
// not reach placeEditor().
Gq_QTable::~Gq_QTable() { disconnect(header_, nullptr, this, nullptr); }

void Gq_QTable::setRows(int count) {
    finishEditing(false);
    model_->setRowCount(count);
    countsChanged(current_);
}

void Gq_QTable::addColumns(int first, int count) {
    finishEditing(false);
    // columns() is still the old count here, so the last argument is false for columns appended at
    // the end.
    model_->addColumns(first, count, sortable, readOnly && first < columns());
    header_->showSortOrder(shiftedIndex(header_->sortColumn(), first, count), header_->sortOrder());
    countsChanged({current_.row, shiftedIndex(current_.column, first, count)});
}

void Gq_QTable::dropColumns(int first, int count) {
    finishEditing(false);
    model_->dropColumns(first, count);
    header_->showSortOrder(shiftedIndex(header_->sortColumn(), first, -count), header_->sortOrder());
    // A removed current column hands over to the one that takes its place, and countsChanged()
    // limits that to the last column. Dropping 3 and 4 of five columns while 4 is current gives 3,
    // then 2.
    const int column = shiftedIndex(current_.column, first, -count);
    countsChanged({current_.row, column < 0 ? first : column});
}

// The selection goes, silently when no cell is left; in the row modes the current row stays selected.
void Gq_QTable::countsChanged(Cell wantedCurrent) {
    // An empty table gives -1 here, which hasCell() rejects, so there is no current cell then.
    const Cell kept{std::min(wantedCurrent.row, rows() - 1), std::min(wantedCurrent.column, columns() - 1)};
    storeCurrent(hasCell(kept) ? kept : Cell());
    // The pressed cell of a running gesture may no longer exist or may have moved.
    gesture_.reset();
    stretchColumns();
    updateGeometry();
    viewport()->update();

    const bool hadRanges = selection.clear();
    if (selectsRows() && hasCell(current_)) replaceSelection(current_);
    if (hadRanges && hasCell({0, 0})) announceSelection();
}

void Gq_QTable::setColumnShown(int column, bool shown) {
    if (!hasColumn(column)) return;
    // A hidden column also reports width 0, so it is left out here; otherwise the width it had
    // before it was hidden would be lost.
    if (shown && !isColumnHidden(column) && columnWidth(column) == 0)
        setColumnWidth(column, kSmallestColumnWidth);
    setColumnHidden(column, !shown);
    stretchColumns();
    if (shown || column != current_.column) return;
    // The current cell must not stay in a hidden column: it goes to the next shown one on the
    // right, else on the left. With none left, only the edit is ended.
    const int right = shownColumn(column, 1);
    const int neighbour = right >= 0 ? right : shownColumn(column, -1);
    neighbour >= 0 ? setCurrentCell({current_.row, neighbour}) : finishEditing(true);
}

// The stretchable columns share what the others leave; the last of them takes the remainder.
void Gq_QTable::stretchColumns() {
    std::vector<int> stretched;
    int room = viewport()->width();
    for (int column = 0; column < columns(); ++column) {
        if (model_->column(column)->stretchable && !isColumnHidden(column))
            stretched.push_back(column);
        else
            room -= columnWidth(column);
    }
    const int sharers = static_cast<int>(stretched.size());
    for (const int column : stretched) {
        // A room of 200 for three columns gives 66, 66 and 68. When the others leave too little or
        // even a negative room, each gets the smallest width and the table scrolls.
        const int share = room / sharers + (column == stretched.back() ? room % sharers : 0);
        setColumnWidth(column, std::max(share, kSmallestColumnWidth));
    }
}

// Qt gives a hidden header no room, so the big table's layout keeps it.
void Gq_QTable::layOutHeader() {
    owner.layout()->setContentsMargins(0, header_->isHidden() ? headerHeight : 0, 0, 0);
    updateGeometry();
    updateGeometries();
}

void Gq_QTable::clickColumn(int column) {
    if (sortable && owner.isColumnSortable(column)) owner.sortColumn(column, true);
}

// A small table asks for room for all of its cells.
QSize Gq_QTable::sizeHint() const {
    const QSize allCells(header_->length(), verticalHeader()->length());
    const bool isSmall = allCells.width() < kSmallTableExtent && allCells.height() < kSmallTableExtent;
    const QSize header(0, header_->isHidden() ? 0 : headerHeight);
    // Three columns of 100 and ten rows of 20 give 305 by 205, plus the header's height if it is
    // shown.
    return (isSmall ? allCells + kRoomBesideCells : QTableView::sizeHint()) + header;
}

void Gq_QTable::updateGeometries() {
    QTableView::updateGeometries();
    placeEditor();
}

void Gq_QTable::resizeEvent(QResizeEvent* event) {
    // Done first, so that QTableView works out its scroll bars from the new widths.
    stretchColumns();
    QTableView::resizeEvent(event);
}

QPoint Gq_QTable::origin() const { return {horizontalScrollBar()->value(), verticalScrollBar()->value()}; }

gui::Cell Gq_QTable::cellAt(QPoint point) const {
    const auto sectionAt = [](const QHeaderView& sections, int position) {
        const bool inside = position >= 0 && position < sections.length();
        // logicalIndexAt() expects a viewport position and adds the offset itself, so it is taken
        // off beforehand.
        return inside ? sections.logicalIndexAt(position - sections.offset()) : -1;
    };
    return {sectionAt(*verticalHeader(), point.y()), sectionAt(*header_, point.x())};
}

gui::Cell Gq_QTable::nearestCell(QPoint point) const {
    // The upper limit is applied last: in an empty table it is -1, which cellAt() answers with no
    // cell.
    return cellAt({std::min(std::max(point.x(), 0), header_->length() - 1),
                   std::min(std::max(point.y(), 0), verticalHeader()->length() - 1)});
}

QRect Gq_QTable::cellRect(Cell cell) const {
    if (!hasCell(cell)) return {};
    // A hidden column has width 0 and so yields an empty rectangle, which the painting functions
    // skip.
    return {header_->sectionPosition(cell.column), verticalHeader()->sectionPosition(cell.row),
            columnWidth(cell.column), rowHeight(cell.row)};
}

void Gq_QTable::showCell(Cell cell) {
    if (!hasCell(cell)) return;
    // Qt sets the scroll bars' ranges only some time after rows or sizes have changed.
    executeDelayedItemsLayout();
    updateGeometries();
    const QRect rect = cellRect(cell);
    const auto reveal = [](QScrollBar& bar, int start, int end, int visible) {
        // Scrolls no further than needed. A cell from 300 to 400 in a view of 250 moves the bar
        // from 0 to 150, and from 350 back to 300. The start wins when the cell is larger than the
        // view.
        bar.setValue(std::min(std::max(bar.value(), end - visible), start));
    };
    reveal(*horizontalScrollBar(), rect.x(), rect.x() + rect.width(), viewport()->width());
    reveal(*verticalScrollBar(), rect.y(), rect.y() + rect.height(), viewport()->height());
}

void Gq_QTable::updateCell(Cell cell) {
    if (!hasCell(cell)) return;
    const int reach = kFocusFrameReach;
    // The focus frame extends beyond the cell, so updating the bare rectangle would leave traces
    // of it.
    viewport()->update(cellRect(cell).translated(-origin()).adjusted(-reach, -reach, reach, reach));
}

void Gq_QTable::paintEvent(QPaintEvent* event) {
    QTableView::paintEvent(event);
    QPainter painter(viewport());
    painter.translate(-origin());
    const QRect area = event->rect().translated(origin());
    owner.paintEmptyArea(&painter, area.x(), area.y(), area.width(), area.height());

    // Painted last, because the frame overlaps the neighbouring cells, which would otherwise cover
    // it.
    const QRect focus = cellRect(current_);
    if (focus.isEmpty() || !area.intersects(focus.adjusted(-1, -1, 1, 1))) return;
    painter.translate(focus.topLeft());
    owner.paintCellFocus(&painter, focus);
}

void Gq_QTable::paintCell(QPainter& painter, Cell cell) {
    const QRect rect = cellRect(cell);
    if (rect.isEmpty()) return;
    QPalette colors = palette();
    // An open editor counts as focus, so the selection keeps its active colours during an edit.
    const bool dimmed = isEnabled() && !hasFocus() && !editor_ &&
                        style()->styleHint(QStyle::SH_ItemView_ChangeHighlightOnFocus, nullptr, this);
    if (dimmed) colors.setCurrentColorGroup(QPalette::Inactive);
    // A current cell that is selected by itself shows only its focus frame.
    const bool selected = cell == current_ ? selection.containsInLargerRange(cell) : selection.contains(cell);

    painter.save();
    // QTableView's painter is in viewport coordinates, unlike the one in paintEvent(), so the
    // origin is taken off here. The hook draws from the cell's corner but gets the rectangle in
    // contents coordinates.
    painter.translate(rect.topLeft() - origin());
    painter.setClipRect(QRect(QPoint(), rect.size()), Qt::IntersectClip);
    owner.paintCell(&painter, cell.row, cell.column, rect, selected, colors);
    painter.restore();
}

void Gq_QTable::paintFocus(QPainter& painter, const QRect& cell) const {
    if (!hasFocus()) return;
    const QRect inner(QPoint(), cell.size());
    // The frame is two pixels wide, one outside the cell and one inside: for 100 by 20, what 102
    // by 22 has beyond 98 by 18. The painter must already stand at the cell's corner, since only
    // the size of `cell` is used.
    for (const QRect& side : QRegion(inner.adjusted(-1, -1, 1, 1)) - inner.adjusted(1, 1, -1, -1))
        painter.fillRect(side, palette().text());
}

void Gq_QTable::paintEmptyArea(QPainter& painter, const QRect& area) const {
    // What lies to the right of the last column and below the last row can be L-shaped, hence a
    // region.
    for (const QRect& empty :
         QRegion(area) - (area & QRect(0, 0, header_->length(), verticalHeader()->length())))
        painter.fillRect(empty, palette().base());
}
