#pragma once

#include <QAbstractScrollArea>
#include <QBasicTimer>
#include <span>
#include <vector>

#include "gui/dialogs/preview/detail/PreviewGeometry.h"

class Gq_PrintPreviewDialog;
class Gq_PrintPreviewPage;

// The scrolling part of the preview: a grid of pages. It keeps only the pages that are shown, however many
// there are to print, and tells the dialog of each change with updateToolBarWidgets().
class Gq_PrintPreviewPageArea : public QAbstractScrollArea {
public:
    Gq_PrintPreviewPageArea(Gq_PrintPreviewDialog& dialog, QWidget* parent);

    int rows() const { return geometry_.rows; }
    int columns() const { return geometry_.columns; }
    void setLayout(int rows, int columns);
    QSize pageSize() const { return geometry_.page; }
    void setPageSize(const QSize& size);
    // 0 until there is a layout.
    int getPreviewPageCount() const { return static_cast<int>(pagesInUse().size()); }

    int printablePageCount() const { return printableCount_; }
    void setPrintablePageCount(int count);
    int firstVisiblePageIndex() const { return firstIndex_; }
    int lastFirstIndex() const { return std::max(0, printableCount_ - getPreviewPageCount()); }
    // A step of one page renders only the page that comes into view.
    void setFirstVisiblePageIndex(int index);

    int zoomStep() const { return zoomStep_; }
    int topZoomStep() const { return geometry_.topZoomStep(size()); }
    bool clickZoomsIn() const { return clickZoomsIn_; }
    void setZoomStep(int step);
    // Zooming in never makes the pages smaller, nor zooming out larger.
    void zoomIn();
    void zoomOut();
    // Takes the zoom factor from the step and the area's size, within the limits, and places the pages.
    void updateTransform(double minZoom = 0, double maxZoom = kLargestZoom);

    // While it is suspended, as at first, the pages are hidden.
    void setSuspended(bool suspended);
    // True once for each layout.
    bool takeMemoryWarning() { return !std::exchange(hasWarnedOfMemory_, true); }

protected:
    void resizeEvent(QResizeEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;
    void mousePressEvent(QMouseEvent* event) override;
    // The second of two quick clicks comes only as this event.
    void mouseDoubleClickEvent(QMouseEvent* event) override { mousePressEvent(event); }
    void wheelEvent(QWheelEvent* event) override;
    void timerEvent(QTimerEvent* event) override;

private:
    static constexpr double kLargestZoom = 1000;

    std::span<Gq_PrintPreviewPage* const> pagesInUse() const;
    // Where the corner of the contents is in the viewport.
    QPoint origin() const;
    void updateScrollBars();
    void placePages();
    void startSmoothing();

    Gq_PrintPreviewDialog& dialog_;
    gui::PreviewGeometry geometry_;
    std::vector<Gq_PrintPreviewPage*> pages_;  // by slot; those beyond the layout are hidden and empty
    int printableCount_ = 1;
    int firstIndex_ = 0;
    int zoomStep_ = 0;
    double zoom_ = 1;
    bool clickZoomsIn_ = true;
    bool suspended_ = true;
    bool hasWarnedOfMemory_ = false;
    QBasicTimer smoothingTimer_;
};
