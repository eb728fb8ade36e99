#include "gui/appfw/images/Gq_ImageManager.h"

#include <QApplication>
#include <QFileInfo>
#include <QPalette>
#include <QPixmapCache>
#include <algorithm>
#include <span>

#include "foundation/portability/files/Port_Env.h"
#include "gui/appfw/basics/Gq_String.h"

namespace {

QImage readImage(const QString& path) {
    const QByteArray suffix = QFileInfo(path).suffix().toUpper().toUtf8();
    const bool isKnown = suffix == "BMP" || suffix == "PNG" || suffix == "XPM";
    return QImage(path, isKnown ? suffix.constData() : nullptr);
}

QColor colorAt(const QImage& image, const QPoint& point) {
    return image.isNull() ? QColor(Qt::black) : QColor(image.pixel(image.valid(point) ? point : QPoint()));
}

std::span<QRgb> pixelsOf(QImage& image) {
    return {reinterpret_cast<QRgb*>(image.bits()),
            static_cast<std::size_t>(image.sizeInBytes()) / sizeof(QRgb)};
}

int greyOf(QRgb pixel) {
    return static_cast<int>(qGreen(pixel) * 0.59 + qRed(pixel) * 0.3 + qBlue(pixel) * 0.11);
}

// Makes the ground white to the right of the shape and below it.
void addLightEdge(QImage& image, QRgb shape, QRgb ground) {
    for (int y = 0; y < image.height() - 1; ++y) {
        for (int x = 0; x < image.width() - 1; ++x) {
            if (image.pixel(x, y) != shape) continue;
            for (const QPoint& neighbour : {QPoint(x + 1, y), QPoint(x, y + 1)}) {
                if (image.pixel(neighbour) == ground) image.setPixelColor(neighbour, Qt::white);
            }
        }
    }
}

}  // namespace

QPixmap gui::transparentPixmap(const QImage& image) {
    return image.hasAlphaChannel() ? QPixmap::fromImage(image)
                                   : Gq_ImageManager::createPixmapWithMaskWithPoint(image, {0, 0});
}

Gq_ImageManager* Gq_ImageManager::getInstance() {
    static auto* const instance = new Gq_ImageManager;
    return instance;
}

void Gq_ImageManager::addImage(const QString& name, const QImage& image) {
    images_[name.toLower()] = image;
    QPixmapCache::remove(name);
}

void Gq_ImageManager::addImages(const Embed* table, std::size_t entrySize) {
    if (!table || entrySize != sizeof(Embed)) return;
    for (const Embed* entry = table; entry->size != 0; ++entry)
        addImage(gui::toQString(entry->name), QImage::fromData(QByteArrayView(entry->data, entry->size)));
}

QImage Gq_ImageManager::getOrLoadImage(const QString& name) {
    QImage image = getImage(name);
    if (!image.isNull()) return image;
    image = loadDorvelImage(name);
    if (!image.isNull()) images_[name.toLower()] = image;
    return image;
}

QPixmap Gq_ImageManager::getOrLoadCachedPixmap(const QString& name) {
    QPixmap pixmap;
    if (QPixmapCache::find(name, &pixmap)) return pixmap;
    pixmap = gui::transparentPixmap(getOrLoadImage(name));
    if (!pixmap.isNull()) QPixmapCache::insert(name, pixmap);
    return pixmap;
}

QImage Gq_ImageManager::loadDorvelImage(const QString& name) {
    constexpr const char* kExtensions[] = {"png", "xpm", "bmp", nullptr};
    return loadDorvelImage(name, "images", kExtensions);
}

QImage Gq_ImageManager::loadDorvelImage(const QString& name, const char* folder,
                                        const char* const* extensions) {
    const QString base = folder && *folder ? gui::toQString(folder) + '/' + name : name;
    for (; extensions && *extensions; ++extensions) {
        const char* path = Port_Env::GetDataFileName((base + '.' + *extensions).toUtf8(), true);
        const QImage image = path ? readImage(QFile::decodeName(path)) : QImage();
        if (!image.isNull()) return image;
    }
    return {};
}

QBitmap Gq_ImageManager::createEmptyMask(const QSize& size) {
    QBitmap mask(size);
    mask.clear();
    return mask;
}

QBitmap Gq_ImageManager::createMaskWithColor(const QImage& image, QColor color) {
    if (image.isNull()) return {};
    QImage mask =
        image.convertToFormat(QImage::Format_ARGB32).createMaskFromColor(color.rgb(), Qt::MaskOutColor);
    mask.setColorTable({QColor(Qt::white).rgb(), QColor(Qt::black).rgb()});
    return QBitmap::fromImage(mask);
}

QBitmap Gq_ImageManager::createMaskWithPoint(const QImage& image, const QPoint& point) {
    return createMaskWithColor(image, colorAt(image, point));
}

QPixmap Gq_ImageManager::createPixmapWithMaskWithColor(const QImage& image, QColor color) {
    QPixmap pixmap = QPixmap::fromImage(image);
    if (!pixmap.isNull()) pixmap.setMask(createMaskWithColor(image, color));
    return pixmap;
}

QPixmap Gq_ImageManager::createPixmapWithMaskWithPoint(const QImage& image, const QPoint& point) {
    return createPixmapWithMaskWithColor(image, colorAt(image, point));
}

QImage Gq_ImageManager::createDisabledImage(const QImage& image, const QPalette* palette) {
    QPalette colors = palette ? *palette : QApplication::palette();
    if (!palette) colors.setCurrentColorGroup(QPalette::Disabled);
    const QRgb ground = colors.color(QPalette::Window).rgb();
    const QRgb shape = colors.color(QPalette::WindowText).rgb();

    QImage result = image.convertToFormat(QImage::Format_ARGB32);
    int lightest = 0;
    for (QRgb& pixel : pixelsOf(result)) {
        const bool shows = qAlpha(pixel) > 0;
        const int grey = greyOf(pixel);
        if (shows) lightest = std::max(lightest, grey);
        pixel = shows ? qRgb(grey, grey, grey) : ground;
    }
    constexpr double kDarkShare = 0.75;
    for (QRgb& pixel : pixelsOf(result)) pixel = qRed(pixel) > lightest * kDarkShare ? ground : shape;
    addLightEdge(result, shape, ground);
    return result;
}
