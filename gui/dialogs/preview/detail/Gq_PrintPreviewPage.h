#pragma once

#include <QImage>
#include <QWidget>
#include <functional>

// One page of the preview. It is rendered once, at its full size, when it is first painted; zooming only
// scales that.
class Gq_PrintPreviewPage : public QWidget {
public:
    // `render` is to fill image().
    Gq_PrintPreviewPage(int slot, std::function<void(Gq_PrintPreviewPage&)> render, QWidget* parent);

    int slot() const { return slot_; }
    // Null when there is no memory for it.
    QImage& image() { return pictures_.image; }

    void setZoom(const QSize& pageSize, double zoom);
    // The page is to be rendered again; until then it takes no memory.
    void discard();
    // Each page then shows what the other one did.
    void swapPictures(Gq_PrintPreviewPage& other);

    // Scaling smoothly is slow, so a page is first shown coarsely.
    bool wantsSmoothing() const;
    void smoothScale();

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    struct Pictures {
        QImage image;
        QImage smooth;  // null unless it fits the zoom
        bool isRendered = false;
    };

    int slot_;
    std::function<void(Gq_PrintPreviewPage&)> render_;
    Pictures pictures_;
    QSize pageSize_;
    double zoom_ = 1;
};
