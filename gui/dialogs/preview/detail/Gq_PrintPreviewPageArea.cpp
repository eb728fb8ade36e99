/*
 * Lays out a grid of page widgets in a scrolling viewport and keeps their zoom, positions and
 * pictures in step with the layout. A widget keeps its slot, and slot s shows page firstIndex_ +
 * s, so moving through the document changes pictures and not widgets. Changes of the layout, page
 * size, step or suspension go through updateTransform(), which derives the zoom first, then the
 * scroll ranges, then the positions. Rendering waits until a page is painted, and a timer then
 * smooths the pages one by one. Until setLayout() has run there are no pages.
 */
#include "gui/dialogs/preview/detail/Gq_PrintPreviewPageArea.h"

#include <QScrollBar>
#include <QWheelEvent>
#include <algorithm>

#include "gui/dialogs/preview/Gq_PrintPreviewDialog.h"
#include "gui/dialogs/preview/detail/Gq_PrintPreviewPage.h"

using Geometry = gui::PreviewGeometry;

namespace {

constexpr int kSmoothingMilliseconds = 20;
constexpr int kLinesAPage = 4;
constexpr int kWheelTurnsAcross = 5;
// More pages side by side than this would be a pixel or two each.
constexpr int kMostPagesASide = 100;

void setRange(QScrollBar& bar, int contents, int visible, int cell) {
    bar.setRange(0, std::max(0, contents - visible));
    bar.setPageStep(cell);
    bar.setSingleStep(cell / kLinesAPage);
}

}  // namespace

Gq_PrintPreviewPageArea::Gq_PrintPreviewPageArea(Gq_PrintPreviewDialog& dialog, QWidget* parent)
    : QAbstractScrollArea(parent), dialog_(dialog) {
    setObjectName("previewArea");
    viewport()->setBackgroundRole(QPalette::Dark);
}

std::span<Gq_PrintPreviewPage* const> Gq_PrintPreviewPageArea::pagesInUse() const {
    // Empty until the first setLayout(), although rows and columns are 1 from the start. After a
    // change from 3x3 to 1x1 nine widgets remain, of which only the first is in use.
    return std::span(pages_).first(std::min<std::size_t>(pages_.size(), rows() * columns()));
}

void Gq_PrintPreviewPageArea::setLayout(int rows, int columns) {
    const int before = getPreviewPageCount();
    geometry_.rows = std::clamp(rows, 1, kMostPagesASide);
    geometry_.columns = std::clamp(columns, 1, kMostPagesASide);
    const auto render = [this](Gq_PrintPreviewPage& page) {
        dialog_.drawPage(&page);
        startSmoothing();
    };
    // Widgets are reused and none is removed here, so the index at which one is added stays its
    // slot.
    while (std::ssize(pages_) < geometry_.rows * geometry_.columns)
        pages_.push_back(new Gq_PrintPreviewPage(static_cast<int>(pages_.size()), render, viewport()));
    for (Gq_PrintPreviewPage* page : pages_) {
        page->discard();
        if (page->slot() >= getPreviewPageCount()) page->hide();
    }
    if (getPreviewPageCount() != before) hasWarnedOfMemory_ = false;
    // Set directly, since all pages are discarded already. With 9 printable pages and a first
    // index of 3, a 3x3 layout leads to 0.
    firstIndex_ = std::min(firstIndex_, lastFirstIndex());
    updateTransform();
}

void Gq_PrintPreviewPageArea::setPageSize(const QSize& size) {
    // The size is stored even while there are no pages, so that the first layout finds it.
    if (std::exchange(geometry_.page, size) != size && !pages_.empty()) updateTransform();
}

void Gq_PrintPreviewPageArea::setPrintablePageCount(int count) {
    const int before = std::exchange(printableCount_, std::max(1, count));
    if (firstIndex_ > lastFirstIndex()) setFirstVisiblePageIndex(0);
    for (Gq_PrintPreviewPage* page : pagesInUse()) {
        const int index = firstIndex_ + page->slot();
        // Only a page that becomes printable or ceases to be so is discarded. When the count drops
        // from 4 to 3 in a 2x2 layout, that is slot 3 alone.
        if ((index < before) != (index < printableCount_)) page->discard();
    }
}

void Gq_PrintPreviewPageArea::setFirstVisiblePageIndex(int index) {
    const int before = std::exchange(firstIndex_, std::clamp(index, 0, lastFirstIndex()));
    if (firstIndex_ == before) return;

    std::vector pages(pagesInUse().begin(), pagesInUse().end());
    if (firstIndex_ < before) std::ranges::reverse(pages);
    // A step of one hands the pictures on from slot to slot. Slots with 1, 2, 3, 4 hold 2, 3, 4, 1
    // after the swaps, and only the last one is discarded. Going back, the reversed order does the
    // same towards slot 0.
    if (std::abs(firstIndex_ - before) == 1 && !pages.empty()) {
        for (std::size_t next = 1; next < pages.size(); ++next) pages[next - 1]->swapPictures(*pages[next]);
        pages = {pages.back()};
    }
    for (Gq_PrintPreviewPage* page : pages) page->discard();
    dialog_.updateToolBarWidgets();
}

void Gq_PrintPreviewPageArea::setZoomStep(int step) {
    zoomStep_ = step;
    updateTransform();
}

// For a single page the first two steps are the same.
void Gq_PrintPreviewPageArea::zoomIn() {
    if (zoomStep_ >= Geometry::kDetailed) return;
    zoomStep_ = getPreviewPageCount() == 1 && zoomStep_ == Geometry::kWholeLayout ? Geometry::kPageFills
                                                                                  : zoomStep_ + 1;
    // The present zoom is the lower limit. If a page fills the width at 1.5, the step to kDetailed
    // would give 1, but the zoom stays at 1.5.
    updateTransform(zoom_);
}

void Gq_PrintPreviewPageArea::zoomOut() {
    if (zoomStep_ <= Geometry::kWholeLayout) return;
    zoomStep_ = getPreviewPageCount() == 1 && zoomStep_ == Geometry::kPageFills ? Geometry::kWholeLayout
                                                                                : zoomStep_ - 1;
    updateTransform(0, zoom_);
}

void Gq_PrintPreviewPageArea::updateTransform(double minZoom, double maxZoom) {
    // Must be taken while zoom_ and the scroll bars still have their old values. Dividing by the
    // zoom gives the point in contents units at the factor 1.
    const QPointF underPointer = QPointF(viewport()->mapFromGlobal(QCursor::pos()) - origin()) / zoom_;
    zoom_ = std::min(std::max(geometry_.zoomForStep(zoomStep_, size()), minZoom), maxZoom);
    for (Gq_PrintPreviewPage* page : pagesInUse()) {
        page->setZoom(geometry_.page, zoom_);
        page->setHidden(suspended_);
    }
    // The ranges come before the values below, because a scroll bar clamps its value to its range.
    updateScrollBars();
    // The point that was under the pointer moves to the middle of the viewport, as far as the
    // ranges allow.
    if (underMouse()) {
        const QPoint corner = (underPointer * zoom_).toPoint() - viewport()->rect().center();
        horizontalScrollBar()->setValue(corner.x());
        verticalScrollBar()->setValue(corner.y());
    }
    startSmoothing();

    // The direction turns only at the ends and is kept in between, so repeated clicks go all the
    // way in and then all the way out.
    if (zoomStep_ == Geometry::kWholeLayout) clickZoomsIn_ = true;
    if (zoomStep_ >= topZoomStep()) clickZoomsIn_ = false;
    dialog_.updateToolBarWidgets();
}

void Gq_PrintPreviewPageArea::setSuspended(bool suspended) {
    suspended_ = suspended;
    updateTransform();
}

// Contents that are smaller than the viewport lie in its middle.
QPoint Gq_PrintPreviewPageArea::origin() const {
    const QSize spare = (viewport()->size() - geometry_.contentsSize(zoom_)).expandedTo({0, 0});
    return {spare.width() / 2 - horizontalScrollBar()->value(),
            spare.height() / 2 - verticalScrollBar()->value()};
}

void Gq_PrintPreviewPageArea::updateScrollBars() {
    const QSize contents = geometry_.contentsSize(zoom_);
    const QSize cell = geometry_.cellSize(zoom_);
    // What fits without the bars needs none, though those of the zoom before may still take room.
    const bool fits = contents.boundedTo(maximumViewportSize()) == contents;
    const QSize visible = fits ? maximumViewportSize() : viewport()->size();
    setRange(*horizontalScrollBar(), contents.width(), visible.width(), cell.width());
    setRange(*verticalScrollBar(), contents.height(), visible.height(), cell.height());
    // Needed even when no bar moves: a new size or zoom shifts the contents without a call of
    // scrollContentsBy().
    placePages();
}

void Gq_PrintPreviewPageArea::placePages() {
    for (Gq_PrintPreviewPage* page : pagesInUse())
        page->move(origin() + geometry_.pagePosition(page->slot(), zoom_));
}

void Gq_PrintPreviewPageArea::resizeEvent(QResizeEvent*) { updateScrollBars(); }

void Gq_PrintPreviewPageArea::scrollContentsBy(int, int) { placePages(); }

void Gq_PrintPreviewPageArea::mousePressEvent(QMouseEvent*) { clickZoomsIn_ ? zoomIn() : zoomOut(); }

void Gq_PrintPreviewPageArea::wheelEvent(QWheelEvent* event) {
    // Both axes are added up, since a turn can be reported along either of them.
    const bool isAway = event->angleDelta().x() + event->angleDelta().y() > 0;
    if (event->modifiers() & Qt::ShiftModifier) {
        QScrollBar& bar = *horizontalScrollBar();
        // A maximum of 1003 gives steps of 200, so five turns reach 1000 and the sixth is clamped
        // to the end.
        bar.setValue(bar.value() + (isAway ? -1 : 1) * (bar.maximum() / kWheelTurnsAcross));
    } else if (event->modifiers() & Qt::ControlModifier) {
        isAway ? dialog_.onZoomIn() : dialog_.onZoomOut();
    } else {
        QAbstractScrollArea::wheelEvent(event);
    }
}

void Gq_PrintPreviewPageArea::startSmoothing() {
    // A running timer is left alone; starting it again with each call would put the smoothing off.
    if (!smoothingTimer_.isActive()) smoothingTimer_.start(kSmoothingMilliseconds, this);
}

// One page at a time, so that the user isn't kept waiting.
void Gq_PrintPreviewPageArea::timerEvent(QTimerEvent* event) {
    if (event->timerId() != smoothingTimer_.timerId()) return QAbstractScrollArea::timerEvent(event);
    const auto pages = pagesInUse();
    const auto coarse = std::ranges::find_if(pages, &Gq_PrintPreviewPage::wantsSmoothing);
    if (coarse == pages.end()) {
        // The timer repeats until a pass finds no coarse page, so the last tick does no scaling.
        smoothingTimer_.stop();
    } else {
        (*coarse)->smoothScale();
    }
}
