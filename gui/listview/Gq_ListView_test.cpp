/*
 * Drives a list view over a tree model written as a one-line outline, in which leading dots give a
 * node's depth. Items are looked up by the text of their first column and changed through calls or
 * key presses. The outcome is then mostly compared as text: the rows in sight, the log of signals,
 * the model's selection, or a walk that also passes through closed and hidden items. Tests that
 * hand the fixture's view a model or delegate from their own stack destroy the view before the
 * body ends.
 */
#include <QRandomGenerator>
#include <QScrollBar>
#include <QTreeWidget>

#include "gui/listview/testing/ListViewTest.h"

namespace {

using namespace gui::test;
using Iterator = Gq_ListViewItemIterator;
using ListView = ListViewTest;

QString walk(Iterator start, int flags = 0) {
    QStringList names;
    // Builds a second iterator from the start item, so that the filter applies to the first item
    // too: with Selected, a start at an unselected "a" is skipped.
    for (Iterator it(*start, flags); *it; ++it) names << (*it)->text(0);
    return names.join(' ');
}

TEST_F(ListView, TakesShapeAndColumnsFromTheModel) {
    show("a .a1 .a2 ..a21 b");
    EXPECT_EQ(view->childCount(), 2);
    EXPECT_EQ(view->columnText(0), "Name");
    EXPECT_EQ(view->columnText(1), "2");
    EXPECT_EQ(view->columnWidth(1), 88);
    EXPECT_EQ(view->columnAlignment(1), Qt::AlignRight);
    EXPECT_FALSE(view->header()->tracking());

    EXPECT_EQ(item("a")->firstChild(), item("a1"));
    EXPECT_EQ(item("a")->nextSibling(), item("b"));
    EXPECT_EQ(item("a2")->nextSibling(), nullptr);
    EXPECT_EQ(item("a21")->depth(), 2);
    EXPECT_EQ(item("b")->itemAbove(), item("a21"));
    EXPECT_EQ(item("b")->itemBelow(), nullptr);
    EXPECT_EQ(view->lastItem(), item("b"));

    // Top-level items hang from a hidden root that belongs to no row. Code that climbs through
    // parent() meets it before it meets null.
    Gq_ListViewItem* const root = item("a")->parent();
    ASSERT_NE(root, nullptr);
    EXPECT_EQ(root->parent(), nullptr);
    EXPECT_EQ(root->text(0), "");
    EXPECT_FALSE(root->isSelectable());
    // "a" is closed, so its three descendants add nothing and the root is as high as two rows.
    EXPECT_EQ(root->totalHeight(), 2 * item("a")->height());
    EXPECT_EQ(item("a")->text(16383), "");
}

TEST_F(ListView, ShowsWhatIsOpenAndVisible) {
    show("a .a1 .a2 ..a21 b");
    EXPECT_EQ(shownRows(), "a b");
    // Opens the closed ancestors from the inside out, which is why the log has a2 before a.
    view->ensureItemVisible(item("a21"));
    EXPECT_EQ(shownRows(), "a a1 a2 a21 b");
    EXPECT_EQ(takeLog(), "expanded a2, expanded a");
    EXPECT_EQ(item("b")->itemPos(), item("a")->totalHeight());

    // Hiding an item hides its whole subtree: a21 has no rectangle any more, though its own flag
    // was not touched.
    item("a2")->setVisible(false);
    EXPECT_EQ(shownRows(), "a a1 b");
    EXPECT_FALSE(item("a21")->isVisible());
    EXPECT_FALSE(view->itemRect(item("a21")).isValid());
    // A disabled item keeps its open state, so the call to close it changes nothing.
    item("a")->setEnabled(false);
    view->setOpen(item("a"), false);
    EXPECT_EQ(shownRows(), "a a1 b");
}

TEST_F(ListView, ItemsFollowTheirNodesThroughOneSort) {
    show("b .b2 .b1 a .a1");
    EXPECT_EQ(model->sorts, 1);
    Gq_ListViewItem* const b = item("b");
    b->setOpen(true);
    view->setCurrentItem(item("b1"));
    // Taken before the sort, this must still stand on b2 afterwards. The walk from it then gives
    // the new order, including a1 under the closed "a".
    const Iterator atB2(item("b2"));

    // However many questions about order follow, they cost one sort, which brings the count from 1
    // to 2.
    view->setSorting(0, false);
    EXPECT_EQ(shownRows(), "b b2 b1 a");
    EXPECT_EQ(view->firstChild(), b);
    EXPECT_EQ(current(), "b1");
    EXPECT_EQ(walk(atB2), "b2 b1 a a1");
    EXPECT_EQ(model->sorts, 2);

    // A changed text in the sort column moves the row by itself: in descending order "c" now comes
    // before "b".
    item("a")->setText(0, "c");
    EXPECT_EQ(shownRows(), "c b b2 b1");
    // The sign follows the plain order of the texts, even though false is passed for ascending.
    EXPECT_EQ(item("c")->compare(b, 0, false), 1);
}

TEST_F(ListView, SortsAModelWithoutPointersByRow) {
    TreeModel plain("b a .a1");
    // Indexes without a pointer can't be recognised after a sort, so the tree must be right by row
    // number alone.
    plain.givesPointers = false;
    Gq_ListView list;
    list.setModel(&plain);
    EXPECT_EQ(walk(&list), "a a1 b");
    EXPECT_EQ(list.firstChild()->childCount(), 1);

    TreeModel untouched("b a");
    // A negative column switches sorting off: the model keeps its own order, and sortColumn()
    // reports 16383 for it.
    list.setSorting(-1);
    list.setModel(&untouched);
    EXPECT_EQ(walk(&list), "b a");
    EXPECT_EQ(list.sortColumn(), 16383);
}

TEST_F(ListView, ARenameNeverWritesIntoTheNodeThatASortPutsInItsRow) {
    for (const bool givesPointers : {true, false}) {
        show("a b");
        model->givesPointers = givesPointers;
        item("a")->startRename(0);
        QTest::keyClicks(view->focusWidget(), "new");
        // Sorts while the editor is open, which puts "b" into the row where "a" was. With pointers
        // the editor follows its node and Return stores "new". Without them the node can't be
        // found again, so the typed text is dropped and neither node changes.
        view->setSorting(0, false);
        settle();
        QTest::keyClick(view->focusWidget(), Qt::Key_Return);
        EXPECT_EQ(shownRows(), givesPointers ? "new b" : "b a");
    }
}

TEST_F(ListView, ARenameKeepsAVeryLongTextWholeAndSortsAgain) {
    // Longer than the 32,767 characters a QLineEdit takes by default; an editor with that limit
    // would cut the text on Return.
    const QString text(40'000, 'a');
    show(text + " b");
    view->firstChild()->startRename(0);
    QTest::keyClick(view->focusWidget(), Qt::Key_Return);
    EXPECT_EQ(view->firstChild()->text(0).size(), text.size());
    EXPECT_EQ(model->sorts, 2);
}

TEST_F(ListView, AgreesWithQtsTreeOnARandomTree) {
    // The fixed seed gives the same tree on each run, so a failure can be repeated.
    QRandomGenerator random(7);
    QTreeWidget judge;
    std::vector<QTreeWidgetItem*> path{judge.invisibleRootItem()};
    QStringList outline, opened;
    for (int node = 0; node < 300; ++node) {
        // Here path[0] is the invisible root and path[k] the latest node at depth k. Keeping 1 to
        // size() entries makes the new node a child of the latest node or of one of its ancestors.
        // Two entries left, for example, mean one dot in the outline.
        path.resize(random.bounded(int(path.size())) + 1);
        // The running number keeps names unique, so both trees find the same node by name.
        const QString name = QString("n%1x%2").arg(random.bounded(1000)).arg(node);
        outline << QString(path.size() - 1, '.') + name;
        path.push_back(new QTreeWidgetItem(path.back(), {name}));
        if (random.bounded(3) != 0) opened << name;
    }
    show(outline.join(' '));
    for (const QString& name : opened) {
        item(name)->setOpen(true);
        judge.findItems(name, Qt::MatchRecursive).front()->setExpanded(true);
    }
    for (const Qt::SortOrder order : {Qt::DescendingOrder, Qt::AscendingOrder}) {
        view->setSortOrder(order);
        judge.sortItems(0, order);
        QStringList expected;
        // itemBelow() steps over rows inside collapsed parents, which matches what shownRows()
        // lists.
        for (auto* row = judge.topLevelItem(0); row; row = judge.itemBelow(row)) expected << row->text(0);
        EXPECT_EQ(shownRows(), expected.join(' '));
    }
}

TEST_F(ListView, LeavesOutNodesWithImpossibleParents) {
    struct Liar : TreeModel {
        using TreeModel::TreeModel;
        Gq::QModelIndex parent(const Gq::QModelIndex& child) const override {
            // Parent rows for a to h: b and c form a loop, d is its own parent, e names a row far
            // past the end, and f hangs from the loop. Only a and h claim the top level, and g is
            // a proper child of a.
            constexpr int kParents[] = {-1, 2, 1, 3, 1'000'000, 2, 0, -1};
            return {kParents[child.row()], 0, nullptr};
        }
        Gq::QModelIndex index(int row, int column, const Gq::QModelIndex& parent) const override {
            // The last row answers with the index of row 0, so h is left out although its parent
            // is valid.
            return row == 7 ? Gq::QModelIndex(0, column, nullptr) : TreeModel::index(row, column, parent);
        }
    } liar("a b c d e f g h");
    show("x", Gq_ListView::Extended);
    view->setModel(&liar);
    view->firstChild()->setOpen(true);
    EXPECT_EQ(shownRows(), "a g");
    EXPECT_EQ(view->findItem("b", 0), nullptr);
    for (const Qt::Key key : {Qt::Key_Down, Qt::Key_End, Qt::Key_Down}) QTest::keyClick(view.get(), key);
    EXPECT_EQ(current(), "g");
    view->selectAll(true);
    EXPECT_EQ(liar.selection(), "a g");
    view->grab();
    view.reset();
}

TEST_F(ListView, ASubclassTakesOverARowAndADeletedItemGivesWay) {
    struct Tall : Gq_ListViewItem {
        // The base class gets the old item's view and index, and with them its row. Both are read
        // before the base constructor starts, while the old item still exists; afterwards the old
        // pointer must not be used.
        Tall(Gq_ListViewItem* old, int& living)
            : Gq_ListViewItem(old->listView(), old->index()), living(++living) {}
        ~Tall() override { --living; }
        void setup() override { setHeight(50); }
        int& living;
    };
    show("a .a1 b");
    item("a")->setOpen(true);
    view->setCurrentItem(item("a"));
    int living = 0;
    auto* const tall = new Tall(item("a"), living);
    EXPECT_EQ(view->currentItem(), tall);
    EXPECT_EQ(item("a1")->parent(), tall);
    EXPECT_EQ(item("a1")->itemPos(), 50);

    // A plain item takes the row back, still open and still current, and a1 moves up from 50 to
    // the usual row height.
    delete tall;
    EXPECT_EQ(shownRows(), "a a1 b");
    EXPECT_EQ(item("a1")->itemPos(), item("b")->height());
    EXPECT_EQ(current(), "a");

    new Tall(item("b"), living);
    // An item made from a text has no row in the model, and neither has one that takes its place.
    // The view shows neither but owns them, so clear() brings the count of living ones to 0.
    new Tall(new Gq_ListViewItem(view.get(), "no row"), living);
    EXPECT_EQ(shownRows(), "a a1 b");
    EXPECT_EQ(model->sorts, 1);
    view->clear();
    EXPECT_EQ(living, 0);
}

TEST_F(ListView, ClearingKeepsTheModelBoundAndEndsIterators) {
    show("a b");
    view->setCurrentItem(item("b"));
    item("b")->startRename(0);
    Iterator it(view.get());
    // Empties the log first, so that the next check proves clear() itself logs nothing.
    log.clear();
    view->clear();
    EXPECT_EQ(takeLog(), "");
    EXPECT_EQ(*it, nullptr);
    EXPECT_EQ(view->currentItem(), nullptr);
    EXPECT_FALSE(view->isRenaming());
    EXPECT_EQ(model->selection(), "");

    // Setting the model that is already bound does not refill the view; it takes the detour
    // through null.
    view->setModel(model.get());
    EXPECT_EQ(shownRows(), "");
    view->setModel(nullptr);
    view->setModel(model.get());
    EXPECT_EQ(shownRows(), "a b");

    it = Iterator(view.get());
    item("a")->startRename(0);
    // The model goes first, with an editor open, then the view. The iterator outlives both and
    // must step to null.
    model.reset();
    view.reset();
    EXPECT_EQ(*++it, nullptr);
}

TEST_F(ListView, IteratorsFilterAndStepBothWays) {
    show("a .a1 ..a11 b .b1 c", Gq_ListView::Multi);
    item("a11")->setSelected(true);
    item("b")->setSelected(true);
    item("c")->setVisible(false);
    item("a1")->setSelectable(false);
    item("b1")->setDragEnabled(true);
    // Combined flags must all hold: a11 is selected but has no children, "a" has children but
    // isn't selected, so only b passes.
    const std::pair<int, const char*> cases[] = {
        {Iterator::NotChecked, "a a1 a11 b b1 c"},
        {Iterator::Selected, "a11 b"},
        {Iterator::Selected | Iterator::Expandable, "b"},
        {Iterator::Invisible, "c"},
        {Iterator::NotSelectable, "a1"},
        {Iterator::DragEnabled | Iterator::DropDisabled, "b1"},
        {Iterator::Checked, ""},
    };
    for (const auto& [flags, expected] : cases) EXPECT_EQ(walk(view.get(), flags), expected) << flags;

    Iterator it(item("b"));
    EXPECT_EQ(*it--, item("b"));
    EXPECT_EQ(*it, item("a11"));
    EXPECT_EQ(*(it -= 2), item("a"));
    EXPECT_EQ(*--it, nullptr);

    const Iterator selected(view.get(), Iterator::Selected);
    // Copy construction keeps the position but not the filter, so two steps from a11 lead over b
    // to b1. The assignment below keeps the filter too, and after b the walk ends.
    Iterator copy = selected;
    EXPECT_EQ(*(copy += 2), item("b1"));
    copy = selected;
    EXPECT_EQ(*(copy += 2), nullptr);
}

TEST_F(ListView, FindsTheBestMatchFromTheCurrentItem) {
    show("Ab ab abc xab xabx");
    view->setCurrentItem(item("abc"));
    constexpr int kAny = Gq_ListView::BeginsWith | Gq_ListView::EndsWith | Gq_ListView::Contains;
    // An exact match beats the current item, which merely begins with the text. Case is ignored
    // here, but not with the default flags below.
    EXPECT_EQ(nameOf(view->findItem("ab", 0, kAny | Gq_ListView::ExactMatch)), "Ab");
    EXPECT_EQ(nameOf(view->findItem("ab", 0, kAny)), "abc");
    EXPECT_EQ(nameOf(view->findItem("bx", 0, kAny)), "xabx");
    EXPECT_EQ(nameOf(view->findItem("AB", 0)), "-");
}

TEST_F(ListView, RowsGrowWithPixmapsAndLinesAndColumnsWithTheirCells) {
    show("a b");
    const int plain = item("a")->height();
    QPixmap picture(10, 41);
    picture.fill(Qt::red);
    item("a")->setPixmap(0, picture);
    // 41 pixels and a margin of 1 above and below make 43, which is rounded up to an even 44.
    EXPECT_EQ(item("b")->itemPos(), 44);
    item("a")->setPixmap(0, {});
    EXPECT_EQ(item("a")->height(), plain);
    item("a")->setMultiLinesEnabled(true);
    item("a")->setText(1, "one\ntwo\nthree");
    EXPECT_GT(item("a")->height(), 2 * plain);

    const QString wide(40, 'w');
    const int needed = view->fontMetrics().horizontalAdvance(wide);
    item("b")->setText(1, wide);
    EXPECT_EQ(view->columnWidth(1), 88);
    view->adjustColumn(1);
    EXPECT_GT(view->columnWidth(1), needed);
    view->setColumnWidthMode(0, Gq_ListView::Maximum);
    item("b")->setText(0, wide);
    EXPECT_GT(view->columnWidth(0), needed + view->treeStepSize());
    view->setShowSortIndicator(true);
    view->setColumnText(0, wide + wide);
    // Has the column measured again. The title is now twice as wide as the widest cell, so it
    // decides the width.
    item(wide)->widthChanged(0);
    EXPECT_EQ(view->columnWidth(0),
              view->header()->fontMetrics().horizontalAdvance(wide + wide) + 40 + view->treeStepSize());

    view->setColumnWidth(0, 50);
    view->setColumnWidthMode(0, Gq_ListView::Manual);
    view->setResizeMode(Gq_ListView::LastColumn);
    // The last column fills what the others leave; once column 0 is removed, that is the whole
    // viewport.
    EXPECT_EQ(view->columnWidth(1), view->viewport()->width() - 50);
    view->removeColumn(0);
    EXPECT_EQ(view->columnWidth(0), view->viewport()->width());
    view->removeColumn(0);
    EXPECT_EQ(view->childCount(), 0);
}

TEST_F(ListView, PaintsOnlyTheCellsInSightThroughTheDelegate) {
    struct Recorder : Gq_ItemDelegate {
        void paint(QPainter*, const QStyleOptionViewItem& option, const Gq_IAbstractTreeModel*,
                   const Gq::QModelIndex& index) const override {
            options[{index.row(), index.column()}] = option;
        }
        mutable std::map<std::pair<int, int>, QStyleOptionViewItem> options;
    } recorder;
    show(QString("a ").repeated(999) + "z");
    // Starting a rename scrolls to the last of 1000 rows and selects it; Escape then uncovers its
    // cell.
    item("z")->startRename(0);
    QTest::keyClick(view->focusWidget(), Qt::Key_Escape);
    model->delegate = &recorder;
    view->grab();

    // The map is ordered by row, so its first key is the topmost row that was painted.
    EXPECT_GT(recorder.options.begin()->first.first, 980);
    const QStyleOptionViewItem name = recorder.options.at({999, 0}), note = recorder.options.at({999, 1});
    // The rectangle counts from the cell's own corner and leaves out the indentation, which the
    // delegate doesn't paint.
    EXPECT_EQ(name.rect, QRect(0, 0, 88 - view->treeStepSize(), item("z")->height()));
    EXPECT_EQ(name.state, QStyle::State_Enabled | QStyle::State_Selected);
    EXPECT_EQ(name.displayAlignment, Qt::AlignLeft);
    EXPECT_EQ(note.displayAlignment, Qt::AlignRight);
    EXPECT_FALSE(recorder.options.at({998, 0}).state & QStyle::State_Selected);
    view.reset();
}

TEST_F(ListView, DrawsPlusAndMinusAndLinesThatEndAtTheLastChild) {
    show("a .a1 b .b1 ..b11");
    // Opens b and b1 but not a, so the rows are a, b, b1 and b11, and a1 takes no space.
    view->ensureItemVisible(item("b11"));
    const QImage picture = view->viewport()->grab().toImage();
    const int height = item("a")->height();
    const auto inked = [&](int x, int y) {
        return picture.pixelColor(x, y) == view->palette().text().color();
    };
    // The upper end of the upright stroke: "a" is closed and has it, while b, open, shows just the
    // level one.
    EXPECT_TRUE(inked(10, height / 2 - 2));
    EXPECT_TRUE(inked(8, height + height / 2));
    EXPECT_FALSE(inked(10, height + height / 2 - 2));
    EXPECT_TRUE(inked(10, height - 2));
    // b is the last child at the top level, so its line must not run on beside the two rows below.
    for (int y = 2 * height; y < 4 * height; ++y) EXPECT_FALSE(inked(10, y)) << y;
    EXPECT_TRUE(inked(30, 2 * height));
}

}  // namespace
