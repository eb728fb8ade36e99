#pragma once

#include <QIcon>
#include <QIconEngine>
#include <QMap>

#include "platform/Export.h"

// Icons by the names of Gq_ImageManager. As an engine it gives any icon the toolkit's disabled look:
//
//     QIcon embossed(new Gq_IconFactory(icon));
class DORVEL_API Gq_IconFactory : public QIconEngine {
public:
    // Small is the picture as it is, and serves up to kSmallSide; Large is scaled to kLargeSide.
    enum Size { Automatic, Small, Large };
    static constexpr int kSmallSide = 16;
    static constexpr int kLargeSide = 24;

    explicit Gq_IconFactory(const QIcon& icon = {}) : icon_(icon) {}

    // The icon shows whatever picture has the name at the moment; it is null while there is none. A picture
    // that the program has added under a name of getImageName() stands in for a look that would be derived.
    static QIcon loadIconSet(const QString& name);
    // "NAME-sn0" is the small, normal, off variant; "NAME-ld1" the large, disabled, on one.
    static QString getImageName(const QString& name, Size size, QIcon::Mode mode, QIcon::State state);

    // The icons that loadIconSet() has made, by their exact names.
    static QMap<QString, QIcon>& iconSetCache();
    static bool findCachedIconSet(const QString& name, QIcon& iconSet);
    static void cacheIconSet(const QString& name, const QIcon& iconSet) { iconSetCache()[name] = iconSet; }
    // Frees the pixmaps of those icons; they are made again when they are next drawn.
    static void clearGeneratedCachedIconSets();

    virtual QPixmap createPixmap(const QIcon& iconSet, Size size, QIcon::Mode mode, QIcon::State state);

    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override;
    QSize actualSize(const QSize& size, QIcon::Mode mode, QIcon::State state) override;
    void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State state) override;
    bool isNull() override { return icon_.isNull(); }
    QIconEngine* clone() const override { return new Gq_IconFactory(*this); }

private:
    QIcon icon_;
};
