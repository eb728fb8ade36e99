#include "gui/appfw/detail/XWindow.h"

#include <X11/Xlib.h>
#include <X11/Xutil.h>

namespace gui::x11 {

void setBackground(Display* display, unsigned long window, const unsigned char* pixels, int width,
                   int height) {
    XWindowAttributes attributes;
    if (!XGetWindowAttributes(display, window, &attributes) || attributes.depth < 24 ||
        attributes.visual->red_mask != 0xFF0000 || attributes.visual->blue_mask != 0xFF)
        return;
    XImage image{};
    image.width = width;
    image.height = height;
    image.format = ZPixmap;
    image.data = reinterpret_cast<char*>(const_cast<unsigned char*>(pixels));
    image.byte_order = LSBFirst;
    image.bitmap_bit_order = LSBFirst;
    image.bitmap_unit = image.bitmap_pad = image.bits_per_pixel = 32;
    image.depth = attributes.depth;
    if (!XInitImage(&image)) return;

    const Pixmap picture = XCreatePixmap(display, window, width, height, attributes.depth);
    const GC context = XCreateGC(display, picture, 0, nullptr);
    XPutImage(display, picture, context, &image, 0, 0, 0, 0, width, height);
    XSetWindowBackgroundPixmap(display, window, picture);
    XFreeGC(display, context);
    XFreePixmap(display, picture);
    XFlush(display);
}

}  // namespace gui::x11
