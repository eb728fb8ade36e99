#pragma once

#include <QRect>

namespace gui {

// Where the pages of a print preview lie, and how large they are shown.
struct PreviewGeometry {
    // The zoom steps: all pages fit; one page fits; one page fills the width or the height; the factor is 1.
    static constexpr int kWholeLayout = 0;
    static constexpr int kOnePage = 1;
    static constexpr int kPageFills = 2;
    static constexpr int kDetailed = 3;

    QSize page;  // at the factor 1
    int rows = 1;
    int columns = 1;

    // `area` is the size of the scroll area with its frame and its bars.
    double zoomForStep(int step, const QSize& area) const;
    // The last step that doesn't make the pages smaller again.
    int topZoomStep(const QSize& area) const;

    // A page with its margins.
    QSize cellSize(double zoom) const;
    QSize contentsSize(double zoom) const;
    // Slots are counted row by row.
    QPoint pagePosition(int slot, double zoom) const;
    static int shadowWidth(double zoom);
};

// Cuts off fractions.
QSize zoomed(const QSize& size, double zoom);

}  // namespace gui
