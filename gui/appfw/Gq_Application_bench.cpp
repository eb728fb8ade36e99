// What the toolkit adds to each event, and to a call into the GUI thread.
#include "gui/appfw/Gq_Application.h"

#include <benchmark/benchmark.h>

#include <QWidget>
#include <thread>

#include "gui/appfw/basics/Gq_InvokeInGuiThread.h"
#include "gui/appfw/commands/Gq_CmdManager.h"
#include "gui/appfw/keyboard/Gq_KeyboardStateStatusPane.h"

namespace {

// Replaces the application of the process, unless it is of this class.
template <class Application>
void useApplication() {
    static char program[] = "Benchmark";
    static char* argv[] = {program, nullptr};
    static int argc = 1;
    if (qApp && qApp->metaObject() == &Application::staticMetaObject) return;
    delete qApp;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString&) {});
    new Application(argc, argv);
}

void sendEvents(benchmark::State& state) {
    QWidget receiver;
    QEvent event(QEvent::User);
    for (auto _ : state) QApplication::sendEvent(&receiver, &event);
}

void yardstickEventUnderQApplication(benchmark::State& state) {
    useApplication<QApplication>();
    sendEvents(state);
}
BENCHMARK(yardstickEventUnderQApplication);

void Event(benchmark::State& state) {
    useApplication<Gq_Application>();
    Gq_Application::getInstance()->ensureInitializedNow();
    sendEvents(state);
}
BENCHMARK(Event);

void EventWithStatusPanes(benchmark::State& state) {
    useApplication<Gq_Application>();
    Gq_CmdManager::getInstance();
    const Gq_TextEditInsertModeStatusPane pane;
    sendEvents(state);
}
BENCHMARK(EventWithStatusPanes);

// The measuring loop runs in a worker, while this thread serves it.
void callFromWorker(benchmark::State& state, const auto& call) {
    useApplication<Gq_Application>();
    QEventLoop loop;
    const std::jthread worker([&] {
        for (auto _ : state) call();
        QMetaObject::invokeMethod(&loop, &QEventLoop::quit, Qt::QueuedConnection);
    });
    loop.exec();
}

void yardstickBlockingQueuedCall(benchmark::State& state) {
    callFromWorker(state, [] {
        QMetaObject::invokeMethod(
            qApp, [] {}, Qt::BlockingQueuedConnection);
    });
}
BENCHMARK(yardstickBlockingQueuedCall)->UseRealTime();

void InvokeInGuiThread(benchmark::State& state) {
    struct : Gq_InvokeInGuiThread {
        void action() override {}
    } nothing;
    callFromWorker(state, [&] { nothing.invokeAndWaitToComplete(); });
}
BENCHMARK(InvokeInGuiThread)->UseRealTime();

}  // namespace
