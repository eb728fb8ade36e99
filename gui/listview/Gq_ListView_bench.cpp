/*
 * Times how long a Gq_ListView takes to bind, show, open and paint a large tree, and to paint rows
 * whose text is cut off, with Qt's own tree widgets doing comparable work as yardsticks. The large
 * tree is one TreeModel that nodes() shares among the benchmarks; QtModel adapts it for QTreeView.
 * The paint benchmarks set up their view before the timed loop, while the binding ones create and
 * destroy a view inside it.
 */
#include "gui/listview/Gq_ListView.h"

#include <benchmark/benchmark.h>

#include <QScrollBar>
#include <QTreeWidget>

#include "gui/listview/testing/TreeModel.h"
#include "gui/testing/BenchApplication.h"

// 100,000 items, a thousand parents with 99 children each, beside Qt's tree view on the same nodes.
namespace {

using gui::test::TreeModel;

constexpr int kParents = 1000;
constexpr int kChildren = 99;
constexpr QSize kWindow(600, 700);

TreeModel& nodes() {
    gui::test::startBenchApplication();
    // Built once and never deleted, so static destruction at exit doesn't touch it.
    static TreeModel& model =
        *new TreeModel(("parent " + QString(".child ").repeated(kChildren)).repeated(kParents));
    return model;
}

// The internal id is the node's row in the whole tree.
class QtModel : public QAbstractItemModel {
public:
    QModelIndex index(int row, int column, const QModelIndex& parent) const override {
        // Parent 1 has id 100, so its child in row 2 gets 100 + 1 + 2 = 103; the parent in row 3
        // gets 300.
        return createIndex(row, column, parent.isValid() ? parent.internalId() + 1 + row : row * kFamily);
    }
    QModelIndex parent(const QModelIndex& child) const override {
        const int family = child.internalId() / kFamily;
        // Id 103 gives family 1 and remainder 3, so its parent is row 1 with id 100; remainder 0
        // marks a top-level node.
        return child.internalId() % kFamily == 0 ? QModelIndex() : createIndex(family, 0, family * kFamily);
    }
    int rowCount(const QModelIndex& parent) const override {
        if (!parent.isValid()) return kParents;
        return parent.internalId() % kFamily == 0 ? kChildren : 0;
    }
    int columnCount(const QModelIndex&) const override { return 2; }
    QVariant data(const QModelIndex& index, int role) const override {
        return nodes_.data(nodes_.index(index.internalId(), index.column(), {}), role);
    }

private:
    static constexpr quintptr kFamily = kChildren + 1;
    const TreeModel& nodes_ = nodes();
};

void showOpened(Gq_ListView& view) {
    view.setSorting(-1);
    view.setModel(&nodes());
    view.resize(kWindow);
    view.show();
    // Opens the parents one at a time, where the yardstick calls expandAll().
    for (Gq_ListViewItem* parent = view.firstChild(); parent; parent = parent->nextSibling())
        parent->setOpen(true);
    // Lets the pending layout and show events run, so that their cost falls inside the timed loop
    // of BindShowAndOpen.
    QCoreApplication::processEvents();
    view.viewport()->repaint();
}

void yardstickQTreeView(benchmark::State& state) {
    QtModel model;
    for (auto _ : state) {
        QTreeView view;
        view.setModel(&model);
        view.resize(kWindow);
        view.show();
        view.expandAll();
        QCoreApplication::processEvents();
        view.viewport()->repaint();
    }
}
BENCHMARK(yardstickQTreeView)->Unit(benchmark::kMillisecond);

void BindShowAndOpen(benchmark::State& state) {
    // Starts the application, which must exist before a widget does, and builds the model outside
    // the timing.
    nodes();
    for (auto _ : state) {
        Gq_ListView view;
        showOpened(view);
    }
}
BENCHMARK(BindShowAndOpen)->Unit(benchmark::kMillisecond);

void paint(benchmark::State& state, bool atEnd, bool selected) {
    nodes();
    Gq_ListView view;
    view.setSelectionMode(Gq_ListView::Extended);
    showOpened(view);
    view.selectAll(selected);
    if (atEnd) view.ensureItemVisible(view.lastItem());
    // Gets pending work out of the way first, so that the loop times repaints alone.
    QCoreApplication::processEvents();
    for (auto _ : state) view.viewport()->repaint();
}

void yardstickPaintAtTheTop(benchmark::State& state) { paint(state, false, false); }
BENCHMARK(yardstickPaintAtTheTop)->Unit(benchmark::kMillisecond);

void PaintAtTheEnd(benchmark::State& state) { paint(state, true, false); }
BENCHMARK(PaintAtTheEnd)->Unit(benchmark::kMillisecond);

void PaintWithAllSelected(benchmark::State& state) { paint(state, true, true); }
BENCHMARK(PaintWithAllSelected)->Unit(benchmark::kMillisecond);

// Lines of which a wide column shows a part.
constexpr int kLines = 40;
constexpr int kWideColumn = 580;
// 960 characters without a space, since spaces separate the nodes in a TreeModel's text.
const QString kLongLine = QString("a_line_of_a_log_").repeated(60);

void yardstickPaintCutLinesInQTreeWidget(benchmark::State& state) {
    gui::test::startBenchApplication();
    QTreeWidget view;
    // Spares Qt from measuring each row's height.
    view.setUniformRowHeights(true);
    for (int line = 0; line < kLines; ++line) new QTreeWidgetItem(&view, {kLongLine});
    view.resize(kWindow);
    view.show();
    view.setColumnWidth(0, kWideColumn);
    QCoreApplication::processEvents();
    for (auto _ : state) view.viewport()->repaint();
}
BENCHMARK(yardstickPaintCutLinesInQTreeWidget)->Unit(benchmark::kMillisecond);

void PaintCutLines(benchmark::State& state) {
    gui::test::startBenchApplication();
    TreeModel model((kLongLine + ' ').repeated(kLines));
    Gq_ListView view;
    view.setModel(&model);
    view.resize(kWindow);
    view.show();
    view.header()->resizeSection(0, kWideColumn);
    QCoreApplication::processEvents();
    for (auto _ : state) view.viewport()->repaint();
}
BENCHMARK(PaintCutLines)->Unit(benchmark::kMillisecond);

}  // namespace
