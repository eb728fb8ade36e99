/*
 * Paints the exposed part of the view line by line. paint fills what lies beside and below the
 * rows and calls paintLine for each line that shows; this draws the cells and, in column 0, lets
 * paintIndentation go through the ancestors, while paintBranches draws the lines and expanders for
 * the children of one parent. The layout counts in contents coordinates, and subtracting origin
 * gives the painter's. Items paint themselves and may run code that removes items, so handles and
 * a Watch are tested between the steps.
 */
#include <QPainter>
#include <QScopedValueRollback>

#include "gui/listview/detail/BranchLines.h"
#include "gui/listview/detail/Gq_ListViewPrivate.h"

using gui::TreeShape;

namespace {

// Moves the painter's origin to the corner of a part of the row, and lets it draw only there.
class PaintedPart {
public:
    PaintedPart(QPainter& painter, const QRect& part) : painter_(painter) {
        painter.save();
        // The part is given in the coordinates from before the move, so clipping comes first.
        // Intersecting keeps a clip that is set already, and save() has to precede both for
        // restore() to undo them.
        painter.setClipRect(part, Qt::IntersectClip);
        painter.translate(part.topLeft());
    }
    // A copy would restore the painter a second time.
    PaintedPart(const PaintedPart&) = delete;
    ~PaintedPart() { painter_.restore(); }

private:
    QPainter& painter_;
};

}  // namespace

QPalette Gq_ListViewPrivate::paintingColors() const {
    QPalette colors = view.palette();
    const bool followsFocus =
        view.style()->styleHint(QStyle::SH_ItemView_ChangeHighlightOnFocus, nullptr, &view);
    // Focus that has passed to a menu or to the rename editor does not make the selection look
    // inactive.
    if (followsFocus && view.isEnabled() && !view.hasFocus() && !inMenu && !view.isRenaming())
        colors.setCurrentColorGroup(QPalette::Inactive);
    return colors;
}

void Gq_ListViewPrivate::paint(QPainter& painter, QPoint origin, const QRect& area) {
    const gui::RowLayout& rows = layout();
    // layout() may carry out a sort that is due, so it runs before the order is frozen. The old
    // value comes back on each way out.
    const QScopedValueRollback frozen(orderFrozen, true);
    const QRect cells = area & QRect(0, 0, header->headerWidth(), rows.totalHeight());
    for (const QRect& empty : QRegion(area) - cells) view.paintEmptyArea(&painter, empty.translated(-origin));
    if (cells.isEmpty()) return;

    const QPalette colors = paintingColors();
    // Each line runs item code, and once that has removed items the line numbers of this loop no
    // longer hold.
    const Watch watch(*this);
    for (int line = rows.lineAt(cells.top()); line < rows.lineCount() && rows.top(line) <= cells.bottom();
         ++line) {
        if (rows.height(line) > 0) paintLine(painter, line, cells, origin, colors);
        if (watch.itemsGone()) return;
    }
}

void Gq_ListViewPrivate::paintLine(QPainter& painter, int line, const QRect& area, QPoint origin,
                                   const QPalette& colors) {
    const ItemHandle shown = item(layout_.row(line));
    const int top = layout_.top(line), height = layout_.height(line);
    const int lastIndex = header->cellAt(area.right());
    for (int index = header->cellAt(area.left()); index <= lastIndex && shown; ++index) {
        const int column = header->mapToSection(index);
        QRect cell =
            QRect(header->sectionPos(column), top, header->sectionSize(column), height).translated(-origin);
        if (cell.isEmpty()) continue;
        if (column == 0) {
            paintIndentation(painter, layout_.row(line), cell, colors);
            if (!shown) return;
            // The contents start behind the indentation: a column 100 wide with an indentation of
            // 40 leaves 60. A column narrower than the indentation leaves nothing, and the cell is
            // skipped below.
            cell.setLeft(cell.left() + indentation(shown));
        }
        if (cell.width() <= 0) continue;
        view.paintEmptyArea(&painter, cell);
        const int align = view.columnAlignment(column);
        const PaintedPart part(painter, cell);
        // An alignment of 0 stands for none set and becomes left.
        shown->paintCell(&painter, colors, column, cell.width(), align != 0 ? align : Qt::AlignLeft);
    }
    // The focus frame comes last, so that no cell paints over it.
    if (shown && shown == current && view.hasFocus())
        shown->paintFocus(&painter, colors, focusCell(shown).translated(-origin));
}

// Each ancestor paints one strip, the root the leftmost.
void Gq_ListViewPrivate::paintIndentation(QPainter& painter, int row, const QRect& cell,
                                          const QPalette& colors) {
    const Watch watch(*this);
    const int top = layout_.top(layout_.lineOf(row));
    // The strips go from the nearest parent outward: an indentation of 60 with a step of 20 gives
    // 40, 20 and 0. The test of treeStep in the loop matters, since a step of 0 would never bring
    // left below 0.
    int left = indentation(item(row)) - treeStep;
    for (int above = shape.parent(row); left >= 0 && treeStep > 0;
         above = shape.parent(above), left -= treeStep) {
        if (left >= cell.width()) continue;
        const PaintedPart part(painter,
                               QRect(cell.left() + left, cell.top(), treeStep, cell.height()) & cell);
        // Says where the ancestor's first child line lies relative to this row: children starting
        // at 40 and a row at 80 give -40, from which paintBranches gets back to 80.
        item(above)->paintBranches(&painter, colors, treeStep, childrenTop(above) - top, cell.height());
        if (watch.itemsGone()) return;
    }
}

int Gq_ListViewPrivate::childrenTop(int row) const {
    // The root has no line of its own, and its children start at the top.
    const int line = layout_.lineOf(row);
    return line < 0 ? 0 : layout_.top(line + 1);
}

bool Gq_ListViewPrivate::hasShownSiblingBelow(int row) const {
    // Siblings of height 0 don't count, or a branch line would lead down to nothing.
    for (int below = shape.nextSibling(row); below != TreeShape::kNone; below = shape.nextSibling(below))
        if (item(below)->height() > 0) return true;
    return false;
}

void Gq_ListViewPrivate::paintBranches(const Item* parent, QPainter& painter, const QPalette& colors,
                                       QSize strip, int firstChildTop) {
    const gui::RowLayout& rows = layout();
    const int parentRow = parent->row_;
    const int stripTop = childrenTop(parentRow) - firstChildTop;
    const gui::BranchLines lines(painter, colors, stripTop);
    for (int line = std::max(rows.lineAt(stripTop), rows.lineOf(parentRow) + 1);
         line < rows.lineCount() && rows.top(line) < stripTop + strip.height(); ++line) {
        int child = rows.row(line);
        while (child != TreeShape::kRoot && shape.parent(child) != parentRow) child = shape.parent(child);
        // The climb from this line reached the root without meeting the parent, so the parent's
        // descendants end above it.
        if (child == TreeShape::kRoot) return;

        const QRect band(0, rows.top(line) - stripTop, strip.width(), rows.height(line));
        if (band.isEmpty()) continue;
        const bool continues = hasShownSiblingBelow(child);
        // A child's own line gets the fork. On the line of a deeper descendant, the parent's
        // branch merely passes down to the child's next sibling.
        if (child == rows.row(line)) {
            // In a row of several text lines the fork is placed by the height of one line, not by
            // that of the whole row.
            const int firstLine =
                gui::madeEven(parent->multiLinesEnabled() ? fontHeight + 2 * itemMargin : band.height());
            lines.drawFork(band, firstLine, item(child)->isExpandable(), item(child)->isOpen(), continues);
        } else if (continues) {
            lines.drawDown(band.width() / 2, band.top(), band.bottom());
        }
    }
}
