#include "gui/appfw/keyboard/Gq_KeyboardMonitor.h"

#include <QKeyEvent>
#include <algorithm>

#include "gui/appfw/basics/Gq_Notifier.h"
#include "gui/appfw/detail/XDisplay.h"
#include "gui/appfw/keyboard/detail/KeyTable.h"
#include "gui/appfw/keyboard/detail/XKeyboard.h"

namespace {

struct LockKey {
    int key;
    Gq_KeyboardMonitor::State state;
    const char* indicator;  // null: X's usual key map never locks it
};
constexpr LockKey kLockKeys[] = {
    {Qt::Key_CapsLock, Gq_KeyboardMonitor::CapsLock, "Caps Lock"},
    {Qt::Key_NumLock, Gq_KeyboardMonitor::NumLock, "Num Lock"},
    {Qt::Key_ScrollLock, Gq_KeyboardMonitor::ScrollLock, nullptr},
};

Gq_KeyboardMonitor* theMonitor = nullptr;

bool isKeptByX(const LockKey& lock) { return lock.indicator && gui::x11::display(); }

template <class Rows>
const auto* findRow(const Rows& rows, const auto& value, auto column) {
    const auto row = std::ranges::find(rows, value, column);
    return row == std::ranges::end(rows) ? nullptr : &*row;
}

}  // namespace

Gq_KeyboardMonitor::Gq_KeyboardMonitor() : QObject(QCoreApplication::instance()) {
    setObjectName("Gq_KeyboardMonitor");
    if (!theMonitor) theMonitor = this;
    if (parent()) parent()->installEventFilter(this);
}

Gq_KeyboardMonitor::~Gq_KeyboardMonitor() {
    if (theMonitor == this) theMonitor = nullptr;
}

Gq_KeyboardMonitor* Gq_KeyboardMonitor::getInstance() {
    return theMonitor ? theMonitor : new Gq_KeyboardMonitor;
}

bool Gq_KeyboardMonitor::isStateEnabled(State state) const {
    const LockKey* lock = findRow(kLockKeys, state, &LockKey::state);
    if (lock && isKeptByX(*lock)) return gui::x11::isIndicatorOn(gui::x11::display(), lock->indicator);
    return countedOn_.contains(state);
}

bool Gq_KeyboardMonitor::isKeyPressedAsync(Qt::Key key) {
    const gui::KeyRow* row = findRow(gui::keyTable(), int{key}, &gui::KeyRow::code);
    if (!row || row->keySymbols.front() == 0) return false;
    if (!gui::x11::display()) return getInstance()->isKeyPressed(key);
    return std::ranges::any_of(row->keySymbols, [](unsigned symbol) {
        return symbol != 0 && gui::x11::isKeyDown(gui::x11::display(), symbol);
    });
}

QString Gq_KeyboardMonitor::getKeyName(Qt::Key key) {
    const gui::KeyRow* row = findRow(gui::keyTable(), int{key}, &gui::KeyRow::code);
    return row ? row->name : QString();
}

Qt::Key Gq_KeyboardMonitor::getKey(const QString& name) {
    const gui::KeyRow* row =
        findRow(gui::keyTable(), name, [](const gui::KeyRow& key) { return QString(key.name); });
    return row ? static_cast<Qt::Key>(row->code) : Qt::Key_unknown;
}

bool Gq_KeyboardMonitor::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease) {
        const auto& key = static_cast<const QKeyEvent&>(*event);
        if (!key.isAutoRepeat()) noteKey(key.key(), event->type() == QEvent::KeyPress);
    }
    return false;
}

// One key event comes for the window, the widget and each parent that ignores it; only the first changes the
// set.
void Gq_KeyboardMonitor::noteKey(int key, bool isPress) {
    if (pressed_.contains(key) == isPress) return;
    if (isPress) {
        pressed_.insert(key);
    } else {
        pressed_.remove(key);
    }

    const LockKey* lock = findRow(kLockKeys, key, &LockKey::key);
    // X switches a lock off only when its key comes up.
    if (!lock || isPress == isKeptByX(*lock)) return;
    if (!countedOn_.remove(lock->state)) countedOn_.insert(lock->state);
    Gq_Notifier::appendSlotCall(this, SLOT(onStateChange(int)), lock->state);
}
