#pragma once

struct _XDisplay;

// What Qt can't tell an X server about a window. The server's headers don't get on with Qt's, so they stay
// behind this one.
namespace gui::x11 {

// Lets the server itself paint a window, also while the program handles no events. The pixels are 32 bits
// wide, blue in the lowest byte. Nothing happens on a screen that stores them otherwise.
void setBackground(_XDisplay* display, unsigned long window, const unsigned char* pixels, int width,
                   int height);

}  // namespace gui::x11
