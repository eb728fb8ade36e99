/*
 * Draws a cursor and an icon of 16 by 16 pixels in code, so that no image files are needed.
 */
#include "gui/dialogs/preview/detail/PreviewPictures.h"

#include <QBitmap>

#include "gui/dialogs/detail/Pictures.h"

namespace gui {
namespace {

constexpr QSize kSize(16, 16);

}  // namespace

QCursor zoomCursor(bool zoomsIn) {
    constexpr QPoint kLensCentre(5, 5);
    QBitmap strokes(kSize);
    // A new bitmap has undefined contents.
    strokes.clear();
    QPainter painter(&strokes);
    painter.setPen(Qt::color1);
    painter.drawEllipse(kLensCentre, 5, 5);
    painter.drawLine(3, 5, 7, 5);
    if (zoomsIn) painter.drawLine(5, 3, 5, 7);
    painter.setPen(QPen(Qt::color1, 2));
    painter.drawLine(10, 10, 14, 14);
    // Painting has to end before the bitmap is used for the cursor.
    painter.end();
    // As both bitmap and mask, the strokes come out black and the rest transparent. The hot spot
    // is the middle of the lens.
    return QCursor(strokes, strokes, kLensCentre.x(), kLensCentre.y());
}

QIcon pageOrientationIcon() {
    return painted(kSize, [](QPainter& painter) {
        painter.setPen(QPen(Qt::black, 1, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
        painter.setBrush(Qt::white);
        // With a pen one pixel wide, the halves put the outline exactly on whole pixels.
        painter.drawRect(QRectF(0.5, 0.5, 7, 10));
        // Drawn later and filled, so it covers a corner of the upright page.
        painter.drawRect(QRectF(5.5, 8.5, 10, 7));
        painter.drawPolyline(QPolygonF({{9.5, 1.5}, {11.5, 1.5}, {12.5, 2.5}, {12.5, 4}}));
        painter.setPen(Qt::NoPen);
        painter.setBrush(Qt::black);
        painter.drawPolygon(QPolygonF({{9.5, 4}, {15.5, 4}, {12.5, 7.5}}));
    });
}

}  // namespace gui
