#pragma once

#include <QString>

#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

// Converts between Qt's texts and the system's 8-bit ones, which are UTF-8 whatever the locale.
class DORVEL_API Gq_String {
public:
    static Port::StringBase<char> convert(const QString& text);
    // A byte that is no UTF-8 becomes the character of the same value.
    static QString convert(const Port::StringBase<char>& text);
};

namespace gui {

// Gq_String::convert for a C text; null is the empty text.
DORVEL_API QString toQString(const char* text);

// What to hand to a box, label or tip that guesses at markup, so that it shows `text` as it stands.
DORVEL_API QString shownAsText(const QString& text);

}  // namespace gui
