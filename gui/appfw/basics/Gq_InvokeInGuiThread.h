#pragma once

#include <QObject>
#include <QPointer>
#include <atomic>
#include <cstdint>

#include "platform/Export.h"

// Lets any thread run code in the GUI thread, which owns all widgets: derive, and put the code in action().
// On the GUI thread itself action() runs at once; without an application object it doesn't run.
//
// A thread that the GUI thread waits for must not wait here in turn. Nor must a function that takes messages,
// such as the engine's: it calls invokeAndReturn().
class DORVEL_API Gq_InvokeInGuiThread {
public:
    static constexpr std::uint32_t kNoTimeLimit = 0xFFFFFFFF;

    Gq_InvokeInGuiThread() = default;
    virtual ~Gq_InvokeInGuiThread() = default;

    // Returns when action() has run. The object stays the caller's.
    virtual void invokeAndWaitToComplete();
    // Doesn't wait. The caller must not delete the object: it ends in doneWithBothThreads().
    virtual void invokeAndReturn();
    // False when action() hasn't run in time; it still runs later. The object ends as with
    // invokeAndReturn(), unless the time is kNoTimeLimit.
    virtual bool invoke(std::uint32_t milliseconds);
    // Called once, by either thread, when neither needs the object any more: the place for `delete this`.
    // With deleteLater() the program can hang at its end.
    virtual void doneWithBothThreads() {}
    virtual void action() = 0;

    // Calls `slot`, written with SLOT() and without parameters, if the target still exists by then.
    // A time of 0 doesn't wait and answers true.
    static bool invokeInGuiThread(QObject* target, const char* slot, std::uint32_t milliseconds);

private:
    class Call;
    std::atomic<int> openCalls_ = 0;
};

// Calls a slot in the GUI thread. Made with new; deletes itself in doneWithBothThreads().
class DORVEL_API Gq_InvokeSlotInGui : public QObject, public Gq_InvokeInGuiThread {
    Q_OBJECT

public:
    Gq_InvokeSlotInGui(QObject* target, const char* slot);

    void action() override;
    void doneWithBothThreads() override;

signals:
    void guiAction();

private:
    QPointer<QObject> target_;
    QByteArray slot_;
};
