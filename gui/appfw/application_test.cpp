#include <unistd.h>

#include <QDockWidget>
#include <QLineEdit>
#include <QMessageBox>
#include <QPrinter>
#include <QProgressDialog>
#include <QRandomGenerator>
#include <QSignalSpy>
#include <QTest>
#include <QThread>
#include <QToolBar>
#include <clocale>
#include <thread>

#include "foundation/portability/messages/Port_Exception.h"
#include "gui/appfw/Gq_MainFrame.h"
#include "gui/appfw/basics/Gq_InvokeInGuiThread.h"
#include "gui/appfw/commands/Gq_CmdManager.h"
#include "gui/appfw/detail/Gq_SplashScreen.h"
#include "gui/dialogs/Gq_QueryDialog.h"
#include "gui/dialogs/progress/Gq_ProgressDialog.h"
#include "gui/testing/GuiTest.h"

using namespace gui::test;
using testing::ExitedWithCode;

namespace {

void say(const QString& text) { std::fprintf(stderr, "[%s]", qPrintable(text)); }

class TalkingApplication : public Gq_Application {
public:
    using Gq_Application::Gq_Application;
    std::function<bool(int)> idle = [](int) { return false; };

    void showSplashScreen() override {
        say("splash");
        Gq_Application::showSplashScreen();
    }
    void initializeSettings() override { say("initializeSettings"); }
    void loadSettings() override { say("loadSettings"); }
    void defineCmds() override { say("application commands"); }
    void onMainWidgetAboutToShowFirstTime() override { say("about to show"); }
    void saveSettings() override { say("saveSettings"); }
    bool onIdle(int step) override { return idle(step); }
};

class TalkingFrame : public Gq_MainFrame {
    void defineCmds() override { say("window commands"); }
    void finalize() override { say("window closed"); }
};

// Runs a whole program in the process of a death test. `use` is called once the window is shown, and
// `afterwards` when that run has ended.
[[noreturn]] void runProgram(
    QByteArray argument, const std::function<void(TalkingApplication&, QWidget&)>& use,
    const std::function<void()>& afterwards = [] {}) {
    const int code = [&] {
        const QTemporaryDir home;
        for (const char* variable : {"XDG_CONFIG_HOME", "XDG_RUNTIME_DIR"})
            qputenv(variable, home.path().toUtf8());
        qputenv("QT_QPA_PLATFORM", "offscreen");
        qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString&) {});
        char name[] = "/opt/tool.beta.exe";
        char* argv[] = {name, argument.data(), nullptr};
        int argc = 2;
        TalkingApplication application(argc, argv);
        Gq_Application::setCmdArgs(argc, argv);
        TalkingFrame window;
        QTimer::singleShot(0, [] { say("events"); });
        QObject::connect(&window, &Gq_MainFrame::justShownFirstTime, [&] {
            QDir(home.path()).removeRecursively();  // a fatal end runs no destructors
            use(application, window);
        });
        const int status = Gq_Application::startup(&window);
        afterwards();
        return status;
    }();
    std::exit(code);
}

class ApplicationDeathTest : public testing::Test {
protected:
    ApplicationDeathTest() { GTEST_FLAG_SET(death_test_style, "threadsafe"); }
};

testing::Matcher<const std::string&> says(const char* text) { return testing::HasSubstr(text); }

TEST_F(ApplicationDeathTest, StartsInOrderAndEndsWithItsMainWindow) {
    const auto use = [](TalkingApplication& application, QWidget& window) {
        say(application.getAppName());
        (new QDialog(&window))->show();
        static auto* const other = new QWidget;
        other->show();
        if (QWidget* const splash = application.getSplashScreen(); splash->isVisible()) {
            splash->activateWindow();
            if (eventually([&] { return splash->isActiveWindow(); }) &&
                Gq_QueryDialog().parentWidget() == &window)
                say("dialog of the window");
        }
        window.close();
    };
    EXPECT_EXIT(
        runProgram("file.txt", use), ExitedWithCode(0),
        says("[splash][initializeSettings][loadSettings][application commands][window commands]"
             "[about to show][events][tool.beta][dialog of the window][window closed][saveSettings]"));
    for (const char* argument : {"-nosplash", "--intstyle=x"})
        EXPECT_EXIT(runProgram(argument, use), ExitedWithCode(0), testing::Not(says("[splash]")));
}

TEST_F(ApplicationDeathTest, QuittingWaitsWhileAWindowAsksWhetherItMayClose) {
    // The user says no to the first question. The program wants to quit during the first two.
    struct Question : QObject {
        bool eventFilter(QObject*, QEvent* event) override {
            if (event->type() != QEvent::Close) return false;
            QDialog question;
            QTimer::singleShot(0, [&] {
                if (++asked < 3) qApp->quit();
                say(question.isVisible() ? "asked" : "cancelled");
                question.done(asked > 1);
            });
            const bool agreed = question.exec();
            event->setAccepted(agreed);
            return !agreed;
        }
        int asked = 0;
    };
    const auto use = [](TalkingApplication&, QWidget& window) {
        static auto* const question = new Question;
        static auto* const other = new QWidget;
        other->show();
        for (QWidget* each : {&window, other}) {
            each->installEventFilter(question);
            say(each->close() ? "closed" : "stays");
            settle();
        }
    };
    EXPECT_EXIT(runProgram("-nosplash", use), ExitedWithCode(0),
                says("[asked][stays][asked][closed][asked][window closed]"));
}

TEST_F(ApplicationDeathTest, QuittingCutsNothingShortThatAWindowDoesWhileItCloses) {
    struct Closing : QObject {
        bool eventFilter(QObject*, QEvent* event) override {
            if (event->type() != QEvent::Close) return false;
            const bool agrees = save();
            say(agrees ? "saved" : "refused");
            event->setAccepted(agrees);
            return true;
        }
        std::function<bool()> save;
    };
    const auto saveBehindADialog = [] {
        Gq_ProgressDialog progress;
        QTimer::singleShot(0, &progress, [&] {
            qApp->quit();
            QTimer::singleShot(0, &progress, &QDialog::accept);
        });
        return progress.exec() == QDialog::Accepted;
    };
    const auto saveInALoop = [] {
        QProgressDialog progress("Saving", "Abort", 0, 0);
        progress.show();
        // There quit() returns when it has been handled here.
        const std::unique_ptr<QThread> other(QThread::create([] { QCoreApplication::quit(); }));
        other->start();
        while (!other->isFinished()) QCoreApplication::processEvents();
        return !progress.wasCanceled();
    };
    const auto quitItself = [] {
        QCoreApplication::processEvents();
        qApp->quit();
        return false;
    };
    const struct {
        std::function<bool()> save;
        const char* end;
        bool usesGLib = true;
    } cases[] = {
        {saveBehindADialog, "[saved][quits]"},  {saveInALoop, "[saved][quits]"},
        {saveInALoop, "[saved][quits]", false}, {[=] { return saveInALoop() && false; }, "[refused][stays]"},
        {quitItself, "[refused][quits]"},
    };
    for (const auto& [save, end, usesGLib] : cases) {
        const auto use = [save = save](TalkingApplication&, QWidget& window) {
            Closing closing;
            closing.save = save;
            window.installEventFilter(&closing);
            QTimer::singleShot(60'000, [] { std::_Exit(1); });
            window.close();
            settle();
            // A program that quits begins no event loop any more.
            QEventLoop loop;
            QTimer::singleShot(0, &loop, [&] { loop.exit(1); });
            if (loop.exec() != 1) return say("quits");
            say("stays");
            std::_Exit(0);
        };
        const auto run = [&, usesGLib = usesGLib] {
            if (!usesGLib) qputenv("QT_NO_GLIB", "1");
            runProgram("-nosplash", use);
        };
        EXPECT_EXIT(run(), ExitedWithCode(0), says(end));
    }
}

TEST_F(ApplicationDeathTest, ADialogThatStaysOpenRefusesToQuitOnlyForItself) {
    const auto use = [](TalkingApplication&, QWidget&) {
        QTimer::singleShot(60'000, [] { std::_Exit(1); });
        auto* const progress = new Gq_ProgressDialog;
        progress->show();
        QTimer::singleShot(0, [] {
            qApp->quit();
            clickButton(*QApplication::activeModalWidget(), "No");
        });
        closeByTitleBar(*progress);
        say(progress->isVisible() ? "stays" : "closed");
    };
    EXPECT_EXIT(runProgram("-nosplash", use), ExitedWithCode(0),
                says("[stays][window closed][saveSettings]"));
}

// It couldn't save what it had to while the main window closed.
TEST_F(ApplicationDeathTest, AToolWindowThatOutlivesTheMainWindowEndsTheProgram) {
    struct Tool : QWidget {
        using QWidget::QWidget;
        void closeEvent(QCloseEvent* event) override {
            if (!mainWindow) return;
            std::exchange(mainWindow, nullptr)->close();
            settle();
            event->ignore();
        }
        QWidget* mainWindow = nullptr;
    };
    const auto use = [](TalkingApplication&, QWidget& window) {
        QTimer::singleShot(60'000, [] { std::_Exit(1); });
        auto* const tool = new Tool(nullptr, Qt::Tool);
        tool->mainWindow = &window;
        tool->show();
        tool->close();
        settle();
        say(tool->isVisible() ? "stays" : "closed");
        tool->close();
    };
    EXPECT_EXIT(runProgram("-nosplash", use), ExitedWithCode(0),
                says("[window closed][stays][saveSettings]"));
}

TEST_F(ApplicationDeathTest, ACallOfAnotherThreadThatComesTooLateKeepsNothingRunning) {
    const auto use = [](TalkingApplication&, QWidget& window) { window.close(); };
    const auto report = [] {
        std::thread([] { Gq_InvokeInGuiThread::invokeInGuiThread(qApp, SLOT(quit()), 0); }).join();
        ::alarm(60);  // ends a program that hangs
    };
    EXPECT_EXIT(runProgram("-nosplash", use, report), ExitedWithCode(0), says("[saveSettings]"));
}

// A login window, and then the main one.
TEST_F(ApplicationDeathTest, ARunLeavesNoQuitToTheNext) {
    const auto use = [](TalkingApplication&, QWidget& login) {
        QTimer::singleShot(0, &login, &QApplication::quit);
    };
    const auto next = [] {
        QWidget window;
        QTimer::singleShot(100, &window, [&window] {
            say("second run");
            window.close();
        });
        Gq_Application::startup(&window);
    };
    EXPECT_EXIT(runProgram("-nosplash", use, next), ExitedWithCode(0), says("[second run]"));
}

TEST_F(ApplicationDeathTest, AnExceptionBecomesAFatalMessageInAPlainBox) {
    const std::pair<void (*)(), const char*> cases[] = {
        {[] { throw std::runtime_error("<b>%s</b> "); },
         "box: FATAL_ERROR:GuiUtilities.*<b>%s</b> This application"},
        {[] { throw Port::Exception(PORT_ORIGIN("Test"), "out of cables"); },
         "out of cables.*box: .*cannot recover"},
        {[] { throw 7; }, "box: .*cannot recover"},
        {[] {
             auto& application = static_cast<TalkingApplication&>(*qApp);
             application.idle = [](int) -> bool { throw 7; };
             application.requestIdleProcessing();
         },
         "box: .*cannot recover"},
    };
    for (const auto& [fail, shown] : cases) {
        const auto use = [fail = fail](TalkingApplication&, QWidget&) {
            QTimer::singleShot(0, fail);
            auto* const user = new QTimer(qApp);
            user->callOnTimeout([] {
                auto* const box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
                // Later, since with its focus the idle loop would start again.
                static int looks = 0;
                if (!box || ++looks < 20) return;
                say(box->textFormat() == Qt::PlainText ? "box: " + box->text() : "rich text");
                box->accept();
            });
            user->start(1);
        };
        EXPECT_EXIT(runProgram("-nosplash", use), ExitedWithCode(1),
                    testing::AllOf(testing::ContainsRegex(shown),
                                   testing::Not(testing::ContainsRegex("box: .*box: "))));
    }
}

TEST_F(ApplicationDeathTest, IdleWorkLetsEventsThroughStopsAtAKeyAndBeginsAnewAfterAClick) {
    const auto use = [](TalkingApplication& application, QWidget& window) {
        // The loop starts with the first focus, too; that has to be over first.
        showActive(window);
        settle();
        int steps = 0, last = -1;
        application.idle = [&](int step) { return last = step, ++steps, true; };
        application.requestIdleProcessing();
        if (eventually([&] { return steps > 3; })) say("works");
        QTest::keyClick(&window, Qt::Key_A);
        steps = 0;
        settle();
        say(steps == 0 ? "stopped" : "goes on");

        application.idle = [&](int step) { return last = step, step < 2; };
        click(window);
        settle();
        say(QString::number(last));

        int depth = 0, deepest = 0;
        application.idle = [&](int step) {
            deepest = std::max(deepest, ++depth);
            QCoreApplication::processEvents();
            --depth;
            return step < 5;
        };
        application.requestIdleProcessing();
        settle();
        say(deepest == 1 ? "one by one" : "nested");
        application.idle = [](int) { return false; };
        window.close();
    };
    EXPECT_EXIT(runProgram("-nosplash", use), ExitedWithCode(0), says("[works][stopped][2][one by one]"));
}

TEST_F(ApplicationDeathTest, TakesPageSizeAndFixedFontFromTheEnvironment) {
    const auto runWith = [](const char* page, const char* fontSize) {
        qputenv("DOR_GUI_PRINTERPAGESIZE", page);
        qputenv("DOR_GUI_FIXEDWIDTHFONTSIZE", fontSize);
        runProgram("-nosplash", [](TalkingApplication& application, QWidget& window) {
            say(application.getPrinter()->pageLayout().pageSize().key());
            say(QString::number(Gq_Application::getFixedWidthFont().pointSize()));
            window.close();
        });
    };
    EXPECT_EXIT(runWith("a4", "14"), ExitedWithCode(0), says("[A4][14]"));
    EXPECT_EXIT(runWith("B10", "-2"), ExitedWithCode(0), says("[Letter][10]"));
}

using GuiApplication = GuiTest;

// By the user, who may do so while the program still loads something.
TEST_F(GuiApplication, EndsAtOnceWhenItsMainWindowWasClosedBefore) {
    QWidget window;
    Gq_Application::getInstance()->setMainWidget(&window);
    window.show();
    window.close();
    bool goesOn = false;
    QTimer::singleShot(10000, &window, [&] {
        goesOn = true;
        window.close();
    });
    Gq_Application::startup(&window);
    EXPECT_FALSE(goesOn);
}

TEST_F(GuiApplication, SplashScreenTellsTheVersionsAndNeedsNoPicture) {
    Gq_SplashScreen splash;
    EXPECT_EQ(splash.size(), QSize(480, 300));
    splash.setNotice("(c) us. All mine, All");
    const auto lines = [&] {
        return splash.infoText().replace("<br>", "|").remove(QRegularExpression("<[^>]*>"));
    };
    EXPECT_EQ(lines(), "Release Version: 12.1|Application Version: UNKNOWN|(c) us. |All mine, All");

    splash.setImageName("missing");
    EXPECT_EQ(splash.size(), QSize(400, 250));
}

// A main window with two tool bars and a dock window, none of which has an object name.
struct Frame : Gq_MainFrame {
    Frame() {
        setCentralWidget(new QLineEdit);
        addDockWidget(Qt::LeftDockWidgetArea, dock);
    }
    void onF1Help() override { ++helps; }

    QToolBar* first = addToolBar("First");
    QToolBar* second = addToolBar("Second");
    QDockWidget* dock = new QDockWidget("Dock");
    int helps = 0;
};

TEST_F(GuiApplication, MainFrameRunsItsFirstShowOnceAndAnswersF1WhileEnabled) {
    auto frame = std::make_unique<Frame>();
    const Frame later;
    EXPECT_EQ(Gq_MainFrame::getInstance(), frame.get());
    const QSignalSpy before(frame.get(), &Gq_MainFrame::aboutToShowFirstTime);
    const QSignalSpy after(frame.get(), &Gq_MainFrame::justShownFirstTime);
    frame->show();
    EXPECT_EQ(std::pair(before.size(), after.size()), std::pair(qsizetype{1}, qsizetype{0}));
    frame->hide();
    showActive(*frame);
    settle();
    EXPECT_EQ(std::pair(before.size(), after.size()), std::pair(qsizetype{1}, qsizetype{1}));

    press(*frame, "F1");
    frame->disableF1Help();
    press(*frame, "F1");
    EXPECT_EQ(frame->helps, 1);
    frame.reset();
    EXPECT_EQ(Gq_MainFrame::getInstance(), nullptr);
}

TEST_F(GuiApplication, TheSavedLayoutRestoresPlacesAndTheDefaultOneAlsoVisibility) {
    {
        Frame frame;
        frame.showMaximized();
        frame.addToolBar(Qt::RightToolBarArea, frame.first);
        frame.addDockWidget(Qt::BottomDockWidgetArea, frame.dock);
        frame.first->hide();
        frame.setUsesBigPixmaps(true);
        frame.close();
    }
    Frame frame;
    frame.second->hide();
    frame.setCurrentLayoutAsDefault();
    frame.show();
    EXPECT_TRUE(frame.isMaximized());
    EXPECT_EQ(frame.iconSize(), QSize(24, 24));
    EXPECT_EQ(frame.toolBarArea(frame.first), Qt::RightToolBarArea);
    EXPECT_EQ(frame.dockWidgetArea(frame.dock), Qt::BottomDockWidgetArea);
    EXPECT_TRUE(frame.first->isVisible() && !frame.second->isVisible());

    frame.second->show();
    frame.restoreDefaultLayout();
    EXPECT_EQ(frame.toolBarArea(frame.first), Qt::TopToolBarArea);
    EXPECT_FALSE(frame.second->isVisible());
}

TEST_F(GuiApplication, ADamagedLayoutLeavesAUsableWindow) {
    const QString good = Frame().getCurrentWindowLayout();
    const QByteArray state = QByteArray::fromBase64(good.chopped(3).mid(1).toLatin1());
    QStringList layouts{"nonsense", "[,1]", "[***,1]", ",1]", good.left(good.size() / 2) + ",1]"};
    QRandomGenerator random(23);
    for (qsizetype place = 0; place < state.size(); ++place) {
        QByteArray damaged = state;
        damaged[place] = static_cast<char>(damaged[place] ^ random.bounded(1, 256));
        layouts << '[' + damaged.toBase64() + ",1]";
    }
    for (const QString& layout : layouts) {
        Gq_Settings().writeEntry("Settings/ToolBarControlBarLayout", layout);
        Frame frame;
        frame.show();
        settle();
        EXPECT_TRUE(frame.first->isVisible() && frame.centralWidget()->isVisible()) << layout.toStdString();
        EXPECT_LE(frame.width(), 800) << layout.toStdString();
    }
}

}  // namespace
