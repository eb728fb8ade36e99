#include "gui/appfw/basics/Gq_Notifier.h"

#include <QCoreApplication>
#include <QPointer>
#include <QScopeGuard>
#include <mutex>
#include <unordered_set>

#include "gui/appfw/basics/Gq_Initializable.h"
#include "gui/appfw/basics/Gq_SignalSlot.h"

namespace {

struct InitializeEvent : QEvent {
    static constexpr Type kType = User;
    explicit InitializeEvent(Gq_Initializable* pending) : QEvent(kType), object(pending) {}

    Gq_Initializable* object;
};

struct SlotCallEvent : QEvent {
    static constexpr Type kType = static_cast<Type>(User + 1);
    SlotCallEvent(QObject* receiver, int index, int value)
        : QEvent(kType), object(receiver), slot(index), argument(value) {}

    QPointer<QObject> object;
    int slot;
    int argument;
};

// The objects that still wait for their initialize().
class PendingObjects {
public:
    void add(Gq_Initializable* object) {
        const std::lock_guard guard(lock_);
        objects_.insert(object);
    }
    // False when the object wasn't waiting.
    bool take(Gq_Initializable* object) {
        const std::lock_guard guard(lock_);
        return objects_.erase(object) != 0;
    }

private:
    std::mutex lock_;
    std::unordered_set<Gq_Initializable*> objects_;
};

PendingObjects& pending() {
    static auto* const objects = new PendingObjects;
    return *objects;
}

}  // namespace

Gq_Notifier::Gq_Notifier() { moveToThread(QCoreApplication::instance()->thread()); }

Gq_Notifier* Gq_Notifier::getInstance() {
    static auto* const instance = new Gq_Notifier;
    return instance;
}

void Gq_Notifier::appendSlotCall(QObject* object, const char* slot, int argument) {
    const int index = Gq_SignalSlot::getSlotId(object, slot);
    if (index < 0 || !QCoreApplication::instance()) return;
    QCoreApplication::postEvent(getInstance(), new SlotCallEvent(object, index, argument));
}

void Gq_Notifier::appendInitializeCall(Gq_Initializable* object) {
    if (!QCoreApplication::instance()) return;
    pending().add(object);
    QCoreApplication::postEvent(getInstance(), new InitializeEvent(object));
}

void Gq_Notifier::removeInitializeCall(Gq_Initializable* object) { pending().take(object); }

void Gq_Notifier::ensureInitializedNow(Gq_Initializable* object) {
    if (!pending().take(object)) return;
    Gq_Notifier& notifier = *getInstance();
    ++notifier.runningInitializations_;
    const auto afterwards = qScopeGuard([&] {
        if (--notifier.runningInitializations_ > 0) return;
        for (Gq_Initializable* waiting : std::exchange(notifier.postponed_, {}))
            QCoreApplication::postEvent(&notifier, new InitializeEvent(waiting));
    });
    object->initialize();
}

void Gq_Notifier::customEvent(QEvent* event) {
    if (const auto* initialize = dynamic_cast<InitializeEvent*>(event)) {
        // One that handles events, as a question to the user does, must still be done before the next begins.
        if (runningInitializations_ > 0) return postponed_.append(initialize->object);
        ensureInitializedNow(initialize->object);
    } else if (const auto* call = dynamic_cast<SlotCallEvent*>(event)) {
        Gq_SignalSlot::callSlot(call->object, call->slot, call->argument);
    }
}
