/*
 * Works out which rows are shown and where, and derives scroll ranges, hit tests and focus
 * rectangles from that. layout() rebuilds its cached table when invalidateLayout() has marked it
 * stale, and the row queries go through it. Horizontal positions come from the header's sections
 * plus the indentation of the tree. Rows are placed in contents coordinates, independent of
 * scrolling.
 */
#include <QScopedValueRollback>
#include <QScrollBar>

#include "gui/listview/detail/Gq_ListViewPrivate.h"

using gui::TreeShape;

namespace {

constexpr int kRoomForSortIndicator = 40;
constexpr int kSmallestAdjustedWidth = 20;

void setRange(QScrollBar& bar, int contents, int visible, int lineStep) {
    // Contents of 500 in a visible 200 give the range 0 to 300; contents that fit give 0 to 0.
    bar.setRange(0, std::max(contents - visible, 0));
    bar.setPageStep(visible);
    bar.setSingleStep(lineStep);
}

}  // namespace

const gui::RowLayout& Gq_ListViewPrivate::layout() {
    // During a rebuild, sort or bind, calls from within get the last finished layout, even a stale
    // one, instead of starting another.
    if (orderFrozen) return layout_;
    // Must come before the stale test, as sorting the model makes the layout stale.
    enforceSortOrder();
    if (!layoutIsStale_) return layout_;

    const QScopedValueRollback frozen(orderFrozen, true);
    const Watch watch(*this);
    gui::RowLayout fresh(rowCount());
    for (int row = shape.next(TreeShape::kRoot); row != TreeShape::kNone;) {
        const Item::State state = rows_[row]->state_;
        if (state.visible) fresh.append(row, rows_[row]->height());
        // height() may run code that deletes the items. deleteItems() has then left an empty
        // layout_ marked stale, which is the right answer, and rows_ must not be touched again.
        if (watch.itemsGone()) return layout_;
        // Children are entered only below a row that is both visible and open.
        row = shape.next(row, state.visible && state.open);
    }
    layout_ = std::move(fresh);
    layoutIsStale_ = false;
    return layout_;
}

void Gq_ListViewPrivate::invalidateLayout() {
    layoutIsStale_ = true;
    view.triggerUpdate();
}

void Gq_ListViewPrivate::reconfigureItems() {
    fontHeight = view.fontMetrics().height();
    for (const auto& item : rows_) item->configured_ = false;
    invalidateLayout();
}

void Gq_ListViewPrivate::updateGeometries() {
    const int headerHeight = header->isHidden() ? 0 : header->sizeHint().height();
    // Done first, because the margin moves the viewport whose geometry is read next. It is set
    // only when it differs, as the resize it causes leads back into this method.
    if (view.viewportMargins().top() != headerHeight) view.setViewportMargins(0, headerHeight, 0, 0);
    const QRect viewport = view.viewport()->geometry();
    header->setGeometry(viewport.x(), viewport.y() - headerHeight, viewport.width(), headerHeight);

    const int totalHeight = layout().totalHeight();
    setRange(*view.horizontalScrollBar(), header->headerWidth(), viewport.width(), treeStep);
    setRange(*view.verticalScrollBar(), totalHeight, viewport.height(),
             gui::madeEven(fontHeight + 2 * itemMargin));
    header->setOffset(view.horizontalScrollBar()->value());
    placeEditor();
}

int Gq_ListViewPrivate::indentation(const Item* item) const {
    // With a treeStep of 20, an item of depth 2 is indented by 40, or by 60 if the root is
    // decorated.
    return treeStep * (item->depth() + (rootIsDecorated ? 1 : 0));
}

// Where the item's cell of column 0 begins, right of its branches.
int Gq_ListViewPrivate::contentsLeft(const Item* item) const {
    return header->sectionPos(0) + indentation(item);
}

int Gq_ListViewPrivate::cellWidth(const Item* item, int column) const {
    return item->width(view.fontMetrics(), &view, column) + (column == 0 ? indentation(item) : 0);
}

// Widens columns in Maximum mode and never narrows them. A negative onlyColumn means all columns;
// stretched ones are left to the header.
void Gq_ListViewPrivate::widthChanged(const Item* item, int onlyColumn) {
    for (int column = 0; column < std::ssize(widthModes); ++column) {
        if (widthModes[column] != Gq_ListView::Maximum || (onlyColumn >= 0 && column != onlyColumn)) continue;
        if (header->isStretchEnabled() || header->isStretchEnabled(column)) continue;
        int wanted = cellWidth(item, column);
        if (showSortIndicator) {
            const int label = header->fontMetrics().horizontalAdvance(header->label(column));
            // A label 50 wide asks for at least 90, so that the arrow fits beside it.
            wanted = std::max(wanted, label + kRoomForSortIndicator + (column == 0 ? indentation(item) : 0));
        }
        if (wanted <= header->sectionSize(column)) continue;
        header->resizeSection(column, wanted);
        view.triggerUpdate();
    }
}

// Unlike widthChanged() this may give less than the present width. It measures rows in closed
// branches too, since it doesn't go through layout().
int Gq_ListViewPrivate::widthOfColumn(int column) {
    int width = std::max(header->sectionSizeHint(column), kSmallestAdjustedWidth);
    for (int row = 0; row < rowCount(); ++row) {
        if (shape.isStray(row)) continue;
        width = std::max(width, cellWidth(item(row), column) + (column == 0 ? itemMargin - 1 : 0));
    }
    return width;
}

Gq_ListViewItem* Gq_ListViewPrivate::itemAtY(int contentsY) {
    const int line = layout().lineAt(contentsY);
    return line < 0 ? nullptr : item(layout_.row(line));
}

QRect Gq_ListViewPrivate::rowRect(const Item* item) {
    const gui::RowLayout& rows = layout();
    const int line = rows.lineOf(rowOf(item));
    // An item without a line, for instance in a closed branch, gets an invalid rectangle, which
    // focusCell() passes on.
    return line < 0 ? QRect() : QRect(0, rows.top(line), header->headerWidth(), rows.height(line));
}

// What shows that an item has the focus: its row, or its cell of column 0.
QRect Gq_ListViewPrivate::focusCell(const Item* item) {
    QRect cell = rowRect(item);
    if (!cell.isValid()) return cell;
    // If column 0 has been moved away from the left edge and all columns show the focus, the
    // rectangle keeps the whole row.
    if (header->mapToIndex(0) == 0 || !allColumnsShowFocus) cell.setLeft(contentsLeft(item));
    // The right edge of a QRect is inclusive: a section at 0 with size 100 ends at 99.
    if (!allColumnsShowFocus) cell.setRight(header->sectionPos(0) + header->sectionSize(0) - 1);
    return cell;
}
