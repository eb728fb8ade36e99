/*
 * Shows one sheet of the preview with its shadow. The first paint creates the picture in full page
 * size and has the callback fill it; later paints scale it to the zoom, or use the copy that
 * smoothScale() has made.
 */
#include "gui/dialogs/preview/detail/Gq_PrintPreviewPage.h"

#include <QPainter>

#include "gui/dialogs/preview/detail/PreviewGeometry.h"

namespace {

// Linux promises memory that it doesn't have, so the preview sets itself a limit for the images of all its
// pages.
constexpr double kMostBytes = 2e9;
constexpr int kBytesAPixel = 4;

}  // namespace

Gq_PrintPreviewPage::Gq_PrintPreviewPage(int slot, std::function<void(Gq_PrintPreviewPage&)> render,
                                         QWidget* parent)
    : QWidget(parent), slot_(slot), render_(std::move(render)) {
    setObjectName(QString::asprintf("page %d", slot));
    hide();
}

void Gq_PrintPreviewPage::setZoom(const QSize& pageSize, double zoom) {
    // A new page size makes both pictures useless, but a new zoom only the smooth copy, so zooming
    // never renders again.
    if (std::exchange(pageSize_, pageSize) != pageSize) discard();
    if (std::exchange(zoom_, zoom) != zoom) pictures_.smooth = {};
    const int shadow = gui::PreviewGeometry::shadowWidth(zoom);
    resize(gui::zoomed(pageSize, zoom) + QSize(shadow, shadow));
}

void Gq_PrintPreviewPage::discard() {
    pictures_ = {};
    update();
}

void Gq_PrintPreviewPage::swapPictures(Gq_PrintPreviewPage& other) {
    std::swap(pictures_, other.pictures_);
    update();
    other.update();
}

bool Gq_PrintPreviewPage::wantsSmoothing() const {
    // At zoom 0.5 on a screen with ratio 2 the product is 1: the pixels match and smoothing would
    // gain nothing.
    return zoom_ * devicePixelRatio() != 1 && !pictures_.image.isNull() && pictures_.smooth.isNull();
}

void Gq_PrintPreviewPage::smoothScale() {
    const QSize pixels = (gui::zoomed(pageSize_, zoom_) * devicePixelRatio()).expandedTo({1, 1});
    pictures_.smooth = pictures_.image.scaled(pixels, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    update();
}

void Gq_PrintPreviewPage::paintEvent(QPaintEvent*) {
    // Marked before rendering, so a page without memory isn't tried again at every paint.
    if (!std::exchange(pictures_.isRendered, true)) {
        // Counts this page and the slots before it, in double to avoid overflow. At 20000 x 20000
        // pixels slot 0 needs 1.6e9 bytes and fits, while slot 1 reaches 3.2e9 and gets no image.
        const double bytesUpToHere = (slot_ + 1.0) * pageSize_.width() * pageSize_.height() * kBytesAPixel;
        if (bytesUpToHere <= kMostBytes) pictures_.image = QImage(pageSize_, QImage::Format_RGB32);
        render_(*this);
    }
    const QRect sheet({0, 0}, gui::zoomed(pageSize_, zoom_));
    const int shadow = gui::PreviewGeometry::shadowWidth(zoom_);
    QPainter painter(this);
    painter.drawImage(sheet, pictures_.smooth.isNull() ? pictures_.image : pictures_.smooth);
    painter.fillRect(sheet.width(), shadow, shadow, sheet.height(), Qt::black);
    painter.fillRect(shadow, sheet.height(), sheet.width(), shadow, Qt::black);
    painter.setPen(Qt::black);
    painter.drawRect(sheet);
}
