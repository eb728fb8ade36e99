/*
 * Drives a Gq_ListView with synthetic keys, clicks, drags and menu requests and checks what
 * becomes selected, current, shown and emitted. Most tests build a tree from a text with show(),
 * where a leading dot makes a child, then act and compare the model's selection, shownRows() or
 * the signals that takeLog() hands over. KeyboardSearch is tested without a view, on made-up
 * times. The last tests clear, rebind or delete the view from within its own signals.
 */
#include <QLineEdit>
#include <QMimeData>
#include <QScrollBar>

#include "gui/listview/detail/KeyboardSearch.h"
#include "gui/listview/testing/ListViewTest.h"

namespace {

using namespace gui::test;
using namespace std::chrono_literals;

class ListViewInput : public ListViewTest {
protected:
    // Keys are spelt as QKeySequence reads them and separated by spaces, so "Shift+Down Space"
    // makes two clicks.
    void type(const QString& keys) {
        for (const QString& key : keys.split(' ')) {
            const QKeyCombination pressed = QKeySequence(key)[0];
            QTest::keyClick(view.get(), pressed.key(), pressed.keyboardModifiers());
        }
    }
    // Null while no rename editor is open.
    QLineEdit* editor() const { return view->findChild<QLineEdit*>(); }
    // Goes through the window, so that Qt itself picks the widget under the point; the position
    // must therefore be mapped out of the viewport.
    void doubleClickAt(QPoint point) {
        QTest::mouseDClick(view->windowHandle(), Qt::LeftButton, {},
                           view->viewport()->mapTo(view.get(), point));
    }
    // Delivers one drag event straight to the viewport and answers whether it was accepted,
    // without a real drag going on.
    template <class Event>
    bool sendDrag(QPoint point) {
        Event event(point, Qt::CopyAction, &dragged, Qt::LeftButton, {});
        QApplication::sendEvent(view->viewport(), &event);
        return event.isAccepted();
    }

    QMimeData dragged;
};

TEST(KeyboardSearch, AddsUpQuickKeysAndStartsAnewAfterAPause) {
    const QStringList rows{"Ab", "b", "ac", "ab2", "x"};
    struct Case {
        std::vector<std::pair<const char*, std::chrono::milliseconds>> keys;
        int row;
    };
    // From row 0, "A" finds "ac" in row 2, as case is ignored and the search begins after the
    // current row. A "b" 400 ms later makes "ab" and finds row 3; at 401 ms it counts alone and
    // wraps round to row 1. "ax" matches nothing, so "x" is looked up by itself, and a repeated
    // "a" goes on from match to match: 2, 3, 0.
    const Case cases[] = {
        {{{"A", 0ms}}, 2},
        {{{"a", 0ms}, {"b", 400ms}}, 3},
        {{{"a", 0ms}, {"c", 100ms}}, 2},
        {{{"a", 0ms}, {"b", 401ms}}, 1},
        {{{"a", 0ms}, {"x", 100ms}}, 4},
        {{{"a", 0ms}, {"a", 100ms}, {"a", 200ms}}, 0},
        {{{"q", 0ms}}, 0},
    };
    for (const Case& each : cases) {
        gui::KeyboardSearch search;
        int row = 0;
        for (const auto& [key, time] : each.keys) {
            const auto now = gui::KeyboardSearch::Clock::time_point(time);
            // Each key starts from the row that the last one found; without a match the row stays.
            row = search.find(key, now, row, rows.size(), [&](int at) { return rows[at]; }).value_or(row);
        }
        EXPECT_EQ(row, each.row) << &each - cases;
    }
}

TEST_F(ListViewInput, KeysMoveAndSelect) {
    struct Case {
        Gq_ListView::SelectionMode mode;
        const char *keys, *current, *selection, *shown;
    };
    // Down from the closed a leads to a1, since a closed item's children count as rows below it,
    // and a ends up open. Ctrl+A selects a1 and a2 although a is closed, whereas Shift+Home from c
    // takes just the shown rows. With Control the arrows move the current item and leave the
    // selection alone, so the Space after them adds d to b.
    const Case cases[] = {
        {Gq_ListView::Single, "Down", "a1", "a1", "a a1 a2 b c d"},
        {Gq_ListView::Single, "Right", "a", "a", "a a1 a2 b c d"},
        {Gq_ListView::Single, "Right Right Down Left Left Left", "a", "a", "a b c d"},
        {Gq_ListView::Single, "+ -", "a", "a", "a b c d"},
        {Gq_ListView::Single, "End Up Home Up", "a", "a", "a b c d"},
        {Gq_ListView::Single, "PgDown", "d", "d", "a b c d"},
        {Gq_ListView::Single, "C", "c", "c", "a b c d"},
        {Gq_ListView::Extended, "B Shift+Down Shift+Down Shift+Up", "c", "b c", "a b c d"},
        {Gq_ListView::Extended, "C Shift+Home", "a", "a b c", "a b c d"},
        {Gq_ListView::Extended, "B Ctrl+Down Ctrl+Down Space", "d", "b d", "a b c d"},
        {Gq_ListView::Extended, "Ctrl+A", "a", "a a1 a2 b c d", "a b c d"},
        {Gq_ListView::Extended, "Ctrl+A End", "d", "d", "a b c d"},
        {Gq_ListView::Multi, "Space Shift+End Shift+Up", "c", "a b d", "a b c d"},
        {Gq_ListView::NoSelection, "End Space Ctrl+A", "d", "", "a b c d"},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.keys);
        show("a .a1 .a2 b c d", each.mode);
        type(each.keys);
        // Polled, as the rows may take their final shape only after the keys have been handled.
        EXPECT_TRUE(eventually([&] { return shownRows() == each.shown; }));
        EXPECT_EQ(current(), each.current);
        EXPECT_EQ(model->selection(), each.selection);
    }
}

TEST_F(ListViewInput, KeysPassOverDisabledItemsAndTurnPages) {
    show(QString("a b c ") + QString("m ").repeated(100) + "z");
    // Down must go from a straight to c.
    item("b")->setEnabled(false);
    type("Down Space Return");
    EXPECT_EQ(takeLog(), "selected c, selection, current c, space c, return c");

    type("PgDown");
    const int first = view->currentItem()->itemPos();
    // A page is the viewport's height give or take one row; the second page may be off by two,
    // since the deviations add up.
    EXPECT_NEAR(first, view->viewport()->height(), item("a")->height());
    type("PgDown");
    EXPECT_NEAR(view->currentItem()->itemPos(), 2 * first, 2 * item("a")->height());
    type("End");
    // A rectangle's bottom() is its last pixel line, hence the - 1 when z ends flush with the
    // viewport.
    EXPECT_EQ(view->itemRect(item("z")).bottom(), view->viewport()->height() - 1);
}

TEST_F(ListViewInput, ClicksEmitTheirSignalsInOrder) {
    show("a .a1 b");
    clickAt(textOf("b"));
    EXPECT_EQ(
        takeLog(),
        "selected b, selection, current b, pressed b, pressed b/0, down 1, clicked b, clicked b/0, up 1");
    // This point lies below the rows, so the signals carry no item and column -1, and b loses its
    // selection.
    clickAt({100, 150}, {}, Qt::RightButton);
    EXPECT_EQ(takeLog(),
              "selection, pressed -, pressed -/-1, down 2, rightPressed -/-1, "
              "clicked -, clicked -/-1, up 2, rightClicked -/-1");
    // A press on the expander opens the item but is reported like one on empty space.
    clickAt(expanderOf("a"));
    EXPECT_EQ(takeLog(), "expanded a, pressed -, pressed -/-1, down 1, clicked -, clicked -/-1, up 1");

    view->setCurrentItem(item("a1"));
    // The whole double click must toggle a just once: it was open and has to end closed. The
    // current item a1 is hidden by that, so its parent a becomes current.
    doubleClickAt(expanderOf("a"));
    EXPECT_EQ(shownRows(), "a b");
    EXPECT_EQ(current(), "a");
    log.clear();
    // 40 pixels to the right lies in column 1. The ordinary click is reported in full before the
    // double click, and a opens between the two double click signals.
    doubleClickAt(textOf("a") + QPoint(40, 0));
    EXPECT_EQ(
        takeLog(),
        "pressed a, pressed a/1, down 1, clicked a, clicked a/1, up 1, double a/1, expanded a, double a");
}

TEST_F(ListViewInput, ClicksSelectByModeAndModifiers) {
    struct Case {
        Gq_ListView::SelectionMode mode;
        const char* clicks;  // ^ with Control, + with Shift
        const char* selection;
    };
    // A range runs from the last item clicked without Shift: after "b +d", "+a" replaces b to d by
    // a to b. Control with Shift adds the range to what is selected, and Control alone takes c out
    // of it again. The closed b keeps b1 out of the ranges.
    const Case cases[] = {
        {Gq_ListView::Single, "a ^c", "c"},           {Gq_ListView::Multi, "a c d c", "a d"},
        {Gq_ListView::Extended, "b +d", "b c d"},     {Gq_ListView::Extended, "b +d +a", "a b"},
        {Gq_ListView::Extended, "a ^c ^+d", "a c d"}, {Gq_ListView::Extended, "a +d ^c", "a b d"},
        {Gq_ListView::Extended, "a +d c", "c"},       {Gq_ListView::NoSelection, "a +d", ""},
    };
    for (const Case& each : cases) {
        show("a b .b1 c d", each.mode);
        for (const QString& click : QString(each.clicks).split(' ')) {
            // The last character names the item; what stands before it are the modifiers.
            clickAt(textOf(click.right(1)), (click.contains('^') ? Qt::ControlModifier : Qt::NoModifier) |
                                                (click.contains('+') ? Qt::ShiftModifier : Qt::NoModifier));
        }
        EXPECT_EQ(model->selection(), each.selection) << each.clicks;
    }
}

TEST_F(ListViewInput, SelectionOperationsFollowTheMode) {
    show("a b c", Gq_ListView::Multi);
    // An item that can't be selected is left out of both operations below.
    item("b")->setSelectable(false);
    view->invertSelection();
    EXPECT_EQ(model->selection(), "a c");
    view->selectAll(true);
    // Both calls together give one signal, as selectAll() finds a and c selected already.
    EXPECT_EQ(takeLog(), "selection");
    // With several items allowed, selectedItem() answers null even though two are selected; in
    // single mode it answers a.
    EXPECT_EQ(view->selectedItem(), nullptr);
    view->setMultiSelection(false);
    EXPECT_EQ(view->selectedItem(), item("a"));
    log.clear();
    view->setSelected(item("c"), true);
    view->setCurrentItem(item("b"));
    // Making b current drops the selection of c, but b can't be selected, so no "selected b"
    // appears.
    EXPECT_EQ(takeLog(), "selected c, selection, current c, selection, current b");
}

TEST_F(ListViewInput, APullSelectsAndScrollsOnOrStartsADrag) {
    show(QString("a b c ") + QString("m ").repeated(10) + "z", Gq_ListView::Extended);
    QTest::mousePress(view->viewport(), Qt::LeftButton, {}, textOf("b"));
    QTest::mouseMove(view->viewport(), textOf("c"));
    EXPECT_EQ(model->selection(), "b c");
    QTest::mouseMove(view->viewport(), {70, 500});
    // The pointer stays where it is, and polling gives the view time to scroll on until the
    // selection reaches z.
    EXPECT_TRUE(eventually([&] { return model->node("z").selected; }));
    QTest::mouseRelease(view->viewport(), Qt::LeftButton, {}, {70, 500});

    // The pull has scrolled the view, so c must be brought back before its text can be pressed.
    view->ensureItemVisible(item("c"));
    item("c")->setDragEnabled(true);
    QTest::mousePress(view->viewport(), Qt::LeftButton, {}, textOf("c"));
    // A move of exactly the start distance isn't a drag yet; the pointer has to go beyond it.
    QTest::mouseMove(view->viewport(), textOf("c") + QPoint(QApplication::startDragDistance(), 0));
    EXPECT_EQ(view->drags, 0);
    QTest::mouseMove(view->viewport(), textOf("c") + QPoint(40, 0));
    log.clear();
    QTest::mouseRelease(view->viewport(), Qt::LeftButton, {}, textOf("c"));
    EXPECT_EQ(view->drags, 1);
    // A release that ends a drag must not count as a click.
    EXPECT_EQ(takeLog(), "");
}

TEST_F(ListViewInput, HeaderClicksSortByTheColumnWhereverItStands) {
    show("a b c");
    view->setShowSortIndicator(true);
    const auto clickHeader = [&](int x) {
        QTest::mouseClick(view->windowHandle(), Qt::LeftButton, {}, view->header()->pos() + QPoint(x, 5));
    };
    clickHeader(40);
    EXPECT_EQ(shownRows(), "c b a");
    // Column 1 now stands first, so the same x hits it. The indicator's section is still 1,
    // because sections are numbered by column and not by place.
    view->header()->moveSection(1, 0);
    clickHeader(40);
    EXPECT_EQ(shownRows(), "c a b");
    EXPECT_EQ(view->header()->sortIndicatorSection(), 1);
    // With sorting off, a header click neither reorders the rows nor brings the indicator back.
    view->setSorting(-1);
    clickHeader(40);
    EXPECT_EQ(shownRows(), "c a b");
    EXPECT_EQ(view->header()->sortIndicatorSection(), -1);
}

TEST_F(ListViewInput, RenamesInPlace) {
    show("a b");
    type("F2");
    ASSERT_TRUE(view->isRenaming());
    // The whole text is selected, so typing replaces it. Return then commits "c", and the row
    // moves behind b because the view sorts.
    EXPECT_EQ(editor()->selectedText(), "a");
    EXPECT_EQ(editor()->geometry().topLeft(), QPoint(view->treeStepSize(), 0));
    QTest::keyClicks(editor(), "c\r");
    EXPECT_EQ(takeLog(), "renamed 0, renamed to c");
    EXPECT_EQ(shownRows(), "b c");
    EXPECT_TRUE(view->hasFocus());

    clickAt(textOf("b") + QPoint(40, 0));
    clickAt(textOf("b") + QPoint(40, 0));
    // Two separate clicks on the cell open its editor, but not at once.
    ASSERT_TRUE(eventually([&] { return view->isRenaming(); }));
    EXPECT_EQ(editor()->x(), 88);
    QTest::keyClicks(editor(), "x");
    QTest::keyClick(editor(), Qt::Key_Escape);
    // Escape drops the typed x, so the model still holds the old text.
    EXPECT_EQ(item("b")->text(1), "2");

    item("b")->setRenameEnabled(0, false);
    type("F2");
    EXPECT_FALSE(view->isRenaming());
}

TEST_F(ListViewInput, LeavingAnEditorTakesTheDefaultAction) {
    const std::function<void()> leavings[] = {
        [&] { clickAt(textOf("b")); },
        [&] { view->setCurrentItem(item("b")); },
        [&] { item("b")->startRename(1); },
        [&] { editor()->clearFocus(); },
    };
    // Tries both default actions with each way of leaving: a click elsewhere, another current
    // item, a second rename and a loss of focus.
    for (const auto action : {Gq_ListView::Accept, Gq_ListView::Reject}) {
        for (const auto& leave : leavings) {
            show("a b");
            view->setDefaultRenameAction(action);
            type("F2");
            // Watches this very editor, as one of the ways opens another; the pointer turns null
            // when the first is deleted.
            const QPointer<QLineEdit> opened = editor();
            opened->setText("a2");
            leave();
            // Gives a deferred deletion of the editor time to happen.
            settle();
            EXPECT_EQ(opened, nullptr);
            EXPECT_EQ(shownRows(), action == Gq_ListView::Accept ? "a2 b" : "a b");
        }
    }
}

TEST_F(ListViewInput, DropsGoToTheItemUnderThePointerOrToTheView) {
    // Takes over the row of `old`, which is deleted by that. The view owns the new item, so the
    // test doesn't delete it.
    struct Target : Gq_ListViewItem {
        Target(Gq_ListViewItem* old, QStringList& log)
            : Gq_ListViewItem(old->listView(), old->index()), log(log) {
            setDropEnabled(true);
        }
        bool acceptDrop(const QMimeData*) const override { return true; }
        void dragEntered() override { log << "entered"; }
        void dragLeft() override { log << "left"; }
        void dropped(QDropEvent*) override { log << "dropped on item"; }
        QStringList& log;
    };
    show("a b .b1 c");
    QObject::connect(view.get(), &Gq_ListView::dropped, [&] { log << "dropped on view"; });
    // Refused as long as no item takes drops and the view doesn't either.
    EXPECT_FALSE(sendDrag<QDragEnterEvent>(textOf("b")));

    new Target(item("b"), log);
    // Accepted over c, which takes no drops, because Qt sends no moves after a refused entry and b
    // could then not be reached. The move over c is refused all the same.
    EXPECT_TRUE(sendDrag<QDragEnterEvent>(textOf("c")));
    EXPECT_FALSE(sendDrag<QDragMoveEvent>(textOf("c")));
    EXPECT_TRUE(sendDrag<QDragMoveEvent>(textOf("b")));
    // Hovering over b opens it after a while.
    EXPECT_TRUE(eventually([&] { return item("b")->isOpen(); }));
    EXPECT_TRUE(sendDrag<QDropEvent>(textOf("b")));
    EXPECT_EQ(takeLog(), "entered, expanded b, selected a, selection, current a, dropped on item");

    view->setAcceptDrops(true);
    sendDrag<QDragEnterEvent>(textOf("b"));
    // Leaving b tells it so; c takes no drops, so the view itself gets this one.
    EXPECT_TRUE(sendDrag<QDragMoveEvent>(textOf("c")));
    EXPECT_TRUE(sendDrag<QDropEvent>(textOf("c")));
    EXPECT_EQ(takeLog(), "entered, left, current a, dropped on view");

    // An event filter keeps the entry to itself, as the registry of commands does with files.
    struct Keeper : QObject {
        bool eventFilter(QObject*, QEvent* event) override {
            if (event->type() == QEvent::DragEnter) event->accept();
            return event->type() == QEvent::DragEnter;
        }
    } keeper;
    // The filter installed last runs first, so the view gets a leave without having seen the entry
    // and must keep its current item.
    view->viewport()->installEventFilter(&keeper);
    sendDrag<QDragEnterEvent>(textOf("b"));
    QDragLeaveEvent leave;
    QApplication::sendEvent(view->viewport(), &leave);
    EXPECT_EQ(view->currentItem(), item("a"));
}

TEST_F(ListViewInput, AContextMenuIsRequestedOnlyOfWhoListens) {
    show("a b");
    const auto request = [&](QWidget* widget, QContextMenuEvent::Reason reason) {
        QContextMenuEvent event(reason, textOf("b"), {});
        QApplication::sendEvent(widget, &event);
        return event.isAccepted();
    };
    // Without a listener the event stays unaccepted, which lets Qt offer it to the parent widget.
    EXPECT_FALSE(request(view->viewport(), QContextMenuEvent::Mouse));
    QObject::connect(
        view.get(), &Gq_ListView::contextMenuRequested,
        [&](Gq_ListViewItem* at, QPoint, int column) { log << nameOf(at) + '/' + QString::number(column); });
    EXPECT_TRUE(request(view->viewport(), QContextMenuEvent::Mouse));
    // A request from the keyboard is about the current item a, with column -1, although the
    // event's position is that of b.
    EXPECT_TRUE(request(view.get(), QContextMenuEvent::Keyboard));
    EXPECT_EQ(takeLog(), "b/0, a/-1");
}

// Calls a function at the n-th signal of an object, whichever that is.
class Saboteur : public QObject {
    Q_OBJECT

public:
    Saboteur(QObject& sender, int signalsToWait, std::function<void()> deed)
        : signalsToWait_(signalsToWait), deed_(std::move(deed)) {
        const QMetaObject& type = Gq_ListView::staticMetaObject;
        // Starting at methodOffset() leaves out the signals of the base classes. A slot without
        // parameters can be connected to signals with any arguments.
        for (int method = type.methodOffset(); method < type.methodCount(); ++method)
            if (type.method(method).methodType() == QMetaMethod::Signal)
                connect(&sender, type.method(method), this,
                        metaObject()->method(metaObject()->indexOfSlot("count()")));
    }
    bool hasStruck() const { return signalsToWait_ < 0; }

public slots:
    void count() {
        // The count drops before the deed runs, so signals that the deed itself causes can't set
        // it off again. With 2 to wait for, the third signal strikes and leaves -1.
        if (signalsToWait_-- == 0) deed_();
    }

private:
    int signalsToWait_;
    std::function<void()> deed_;
};

TEST_F(ListViewInput, ASlotMayClearOrRebindTheViewAtAnySignal) {
    TreeModel other("x");
    const std::function<void()> deeds[] = {[&] { view->clear(); }, [&] { view->setModel(&other); }};
    for (const auto mode : {Gq_ListView::Single, Gq_ListView::Extended}) {
        for (const auto& deed : deeds) {
            // Strikes one signal later in each round and stops at the first round that ends
            // without a strike, when each signal of the sequence has had its turn.
            for (int wait = 0;; ++wait) {
                show("a .a1 b c", mode);
                // Taken before the input, since the items may be gone by the time a point is
                // needed.
                const QPoint a = textOf("a"), b = textOf("b"), expander = expanderOf("a");
                // Made after show(), so that only signals caused by the input count.
                const Saboteur saboteur(*view, wait, deed);
                clickAt(b, Qt::ShiftModifier);
                clickAt(expander);
                doubleClickAt(a);
                clickAt(b, {}, Qt::RightButton);
                type("Up Left Space Return Shift+End F2");
                // The strike may have come before F2 could open an editor.
                if (editor()) QTest::keyClicks(editor(), "d\r");
                view->grab();
                if (!saboteur.hasStruck()) break;
                // After either deed no a is left, as the other model holds just x.
                EXPECT_EQ(view->findItem("a", 0), nullptr);
            }
        }
    }
    show("a");
    // Clears the view in the middle of a commit, while the editor's text is being written; no
    // rename may be reported then.
    model->onSetData = [&] { view->clear(); };
    type("F2");
    QTest::keyClicks(editor(), "d\r");
    EXPECT_EQ(takeLog(), "");
    // Deletes the cleared view here, while the locals of this test still exist.
    view.reset();
}

TEST_F(ListViewInput, ASlotMayDeleteTheView) {
    // The first and third send a press alone, since the view is gone before a release could reach
    // it. The last emits without any input event, as showing a1 has to open a.
    const std::function<void()> inputs[] = {
        [&] { QTest::mousePress(view->viewport(), Qt::LeftButton, {}, textOf("b")); },
        [&] { QTest::mouseDClick(view->viewport(), Qt::LeftButton, {}, textOf("a")); },
        [&] { QTest::keyPress(view.get(), Qt::Key_End); },
        [&] { view->ensureItemVisible(item("a1")); },
    };
    for (const auto& input : inputs) {
        show("a .a1 b");
        // Waits for no signal, so the very first one deletes the view while the call that emitted
        // it is still running.
        const Saboteur saboteur(*view, 0, [&] { view.reset(); });
        input();
        EXPECT_EQ(view, nullptr);
    }
}

}  // namespace

#include "Gq_ListView_input_test.moc"
