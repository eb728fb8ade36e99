/*
 * Checks the command registry together with the menus, tool bars and windows that show its
 * commands. Plain menus are built by fill and written out by itemsOf, so a whole menu can be
 * compared as one string. CommandWindow adds a real window, sends it keys and mouse events, and
 * collects in `heard` what the registry signals, in order. A test therefore acts first and then
 * compares that list, which also shows that nothing was signalled twice.
 */
#include <QLineEdit>
#include <QMenuBar>
#include <QMimeData>
#include <QSignalSpy>
#include <QStatusBar>
#include <QTest>
#include <QToolBar>
#include <QToolTip>
#include <QWindow>

#include "gui/appfw/Gq_MainFrame.h"
#include "gui/appfw/commands/Gq_CmdManager.h"
#include "gui/appfw/commands/Gq_MenuDataBuilder.h"
#include "gui/appfw/commands/Gq_MenuManipulator.h"
#include "gui/appfw/commands/Gq_ToolButton.h"
#include "gui/appfw/commands/MenuItems.h"
#include "gui/testing/GuiTest.h"

using namespace gui::test;

namespace {

Gq_CmdManager& commands() { return *Gq_CmdManager::getInstance(); }

// "A - B" for two items and a separator; a sub-menu's items stand in brackets.
QString itemsOf(const QMenu& menu) {
    QStringList items;
    // Separators are tested first, and sub-menus go through the same function again, so the result
    // shows the nesting at any depth.
    for (const QAction* item : menu.actions())
        items << (item->isSeparator()
                      ? "-"
                      : item->text() + (item->menu() ? '(' + itemsOf(*item->menu()) + ')' : ""));
    return items.join(' ');
}

// Each letter is an item whose id is its code.
void fill(QMenu& menu, const QString& items) {
    for (const QString& text : items.split(' ')) {
        if (text == "-") {
            menu.addSeparator();
        } else {
            // Stored as an int because gui::itemId accepts no other type; "A" becomes 65, which is
            // what 'A' means as an id further down.
            menu.addAction(text)->setData(int{text[0].unicode()});
        }
    }
}

using Commands = GuiTest;

TEST_F(Commands, TheStandardOnesHaveFixedIdsAndTheirPictures) {
    const std::pair<const char*, int> ids[] = {
        {"file-new", 100000},  {"file-exit", 100010},           {"file-mru-file1", 100011},
        {"edit-undo", 100027}, {"window-list-window9", 100102}, {"help-about", 100111}};
    for (const auto& [name, id] : ids) EXPECT_EQ(commands().getCmdId(name), id) << name;
    // "file-mru-file1" has 100011, so the sixteenth of that range has 100026, and its number is
    // appended to the text "Recent File".
    EXPECT_EQ(commands().getText(100026), "Recent File16");
    EXPECT_EQ(commands().getAccel(100000), "Ctrl+N");

    int pictures = 0;
    for (int id = 100000; id <= 100111; ++id) pictures += !commands().getIconSet(id).isNull();
    // As many as the rows of the command table with a picture: 6 for File, 8 for Edit, 6 for View,
    // 8 for Window and 4 for Help. A picture that can't be loaded lowers the count.
    EXPECT_EQ(pictures, 32);
    for (const int id : {99999, INT_MAX, INT_MIN}) EXPECT_FALSE(commands().isDefined(id));
    EXPECT_EQ(commands().getCmdName(-1), "");
}

TEST_F(Commands, TheFirstDefinitionHoldsAndFillsANameThatOnlyHadItsId) {
    // Asking for an unknown name gives it an id. The name is put in lower case, outer and doubled
    // spaces go, and so do those around the hyphen, while the text keeps the spelling as given.
    const int id = commands().getCmdId(" Const  Early - Bird&");
    EXPECT_EQ(commands().getCmdName(id), "const early-bird&");
    EXPECT_EQ(commands().getText(id), " Const  Early - Bird&");
    EXPECT_EQ(commands().defineCmd("CONST EARLY-BIRD&", "First"), id);
    // The second definition returns the same id but leaves the text of the first.
    EXPECT_EQ(commands().defineCmd("const early-bird&", "Second"), id);
    EXPECT_EQ(commands().getText(id), "First");

    // The range from 2 to 1 is empty and gives -1. The next one holds just the largest int, where
    // counting one step further would overflow.
    EXPECT_EQ(commands().defineCmdRange("none", 2, 1, "x"), -1);
    EXPECT_EQ(commands().getText(commands().defineCmdRange("last", INT_MAX, INT_MAX, "No. ")),
              "No. 2147483647");
}

// A window with a menu, a sub-menu, a tool bar and an editor, and all that the registry says about them.
class CommandWindow : public GuiTest {
protected:
    struct Window : Gq_MainFrame {
        Window() {
            Gq_MenuDataBuilder builder(menus, this);
            // "nothing" is no known command, and "file-new" comes after the last endPopup and so
            // lies in no menu; neither may show up. "file-open" stands in the menu twice, so that
            // its shortcut could become ambiguous.
            builder.beginPopup("&File")
                .item("file-open")
                .item("file-save")
                .item("edit-object-properties")
                .item("nothing");
            builder.beginPopup("More")
                .item("file-print")
                .item("file-open")
                .endPopup()
                .endPopup()
                .item("file-new");
            menuBar()->addMenu(&menu());
            // Disabled both here and on the button, so that Ctrl+S has nothing left to activate.
            item("file-save").setEnabled(false);
            saveButton->setEnabled(false);
            bar->addWidget(field);
            commands().associateToolBarWidgetWithCmd(bar, field, "edit-find");
            setCentralWidget(new QLineEdit);
            resize(400, 200);
        }
        QMenu& menu() { return *menus.getPopupMenu(0); }
        // Only for direct items of the File menu: findItem doesn't look into "More" and would
        // return null for "file-print", which is dereferenced here.
        QAction& item(const char* name) { return *gui::findItem(&menu(), commands().getCmdId(name)); }

        // The order of these members matters: they are initialized from top to bottom before the
        // constructor's body, and the buttons need the bar.
        Gq_MenuData menus;
        QToolBar* bar = addToolBar("Tools");
        Gq_ToolButton* openButton = commands().insertCmd(bar, "file-open");
        Gq_ToolButton* saveButton = commands().insertCmd(bar, "file-save");
        QLineEdit* field = new QLineEdit;
    };

    void SetUp() override {
        GuiTest::SetUp();
        window = std::make_unique<Window>();
        const auto note = [this](auto signal, const char* what) {
            // The window is the context of the connections, so they end with it, although the
            // registry lives on.
            QObject::connect(&commands(), signal, window.get(),
                             [=, this](int id) { heard << what + commands().getCmdName(id); });
        };
        note(&Gq_CmdManager::cmdActivated, "");
        note(&Gq_CmdManager::cmdHelpFileNameAndTopicRequested, "help ");
        QObject::connect(&commands(), &Gq_CmdManager::showStatusLineHelp, window.get(),
                         [this](const QString& text) { window->statusBar()->showMessage(text); });
        QObject::connect(&commands(), &Gq_CmdManager::clearStatusLineHelp, window->statusBar(),
                         &QStatusBar::clearMessage);
        showActive(*window);
    }

    // By way of the window, as a mouse does.
    static void clickAt(QWidget& widget, const QPoint& point) {
        // The pointer moves first, so that the menu or button under it knows of it before the
        // click.
        QTest::mouseMove(widget.window()->windowHandle(), widget.mapTo(widget.window(), point));
        QTest::mouseClick(widget.window()->windowHandle(), Qt::LeftButton, {},
                          widget.mapTo(widget.window(), point));
    }
    void clickItem(const char* name) {
        window->menu().popup(window->mapToGlobal(QPoint(30, 30)));
        clickAt(window->menu(), window->menu().actionGeometry(&window->item(name)).center());
        // A click on a disabled item can leave the menu open, and it would then catch the next
        // events.
        window->menu().close();
    }
    QString status() const { return window->statusBar()->currentMessage(); }

    // A pointer, so that a test can destroy the window early; `heard` lies outside it and can
    // still be read afterwards.
    std::unique_ptr<Window> window;
    QStringList heard;
};

TEST_F(CommandWindow, ItemsButtonsAndKeysEachActivateOnce) {
    EXPECT_EQ(itemsOf(window->menu()), "&Open... &Save O&bject Properties More(&Print... &Open...)");
    // Gives three entries, not four, as saving is disabled. Alt+Enter is the shortcut in the
    // table, but the Return key has to work as well.
    press(*window, "Ctrl+O, Ctrl+S, Ctrl+P, Alt+Return");
    // Adds nothing: the ampersand in "&Open..." mustn't turn into a key of the tool button.
    press(*window, "Alt+O");
    click(*window->openButton);
    clickItem("file-open");
    press(*window, "Alt+F");
    // Up wraps round from the first item to "More", Right opens it at its first item, and Return
    // activates printing. The active popup is looked up for each key, because Right changes it.
    for (const char* key : {"Up", "Right", "Return"}) press(*QApplication::activePopupWidget(), key);
    QTest::qWait(200);  // a button's Alt key would click by now
    EXPECT_EQ(heard, (QStringList{"file-open", "file-print", "edit-object-properties", "file-open",
                                  "file-open", "file-print"}));
}

TEST_F(CommandWindow, AHighlightedItemHasItsStatusTextAndItsF1) {
    const QSignalSpy opened(&commands(), &Gq_CmdManager::popupMenuAboutToShow);
    press(*window, "Alt+F");
    EXPECT_EQ(opened.size(), 1);
    EXPECT_EQ(status(), "Open an existing file");
    press(window->menu(), "F1");
    EXPECT_EQ(heard, QStringList{"help file-open"});

    // The answer is given while the signal is still being sent, and it takes the place of the
    // command's own status text.
    QObject::connect(&commands(), &Gq_CmdManager::cmdStatusLineAndToolTipTextRequested, window.get(),
                     [] { commands().answerStatusLineAndToolTipTextRequest("Answered", {}); });
    press(window->menu(), "Down");
    EXPECT_EQ(status(), "Answered");
    window->menu().close();
    EXPECT_EQ(status(), "");
}

TEST_F(CommandWindow, ToolBarWidgetsHaveTheTipAndTheF1OfTheirCommand) {
    const auto tipOf = [](QWidget& widget) {
        // Sent directly, so there is no need to wait for the delay before a tip. The save button
        // gets its tip although it is disabled.
        QHelpEvent rest(QEvent::ToolTip, {2, 2}, widget.mapToGlobal(QPoint(2, 2)));
        QApplication::sendEvent(&widget, &rest);
        return QToolTip::text();
    };
    EXPECT_EQ(tipOf(*window->saveButton), "Save");
    EXPECT_EQ(tipOf(*window->field), "Find");
    EXPECT_EQ(status(), "Find the specified text");
    QEvent leave(QEvent::Leave);
    QApplication::sendEvent(window->field, &leave);
    EXPECT_EQ(status(), "");

    // The button takes no focus, so F1 arrives at the window and the place of the pointer has to
    // decide which command is meant.
    QCursor::setPos(window->openButton->mapToGlobal(QPoint(4, 4)));
    press(*window, "F1");
    QCursor::setPos(700, 700);
    EXPECT_EQ(heard, QStringList{"help file-open"});

    EXPECT_EQ(commands().getToolBarWidgetAssociatedWithCmd(window->bar, "edit-find"), window->field);
    // The association must go with the widget and not leave a dangling pointer.
    delete window->field;
    EXPECT_EQ(commands().getToolBarWidgetAssociatedWithCmd(window->bar, "edit-find"), nullptr);
}

TEST_F(CommandWindow, InShiftF1ModeAClickShowsHelpInsteadAndEndsTheMode) {
    // The way out for widgets without a command: the central editor is reported by its class,
    // while the field of the same class has "edit-find".
    QObject::connect(&commands(), &Gq_CmdManager::shiftF1HelpRequested, window.get(),
                     [&](QWidget* widget) { heard << widget->metaObject()->className(); });
    // Each click must yield help and no activation, also on the disabled button and item. Escape
    // leaves the mode with nothing heard.
    const std::pair<std::function<void()>, QStringList> cases[] = {
        {[&] {
             clickAt(*window->openButton, {4, 4});
         },
         {"help file-open"}},
        {[&] {
             clickAt(*window->saveButton, {4, 4});
         },
         {"help file-save"}},
        {[&] {
             clickAt(*window->field, {4, 4});
         },
         {"help edit-find"}},
        {[&] {
             clickAt(*window->centralWidget(), {4, 4});
         },
         {"QLineEdit"}},
        {[&] { clickItem("file-open"); }, {"help file-open"}},
        {[&] { clickItem("file-save"); }, {"help file-save"}},
        {[&] { QTest::keyClick(window->centralWidget(), Qt::Key_Escape); }, {}},
    };
    for (const auto& [act, expected] : cases) {
        heard.clear();
        commands().enterShiftF1Mode();
        // Entering twice must count once. A second override cursor on the stack would remain after
        // the mode ends, and the check below would see it.
        commands().enterShiftF1Mode();
        act();
        EXPECT_EQ(heard, expected);
        EXPECT_FALSE(commands().isShiftF1Mode() || QApplication::overrideCursor());
    }
}

TEST_F(CommandWindow, ButtonsFollowTheIconSizeAlsoOutsideTheMainWindow) {
    QToolBar lonely;
    const Gq_ToolButton* outside = commands().insertCmd(&lonely, "file-new");
    lonely.show();
    // Laying out the bar asks the button for its sizeHint, and that is when it starts to follow
    // the main window instead of its own bar.
    settle();
    EXPECT_EQ(outside->iconSize(), QSize(16, 16));
    const QSize small = outside->sizeHint();
    window->setUsesBigPixmaps(true);
    EXPECT_EQ(outside->iconSize(), QSize(24, 24));
    EXPECT_GT(outside->sizeHint().width(), small.width());
    EXPECT_EQ(window->openButton->iconSize(), QSize(24, 24));
    EXPECT_EQ(commands().insertCmd(&lonely, "no such command"), nullptr);
}

TEST_F(CommandWindow, DroppedFilesAreOpenedUnlessTheWidgetTakesThem) {
    // The second function appends the file and then returns true by way of the comma. Both capture
    // the fixture by reference, so they must be taken out again at the end of the test.
    commands().setDropFallbacks([&] { return window.get(); },
                                [&](const QString& file) { return heard << file, true; });
    QMimeData files;
    // Three cases in one drop: an escaped space that must be decoded, an address that is no local
    // file and is left out, and a plain path.
    files.setUrls({QUrl("file:///a%20b"), QUrl("https://dorvel.example/c"), QUrl("file:///d")});
    const auto dropOn = [&](QWidget& widget) {
        // Shift usually asks for a move, after which the source may remove its files; the check
        // below wants a copy all the same.
        QDragEnterEvent enter({2, 2}, Qt::CopyAction | Qt::MoveAction, &files, Qt::LeftButton,
                              Qt::ShiftModifier);
        QDropEvent drop({2, 2}, Qt::CopyAction | Qt::MoveAction, &files, Qt::LeftButton, {});
        QApplication::sendEvent(&widget, &enter);
        QApplication::sendEvent(&widget, &drop);
        EXPECT_EQ(enter.dropAction(), Qt::CopyAction);
        return enter.isAccepted() && drop.isAccepted();
    };
    // The line edit takes the drop itself, so the fallback stays silent. The status bar doesn't,
    // and both local files are opened in their order.
    EXPECT_TRUE(dropOn(*window->centralWidget()));
    EXPECT_EQ(heard, QStringList());
    EXPECT_TRUE(dropOn(*window->statusBar()));
    EXPECT_EQ(heard, (QStringList{"/a b", "/d"}));
    commands().setDropFallbacks(nullptr, nullptr);
}

TEST_F(CommandWindow, ACommandMayClearTheMenuThatItCameFrom) {
    window->menus.setPopupMenuOwnerFlag(true);
    QObject::connect(&commands(), &Gq_CmdManager::cmdActivated, window.get(), [&] { window->menus.clear(); });
    // Kept apart because window->menu() dereferences the first menu, which is no longer there
    // after clear().
    const QPointer menu = &window->menu();
    menu->popup(window->mapToGlobal(QPoint(30, 30)));
    clickAt(*menu, menu->actionGeometry(&window->item("file-open")).center());
    // The menu leaves the bar at once but is deleted only later, in settle(), since its own event
    // handling is still running when the command arrives.
    EXPECT_TRUE(window->menuBar()->actions().isEmpty());
    settle();
    EXPECT_FALSE(menu);
}

TEST_F(CommandWindow, ACommandMayDestroyTheWindowThatItCameFrom) {
    // Connected after the listener in SetUp and so called after it; the name is already in `heard`
    // when the window goes.
    QObject::connect(&commands(), &Gq_CmdManager::cmdActivated, window.get(), [&] { window.reset(); });
    gui::findItem(window->menu().actions().last()->menu(), commands().getCmdId("file-print"))->trigger();
    EXPECT_EQ(heard, QStringList{"file-print"});
}

TEST_F(Commands, MenuDataForgetsDeadMenusAndDeletesThoseItOwns) {
    Gq_MenuData data(true);
    const QPointer first = new QMenu, second = new QMenu, third = new QMenu(first), kept = new QMenu;
    // The fifth entry repeats the first menu and is ignored. With `second` deleted, three remain,
    // and index 1 is now `third`, with the text "2".
    for (QMenu* menu : {first, second, third, kept, first}) data.add(QString::number(data.getSize()), menu);
    delete second;
    EXPECT_EQ(data.getSize(), 3);
    EXPECT_EQ(data.getText(1), "2");
    EXPECT_EQ(data.getPopupMenu(3), nullptr);
    // Removing a menu also gives up its ownership, so clear() spares it and the test deletes it.
    // `third` is a child of `first`, yet the two mustn't be deleted twice.
    data.remove(kept);
    data.clear();
    settle();
    EXPECT_FALSE(first || third);
    EXPECT_TRUE(kept);
    delete kept;
}

TEST_F(Commands, ReplacementsAreUndoneToTheVeryItems) {
    QMenu menu, sub;
    fill(menu, "A B - C A");
    fill(sub, "S");
    const QList<QAction*> before = menu.actions();

    Gq_MenuManipulator manipulator, other;
    // The replacement has the id of the item it replaces, so it mustn't be taken for another item
    // to replace.
    manipulator.addReplacement('A', 'A', "P", "Ctrl+1", {}, nullptr, true, false);
    manipulator.addReplacement('A', 2, "Q");
    other.addReplacement('A', 3, "ignored");
    other.addReplacement('C', 4, "R", {}, {}, &sub);
    other.addReplacement('Z', 5, "unused");
    manipulator.append(other);
    // The second round shows that undoing leaves nothing behind and that the caller's sub-menu
    // survives. Comparing the actions compares pointers, so equal copies wouldn't pass.
    for (int round = 0; round < 2; ++round) {
        manipulator.doReplacements(&menu);
        EXPECT_EQ(itemsOf(menu), "P Q B - R(S) P Q");
        const QAction* item = menu.actions().first();
        EXPECT_TRUE(item->isChecked() && !item->isEnabled() && item->shortcut() == QKeySequence("Ctrl+1"));
        manipulator.undoReplacements(&menu);
        settle();
        EXPECT_EQ(menu.actions(), before);
    }
}

TEST_F(Commands, ItemsAreCopiedWithTheirSubMenusAndCustomizationPointsRemoved) {
    QMenu source, all, onlyNew;
    fill(source, "A - X");
    fill(*source.addMenu("Sub"), "S");
    fill(all, "A B C");
    fill(onlyNew, "A B C");
    Gq_MenuManipulator::copyItems(&all, &source, 2, false);
    // Index 9 is past the end, so the items are appended. A is left out because its id is there
    // already; the separator and "Sub" have no id and are copied regardless.
    Gq_MenuManipulator::copyItems(&onlyNew, &source, 9, true);
    EXPECT_EQ(itemsOf(all), "A B A - X Sub(S) C");
    EXPECT_EQ(itemsOf(onlyNew), "A B C - X Sub(S)");

    const std::tuple<const char*, int, const char*> cases[] = {{"A - - B", 2, "A - B"},
                                                               {"A - -", 2, "A"},
                                                               {"- -", 1, ""},
                                                               {"A - B", -1, "A - B"},
                                                               {"A - - - B", 2, "A - B"}};
    // In "A - - - B" the second separator is at index 2 and one of the three stays. In "A - -" the
    // one that is left would be last, so it goes too.
    for (const auto& [items, point, after] : cases) {
        QMenu menu;
        fill(menu, items);
        EXPECT_EQ(Gq_MenuManipulator::findCustomizationPoint(&menu), point) << items;
        Gq_MenuManipulator::removeCustomizationPoints(&menu);
        EXPECT_EQ(itemsOf(menu), after);
    }
}

}  // namespace
