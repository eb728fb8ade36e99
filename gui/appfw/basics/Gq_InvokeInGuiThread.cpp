#include "gui/appfw/basics/Gq_InvokeInGuiThread.h"

#include <chrono>
#include <future>
#include <memory>

#include "gui/appfw/Gq_Application.h"

// One invocation, shared by the two threads. Whichever lets go of it last ends it.
class Gq_InvokeInGuiThread::Call {
public:
    Call(Gq_InvokeInGuiThread& invoker, bool endsInvoker) : invoker_(invoker), endsInvoker_(endsInvoker) {
        if (endsInvoker_) ++invoker_.openCalls_;
    }
    Call(const Call&) = delete;
    ~Call() {
        if (endsInvoker_ && --invoker_.openCalls_ == 0) invoker_.doneWithBothThreads();
    }

    // The answer is ready when action() has run (true) or never will (false).
    static std::future<bool> start(const std::shared_ptr<Call>& call) {
        auto outcome = std::make_shared<Outcome>();
        std::future<bool> answer = outcome->promise.get_future();
        auto run = [call, outcome] {
            call->invoker_.action();
            outcome->hasRun = true;
        };
        if (!QCoreApplication::instance()) return answer;
        if (Gq_Application::isGuiThread()) {
            run();
        } else {
            outcome.reset();
            QMetaObject::invokeMethod(QCoreApplication::instance(), std::move(run), Qt::QueuedConnection);
        }
        return answer;
    }

private:
    // Answers when the queued function is destroyed, so also when the application ends without running it.
    struct Outcome {
        ~Outcome() { promise.set_value(hasRun); }

        std::promise<bool> promise;
        bool hasRun = false;
    };

    Gq_InvokeInGuiThread& invoker_;
    bool endsInvoker_;
};

void Gq_InvokeInGuiThread::invokeAndWaitToComplete() { invoke(kNoTimeLimit); }

void Gq_InvokeInGuiThread::invokeAndReturn() { Call::start(std::make_shared<Call>(*this, true)); }

bool Gq_InvokeInGuiThread::invoke(std::uint32_t milliseconds) {
    const bool limited = milliseconds != kNoTimeLimit;
    const auto call = std::make_shared<Call>(*this, limited);
    std::future<bool> hasRun = Call::start(call);
    if (limited && hasRun.wait_for(std::chrono::milliseconds(milliseconds)) != std::future_status::ready)
        return false;
    return hasRun.get();
}

bool Gq_InvokeInGuiThread::invokeInGuiThread(QObject* target, const char* slot, std::uint32_t milliseconds) {
    if (!QCoreApplication::instance()) return false;
    auto* const invoker = new Gq_InvokeSlotInGui(target, slot);
    if (milliseconds == 0) {
        invoker->invokeAndReturn();
        return true;
    }
    const bool hasRun = invoker->invoke(milliseconds);
    if (milliseconds == kNoTimeLimit) invoker->doneWithBothThreads();
    return hasRun;
}

Gq_InvokeSlotInGui::Gq_InvokeSlotInGui(QObject* target, const char* slot) : target_(target), slot_(slot) {}

void Gq_InvokeSlotInGui::action() {
    if (!target_) return;
    const auto connection = connect(this, "2guiAction()", target_, slot_, Qt::DirectConnection);
    emit guiAction();
    disconnect(connection);
}

// Not later: the application ends the calls that it leaves behind under a lock which deleteLater() needs.
void Gq_InvokeSlotInGui::doneWithBothThreads() { delete this; }
