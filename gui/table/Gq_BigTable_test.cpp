/*
 * Drives a shown Gq_BigTable through mouse, keys, drags and direct calls, and compares what comes
 * of it as short strings. The fixture's show() builds a table of three columns over records that
 * the fixture owns, and writes the table's signals to a log. play() turns a string of steps into
 * clicks and key presses; names(), ranges(), current() and takeLog() turn the state back into
 * text. The Table subclass also notes which records were asked for, released or dragged. One test
 * at the start needs no table and checks the selection's own bookkeeping.
 */
#include "gui/table/Gq_BigTable.h"

#include <QAbstractItemModelTester>
#include <QCheckBox>
#include <QClipboard>
#include <QComboBox>
#include <QHeaderView>
#include <QLineEdit>
#include <QMimeData>
#include <QRandomGenerator>
#include <QScrollBar>
#include <QShortcut>
#include <QTableView>
#include <QTest>
#include <QToolTip>
#include <set>

#include "gui/table/detail/CellSelection.h"
#include "gui/testing/GuiTest.h"

namespace {

using namespace gui::test;

// One row: a text for each column, and the state of the check box.
struct Record {
    QString texts[3];
    bool checked = false;
};

// Three columns: a text, a check box and a combo box.
struct Table : Gq_BigTable {
    using Gq_BigTable::getText;

    QString getText(void* record, int col) const override {
        // Every record that the table asks a text for is noted, so that tests can tell that rows
        // out of sight and empty rows are left alone.
        asked.insert(record);
        // The remainder keeps the index within the three texts when a test inserts columns: column
        // 3 shows the first text again.
        return static_cast<Record*>(record)->texts[col % 3];
    }
    void setText(void* record, int col, const QString& text) override {
        static_cast<Record*>(record)->texts[col % 3] = text;
        // Runs in the middle of a write, so that a test can change the table while an edit is
        // being accepted.
        if (onWrite) onWrite();
    }
    QVariant getAuxiliaryData(void* record, int, const QString& name) const override {
        // Data of other names, such as a pixmap, is answered with an invalid QVariant, which means
        // none.
        return name == "checkValue" ? static_cast<Record*>(record)->checked : QVariant();
    }
    void setAuxiliaryData(void* record, int, const QString&, const QVariant& value) override {
        static_cast<Record*>(record)->checked = value.toBool();
    }
    void releaseRowData(int row, void*) override { released << row; }
    void startDrag() override { ++drags; }

    mutable std::set<void*> asked;
    std::function<void()> onWrite;
    QList<int> released;
    int drags = 0;
};

class BigTable : public GuiTest {
protected:
    // "-" is an empty row.
    void show(const QString& names = "a b c d e f g h",
              Gq_BigTable::SelectionMode mode = Gq_BigTable::MultiRow) {
        // A second show() in the same test replaces the table but keeps the old records, so
        // records[0] stays the first record of the first call.
        table = std::make_unique<Table>();
        table->setSelectionMode(mode);
        table->setNumColumns(3);
        table->setColumnItem(1, new Gq_BigTableCheckColumnItem(table.get()));
        table->setColumnItem(2, new Gq_BigTableComboColumnItem(table.get(), {"x", "y"}));
        Gq_BigTable::RowVector rows;
        for (const QString& name : names.split(' ', Qt::SkipEmptyParts))
            rows.push_back(name == "-" ? nullptr : &records.emplace_back(Record{{name, "fit", "y"}}));
        table->setRowVector(rows);
        table->resize(400, 240);
        showActive(*table);

        listen(&Gq_BigTable::currentChanged, "current");
        listen(&Gq_BigTable::valueChanged, "value");
        listen(&Gq_BigTable::pressed, "pressed");
        listen(&Gq_BigTable::clicked, "clicked");
        listen(&Gq_BigTable::doubleClicked, "double");
        QObject::connect(table.get(), &Gq_BigTable::selectionChanged, [this] { log << "selection"; });
        QObject::connect(table.get(), &Gq_BigTable::sortAboutToStart, [this] { log << "sorting"; });
        QObject::connect(table.get(), &Gq_BigTable::sortFinished, [this] { log << "sorted"; });
        // Drops what showing the table has logged, so that a test starts with an empty log.
        log.clear();
    }

    template <class Signal>
    void listen(Signal signal, QString name) {
        QObject::connect(table.get(), signal, [=, this](int row, int col) {
            log << QString("%1 %2/%3").arg(name).arg(row).arg(col);
        });
    }
    // Empties the log as well, so each check sees only the signals since the one before.
    QString takeLog() { return std::exchange(log, {}).join(", "); }

    QString names() const {
        QStringList texts;
        for (int row = 0; row < table->getNumRows(); ++row)
            texts << (table->getRowData(row) ? table->getText(row, 0) : "-");
        return texts.join(' ');
    }
    // Each as top, left, bottom, right.
    QString ranges() const {
        QStringList texts;
        for (int index = 0; index < table->getNumSelectedCellRanges(); ++index) {
            const Gq_BigTableCellRange range = table->getSelectedCellRange(index);
            // The numbers stand without separators: "20-62" is row 2, column 0 to row 6, column 2,
            // and "80-132" ends at row 13, column 2.
            texts << QString::asprintf("%d%d-%d%d", range.topRow(), range.leftCol(), range.bottomRow(),
                                       range.rightCol());
        }
        return texts.join(' ');
    }
    QString current() const {
        return QString::asprintf("%d%d", table->getCurrentRow(), table->getCurrentColumn());
    }

    QWidget* viewport() const { return table->getScrollView()->viewport(); }
    QHeaderView& header() const { return child<QHeaderView>(*table, "right table header"); }
    // The middle of a cell in viewport coordinates. getCellGeometry counts from the top of the
    // contents, so the scrolled distance is taken off; the cell must be in sight for a click to
    // reach it.
    QPoint at(int row, int col) const {
        return table->getCellGeometry(row, col).center() -
               QPoint(0, table->getScrollView()->verticalScrollBar()->value());
    }
    void clickHeader(int col, Qt::KeyboardModifiers modifiers = {}) {
        QTest::mouseClick(header().viewport(), Qt::LeftButton, modifiers, {at(0, col).x(), 5});
    }
    // Keys by name, and clicks as row and column: "^21" with Control, "+21" with Shift.
    void play(const QString& steps) {
        for (const QString& step : steps.split(' ')) {
            // A step is a click if its last character but one is a digit, as in "21" or "^21";
            // "F2" and "Down" are keys. Clicks reach only rows 0 to 9.
            if (step.size() < 2 || !step[step.size() - 2].isDigit()) {
                press(*table, qPrintable(step));
                continue;
            }
            const auto modifiers = step[0] == '^'   ? Qt::ControlModifier
                                   : step[0] == '+' ? Qt::ShiftModifier
                                                    : Qt::NoModifier;
            QTest::mouseClick(viewport(), Qt::LeftButton, modifiers,
                              at(step.right(2).toInt() / 10, step.back().digitValue()));
        }
    }
    void type(const char* text) {
        // Looks up the focus for each letter, because the first one may open an editor that takes
        // the rest.
        for (const char* letter = text; *letter; ++letter) QTest::keyClick(table->focusWidget(), *letter);
    }

    // A deque, since the table keeps pointers to the records and adding one at the end must not
    // move the others. It is declared before the table and so outlives it.
    std::deque<Record> records;
    std::unique_ptr<Table> table;
    QStringList log;
};

TEST(CellSelection, AgreesWithASetOfCells) {
    // The seed is fixed, so the step that a failure prints can be reached again.
    QRandomGenerator random(3);
    gui::CellSelection selection;
    for (int step = 0; step < 600; ++step) {
        const gui::Cell corner{random.bounded(30), random.bounded(4)};
        const int top = random.bounded(30), action = random.bounded(10);
        // Four actions in ten open a range, one extends it, one cuts a row and four remove a
        // range, so the selection keeps growing and shrinking.
        if (action < 4) selection.open({top, random.bounded(4), top + random.bounded(3), corner.column});
        if (action == 4) selection.extendOpenRange(corner);
        if (action == 5) selection.cutRow(corner.row);
        if (action > 5 && !selection.isEmpty())
            selection.remove(selection.ranges()[top % selection.ranges().size()]);

        // The expected cells come from ranges() itself. The test shows that contains() agrees with
        // the ranges after any mix of changes, not that each change gave the right ranges.
        std::set<std::pair<int, int>> cells;
        for (const Gq_BigTableCellRange& range : selection.ranges())
            for (int row = range.topRow(); row <= range.bottomRow(); ++row)
                for (int column = range.leftCol(); column <= range.rightCol(); ++column)
                    cells.emplace(row, column);
        // Ranges are opened down to row 29 + 2 = 31 at most, so 33 rows reach one row past them.
        for (int cell = 0; cell < 33 * 4; ++cell)
            ASSERT_EQ(selection.contains({cell / 4, cell % 4}), cells.contains({cell / 4, cell % 4})) << step;
    }
}

TEST_F(BigTable, FindsAndReleasesRecords) {
    show("a b - d e");
    // Watches the inner model during the whole test, and fails it when a change of rows or columns
    // is announced wrongly.
    const QAbstractItemModelTester tester(child<QTableView>(*table, "imp").model());
    void* const b = table->getRowData(1);
    EXPECT_EQ(table->getRow(b), 1);
    // Now b stands in rows 1 and 3, and the row set last is answered. Once row 3 gets its old
    // record back, row 1 must be found again.
    table->setRowData(3, b);
    EXPECT_EQ(table->getRow(b), 3);
    EXPECT_EQ(table->getRow(&records[2]), -1);
    table->setRowData(3, &records[2]);
    EXPECT_EQ(table->getRow(b), 1);
    table->reverseItemOrderSort(0);
    EXPECT_EQ(table->getRow(b), 3);
    EXPECT_EQ(table->getRow(nullptr), -1);
    EXPECT_TRUE(table->getText(2, 0).isNull());
    EXPECT_TRUE(table->getText(5, 0).isNull());

    table->setReleaseRowDataMode(true);
    // After the reversal row 4 holds the record of "a". The editor opens empty on it, so an
    // accepted edit would wipe the text that is checked below.
    table->beginEditCell(4, 0, false);
    // A negative number changes nothing, or row 0 would be among the released ones.
    table->setNumRows(-1);
    table->setNumRows(1);
    // Row 2 is empty and has nothing to release.
    EXPECT_EQ(table->released, QList({1, 3, 4}));
    EXPECT_FALSE(table->isEditCell());
    EXPECT_EQ(records[0].texts[0], "a");
    table->insertColumns(1, 2);
    table->setNumColumns(0);
    EXPECT_FALSE(table->asked.contains(nullptr));
}

TEST_F(BigTable, MeasuresRowsAndAsksOnlyForThoseInSight) {
    show(QString("a ").repeated(1000));
    table->setRowHeight(1, 50);
    // Row 0 is 20 high and row 1 is 50, so row 2 starts at 70, and 69 is the last pixel of row 1.
    EXPECT_EQ(table->getCellGeometry(2, 1), QRect(100, 70, 100, 20));
    EXPECT_EQ(table->getRowAt(69), 1);
    EXPECT_EQ(table->getRowAt(-1), -1);
    // Three columns of 100 end at 299, so 300 lies beside them.
    EXPECT_EQ(table->getColumnAt(300), -1);

    table->ensureCellVisible(999, 0);
    table->asked.clear();
    table->grab();
    // 240 pixels hold twelve rows of 20, and one more when the first and last are cut off.
    EXPECT_LE(table->asked.size(), 13u);
    EXPECT_EQ(table->getLastVisibleRow(), 999);
    // viewportToContents counts from the top of the whole table, so the first row in sight begins
    // below the height of the header.
    EXPECT_EQ(table->getRowAt(table->viewportToContents({0, table->getHorizontalHeaderHeight()}).y()),
              table->getFirstVisibleRow());

    const int top = viewport()->mapTo(table.get(), QPoint()).y();
    table->setHorizontalHeaderVisibility(false);
    settle();
    EXPECT_EQ(viewport()->mapTo(table.get(), QPoint()).y(), top);
    // New rows start at the default height, and the 50 that row 1 had is forgotten.
    table->setRowVector({&records[0], &records[1]});
    EXPECT_EQ(table->getRowHeight(1), 20);
}

TEST_F(BigTable, AsksForRoomForAllCellsOnlyWhileTheyAreFew) {
    show();
    // Three columns of 100 and eight rows of 20, with 5 pixels more each way and the header on
    // top.
    EXPECT_EQ(table->sizeHint(), QSize(305, 165 + table->getHorizontalHeaderHeight()));
    // All rows would need 20,000 pixels, so the hint must stop following their number.
    table->setNumRows(1000);
    EXPECT_LT(table->sizeHint().height(), 500);
    EXPECT_GT(table->sizeHint().height(), 100);
}

TEST_F(BigTable, ANotchOfTheWheelScrollsSixRows) {
    show(QString("a ").repeated(100));
    // 120 is the angle of one notch, and a negative one turns down. Six rows of 20 go past.
    QWheelEvent down(at(0, 0), viewport()->mapToGlobal(at(0, 0)), {}, {0, -120}, {}, {}, Qt::NoScrollPhase,
                     false);
    QApplication::sendEvent(viewport(), &down);
    EXPECT_EQ(table->getFirstVisibleRow(), 6);
}

TEST_F(BigTable, AllOfAColumnMovesWithIt) {
    show();
    const Gq_BigTableColumnItem* const combo = table->getColumnItem(2);
    table->setColumnLabel(2, "Kind");
    table->setColumnReadOnly(2, true);
    table->setColumnStretchable(2, true);
    table->setCurrentSortColumnAndDataOrder(2, Gq_BigTable::Descending);
    table->hideColumn(1);
    // The stretchable column gets what column 0 leaves, as the hidden one takes no room.
    EXPECT_EQ(table->getColumnWidth(2), viewport()->width() - 100);

    table->insertColumns(0, 2);
    // Two columns came in front and the old column 0 went, so old column 1 is now 2 and old column
    // 2 is now 3. All that was set on them must be found there.
    table->removeColumn(2);
    EXPECT_EQ(table->getColumnItem(3), combo);
    EXPECT_EQ(table->getColumnLabel(3), "Kind");
    // A column without a label of its own shows its number, counted from 1.
    EXPECT_EQ(table->getColumnLabel(1), "2");
    EXPECT_TRUE(table->isColumnReadOnly(3) && table->isColumnStretchable(3) && table->isColumnHidden(2));
    EXPECT_FALSE(table->isColumnReadOnly(2) || table->isColumnHidden(1));
    EXPECT_EQ(table->getColumnWidth(3), viewport()->width() - 200);
    EXPECT_EQ(table->getCurrentSortColumn(), 3);
    // Removing the sorted column takes the sort mark with it.
    table->removeColumn(3);
    EXPECT_EQ(table->getCurrentDataOrder(), Gq_BigTable::NoOrder);

    records[3].texts[0] = QString(50, 'w');
    table->setColumnWidthToFit(0);
    EXPECT_EQ(table->getColumnWidth(0), table->fontMetrics().horizontalAdvance(records[3].texts[0]) + 10);
    const int oneLine = table->getHorizontalHeaderHeight();
    table->setColumnLabel(0, "two\nlines");
    EXPECT_GT(table->getHorizontalHeaderHeight(), oneLine);
}

TEST_F(BigTable, MouseAndKeysSelectByMode) {
    struct Case {
        Gq_BigTable::SelectionMode mode;
        const char *steps, *current, *ranges;
    };
    // Some of the less obvious cases: in MultiRow, Control on row 4 of rows 2 to 6 cuts it out and
    // leaves two ranges, whereas in Multi it adds a range even on a selected cell. Return stays
    // inside a selected range and goes down its columns, so from 22 in "11-22" it visits 11, 21
    // and 12. With nothing selected it goes on from the last cell of the table to the first, while
    // Tab stops at the last cell.
    const Case cases[] = {
        {Gq_BigTable::MultiRow, "21 +60", "60", "20-62"},
        {Gq_BigTable::MultiRow, "21 +60 ^41", "60", "20-32 50-62"},
        {Gq_BigTable::MultiRow, "21 ^41 +51", "51", "20-22 40-52"},
        {Gq_BigTable::MultiRow, "21 +60 41", "41", "40-42"},
        {Gq_BigTable::MultiRow, "Down", "00", "00-02"},
        {Gq_BigTable::MultiRow, "21 Shift+Down Right", "32", "20-32"},
        {Gq_BigTable::MultiRow, "21 Shift+Down Down", "41", "40-42"},
        {Gq_BigTable::MultiRow, "21 Return Return", "20", "20-22"},
        {Gq_BigTable::Single, "21 Return", "31", ""},
        {Gq_BigTable::Single, "72 Return", "00", ""},
        {Gq_BigTable::MultiRow, "21 PgDown Tab Tab", "72", "70-72"},
        {Gq_BigTable::SingleRow, "21 +60 ^30 Shift+Up", "20", "20-22"},
        {Gq_BigTable::Single, "11 +22", "22", "11-22"},
        {Gq_BigTable::Single, "11 +22 ^40", "40", "40-40"},
        {Gq_BigTable::Multi, "11 +22 ^40 ^11", "11", "11-22 40-40 11-11"},
        {Gq_BigTable::Multi, "11 +22 Return Return Return", "12", "11-22"},
        {Gq_BigTable::Multi, "11 Ctrl+End Home", "70", ""},
        {Gq_BigTable::Multi, "11 Up Shift+Left Shift+Down", "10", "00-11"},
        {Gq_BigTable::NoSelection, "11 +22 Shift+Down", "32", ""},
    };
    for (const Case& each : cases) {
        // Each case gets a new table, or the selection of the one before would carry over.
        show("a b c d e f g h", each.mode);
        play(each.steps);
        EXPECT_EQ(current(), each.current) << each.steps;
        EXPECT_EQ(ranges(), each.ranges) << each.steps;
    }
}

TEST_F(BigTable, EmitsOnceForEachChange) {
    show();
    EXPECT_EQ(current(), "-1-1");
    play("21");
    EXPECT_EQ(takeLog(), "current 2/1, selection, pressed 2/1, clicked 2/1");
    // This is the current cell already, so nothing may be emitted; the next call is cut back to
    // the last cell, 7/2.
    table->setCurrentCell(2, 1);
    table->setCurrentCell(99, 99);
    EXPECT_EQ(takeLog(), "current 7/2");
    // One signal is due for the whole vector, though &log is no record of the table.
    table->setSelectedRows({&records[0], &log, &records[2]});
    // The columns are given from right to left, and the range must still be recognised.
    table->removeSelectedCellRange({0, 2, 0, 0});
    EXPECT_EQ(takeLog(), "selection, selection");
    Gq_BigTable::RowVector selected;
    table->getSelectedRows(selected);
    EXPECT_EQ(selected, Gq_BigTable::RowVector({&records[2], &records[7], &records[2]}));

    table->setNumRows(3);
    EXPECT_EQ(takeLog(), "selection");
    EXPECT_EQ(ranges(), "20-22");
    // Taking away all rows leaves no selection and no current cell, and it does so without a
    // signal.
    table->setNumRows(0);
    EXPECT_EQ(takeLog(), "");
    EXPECT_EQ(current() + ranges(), "-1-1");
}

TEST_F(BigTable, APullSelectsAndScrollsOnOrStartsADrag) {
    show(QString("a ").repeated(14));
    const auto pull = [&](QPoint from, QPoint to) {
        QTest::mousePress(viewport(), Qt::LeftButton, {}, from);
        QTest::mouseMove(viewport(), to);
    };
    // The pointer stops far below the viewport, so the table has to scroll on by itself until it
    // reaches the last row. That takes time, hence the wait.
    pull(at(8, 0), {50, 900});
    EXPECT_TRUE(eventually([&] { return ranges() == "80-132"; }));
    QTest::mouseRelease(viewport(), Qt::LeftButton);

    table->setDragEnabled(true);
    // Row 9 is selected, so the pull starts a drag and leaves the selection as it was.
    pull(at(9, 0), at(6, 0));
    QTest::mouseRelease(viewport(), Qt::LeftButton);
    EXPECT_EQ(table->drags, 1);
    EXPECT_EQ(ranges(), "80-132");
    table->setDragSelectEnabled(true);
    // Row 5 lies outside the selection; with drag selection on, the pull selects rows 5 and 6
    // instead of dragging.
    pull(at(5, 0), at(6, 0));
    QTest::mouseRelease(viewport(), Qt::LeftButton);
    EXPECT_EQ(table->drags, 1);
    EXPECT_EQ(ranges(), "50-62");
}

TEST_F(BigTable, ADropCarriesContentsCoordinatesAndLeavesTheCurrentCell) {
    show(QString("a ").repeated(100));
    table->setAcceptDrops(true);
    // Brings the last rows into sight, so that viewport and contents coordinates differ by a long
    // way.
    table->setCurrentCell(99, 0);
    int droppedOn = -1;
    QObject::connect(table.get(), &Gq_BigTable::dropped,
                     [&](QDropEvent* event) { droppedOn = table->getRowAt(event->position().y()); });
    const QMimeData data;
    QDragEnterEvent enter(at(95, 1), Qt::CopyAction, &data, Qt::LeftButton, {});
    QApplication::sendEvent(viewport(), &enter);
    // While something is dragged over the table, the cell under it is the current one; the drop
    // gives the old one back.
    EXPECT_EQ(current(), "951");
    QDropEvent drop(at(96, 1), Qt::CopyAction, &data, Qt::LeftButton, {});
    QApplication::sendEvent(viewport(), &drop);
    EXPECT_EQ(droppedOn, 96);
    EXPECT_EQ(current(), "990");
    // An event filter keeps the entry to itself, as the registry of commands does with files.
    struct Keeper : QObject {
        bool eventFilter(QObject*, QEvent* event) override {
            if (event->type() == QEvent::DragEnter) event->accept();
            return event->type() == QEvent::DragEnter;
        }
    } keeper;
    viewport()->installEventFilter(&keeper);
    // The table never sees this entry, so the leave that follows has no earlier cell to go back to
    // and must not touch the current one.
    QApplication::sendEvent(viewport(), &enter);
    QDragLeaveEvent leave;
    QApplication::sendEvent(viewport(), &leave);
    EXPECT_EQ(current(), "990");
}

TEST_F(BigTable, TheHeaderSelectsColumnsInTheCellModes) {
    show("b a", Gq_BigTable::Multi);
    // With sorting on, a click on the header would sort the rows.
    table->setTableSortable(false);
    clickHeader(0);
    clickHeader(2, Qt::ControlModifier);
    EXPECT_EQ(ranges(), "00-10 02-12");
    // Shift extends the newest range, from column 2 to column 1, and leaves the first one alone.
    clickHeader(1, Qt::ShiftModifier);
    EXPECT_EQ(ranges(), "00-10 01-12");
    EXPECT_TRUE(table->isColumnSelected(1));
    // The two ranges cover row 0 between them, but neither does so alone.
    EXPECT_FALSE(table->isRowSelected(0));
    EXPECT_EQ(names(), "b a");

    // A double click on the right edge of column 0 fits both selected columns, not just that one.
    QTest::mouseDClick(header().viewport(), Qt::LeftButton, {}, {99, 5});
    EXPECT_LT(table->getColumnWidth(0), 50);
    EXPECT_LT(table->getColumnWidth(2), 50);
}

TEST_F(BigTable, ShiftOnTheHeaderExtendsTheColumnsAndLeavesTheCurrentCell) {
    for (const auto mode : {Gq_BigTable::Single, Gq_BigTable::Multi}) {
        show("b a", mode);
        table->setTableSortable(false);
        clickHeader(0);
        clickHeader(2, Qt::ShiftModifier);
        EXPECT_EQ(ranges(), "00-12") << mode;
        EXPECT_EQ(current(), "00") << mode;
    }
}

TEST_F(BigTable, AHeaderClickSortsNaturallyThenReversesAndKeepsTheSelection) {
    show("item10 Item9 - item9 a");
    table->selectRow(0);
    // The sort must drop this edit: a written one would show as "value" in the log below.
    table->beginEditCell(1, 0, false);
    log.clear();
    clickHeader(0);
    // 9 comes before 10 as a number. Item9 and item9 are equal when case is ignored, so they keep
    // the order they had.
    EXPECT_EQ(names(), "- a Item9 item9 item10");
    // The selection changes twice, when it is cleared before the sort and when it is set again
    // after it.
    EXPECT_EQ(takeLog(), "sorting, selection, selection, sorted");
    EXPECT_EQ(ranges(), "40-42");
    clickHeader(0);
    EXPECT_EQ(names(), "item10 item9 Item9 a -");
    EXPECT_EQ(table->getCurrentDataOrder(), Gq_BigTable::Descending);

    table->setColumnSortable(0, false);
    clickHeader(0);
    EXPECT_EQ(table->getCurrentDataOrder(), Gq_BigTable::Descending);
    // A type of its own, so fullSort calls it at each comparison instead of sorting fetched texts.
    struct Exact : Gq_BigTablePortStringSortComparator {
        Exact() : Gq_BigTablePortStringSortComparator(CompareType::Exact) {}
    };
    table->setSortComparator(new Exact);
    table->fullSort(0, Gq_BigTable::Descending);
    // By plain character order small letters come after capitals and "9" after "1", so descending
    // starts with item9 and ends with Item9, before the empty row.
    EXPECT_EQ(names(), "item9 item10 a Item9 -");
    EXPECT_FALSE(table->asked.contains(nullptr));
}

TEST_F(BigTable, ASlotMayDeleteTheTableThatIsBeingSorted) {
    const auto deleteAt = [this](auto signal) {
        show();
        // Without a selection the sort would have none to clear, and selectionChanged would not be
        // emitted.
        table->selectRow(0);
        QObject::connect(table.get(), signal, [this] { table.reset(); });
        clickHeader(0);
        EXPECT_FALSE(table);
    };
    deleteAt(&Gq_BigTable::sortAboutToStart);
    deleteAt(&Gq_BigTable::selectionChanged);
    deleteAt(&Gq_BigTable::sortFinished);
}

TEST_F(BigTable, ACarelessComparatorLosesNoRecord) {
    struct Dice : Gq_BigTableSortComparator {
        explicit Dice(int percent) : percent(percent) {}
        bool operator()(void* a, void* b) override {
            EXPECT_TRUE(a && b);
            // 0 never and 100 always says that the first record comes first; the values between
            // contradict themselves at random.
            return random.bounded(100) < percent;
        }
        int percent;
        QRandomGenerator random{1};
    };
    show(QString("a b - ").repeated(333));
    Gq_BigTable::RowVector before, after;
    table->getRowVector(before);
    for (const int percent : {0, 50, 90, 100}) {
        table->setSortComparator(new Dice(percent));
        table->fullSort(0, Gq_BigTable::Ascending);
        table->getRowVector(after);
        // The order is free, but each record must still be there as often as before, empty rows
        // included.
        EXPECT_TRUE(std::ranges::is_permutation(before, after));
    }
}

TEST_F(BigTable, EditsTextsByKeys) {
    show("a b c", Gq_BigTable::Single);
    play("00");
    log.clear();
    // The first letter opens an editor in place of the old text, and "\r" accepts it and moves
    // down.
    type("new\r");
    EXPECT_EQ(takeLog(), "value 0/0, current 1/0, selection");
    play("F2");
    type("2");
    // Left moves within the text that F2 has opened, and Escape throws the change away.
    play("Left Escape");
    EXPECT_EQ(names(), "new b c");
    type("x");
    play("Down F2");
    type("2");
    // Tab accepts the text and goes on editing in the next column, the check box, which Space then
    // toggles.
    play("Tab");
    EXPECT_EQ(names(), "new x c2");
    EXPECT_EQ(table->getEditColumn(), 1);
    play("Space Tab Up Return");
    EXPECT_TRUE(records[2].checked);
    EXPECT_EQ(records[2].texts[2], "x");

    const auto compose = [](const QString& preedit, const QString& text) {
        QInputMethodEvent event(preedit, {});
        event.setCommitString(text);
        QApplication::sendEvent(QApplication::focusObject(), &event);
    };
    play("Up Up");
    // An accent that waits for its letter commits nothing, so no editor may open yet; the finished
    // "é" opens one, and the typed letters follow it.
    compose("´", "");
    EXPECT_FALSE(table->isEditCell());
    compose("", "é");
    type("lan\r");
    EXPECT_EQ(names(), "élan x c2");

    table->setRowReadOnly(0, true);
    table->beginEditCell(0, 0, true);
    EXPECT_FALSE(table->isEditCell());
}

TEST_F(BigTable, LeavingTheOneEditorAcceptsItOnce) {
    // Each entry ends the edit in another way, and each must write the text once and emit
    // valueChanged once.
    const std::function<void()> leavings[] = {
        [&] { play("10"); },
        [&] { table->setCurrentCell(1, 0); },
        [&] { table->beginEditCell(1, 0, true); },
        [&] { table->focusWidget()->clearFocus(); },
        [&] { table->setEnabled(false); },
        [&] { table->setColumnReadOnly(0, true); },
        [&] {
            // Replaces all rows from within the write, which must not make the table accept the
            // same editor again.
            table->onWrite = [&] { table->setRowVector({table->getRowData(0), table->getRowData(1)}); };
            play("Return");
        },
    };
    for (const auto& leave : leavings) {
        show("a b");
        QTest::mouseDClick(table->windowHandle(), Qt::LeftButton, {},
                           viewport()->mapTo(table.get(), at(0, 0)));
        const QPointer<QLineEdit> editor = &child<QLineEdit>(*table, "qt_tableeditor");
        // One pixel less than the cell of 100 by 20 at the right and at the bottom.
        EXPECT_EQ(editor->geometry(), QRect(0, 0, 99, 19));
        type("2");
        leave();
        settle();
        EXPECT_EQ(editor, nullptr);
        EXPECT_EQ(names(), "a2 b");
        // The difference of the addresses is the index of the way that failed.
        EXPECT_EQ(log.count("value 0/0"), 1) << &leave - leavings;
    }
}

TEST_F(BigTable, AnEditIsNotWrittenToARecordThatIsSortedUnderIt) {
    for (const bool reverses : {false, true}) {
        show("b a");
        table->beginEditCell(0, 0, true);
        reverses ? table->reverseItemOrderSort(0) : table->fullSort(0, Gq_BigTable::Ascending);
        table->endEditCell(true);
        // A late write of the editor's "b" into row 0 would give "b b".
        EXPECT_EQ(names(), "a b");
    }
}

TEST_F(BigTable, AnEditIsNotWrittenToARecordThatIsSetUnderIt) {
    show("a b");
    table->beginEditCell(0, 0, true);
    // The same record again, or a change to another row, leaves the editor open; only another
    // record in the edited row ends it.
    table->setRowData(0, &records[0]);
    table->setRowData(1, nullptr);
    EXPECT_TRUE(table->isEditCell());
    table->setRowData(0, &records[1]);
    table->endEditCell(true);
    EXPECT_EQ(names(), "b -");
}

TEST_F(BigTable, ASingleClickTogglesOnlyOnTheIndicator) {
    show("a b");
    table->setSingleClickEditMode(true);
    // Column 1 begins at 100, so this is the last pixel that still counts as the box, and the next
    // one is beside it.
    const int edge = 100 + table->style()->pixelMetric(QStyle::PM_IndicatorWidth);
    QTest::mouseClick(viewport(), Qt::LeftButton, {}, {edge, 10});
    EXPECT_TRUE(child<QCheckBox>(*table, "qt_editor_checkbox").isChecked());
    // Only the editor is toggled so far. The click in row 1 ends this edit and writes it.
    EXPECT_FALSE(records[0].checked);
    QTest::mouseClick(viewport(), Qt::LeftButton, {}, {edge + 1, 30});
    play("+00");
    EXPECT_FALSE(table->isEditCell());
    EXPECT_TRUE(records[0].checked);
    EXPECT_FALSE(records[1].checked);
}

TEST_F(BigTable, AComboBoxOpensAtTheCellsText) {
    show("a");
    // Opens the editor and accepts it untouched, so the text that comes back is the one the combo
    // box opened at.
    const auto reopened = [&](bool editable, const QString& text) {
        table->setColumnItem(2, new Gq_BigTableComboColumnItem(table.get(), {"x", "y"}, editable));
        records[0].texts[2] = text;
        table->beginEditCell(0, 2, true);
        table->endEditCell(true);
        return records[0].texts[2];
    };
    EXPECT_EQ(reopened(false, "y"), "y");
    EXPECT_EQ(reopened(false, "z"), "x");
    EXPECT_EQ(reopened(true, "z"), "z");
    // Longer than the 32,767 characters that a QLineEdit takes by default, so the text would come
    // back cut if that limit held.
    EXPECT_EQ(reopened(true, QString(40'000, 'z')).size(), 40'000);
    settle();

    table->setColumnItem(2, new Gq_BigTableComboColumnItem(table.get(), {"x", "y"}, false, true));
    table->setSingleClickEditMode(true);
    play("02");
    QAbstractItemView* const list = child<QComboBox>(*table, "qt_editor_cb").view();
    ASSERT_TRUE(eventually([&] { return list->isVisible(); }));
    log.clear();
    QTest::keyClick(list, Qt::Key_Down);
    QTest::keyClick(list, Qt::Key_Return);
    // Picking from the list accepts the value at once, before the edit is ended below.
    EXPECT_EQ(takeLog(), "value 0/2");
    table->endEditCell(true);
    EXPECT_EQ(records[0].texts[2], "y");
}

TEST_F(BigTable, ControlCCopiesTheCurrentCellInPlaceOfAShortcut) {
    show("a -");
    bool shortcutFired = false;
    // Both the table and this shortcut want the same keys, and the table has to win while it has
    // the focus.
    new QShortcut(QKeySequence("Ctrl+C"), table.get(), [&] { shortcutFired = true; });
    play("02 Ctrl+C");
    EXPECT_EQ(QApplication::clipboard()->text(), "y");
    play("Down Ctrl+C");
    // Copying from an empty row replaces the "y" with an empty text and doesn't leave it there.
    EXPECT_EQ(QApplication::clipboard()->text(), "");
    EXPECT_FALSE(shortcutFired);
}

TEST_F(BigTable, TipsShowTruncatedTextsAsTheyStand) {
    show("a <b>" + QString(40, 'w'));
    const auto tipAt = [&](int row) {
        QHelpEvent event(QEvent::ToolTip, at(row, 0), viewport()->mapToGlobal(at(row, 0)));
        QApplication::sendEvent(viewport(), &event);
        return QToolTip::text();
    };
    EXPECT_EQ(tipAt(0), "");
    // The angle brackets are escaped, or the tip would read "<b>" as markup and not show it.
    EXPECT_TRUE(tipAt(1).contains("&lt;b&gt;www"));
    table->setToolTipMode(Gq_BigTable::ToolTipAlways);
    EXPECT_EQ(tipAt(0), "a");
    // The tip belongs to the whole application and would otherwise stay up for the next test.
    QToolTip::hideText();
}

TEST_F(BigTable, RequestsOneContextMenuForEachRightClick) {
    show("a b");
    listen(&Gq_BigTable::contextMenuRequested, "menu");
    // On the header, on row 1 and below the last row; the first and the last have no row, so they
    // report -1.
    for (const int y : {5, table->contentsToViewport(at(1, 0)).y(), 200})
        QTest::mouseClick(table->windowHandle(), Qt::RightButton, {}, {150, y});
    EXPECT_EQ(log.filter("menu").join(", "), "menu -1/1, menu 1/1, menu -1/1");
}

TEST_F(BigTable, PaintsSelectionReadOnlyGroundAndFocus) {
    show("a b c");
    table->getColumnItem(0)->setReadOnlyBackgroundColor(Qt::yellow);
    table->setRowReadOnly(2, true);
    QPalette colors = table->palette();
    colors.setColor(QPalette::Text, Qt::green);
    table->setPalette(colors);
    // Selects row 0 and makes 0/1 the current cell.
    play("01");
    const QImage picture = viewport()->grab().toImage();
    EXPECT_EQ(picture.pixelColor(at(0, 0)), table->palette().highlight().color());
    EXPECT_EQ(picture.pixelColor(at(1, 0)), table->palette().base().color());
    EXPECT_EQ(picture.pixelColor(at(2, 0)), Qt::yellow);
    // x = 99 is the last pixel of column 0. Beside the current cell it takes the text colour, and
    // in row 1 it must still stand out from the ground.
    EXPECT_EQ(picture.pixelColor(99, 10), Qt::green);
    EXPECT_NE(picture.pixelColor(99, 30), table->palette().base().color());
}

}  // namespace
