// What only a window manager shows. Runs under xvfb-run and gui/testing/with_window_manager.sh.
#include <QDockWidget>
#include <QPrinter>
#include <QProcess>
#include <QScreen>
#include <QSplashScreen>
#include <QThread>
#include <QToolBar>

#include "gui/appfw/Gq_MainFrame.h"
#include "gui/dialogs/Gq_QueryDialog.h"
#include "gui/dialogs/preview/Gq_PrintPreviewDialog.h"
#include "gui/testing/GuiTest.h"

using namespace gui::test;

namespace {

constexpr QPoint kPlace(230, 170);

// Until the window manager has given a window its frame, Qt answers with the place that was asked for.
bool hasFrame(const QWidget& window) {
    // The visibility is asked first, because a window that was never shown may have no
    // windowHandle yet.
    return window.isVisible() && !window.windowHandle()->frameMargins().isNull();
}

[[nodiscard]] bool getsTo(const QPoint& place, QWidget& window) {
    return eventually([&] { return hasFrame(window) && Gq_WidgetPlacement(&window).getPos() == place; });
}

// Qt moves a window wrongly while the window manager is still framing it.
[[nodiscard]] bool movesTo(const QPoint& place, QWidget& window) {
    // The move is sent again in each round. Qt reports the requested place at once, so only the
    // half second of waiting shows whether the window manager has put the window elsewhere.
    return eventually([&] {
        if (!hasFrame(window)) return false;
        window.move(place);
        QTest::qWait(500);
        return window.pos() == place;
    });
}

// Its bars are made as late as can be.
class Window : public Gq_MainFrame {
public:
    void arrangeAsAUserWould() {
        EXPECT_TRUE(movesTo(kPlace, *this));
        resize(640, 480);
        addToolBar(Qt::RightToolBarArea, tools_);
        addDockWidget(Qt::RightDockWidgetArea, parts_);
        // The floating log leaves the right-hand area to parts_ alone, whose width is set next.
        log_->setFloating(true);
        resizeDocks({parts_}, {210}, Qt::Horizontal);
        // The layout takes up the new width only later, so the arrangement may not be read before.
        EXPECT_TRUE(eventually([&] { return parts_->width() == 210; }));
    }

    QString arrangement() const {
        QString text;
        QDebug(&text) << size() << toolBarArea(tools_) << tools_->isVisible() << dockWidgetArea(parts_)
                      << parts_->isVisible() << parts_->width() << log_->isFloating() << log_->isVisible();
        return text;
    }

private:
    // The bars start at the top and on the left, while arrangeAsAUserWould puts them on the right,
    // so a layout that wasn't restored can't pass for one that was.
    void initialize() override {
        Gq_MainFrame::initialize();
        setCentralWidget(new QWidget);
        tools_ = addToolBar("Tools");
        tools_->addAction("Run");
        addDockWidget(Qt::LeftDockWidgetArea, parts_ = new QDockWidget("Parts"));
        addDockWidget(Qt::LeftDockWidgetArea, log_ = new QDockWidget("Log"));
    }

    QToolBar* tools_ = nullptr;
    QDockWidget* parts_ = nullptr;
    QDockWidget* log_ = nullptr;
};

class Program : public Gq_Application {
    using Gq_Application::Gq_Application;

    // A long start, in which no events are handled.
    void initializeSettings() override {
        const QImage wanted = getSplashScreen()->grab().toImage();
        const auto seen = [&] {
            return primaryScreen()
                ->grabWindow(0, getSplashScreen()->x(), getSplashScreen()->y(), 1, 1)
                .toImage();
        };
        // Compares one corner pixel on the real screen with what the splash screen draws.
        // QThread::msleep handles no events, so a paint event still waiting in the queue would not
        // be served and the minute would run out.
        QDeadlineTimer patience(60'000);
        while (seen().pixel(0, 0) != wanted.pixel(0, 0) && !patience.hasExpired()) QThread::msleep(10);
        EXPECT_FALSE(patience.hasExpired()) << "the splash screen isn't painted";
    }
};

// Runs in processes of its own, for the test below.
TEST(RealProgram, DISABLED_Start) {
    // QApplication goes on referring to argc and argv, so they are declared before it and outlive
    // it.
    char name[] = "Arranged";
    char* argv[] = {name, nullptr};
    int argc = 1;
    Program application(argc, argv);
    Window window;
    QObject::connect(&window, &Gq_MainFrame::justShownFirstTime, [&] {
        // Only a start without a saved layout arranges the window. Later starts must reach the
        // same place and arrangement from what was stored.
        if (window.getSavedWindowLayout().isEmpty()) window.arrangeAsAUserWould();
        EXPECT_TRUE(getsTo(kPlace, window)) << window.x() << ' ' << window.y();
        std::printf("\narrangement: %s\n", qPrintable(window.arrangement()));
        window.close();
    });
    Gq_Application::startup(&window);
}

class RealWindows : public GuiTest {
    const char* platform() const override { return "xcb"; }
};

TEST_F(RealWindows, AProgramFindsWindowAndBarsAsTheyWereLeft) {
    QStringList arrangements;
    // The first start arranges and saves, the second restores that, and the third shows that a
    // restored window saves the same again.
    for (int start = 0; start < 3; ++start) {
        QProcess program;
        program.start(QCoreApplication::applicationFilePath(),
                      {"--gtest_also_run_disabled_tests", "--gtest_filter=RealProgram.*"});
        ASSERT_TRUE(program.waitForFinished(-1));
        const QString output = program.readAllStandardOutput();
        ASSERT_EQ(program.exitCode(), 0) << output.toStdString();
        // Takes the rest of the line after the marker, so other output of the program doesn't
        // matter.
        arrangements << output.section("\narrangement: ", 1).section('\n', 0, 0).trimmed();
    }
    EXPECT_EQ(arrangements,
              QStringList(3,
                          "QSize(640, 480) Qt::RightToolBarArea true Qt::RightDockWidgetArea true "
                          "210 true true"));
}

TEST_F(RealWindows, ADialogThatKeepsItsPlaceDoesNotDrift) {
    for (int time = 0; time < 3; ++time) {
        Gq_QueryDialog dialog;
        dialog.setSaveAndRestorePlacementFlag(true);
        dialog.show();
        // Only the first dialog is moved; the later ones must come up there by themselves. If the
        // corner of the frame were mixed up with that of its content, each round would shift the
        // dialog by the width of the frame.
        ASSERT_TRUE(time > 0 || movesTo(kPlace, dialog));
        EXPECT_TRUE(getsTo(kPlace, dialog)) << dialog.x() << ' ' << dialog.y();
        dialog.done(QDialog::Rejected);
    }
}

TEST_F(RealWindows, ThePreviewCoversItsParentWhosePlaceIsKnownAlsoWhileItIsMinimized) {
    Gq_MainFrame window;
    window.resize(300, 200);  // the preview needs more
    window.move(kPlace);
    window.show();
    // The parent must have its frame and final place first, as the preview is measured against it.
    ASSERT_TRUE(getsTo(kPlace, window));
    QPrinter printer;
    Gq_PrintPreviewDialog preview(&printer, 1, &window);
    preview.show();
    EXPECT_TRUE(getsTo(kPlace, preview)) << preview.x() << ' ' << preview.y();
    preview.close();

    window.showMinimized();
    EXPECT_TRUE(eventually([&] { return window.isMinimized(); }));
    // The place must be the one from before minimizing, so that a window closed in this state can
    // come back there.
    EXPECT_EQ(Gq_WidgetPlacement(&window).getPos(), kPlace);
}

}  // namespace
