#pragma once

struct _XDisplay;

// What only the X server knows of the keyboard. Its headers don't get on with Qt's, so they stay behind this
// one.
namespace gui::x11 {

// `indicator` is a name such as "Caps Lock".
bool isIndicatorOn(_XDisplay* display, const char* indicator);
bool isKeyDown(_XDisplay* display, unsigned keySymbol);

}  // namespace gui::x11
