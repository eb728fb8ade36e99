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

// Only then does the window know its place.
[[nodiscard]] bool getsItsFrame(const QWidget& window) {
    return eventually([&] { return window.isVisible() && window.geometry() != window.frameGeometry(); });
}

// Its bars are made as late as can be.
class Window : public Gq_MainFrame {
public:
    void arrangeAsAUserWould() {
        move(kPlace);
        resize(640, 480);
        addToolBar(Qt::RightToolBarArea, tools_);
        addDockWidget(Qt::RightDockWidgetArea, parts_);
        log_->setFloating(true);
        log_->setGeometry(40, 50, 180, 120);
        resizeDocks({parts_}, {210}, Qt::Horizontal);
        EXPECT_TRUE(eventually([&] { return pos() == kPlace && parts_->width() == 210; }));
    }

    QString arrangement() const {
        QString text;
        QDebug(&text) << frameGeometry() << toolBarArea(tools_) << tools_->isVisible()
                      << dockWidgetArea(parts_) << parts_->isVisible() << parts_->width()
                      << log_->isFloating() << log_->isVisible() << log_->geometry();
        return text;
    }

private:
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
        QDeadlineTimer patience(60'000);
        while (seen().pixel(0, 0) != wanted.pixel(0, 0) && !patience.hasExpired()) QThread::msleep(10);
        EXPECT_FALSE(patience.hasExpired()) << "the splash screen isn't painted";
    }
};

// Runs in processes of its own, for the test below.
TEST(RealProgram, DISABLED_Start) {
    char name[] = "Arranged";
    char* argv[] = {name, nullptr};
    int argc = 1;
    Program application(argc, argv);
    Window window;
    QObject::connect(&window, &Gq_MainFrame::justShownFirstTime, [&] {
        EXPECT_TRUE(getsItsFrame(window));
        if (window.getSavedWindowLayout().isEmpty()) window.arrangeAsAUserWould();
        std::printf("[%s]\n", qPrintable(window.arrangement()));
        window.close();
    });
    Gq_Application::startup(&window);
}

class RealWindows : public GuiTest {
    const char* platform() const override { return "xcb"; }
};

TEST_F(RealWindows, AProgramFindsWindowAndBarsAsTheyWereLeft) {
    QStringList arrangements;
    for (int start = 0; start < 3; ++start) {
        QProcess program;
        program.start(QCoreApplication::applicationFilePath(),
                      {"--gtest_also_run_disabled_tests", "--gtest_filter=RealProgram.*"});
        ASSERT_TRUE(program.waitForFinished(-1));
        const QString output = program.readAllStandardOutput();
        ASSERT_EQ(program.exitCode(), 0) << output.toStdString();
        arrangements << output.section("\n[", -1);
    }
    EXPECT_EQ(arrangements, QStringList(3, arrangements.first()));
}

TEST_F(RealWindows, ADialogThatKeepsItsPlaceDoesNotDrift) {
    for (int time = 0; time < 3; ++time) {
        Gq_QueryDialog dialog;
        dialog.setSaveAndRestorePlacementFlag(true);
        dialog.show();
        ASSERT_TRUE(getsItsFrame(dialog));
        if (time == 0) dialog.move(kPlace);
        EXPECT_TRUE(eventually([&] { return dialog.pos() == kPlace; })) << dialog.x() << ' ' << dialog.y();
        dialog.done(QDialog::Rejected);
    }
}

TEST_F(RealWindows, ThePreviewCoversItsParentWhosePlaceIsKnownAlsoWhileItIsMinimized) {
    Gq_MainFrame window;
    window.resize(300, 200);  // the preview needs more
    window.move(kPlace);
    window.show();
    ASSERT_TRUE(getsItsFrame(window));
    QPrinter printer;
    Gq_PrintPreviewDialog preview(&printer, 1, &window);
    preview.show();
    ASSERT_TRUE(getsItsFrame(preview));
    EXPECT_TRUE(eventually([&] { return preview.pos() == kPlace; }));
    preview.close();

    window.showMinimized();
    EXPECT_TRUE(eventually([&] { return window.isMinimized(); }));
    EXPECT_EQ(Gq_WidgetPlacement(&window).getPos(), kPlace);
}

}  // namespace
