/*
 * Makes icons that draw themselves from a named picture, and keeps both the icons and the drawn
 * pixmaps. loadIconSet wraps a name in a NamedIconEngine; when Qt asks it for a pixmap, make()
 * picks a picture drawn for that size, mode and state or derives one from the base picture, and
 * generate() scales it and stores the result. Two caches are shared by the process: icons by name,
 * and pixmaps by picture, size and palette. Clearing the pixmaps leaves the icons usable, as the
 * engines hold no pixmaps themselves.
 */
#include "gui/appfw/images/Gq_IconFactory.h"

#include <QApplication>
#include <QPainter>
#include <map>
#include <tuple>

#include "gui/appfw/images/Gq_ImageManager.h"

namespace {

using Size = Gq_IconFactory::Size;

Size sizeFor(const QSize& room) {
    // The longer side decides, so a low but wide space counts as large.
    return std::max(room.width(), room.height()) <= Gq_IconFactory::kSmallSide ? Size::Small : Size::Large;
}

QPixmap fitted(const QPixmap& pixmap, const QSize& room) {
    // Pixmaps are made smaller but not larger: one of 32 by 32 becomes 16 by 16 in a space of 16
    // by 24, and stays as it is in one of 64 by 64.
    const bool fits = pixmap.width() <= room.width() && pixmap.height() <= room.height();
    return fits ? pixmap : pixmap.scaled(room, Qt::KeepAspectRatio, Qt::SmoothTransformation);
}

// Whole multiples stay sharp.
QImage resized(const QImage& image, const QSize& size) {
    // The sides are divisors, so the image must not be empty. From 16 to 32 pixels the remainder
    // is 0 and pixels are simply repeated; from 16 to 24 it is 8 and they are blended.
    const bool isMultiple = size.width() % image.width() == 0 && size.height() % image.height() == 0;
    return image.scaled(size, Qt::IgnoreAspectRatio,
                        isMultiple ? Qt::FastTransformation : Qt::SmoothTransformation);
}

QImage disabledLook(const QImage& image) {
    QImage look = Gq_ImageManager::createDisabledImage(image);
    // Takes the transparency from the source again, so that the outline stays the same whatever
    // the grey version did to it.
    look.setAlphaChannel(image.convertToFormat(QImage::Format_Alpha8));
    return look;
}

// What a pixmap is made of.
struct Recipe {
    qint64 image;  // its cache key, which a replaced picture doesn't share
    int width;
    int height;
    qint64 disabledPalette;  // 0 for the picture's own colours

    // Gives the order that std::map needs. It compares all four fields, so a difference in one of
    // them makes another entry.
    auto operator<=>(const Recipe&) const = default;
};

std::map<Recipe, QPixmap>& generatedPixmaps() {
    // Not freed at exit: pixmaps must not be destroyed after the application object is gone.
    static auto* const pixmaps = new std::map<Recipe, QPixmap>;
    return *pixmaps;
}

QPixmap generate(const QImage& image, const QSize& size, bool disabled) {
    // A new palette has a new key, so disabled pictures are drawn afresh after a change of
    // colours, while normal ones are found again under 0.
    const qint64 palette = disabled ? QApplication::palette().cacheKey() : 0;
    // The index creates an empty pixmap for a new recipe, and through the reference the result
    // below is stored in the cache.
    QPixmap& pixmap = generatedPixmaps()[{image.cacheKey(), size.width(), size.height(), palette}];
    if (pixmap.isNull()) {
        const QImage sized = resized(gui::transparentPixmap(image).toImage(), size);
        pixmap = QPixmap::fromImage(disabled ? disabledLook(sized) : sized);
    }
    return pixmap;
}

// Draws the picture that has a name.
class NamedIconEngine : public Gq_IconFactory {
public:
    explicit NamedIconEngine(const QString& name) : name_(name) {}

    QPixmap createPixmap(const QIcon&, Size size, QIcon::Mode mode, QIcon::State state) override {
        return make(size, mode, state, 1);
    }
    // `pixels` are those of the screen.
    QPixmap scaledPixmap(const QSize& pixels, QIcon::Mode mode, QIcon::State state, qreal scale) override {
        // The choice between small and large goes by the size the user sees: 32 pixels at a scale
        // of 2 are judged as 16. The drawing and the fitting then use screen pixels.
        return fitted(make(sizeFor(pixels / scale), mode, state, scale), pixels);
    }
    QSize actualSize(const QSize& size, QIcon::Mode mode, QIcon::State state) override {
        return pixmap(size, mode, state).size();
    }
    bool isNull() override {
        // Without a base picture the icon may still consist of variants, so both normal ones are
        // tried before it counts as empty.
        return picture().isNull() && make(Small, QIcon::Normal, QIcon::Off, 1).isNull() &&
               make(Large, QIcon::Normal, QIcon::Off, 1).isNull();
    }
    QString iconName() override { return name_; }
    QIconEngine* clone() const override { return new NamedIconEngine(*this); }

private:
    // A file that is missing is looked for only once.
    QImage picture() {
        Gq_ImageManager& images = *Gq_ImageManager::getInstance();
        // exchange returns the old value and sets the flag in one step, so the first call may load
        // the file and later ones ask only for what is already there.
        return std::exchange(hasLookedForFile_, true) ? images.getImage(name_) : images.getOrLoadImage(name_);
    }

    QPixmap make(Size size, QIcon::Mode mode, QIcon::State state, qreal scale) {
        // Selected icons look normal. So do active ones that are small and off; a large or
        // switched-on one keeps its active look.
        if (mode == QIcon::Selected || (mode == QIcon::Active && state == QIcon::Off && size != Large))
            mode = QIcon::Normal;
        const QImage base = picture();
        // For the normal mode the base picture wins over a variant. The variants serve the other
        // modes, or stand in when there is no base.
        if (base.isNull() || mode != QIcon::Normal) {
            const QImage variant =
                Gq_ImageManager::getInstance()->getImage(getImageName(name_, size, mode, state));
            // Drawn for its mode already, so it isn't greyed again, and it keeps its own size
            // apart from the scale.
            if (!variant.isNull()) return generate(variant, variant.size() * scale, false);
        }
        // An active icon falls back on the normal variant; the second call has the mode Normal and
        // can't recurse further. A disabled one without a variant stays empty.
        if (base.isNull()) return mode == QIcon::Active ? make(size, QIcon::Normal, state, scale) : QPixmap();
        // Large icons are brought to one square size, while small ones keep the size of the
        // picture.
        const QSize side = size == Large ? QSize(kLargeSide, kLargeSide) : base.size();
        return generate(base, side * scale, mode == QIcon::Disabled);
    }

    QString name_;
    bool hasLookedForFile_ = false;
};

}  // namespace

QIcon Gq_IconFactory::loadIconSet(const QString& name) {
    QIcon icon;
    if (!findCachedIconSet(name, icon)) {
        // The icon takes ownership of the engine. No picture is loaded yet, so a name without one
        // is cached all the same and shows itself empty when drawn.
        icon = QIcon(new NamedIconEngine(name));
        cacheIconSet(name, icon);
    }
    return icon;
}

QString Gq_IconFactory::getImageName(const QString& name, Size size, QIcon::Mode mode, QIcon::State state) {
    // "cut", large, disabled and on gives "cut-ld1". Modes without a letter of their own, such as
    // Selected, share the 'n'.
    const char sizeLetter = size == Small ? 's' : size == Large ? 'l' : 'a';
    const char modeLetter = mode == QIcon::Disabled ? 'd' : mode == QIcon::Active ? 'a' : 'n';
    return name + '-' + sizeLetter + modeLetter + (state == QIcon::On ? '1' : '0');
}

QMap<QString, QIcon>& Gq_IconFactory::iconSetCache() {
    static auto* const cache = new QMap<QString, QIcon>;
    return *cache;
}

bool Gq_IconFactory::findCachedIconSet(const QString& name, QIcon& iconSet) {
    const auto found = iconSetCache().constFind(name);
    // On a miss the caller's icon is left untouched.
    if (found == iconSetCache().cend()) return false;
    iconSet = *found;
    return true;
}

void Gq_IconFactory::clearGeneratedCachedIconSets() { generatedPixmaps().clear(); }

QPixmap Gq_IconFactory::createPixmap(const QIcon& iconSet, Size size, QIcon::Mode mode, QIcon::State state) {
    const int side = size == Large ? kLargeSide : kSmallSide;
    const bool disabled = mode == QIcon::Disabled;
    // A disabled icon is fetched in its normal look and greyed below, so that it gets the same
    // disabled look as the named ones.
    const QPixmap pixmap = iconSet.pixmap({side, side}, 1, disabled ? QIcon::Normal : mode, state);
    return disabled && !pixmap.isNull() ? QPixmap::fromImage(disabledLook(pixmap.toImage())) : pixmap;
}

QPixmap Gq_IconFactory::pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) {
    // createPixmap is virtual, so a derived engine changes the drawing while the choice of size
    // and the fitting stay here.
    return fitted(createPixmap(icon_, sizeFor(size), mode, state), size);
}

QSize Gq_IconFactory::actualSize(const QSize& size, QIcon::Mode mode, QIcon::State state) {
    return pixmap(size, mode, state).size();
}

void Gq_IconFactory::paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State state) {
    // On a screen with a scale of 2, a rectangle of 16 by 16 asks for 32 by 32 pixels, which keeps
    // the icon sharp.
    const qreal scale = painter->device()->devicePixelRatio();
    painter->drawPixmap(rect, scaledPixmap(rect.size() * scale, mode, state, scale));
}
