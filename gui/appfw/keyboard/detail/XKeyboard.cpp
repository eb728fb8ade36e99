#include "gui/appfw/keyboard/detail/XKeyboard.h"

#include <X11/XKBlib.h>
#include <X11/Xlib.h>

namespace gui::x11 {

bool isIndicatorOn(Display* display, const char* indicator) {
    const Atom name = XInternAtom(display, indicator, True);
    Bool isOn = False;
    return name != None && XkbGetNamedIndicator(display, name, nullptr, &isOn, nullptr, nullptr) && isOn;
}

bool isKeyDown(Display* display, unsigned keySymbol) {
    const KeyCode code = XKeysymToKeycode(display, keySymbol);
    char oneBitAKey[32];
    XQueryKeymap(display, oneBitAKey);
    return code != 0 && (oneBitAKey[code / 8] >> code % 8 & 1);
}

}  // namespace gui::x11
