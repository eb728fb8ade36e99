/*
 * Paints the branch in front of one tree row out of filled rectangles. An item that can open gets
 * a box with a sign, and the dotted lines stop short of it; others get a plain corner or tee.
 * Vertical dots are aligned to the whole tree, horizontal ones only to their own start.
 */
#include "gui/listview/detail/BranchLines.h"

namespace gui {
namespace {

constexpr int kBoxRadius = 4;
constexpr int kSignRadius = 2;

}  // namespace

// Filled rectangles rather than a pen's points: they keep their size on a screen of high resolution.
void BranchLines::drawDown(int x, int top, int bottom) const {
    // Dots fall on even contents positions: with contentsTop_ 7 and top 4 the sum is odd, so the
    // first is at 5, which is 12 in the contents.
    for (int y = top + ((contentsTop_ + top) & 1); y <= bottom; y += 2)
        painter_.fillRect(x, y, 1, 1, colors_.color(QPalette::Text));
}

void BranchLines::drawAcross(int left, int right, int y) const {
    for (int x = left + 1; x <= right; x += 2) painter_.fillRect(x, y, 1, 1, colors_.color(QPalette::Text));
}

void BranchLines::drawBox(QPoint centre, bool open) const {
    const auto around = [&](int across, int down) {
        return QRect(centre - QPoint(across, down), centre + QPoint(across, down));
    };
    // Both corners of a QRect made from points are inside it, so radius 4 gives 9 pixels; taking
    // out the inner 7 leaves a border of one.
    const QRegion frame = QRegion(around(kBoxRadius, kBoxRadius)) - around(kBoxRadius - 1, kBoxRadius - 1);
    for (const QRect& side : frame) painter_.fillRect(side, colors_.color(QPalette::Mid));
    painter_.fillRect(around(kSignRadius, 0), colors_.color(QPalette::Text));
    if (!open) painter_.fillRect(around(0, kSignRadius), colors_.color(QPalette::Text));
}

void BranchLines::drawFork(const QRect& band, int firstLineHeight, bool expandable, bool open,
                           bool continues) const {
    const int x = band.width() / 2;
    const int middle = band.top() + firstLineHeight / 2;
    if (!expandable) {
        // For a last child the line ends at the turn.
        drawDown(x, band.top(), continues ? band.bottom() : middle - 1);
        drawAcross(x + 1, band.right(), middle - 1);
        return;
    }
    drawBox({x, middle}, open);
    drawDown(x, band.top(), middle - kBoxRadius - 1);
    drawAcross(x + kBoxRadius + 1, band.right(), middle);
    if (continues) drawDown(x, middle + kBoxRadius + 1, band.bottom());
}

}  // namespace gui
