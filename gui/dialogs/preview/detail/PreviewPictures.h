#pragma once

#include <QCursor>
#include <QIcon>

namespace gui {

// A magnifying glass with a plus, or with a minus.
QCursor zoomCursor(bool zoomsIn);
// An upright page that turns into a lying one.
QIcon pageOrientationIcon();

}  // namespace gui
