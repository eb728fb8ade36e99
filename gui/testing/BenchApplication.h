#pragma once

#include <QApplication>

namespace gui::test {

// Makes an application on the offscreen platform, once; it lives until the benchmark's process ends.
inline void startBenchApplication() {
    if (qApp) return;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString&) {});
    static char program[] = "Benchmark";
    static char* argv[] = {program, nullptr};
    static int argc = 1;
    new QApplication(argc, argv);
}

}  // namespace gui::test
