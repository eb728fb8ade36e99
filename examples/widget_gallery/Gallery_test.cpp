// Walks through the gallery. With GALLERY_PICTURES set to a folder it leaves a picture of each window there.
#include "examples/widget_gallery/Gallery.h"

#include <QLineEdit>
#include <QMenuBar>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QSplashScreen>
#include <QStatusBar>
#include <QTest>
#include <QToolBar>
#include <QTreeWidget>

#include "examples/widget_gallery/DialogSamples.h"
#include "gui/appfw/commands/Gq_CmdManager.h"
#include "gui/appfw/commands/Gq_ToolButton.h"
#include "gui/appfw/commands/MenuItems.h"
#include "gui/appfw/help/Gq_HelpManager.h"
#include "gui/dialogs/find/Gq_FindComboBox.h"
#include "gui/dialogs/progress/Gq_ProgressDialog.h"
#include "gui/dialogs/widgets/Gq_ColorPicker.h"
#include "gui/dialogs/wizard/Gq_Wizard.h"
#include "gui/testing/GuiTest.h"

using namespace gui::test;

namespace {

// Settles even when no pictures are wanted, so the tests see the same sequence of events with and
// without the folder.
void takePicture(QWidget& widget, const QString& name) {
    const QString folder = qEnvironmentVariable("GALLERY_PICTURES");
    settle();
    if (folder.isEmpty()) return;
    // This first grab is thrown away: it makes the widget paint, and the picture saved is the one
    // taken after the wait.
    widget.grab();
    QTest::qWait(100);  // the preview smooths its pages
    EXPECT_TRUE(widget.grab().save(folder + '/' + name + ".png"));
}

QMenu& menuOf(GalleryWindow& window, int index) { return *window.menuBar()->actions()[index]->menu(); }

// Chooses the command's item, in whichever menu it is.
void choose(GalleryWindow& window, const char* command) {
    // No menu really opens here, so aboutToShow is emitted by hand. Without it the window would
    // not fill in items that exist only on showing, such as file-mru-file1.
    for (QAction* entry : window.menuBar()->actions()) {
        emit entry->menu()->aboutToShow();
        if (QAction* item = gui::findItem(entry->menu(), Gq_CmdManager::getInstance()->getCmdId(command)))
            return item->trigger();
    }
    // Reached only if no menu has the item; the test goes on, but counts as failed.
    ADD_FAILURE() << "no menu has " << command;
}

class WidgetGallery : public GuiTest {
protected:
    std::unique_ptr<Gq_Application> makeApplication(int& argc, char** argv) override {
        return std::make_unique<GalleryApplication>(argc, argv);
    }
    void SetUp() override {
        GuiTest::SetUp();
        // Needs the application, which the base class has to set up first.
        window = std::make_unique<GalleryWindow>();
        Gq_Application::getInstance()->setMainWidget(window.get());
        // Menus, bars and handlers must exist before a test chooses its first command.
        window->ensureInitializedNow();
        showActive(*window);
    }
    QString status() const { return window->statusBar()->currentMessage(); }

    std::unique_ptr<GalleryWindow> window;
};

// Each case names a command, the buttons to press in turn and the message that must then stand on
// the status bar. An empty message means that the dialog leaves nothing to tell.
TEST_F(WidgetGallery, OpensEachDialogAndTellsItsAnswer) {
    const struct {
        const char* command;
        QStringList buttons;
        const char* status;
    } cases[] = {
        {"show-about", {"OK"}, ""},
        {"show-information", {"OK"}, "Noted"},
        {"show-question", {"Yes"}, "Yes"},
        {"show-warning", {"Take It Over"}, "Take It Over"},
        {"show-critical", {"Retry"}, "Retry"},
        {"show-notice", {"Do not show this dialog box again", "OK"}, "Noted"},
        {"show-notice-again", {"OK"}, "Noted"},
        {"show-text-query", {"OK"}, "Host localhost"},
        {"show-choice-query", {"OK"}, "Clock 6 MHz"},
        {"show-list", {"OK"}, "Signals: clock"},
        {"show-new", {"OK"}, "New Project"},
        {"show-save-modified", {"OK"}, "To be saved: counter.map, configure.tcl, notes.txt"},
        {"show-find", {"Cancel"}, ""},
        {"show-replace", {"Cancel"}, ""},
        {"show-progress", {}, "60 frames written"},
        {"show-property-sheet", {"Apply", "OK"}, "All pages have agreed"},
        {"show-plain-wizard", {"Next >", "Next >", "Next >", "Finish"}, "Project counter"},
        {"show-list-wizard", {"Next >", "Next >", "Cancel"}, "Cancelled"},
        {"show-heading-wizard", {"Next >", "Next >", "Next >", "Finish"}, "Project counter"},
        {"show-preview", {"Close"}, "Not printed"},
    };
    // The table has 20 cases for 21 samples. The fatal error is left out because it ends the
    // process; it has a death test of its own below.
    ASSERT_EQ(std::size(cases) + 1, dialogSamples().size()) << "all but the fatal error";
    for (const auto& sample : cases) {
        // The answer has to be prepared before the command is chosen, because choose returns only
        // when the dialog has closed.
        expectDialog([&](QDialog& dialog) {
            // The progress dialog has no button to press: it is pictured once it has passed 20,
            // and then left to finish by itself.
            if (const auto* progress = qobject_cast<Gq_ProgressDialog*>(&dialog)) {
                EXPECT_TRUE(eventually([&] { return progress->getProgress() > 20; }));
                takePicture(dialog, sample.command);
            }
            // Each picture is taken before its click, so show-notice leaves show-notice-0 with the
            // box unticked and show-notice-1 with it ticked.
            for (int step = 0; step < sample.buttons.size(); ++step) {
                takePicture(dialog, sample.command + QString("-%1").arg(step));
                clickButton(dialog, sample.buttons[step]);
            }
        });
        choose(*window, sample.command);
        EXPECT_EQ(status(), sample.status) << sample.command;
    }
}

TEST_F(WidgetGallery, ShowsEveryShippedPictureAndFitsItsTabs) {
    QStringList shown;
    // Covers the buttons of both tool bars; separators and the find box are of other classes.
    for (const Gq_ToolButton* button : window->findChildren<Gq_ToolButton*>()) {
        EXPECT_TRUE(button->isVisible());
        EXPECT_EQ(button->icon().pixmap(QSize(16, 16), 1).size(), QSize(16, 16));
        // The icon's name plus the suffix gives a file name that can be compared with the folder's
        // list.
        shown << button->icon().name() + ".xpm";
    }
    const QDir images(qEnvironmentVariable("DORVEL") + "/data/images");
    // A superset is enough, since buttons may also show pictures that do not begin with gq-cmd-.
    EXPECT_THAT(shown, testing::IsSupersetOf(images.entryList({"gq-cmd-*"})));
    // 15 buttons in the main bar and 21 in the other. A command added to either table changes this
    // number.
    EXPECT_EQ(shown.size(), 36);

    auto& tabs = *window->findChild<QTabWidget*>();
    for (int index = 0; index < tabs.count(); ++index) {
        tabs.setCurrentIndex(index);
        takePicture(*window, QString("tab-%1").arg(index));
        // The right edge of each tab must lie within the widget, or the row of tabs has grown too
        // wide for the window's first size.
        EXPECT_LT(tabs.tabBar()->tabRect(index).right(), tabs.width());
    }
    tabs.setCurrentIndex(1);
    // Relies on the second tab holding at least two colour pickers; the second one is opened.
    click(child<QPushButton>(*window->findChildren<Gq_ColorPicker*>()[1], "colorButton"));
    takePicture(*QApplication::activePopupWidget(), "colors");
    // An open popup would hold the mouse and keyboard, so it is closed before the next command.
    QApplication::activePopupWidget()->close();
    choose(*window, "view-toolbar-large-icons");
    takePicture(*window, "large-icons");
    takePicture(menuOf(*window, 1), "menu");
    takePicture(*Gq_Application::getInstance()->getSplashScreen(), "splash");
}

TEST_F(WidgetGallery, FindsFromTheToolBarAndReplacesFromTheDialog) {
    window->editor().setPlainText("one two one");
    auto& box = *window->findChild<Gq_FindComboBox*>();
    QTest::keyClicks(&box, "two");
    // Return sends the typed text through the window's finder, which selects the match in the
    // editor.
    QTest::keyClick(&box, Qt::Key_Return);
    EXPECT_EQ(window->editor().textCursor().selectedText(), "two");

    expectDialog([](QDialog& dialog) {
        QTest::keyClicks(&child<QComboBox>(dialog, "findWhatComboBox"), "one");
        QTest::keyClicks(&child<QComboBox>(dialog, "replaceWithComboBox"), "one more");
        clickButton(dialog, "Replace All");
        clickButton(dialog, "Cancel");
    });
    choose(*window, "show-replace");
    // The new text contains the old one, yet each "one" is replaced just once.
    EXPECT_EQ(window->editor().toPlainText(), "one more two one more");
    // A single undo takes back both replacements, so Replace All has to be one editing step.
    window->editor().undo();
    EXPECT_EQ(window->editor().toPlainText(), "one two one");
    // The text searched for in the dialog also heads the tool bar's list: the two share their
    // history.
    EXPECT_EQ(box.itemText(0), "one");
}

TEST_F(WidgetGallery, ReplacesOnlyASelectionThatMatches) {
    window->editor().setPlainText("one two one");
    window->editor().selectAll();
    expectDialog([&](QDialog& dialog) {
        QTest::keyClicks(&child<QComboBox>(dialog, "findWhatComboBox"), "two");
        QTest::keyClicks(&child<QComboBox>(dialog, "replaceWithComboBox"), "three");
        clickButton(dialog, "Replace");
        // The whole text is selected, and it is not "two". The first Replace therefore only moves
        // on to the match, and the second one replaces it.
        EXPECT_EQ(window->editor().toPlainText(), "one two one");
        clickButton(dialog, "Replace");
        clickButton(dialog, "Cancel");
    });
    choose(*window, "show-replace");
    EXPECT_EQ(window->editor().toPlainText(), "one three one");
}

TEST_F(WidgetGallery, ItsServerPageRefusesAWrongPort) {
    expectDialog([&](QDialog& sheet) {
        auto& tree = *sheet.findChild<QTreeWidget*>();
        // Server is the second item at the top level, because Colours hangs below General.
        tree.setCurrentItem(tree.topLevelItem(1));
        // The port is the last line edit since ServerPage adds it after the machine.
        sheet.findChildren<QLineEdit*>().last()->setText("many");
        takePicture(sheet, "server-page");
        clickButton(sheet, "OK");
        // The refused OK leaves the sheet open, so it still has to be cancelled.
        clickButton(sheet, "Cancel");
    });
    // The message box appears while the sheet is running, so it has to be expected before the
    // command is chosen.
    expectBox();
    choose(*window, "edit-preferences");
    EXPECT_EQ(boxes.value(0).text, "The port must be a number from 1 to 65535.");
}

TEST_F(WidgetGallery, F1OpensItsHelpPage) {
    const Recorder browser(*this);
    // The recorder takes the browser's place and catches the address it would have been given.
    Gq_HelpManager::getInstance()->writeWebBrowserToRegistry(browser.command());
    // Puts the pointer inside the editor, whose topic "editor" was set in initialize and comes
    // back as the fragment of the address.
    QCursor::setPos(window->editor().mapToGlobal(QPoint(9, 9)));
    press(*window, "F1");
    const QString page = qEnvironmentVariable("DORVEL") + "/share/examples/widget_gallery/gallery.html";
    EXPECT_EQ(browser.nextArguments(), QStringList{QUrl::fromLocalFile(page).toEncoded() + "#editor"});
}

// The whole program, from its start to its end, in a process of its own; `use` plays the user.
[[noreturn]] void runGallery(const QString& home, const std::function<void(GalleryWindow&)>& use) {
    // Both variables have to be set before the application is constructed: Qt picks its platform
    // then, and the settings are to land in the test's folder.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("XDG_CONFIG_HOME", home.toUtf8());
    char name[] = "widget_gallery";
    char* argv[] = {name, nullptr};
    int argc = 1;
    // std::exit does not destroy local objects. The inner function makes sure that the window, and
    // after it the application, are gone before the process ends.
    const int code = [&] {
        GalleryApplication application(argc, argv);
        GalleryWindow window;
        QObject::connect(&window, &Gq_MainFrame::justShownFirstTime, [&] { use(window); });
        return Gq_Application::startup(&window);
    }();
    std::exit(code);
}

// Call it before opening the dialog: the timer fires in the dialog's own event loop, when the
// dialog is the active modal widget.
void onNextDialog(const std::function<void(QWidget&)>& answer) {
    QTimer::singleShot(0, [answer] { answer(*QApplication::activeModalWidget()); });
}

// Death tests match what the process writes to the error stream. The brackets keep answers apart:
// "[splash]" is not found in "[no splash]".
void say(const QString& text) { std::fprintf(stderr, "[%s]", qPrintable(text)); }

void changeEverything(GalleryWindow& window) {
    say(Gq_Application::getInstance()->getSplashScreen()->isVisible() ? "splash" : "no splash");
    window.move(21, 33);
    window.resize(700, 450);
    window.addToolBar(Qt::BottomToolBarArea, window.findChildren<QToolBar*>().last());
    choose(window, "view-toolbar-large-icons");
    // Makes this file the most recent one, which tellEverything opens again as file-mru-file1.
    window.openFile(qEnvironmentVariable("DORVEL") + "/fileset.txt");
    onNextDialog([](QWidget& notice) {
        clickButton(notice, "Do not show this dialog box again");
        clickButton(notice, "OK");
    });
    choose(window, "show-notice");
    choose(window, "file-exit");
}

// Runs in a second process and prints what the first one left behind, in the order in which the
// test's pattern expects it.
void tellEverything(GalleryWindow& window) {
    say(Gq_WidgetPlacement(&window).encode());
    say(window.toolBarArea(window.findChildren<QToolBar*>().last()) == Qt::BottomToolBarArea ? "bottom"
                                                                                             : "top");
    say(window.usesBigPixmaps() ? "large" : "small");
    // No answer to a dialog is prepared here: the notice was turned off in the first process, so
    // its command must report at once.
    for (const char* command : {"file-mru-file1", "show-notice"}) {
        choose(window, command);
        say(window.statusBar()->currentMessage());
    }
    window.close();
}

class WidgetGalleryDeathTest : public testing::Test {
protected:
    // The processes of one test each run it from its start, and must find the same folder.
    WidgetGalleryDeathTest() {
        // In this style the child process starts the test anew, so this constructor runs there
        // too. The parent finds the variable empty and makes the folder; the child inherits the
        // variable and uses the same one.
        GTEST_FLAG_SET(death_test_style, "threadsafe");
        if (home.isEmpty()) qputenv(kHomeVariable, (home = folder_.emplace().path()).toUtf8());
    }
    // Lets the next test in this process start with a folder of its own.
    ~WidgetGalleryDeathTest() override { qunsetenv(kHomeVariable); }

    static constexpr char kHomeVariable[] = "GALLERY_TEST_HOME";
    QString home = qEnvironmentVariable(kHomeVariable);

private:
    // Filled only in the process that made the folder, so only that one removes it.
    std::optional<QTemporaryDir> folder_;
};

TEST_F(WidgetGalleryDeathTest, RemembersWhatTheUserHasChanged) {
    // This has to come first, as the second run reads the settings that this one saves on closing.
    EXPECT_EXIT(runGallery(home, changeEverything), testing::ExitedWithCode(0), "\\[splash\\]");
    EXPECT_EXIT(runGallery(home, tellEverything), testing::ExitedWithCode(0),
                "toplevel,normal,21,33,700,450.*bottom.*large.*Opened .*fileset.txt.*turned this notice off");
}

TEST_F(WidgetGalleryDeathTest, AFatalMessageShowsItsBoxAndEndsWithItsCode) {
    // A fatal end leaves the application standing, and with it memory of Fontconfig's that counts as lost.
    qputenv("ASAN_OPTIONS", qgetenv("ASAN_OPTIONS") + ":detect_leaks=0");
    const auto askForTheEnd = [](GalleryWindow& window) {
        // Prepared before the command is chosen, because the process ends once the box is
        // answered.
        onNextDialog([](QWidget& box) {
            say("box: " + static_cast<QMessageBox&>(box).text());
            takePicture(box, "show-fatal-error");
            clickButton(box, "OK");
        });
        choose(window, "show-fatal-error");
    };
    EXPECT_EXIT(runGallery(home, askForTheEnd), testing::ExitedWithCode(3),
                "box: ERROR:GuiUtilities.*asked for a fatal error");
}

}  // namespace
