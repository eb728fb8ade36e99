/*
 * Times how long a Gq_BigTable takes to show, paint, resize and sort its rows. The benchmarks
 * share one set of texts, which the first call of texts() builds and which also starts the
 * application. So whatever makes a widget calls texts() first, and outside its timed loop. The
 * table's records are plain pointers to those texts, so getText costs next to nothing. The
 * benchmarks whose names begin with yardstick give the times that the others are held against.
 */
#include "gui/table/Gq_BigTable.h"

#include <benchmark/benchmark.h>

#include <QRandomGenerator>
#include <QTableView>
#include <algorithm>

#include "gui/appfw/basics/Gq_String.h"
#include "gui/testing/BenchApplication.h"

// A million rows of eight columns, beside Qt's table view and the library's sort on the same texts.
namespace {

constexpr int kRows = 1'000'000;
constexpr int kColumns = 8;
constexpr QSize kWindow(800, 700);

struct Texts {
    Texts() {
        gui::test::startBenchApplication();
        // A fixed seed, so that every run paints and sorts the same texts.
        QRandomGenerator random(1);
        for (QString& text : all) {
            text = QString("part%1").arg(random.bounded(kRows));
            // The pointers stay good because `all` has its full size from the start and never
            // grows.
            records.push_back(&text);
        }
    }
    std::vector<QString> all = std::vector<QString>(kRows);
    Gq_BigTable::RowVector records;
};

const Texts& texts() {
    static const Texts made;
    return made;
}

struct QtModel : QAbstractTableModel {
    int rowCount(const QModelIndex&) const override { return kRows; }
    int columnCount(const QModelIndex&) const override { return kColumns; }
    QVariant data(const QModelIndex& index, int role) const override {
        return role == Qt::DisplayRole ? texts().all[index.row()] : QVariant();
    }
};

struct Table : Gq_BigTable {
    Table() {
        setNumColumns(kColumns);
        setRowVector(texts().records);
        resize(kWindow);
        show();
        QCoreApplication::processEvents();
        repaint();
    }
    QString getText(void* record, int) const override { return *static_cast<QString*>(record); }
};

void yardstickQTableView(benchmark::State& state) {
    texts();
    QtModel model;
    for (auto _ : state) {
        QTableView view;
        view.setModel(&model);
        view.resize(kWindow);
        view.show();
        QCoreApplication::processEvents();
        view.repaint();
    }
}
BENCHMARK(yardstickQTableView)->Unit(benchmark::kMillisecond);

void SetAndShowRows(benchmark::State& state) {
    texts();
    for (auto _ : state) const Table table;
}
BENCHMARK(SetAndShowRows)->Unit(benchmark::kMillisecond);

// Every `stride`-th row is a range of the selection.
void paint(benchmark::State& state, int row, int stride) {
    texts();
    Table table;
    Gq_BigTable::RowVector selected;
    // A stride of 0 selects nothing; 2 selects rows 0, 2, 4 and so on, 500,000 in all, with no two
    // of them adjacent.
    for (int each = 0; stride > 0 && each < kRows; each += stride) selected.push_back(texts().records[each]);
    table.setSelectedRows(selected);
    table.ensureCellVisible(row, 0);
    // Leaves the first painting after the scroll out of the measured time.
    table.repaint();
    for (auto _ : state) table.repaint();
}

void yardstickPaintAtTheTop(benchmark::State& state) { paint(state, 0, 0); }
BENCHMARK(yardstickPaintAtTheTop)->Unit(benchmark::kMillisecond);

void PaintAtTheEnd(benchmark::State& state) { paint(state, kRows - 1, 0); }
BENCHMARK(PaintAtTheEnd)->Unit(benchmark::kMillisecond);

void PaintWithEveryOtherRowSelected(benchmark::State& state) { paint(state, kRows / 2, 2); }
BENCHMARK(PaintWithEveryOtherRowSelected)->Unit(benchmark::kMillisecond)->Iterations(200);

void setHeights(benchmark::State& state, bool isShown) {
    texts();
    Table table;
    Gq_BigTable hidden;
    hidden.setNumRows(kRows);
    Gq_BigTable& changed = isShown ? table : hidden;
    int height = 30;
    for (auto _ : state) {
        // Goes from 30 to 31 and back, so that no call sets the height that a row already has.
        height = 61 - height;
        for (int row = 0; row < 1000; ++row) changed.setRowHeight(row * (kRows / 1000), height);
    }
}

void yardstickSetRowHeightsUnseen(benchmark::State& state) { setHeights(state, false); }
BENCHMARK(yardstickSetRowHeightsUnseen)->Unit(benchmark::kMillisecond);

void SetRowHeights(benchmark::State& state) { setHeights(state, true); }
BENCHMARK(SetRowHeights)->Unit(benchmark::kMillisecond);

void yardstickStableSort(benchmark::State& state) {
    for (auto _ : state) {
        // Sorting leaves the keys in order, so each round needs fresh ones; making them isn't
        // timed.
        state.PauseTiming();
        std::vector<Port::StringBase<char>> keys;
        for (const QString& text : texts().all) keys.push_back(Gq_String::convert(text));
        state.ResumeTiming();
        std::stable_sort(keys.begin(), keys.end(), [](const auto& a, const auto& b) {
            return a.Compare(b, Port::StringCompare::NaturalIgnoreCase) < 0;
        });
    }
}
BENCHMARK(yardstickStableSort)->Unit(benchmark::kMillisecond)->Iterations(1);

void SortByText(benchmark::State& state) {
    texts();
    Table table;
    for (auto _ : state) table.sortColumn(0, true);
}
// One iteration, because a second sortColumn would find column 0 sorted and only reverse the rows.
BENCHMARK(SortByText)->Unit(benchmark::kMillisecond)->Iterations(1);

}  // namespace
