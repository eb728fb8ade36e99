#include <QProgressBar>
#include <QSignalSpy>

#include "gui/dialogs/progress/Gq_ProgressBar.h"
#include "gui/dialogs/progress/Gq_ProgressDialog.h"
#include "gui/dialogs/progress/Gq_ProgressHeartbeat.h"
#include "gui/dialogs/progress/Gq_ProgressListViewItem.h"
#include "gui/testing/GuiTest.h"

using namespace gui::test;

namespace {

using Progress = GuiTest;

TEST_F(Progress, TheGroundDarkensIntoItsBandAndSwingsThere) {
    Gq_ProgressBar bar;
    const auto grey = [&] {
        return qGray(bar.findChild<QProgressBar*>()->palette().color(QPalette::Base).rgb());
    };
    QList<int> greys;
    for (int tick = 0; tick < 40; ++tick) {
        bar.tick();
        greys << grey();
    }
    EXPECT_EQ(greys.first(), 243);
    const auto [darkest, lightest] = std::ranges::minmax(greys.mid(15));
    EXPECT_THAT(darkest, testing::AllOf(testing::Ge(125), testing::Le(132)));
    EXPECT_THAT(lightest, testing::AllOf(testing::Ge(190), testing::Le(200)));
    bar.reset();
    EXPECT_EQ(grey(), 255);
}

TEST_F(Progress, TheDialogShowsItsStepsAndIsAcceptedAtTheTotal) {
    Gq_ProgressDialog dialog("50%2 done", nullptr);
    const QSignalSpy completions(&dialog, &Gq_ProgressDialog::complete);
    dialog.setTotalSteps(4);
    dialog.show();
    dialog.setProgress(1);
    EXPECT_EQ(dialog.windowTitle(), "50%2 done []");
    dialog.step();
    EXPECT_EQ(dialog.windowTitle(), "50%2 done [50%]");
    dialog.setProgress(5);
    EXPECT_TRUE(dialog.isVisible());
    dialog.setProgress(4);
    EXPECT_EQ(dialog.result(), QDialog::Accepted);
    dialog.setProgress(INT_MAX, INT_MAX);
    dialog.step();
    EXPECT_EQ(completions.size(), 3);
}

TEST_F(Progress, CancelAsksFirst) {
    Gq_ProgressDialog twice, once("Work", nullptr);
    for (const auto& [dialog, signalsAClick] : {std::pair(&twice, 2), std::pair(&once, 1)}) {
        const QSignalSpy cancels(dialog, &Gq_ProgressDialog::cancel), rejections(dialog, &QDialog::rejected);
        dialog->show();
        expectBox("No");
        clickButton(*dialog, "Cancel");
        EXPECT_EQ(cancels.size(), signalsAClick);
        EXPECT_EQ(rejections.size(), 0);
        for (const bool hasCancel : {false, true}) {
            dialog->showCancel(hasCancel);
            if (hasCancel) expectBox("No");
            QTest::keyClick(dialog, Qt::Key_Escape);
            if (hasCancel) expectBox("No");
            closeByTitleBar(*dialog);
            EXPECT_TRUE(dialog->isVisible());
        }
        expectBox("Yes");
        clickButton(*dialog, "Cancel");
        EXPECT_EQ(rejections.size(), 1);
    }
    EXPECT_EQ(boxes.last().caption, "Cancel Operation?");
}

TEST_F(Progress, TheQuestionGoesWhenTheWorkEndsAndTheDialogMayBeDeletedAtCancel) {
    auto dialog = std::make_unique<Gq_ProgressDialog>();
    const QSignalSpy helps(dialog.get(), &Gq_ProgressDialog::help);
    dialog->showHelp();
    dialog->show();
    clickButton(*dialog, "Help");
    EXPECT_EQ(helps.size(), 1);
    expectDialog([&](QDialog&) { dialog->setProgress(100); });
    clickButton(*dialog, "Cancel");
    EXPECT_EQ(dialog->result(), QDialog::Accepted);

    QObject::connect(dialog.get(), &Gq_ProgressDialog::cancel, [&] { dialog.reset(); });
    child<QPushButton>(*dialog, "Gq_ProgressDialogCancel").click();
    EXPECT_FALSE(dialog);
}

TEST_F(Progress, TheBallsDarkHalfGoesRoundClockwise) {
    Gq_ProgressHeartbeat heartbeat;
    const QList<QPoint> sides{{12, 8}, {8, 12}, {3, 8}, {8, 3}};
    const auto darkSide = [&] {
        const QImage ball = heartbeat.findChild<QLabel*>()->pixmap().toImage();
        return sides.indexOf(
            std::ranges::min(sides, {}, [&](const QPoint& side) { return qGray(ball.pixel(side)); }));
    };
    for (const int side : {0, 1, 2, 3, 0}) {
        EXPECT_EQ(darkSide(), side);
        heartbeat.tick();
    }
    heartbeat.reset();
    EXPECT_EQ(darkSide(), 0);
}

TEST_F(Progress, AnEntryTurnsItsStartIconUntilItShowsItsEndIcon) {
    QTreeWidget tree;
    new Gq_ProgressListViewItem(&tree, "other");
    auto& item = *new Gq_ProgressListViewItem(&tree, nullptr, "name", "state");
    EXPECT_EQ(tree.indexOfTopLevelItem(&item), 0);
    EXPECT_EQ(item.getText(1), "state");
    item.setStartIcon(nullptr);
    item.tick();
    EXPECT_TRUE(item.icon(0).isNull());

    QImage marked(16, 8, QImage::Format_RGB32);
    marked.fill(Qt::white);
    marked.setPixelColor(0, 0, Qt::red);
    const QPixmap start = QPixmap::fromImage(marked), end = start.copy(0, 0, 3, 3);
    item.setStartIcon(&start);
    item.setEndIcon(&end);
    const auto shown = [&] { return item.icon(0).pixmap(QSize(16, 16), 1).toImage(); };
    item.showEndIcon();
    EXPECT_EQ(shown().size(), QSize(3, 3));
    item.tick();
    EXPECT_EQ(shown().size(), QSize(8, 16));
    EXPECT_EQ(shown().pixelColor(7, 0), Qt::red);
}

}  // namespace
