#pragma once

#include <QGuiApplication>

namespace gui::x11 {

// Qt's own connection to the X server; null on other platforms.
inline _XDisplay* display() {
    if (!qGuiApp || QGuiApplication::platformName() != "xcb") return nullptr;
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    return x11 ? x11->display() : nullptr;
}

}  // namespace gui::x11
