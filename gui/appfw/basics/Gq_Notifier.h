#pragma once

#include <QObject>

#include "platform/Export.h"

class Gq_Initializable;

// Runs calls a little later, from the event loop of the GUI thread and in the order in which they were
// queued. Without an application object nothing is queued.
class DORVEL_API Gq_Notifier : public QObject {
    Q_OBJECT

public:
    // Queues a call of `slot`, written with SLOT(). Nothing is called when the object has no such slot,
    // or has been destroyed by then.
    static void appendSlotCall(QObject* object, const char* slot, int argument);

    QObject* qObject() { return this; }

protected:
    friend class Gq_Initializable;
    static void appendInitializeCall(Gq_Initializable* object);
    static void removeInitializeCall(Gq_Initializable* object);
    static void ensureInitializedNow(Gq_Initializable* object);

private:
    Gq_Notifier();
    ~Gq_Notifier() override = default;

    static Gq_Notifier* getInstance();
    void customEvent(QEvent* event) override;

    int runningInitializations_ = 0;
    QList<Gq_Initializable*> postponed_;
};
