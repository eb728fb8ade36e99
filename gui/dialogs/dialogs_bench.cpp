// Dialogs with much in them.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <QListWidget>
#include <QTemporaryFile>

#include "gui/appfw/help/Gq_HelpManager.h"
#include "gui/dialogs/Gq_QueryListDialog.h"
#include "gui/dialogs/preview/Gq_PrintPreviewDialog.h"
#include "gui/testing/BenchApplication.h"

namespace {

constexpr int kEntries = 10'000;

double megabytesInUse() { return static_cast<double>(mallinfo2().uordblks + mallinfo2().hblkhd) / 1e6; }

// Opens a preview, looks at the first and the last page, and closes it.
void preview(benchmark::State& state, int pages) {
    gui::test::startBenchApplication();
    QPrinter printer;
    for (auto _ : state) {
        const double before = megabytesInUse();
        Gq_PrintPreviewDialog dialog(&printer, pages);
        QObject::connect(&dialog, &Gq_PrintPreviewDialog::printPage, [](int index, QPainter* painter) {
            painter->drawText(99, 99, QString::number(index));
        });
        dialog.show();
        dialog.grab();
        dialog.onLastPage();
        dialog.grab();
        state.counters["MB"] = megabytesInUse() - before;
    }
}

void yardstickPreviewOf10Pages(benchmark::State& state) { preview(state, 10); }
BENCHMARK(yardstickPreviewOf10Pages)->Unit(benchmark::kMillisecond);

void PreviewOf10000Pages(benchmark::State& state) { preview(state, 10'000); }
BENCHMARK(PreviewOf10000Pages)->Unit(benchmark::kMillisecond);

void fillAndShow(auto& list) {
    for (int entry = 0; entry < kEntries; ++entry) list.addItem(QString::number(entry));
    list.show();
    list.grab();
}

void yardstickQListWidgetOf10000(benchmark::State& state) {
    gui::test::startBenchApplication();
    for (auto _ : state) {
        QListWidget list;
        fillAndShow(list);
    }
}
BENCHMARK(yardstickQListWidgetOf10000)->Unit(benchmark::kMillisecond);

void QueryListOf10000(benchmark::State& state, Gq_QueryListDialog::ListType type) {
    gui::test::startBenchApplication();
    for (auto _ : state) {
        Gq_QueryListDialog dialog(type);
        fillAndShow(dialog);
    }
}
BENCHMARK_CAPTURE(QueryListOf10000, box, Gq_QueryListDialog::ListBox)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(QueryListOf10000, view, Gq_QueryListDialog::ListView)->Unit(benchmark::kMillisecond);

QByteArray helpMap() {
    QByteArray text;
    for (int entry = 0; entry < kEntries; ++entry)
        text +=
            "[topic number " + QByteArray::number(entry) + "]\nfile = manual.html#place\ntitle = A place\n";
    return text;
}

void yardstickLinesIntoAMap(benchmark::State& state) {
    const QByteArray text = helpMap();
    for (auto _ : state) {
        QMap<QByteArray, int> lines;
        for (const QByteArray& line : text.split('\n')) ++lines[line];
    }
}
BENCHMARK(yardstickLinesIntoAMap)->Unit(benchmark::kMillisecond);

// A map is read once, so each round needs a file of its own.
void HelpMapOf10000(benchmark::State& state) {
    const QByteArray text = helpMap();
    for (auto _ : state) {
        QTemporaryFile file;
        if (!file.open() || file.write(text) < 0 || !file.flush() ||
            !Gq_HelpManager::getInstance()->isHelpTopicAvailable(file.fileName(), "number 9999"))
            state.SkipWithError("the map was not read");
    }
}
BENCHMARK(HelpMapOf10000)->Unit(benchmark::kMillisecond);

}  // namespace
