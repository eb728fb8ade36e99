#pragma once

#include <QString>

#include "foundation/portability/files/Port_Version.h"
#include "gui/appfw/basics/Gq_String.h"

// What the splash screen and the about box tell of the release, as rich text.
namespace gui {

// Empty when the installation names none.
inline QString releaseVersion() {
    return Gq_String::convert(Port::Version::getValue("version")).toHtmlEscaped();
}

inline QString copyrightNotice() { return Port::Version::getCopyright(); }

// Gives "All rights reserved" a line of its own.
inline QString brokenBeforeRights(QString notice) {
    const qsizetype rights = notice.indexOf("All");
    return rights > 0 ? notice.insert(rights, "<br>") : notice;
}

}  // namespace gui
