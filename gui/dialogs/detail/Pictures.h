#pragma once

#include <QGuiApplication>
#include <QPainter>
#include <QPalette>
#include <QPixmap>

namespace gui {

// Whether texts are lighter than the ground of a window, where dark colours couldn't be seen.
inline bool isDark(const QPalette& colors) {
    return colors.windowText().color().lightness() > colors.window().color().lightness();
}

// A small picture on a transparent ground, as sharp as the screen can show it.
QPixmap painted(const QSize& size, const auto& paint) {
    const qreal scale = qGuiApp->devicePixelRatio();
    QPixmap picture(size * scale);
    picture.setDevicePixelRatio(scale);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    paint(painter);
    painter.end();
    return picture;
}

}  // namespace gui
