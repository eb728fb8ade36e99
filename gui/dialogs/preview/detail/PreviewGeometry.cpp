/*
 * Computes zoom factors and positions for a grid of equal cells, each a page with its margin on
 * all sides. Sizes are put together at the factor 1 and scaled last, so that cut-off fractions
 * don't add up from cell to cell.
 */
#include "gui/dialogs/preview/detail/PreviewGeometry.h"

#include <algorithm>

namespace gui {
namespace {

constexpr int kMargin = 50;     // around each page
constexpr double kBorder = 10;  // of the area, not to be filled
constexpr double kSmallestZoom = 0.01;
constexpr int kShadow = 10;
constexpr int kThinnestShadow = 2;

}  // namespace

QSize zoomed(const QSize& size, double zoom) {
    return {static_cast<int>(size.width() * zoom), static_cast<int>(size.height() * zoom)};
}

double PreviewGeometry::zoomForStep(int step, const QSize& area) const {
    // A step outside the fitting ones has the factor 1, whatever the area.
    if (step < kWholeLayout || step >= kDetailed) return 1;
    const QSize needed = step == kWholeLayout ? contentsSize(1) : cellSize(1);
    const double across = (area.width() - kBorder) / needed.width();
    const double down = (area.height() - kBorder) / needed.height();
    // An area smaller than the border gives a negative quotient, which the lower limit catches: 5
    // wide is -5 after the border, and the result is 0.01.
    return std::max(kSmallestZoom, step == kPageFills ? std::max(across, down) : std::min(across, down));
}

int PreviewGeometry::topZoomStep(const QSize& area) const {
    // If a page fills the area only at 1.5, going on to the factor 1 would shrink it, so
    // kPageFills is the top.
    return zoomForStep(kPageFills, area) > 1 ? kPageFills : kDetailed;
}

QSize PreviewGeometry::cellSize(double zoom) const {
    return zoomed(page + 2 * QSize(kMargin, kMargin), zoom);
}

QSize PreviewGeometry::contentsSize(double zoom) const {
    return zoomed({columns * cellSize(1).width(), rows * cellSize(1).height()}, zoom);
}

QPoint PreviewGeometry::pagePosition(int slot, double zoom) const {
    const QSize cell = cellSize(1);
    const QSize corner =
        zoomed({slot % columns * cell.width() + kMargin, slot / columns * cell.height() + kMargin}, zoom);
    return {corner.width(), corner.height()};
}

int PreviewGeometry::shadowWidth(double zoom) {
    return std::max(kThinnestShadow, static_cast<int>(zoom * kShadow));
}

}  // namespace gui
