#include "gui/appfw/detail/Closing.h"

#include <QAbstractEventDispatcher>
#include <QCoreApplication>
#include <QEvent>
#include <QLibrary>
#include <QThread>
#include <algorithm>
#include <limits>
#include <utility>

namespace gui {
namespace {

constexpr int kNotClosing = std::numeric_limits<int>::max();
constexpr int kOfDocuments = std::numeric_limits<int>::min();

// How deep inside event loops the outermost closing is. What comes from deeper isn't its own; while documents
// are being saved, nothing is.
int closingDepth = kNotClosing;
bool quitsAfterwards = false;

// Always 0 where Qt doesn't stand on GLib.
int loopsOfGLib() {
    static const auto count = reinterpret_cast<int (*)()>(QLibrary::resolve("glib-2.0", 0, "g_main_depth"));
    return count ? count() : 0;
}

// How many event loops are at work inside each other. Qt doesn't count processEvents() and the desktop's own
// dialogs, but GLib does.
int loopDepth() { return QThread::currentThread()->loopLevel() + loopsOfGLib(); }

// Without GLib nobody counts a processEvents(), nor tells when it ends. So all that follows is taken for a
// part of it.
void noticeEventLoop() {
    if (loopsOfGLib() == 0) closingDepth = std::min(closingDepth, loopDepth() - 1);
}

}  // namespace

Closing::Closing(What what) : outerDepth_(closingDepth) {
    closingDepth = std::min(closingDepth, what == kDocuments ? kOfDocuments : loopDepth());
    // Before events are handled, one of these is emitted.
    for (const auto begins : {&QAbstractEventDispatcher::awake, &QAbstractEventDispatcher::aboutToBlock})
        QObject::connect(QAbstractEventDispatcher::instance(), begins, &context_, noticeEventLoop);
}

Closing::~Closing() {
    if (takeQuit()) QMetaObject::invokeMethod(qApp, &QCoreApplication::quit, Qt::QueuedConnection);
    closingDepth = outerDepth_;
}

bool Closing::isUnderWay() { return closingDepth != kNotClosing; }
bool Closing::isOfDocuments() { return closingDepth == kOfDocuments; }

// Qt would end what the closing asks or waits for as if the user had cancelled it. Only what the closing
// itself calls comes from no event loop inside it; and quit() posts no event, as Qt does after the last
// window.
bool Closing::postpones(const QEvent& event) {
    if (event.type() != QEvent::Quit || !isUnderWay()) return false;
    const bool isOwn = loopDepth() <= closingDepth && event.spontaneous();
    quitsAfterwards |= !isOwn;
    return !isOwn;
}

bool Closing::takeQuit() { return outerDepth_ == kNotClosing && std::exchange(quitsAfterwards, false); }

}  // namespace gui
