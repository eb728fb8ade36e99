#pragma once

namespace gui {

// True while the user is asked about modified documents, and while they are saved for that.
inline bool isAskingAboutChanges = false;

}  // namespace gui
