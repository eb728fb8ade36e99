#pragma once

#include <QBitmap>
#include <QHash>
#include <QImage>
#include <QPixmap>
#include <cstddef>
#include <cstdint>

#include "platform/Export.h"

class QPalette;

// An image file that is compiled into a program. A table of them ends with an entry of size 0.
struct Embed {
    std::uint32_t size;
    const unsigned char* data;
    const char* name;
};

// The pictures of a program by name, whatever its case: those that it adds, and those of the installation's
// data/images. A picture that is missing is a null image; nothing is reported. For the GUI thread.
class DORVEL_API Gq_ImageManager {
public:
    static Gq_ImageManager* getInstance();

    // Answers only a picture that has been added or loaded already.
    QImage getImage(const QString& name) const { return images_.value(name.toLower()); }
    void addImage(const QString& name, const QImage& image);
    // `entrySize` is sizeof(Embed); a table of another layout is ignored.
    void addImages(const Embed* table, std::size_t entrySize);
    QImage getOrLoadImage(const QString& name);
    // In a picture without transparency of its own, the colour of the top left pixel is transparent.
    QPixmap getOrLoadCachedPixmap(const QString& name);

    // Reads data/images/NAME.png, .xpm or .bmp, the first that can be read.
    static QImage loadDorvelImage(const QString& name);
    // Reads the picture from another folder below data/, with the first extension that can be read. The list
    // of extensions ends with null.
    static QImage loadDorvelImage(const QString& name, const char* folder, const char* const* extensions);

    static QBitmap createEmptyMask(const QSize& size);
    // Makes a mask that is opaque wherever the image has another colour.
    static QBitmap createMaskWithColor(const QImage& image, QColor color);
    // A point outside the image stands for its top left pixel.
    static QBitmap createMaskWithPoint(const QImage& image, const QPoint& point);
    static QPixmap createPixmapWithMaskWithColor(const QImage& image, QColor color);
    static QPixmap createPixmapWithMaskWithPoint(const QImage& image, const QPoint& point);

    // The dark parts of the image, embossed in the palette's text colour on its window colour. Null stands
    // for the disabled colours of the application.
    static QImage createDisabledImage(const QImage& image, const QPalette* palette = nullptr);

private:
    Gq_ImageManager() = default;

    QHash<QString, QImage> images_;
};

namespace gui {

// The image with its own transparency, or else with that of its top left pixel's colour.
QPixmap transparentPixmap(const QImage& image);

}  // namespace gui
