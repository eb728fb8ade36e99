/*
 * Tests the tab width calculation by itself and the small widgets through simulated keys, clicks
 * and resizing. Widgets are shown first, and settle() comes between an action and the checks that
 * depend on its delayed effects. Message boxes and dialogs are announced before the step that
 * opens them, because that step doesn't return until they are closed. The custom colours belong to
 * the process and outlast a picker, so the tests that depend on them set them or run in a process
 * of their own.
 */
#include <QColorDialog>
#include <QSignalSpy>
#include <QTest>
#include <QWindow>

#include "gui/appfw/help/Gq_HelpManager.h"
#include "gui/dialogs/widgets/Gq_ColorPicker.h"
#include "gui/dialogs/widgets/Gq_LinkLabel.h"
#include "gui/dialogs/widgets/Gq_MultiLineButtons.h"
#include "gui/dialogs/widgets/Gq_ShrinkingTabBar.h"
#include "gui/dialogs/widgets/Gq_VerticalTabBar.h"
#include "gui/dialogs/widgets/detail/TabWidths.h"
#include "gui/testing/GuiTest.h"

using namespace gui::test;

namespace {

using SmallWidgets = GuiTest;

// In the third case 200, 100 and 100 would shrink to 150, 75 and 75. The last two are raised to
// the equal share of 100, and the first pays the missing 50 and one more for rounding, which makes
// 99. In the fifth the second tab would fall to -1 and gets the equal share of 20 instead.
TEST(TabWidths, ShareTheExcess) {
    const std::tuple<std::vector<int>, int, std::vector<int>> cases[] = {
        {{100, 50}, 150, {100, 50}},
        {{100, 100, 100, 100}, 300, {75, 75, 75, 75}},
        {{200, 100, 100}, 300, {99, 100, 100}},
        {{120, 240, 60, 180}, 400, {100, 119, 100, 79}},
        {{300, 100, 50, 20, 20}, 100, {40, 20, 20, 20, 20}},
        {{10, 10}, 0, {1, 1}},
        {std::vector<int>(), -1, std::vector<int>()},
    };
    for (const auto& [natural, available, widths] : cases)
        EXPECT_EQ(gui::shrinkTabs(natural, available), widths);
}

TEST_F(SmallWidgets, TabsShrinkWithTheirWindowAndThenHaveToolTips) {
    Gq_ShrinkingTabWidget tabs;
    for (const char* text : {"A rather long title", "Another long title", "The third of them"})
        tabs.addTab(new QWidget, text);
    // A tool tip set by the caller must survive both shrinking and growing, unlike the one that
    // the bar supplies for a shortened title.
    tabs.setTabToolTip(1, "own");
    tabs.resize(700, 100);
    tabs.show();
    QTabBar& bar = *tabs.tabBar();
    const int natural = bar.tabRect(0).width();
    const QSignalSpy layouts(static_cast<Gq_ShrinkingTabBar*>(&bar), &Gq_ShrinkingTabBar::layoutChanged);

    tabs.resize(210, 100);
    settle();
    EXPECT_EQ(tabs.width(), 210);
    EXPECT_LT(bar.tabRect(0).width(), natural);
    // The last tab must reach almost to the edge of the window. The click at x = 200 below relies
    // on this to hit it.
    EXPECT_THAT(bar.tabRect(2).right(), testing::AllOf(testing::Gt(200), testing::Lt(210)));
    tabs.setTabText(0, "A new and long title");
    EXPECT_EQ(bar.tabToolTip(0) + ", " + bar.tabToolTip(1), "A new and long title, own");
    QTest::mouseClick(&bar, Qt::LeftButton, {}, {200, 10});
    EXPECT_EQ(tabs.currentIndex(), 2);

    // The old title has to be back before the widths can be compared with the natural one.
    tabs.setTabText(0, "A rather long title");
    tabs.resize(700, 100);
    settle();
    EXPECT_EQ(bar.tabRect(0).width(), natural);
    // Joined, the two can only be this if the first tab, which fits again, has lost its tool tip.
    EXPECT_EQ(bar.tabToolTip(0) + bar.tabToolTip(1), "own");
    EXPECT_GT(layouts.size(), 0);
}

TEST_F(SmallWidgets, VerticalTabsAnswerUpDownAndClicksAndScroll) {
    Gq_VerticalTabBar bar;
    for (const char* text : {"First tab", "Disabled tab", "Third tab", "Fourth tab"}) bar.addTab(text);
    bar.setTabEnabled(1, false);
    showActive(bar);
    EXPECT_GT(bar.tabRect(0).width(), bar.tabRect(0).height());
    // QRect::bottomLeft() still lies inside the rectangle, so a tab that follows without a gap
    // starts one pixel lower.
    EXPECT_EQ(bar.tabRect(1).topLeft(), bar.tabRect(0).bottomLeft() + QPoint(0, 1));

    // Up stops at the first tab and Down at the last, Right does nothing, and the first Down goes
    // from 0 to 2 because tab 1 is disabled.
    const std::pair<Qt::Key, int> steps[] = {
        {Qt::Key_Up, 0}, {Qt::Key_Right, 0}, {Qt::Key_Down, 2}, {Qt::Key_Down, 3}, {Qt::Key_Down, 3}};
    for (const auto& [key, current] : steps) {
        QTest::keyClick(&bar, key);
        EXPECT_EQ(bar.currentIndex(), current);
    }
    QTest::mouseClick(&bar, Qt::LeftButton, {}, bar.tabRect(0).center());
    EXPECT_EQ(bar.currentIndex(), 0);

    bar.setTextAlignment(Gq_VerticalTabBar::TextBottomToTop);
    EXPECT_LT(bar.tabRect(0).width(), bar.tabRect(0).height());
    // Upright tabs are too long for four of them to fit into 200 pixels, so selecting the last one
    // scrolls the first out at the top.
    bar.resize(bar.sizeHint().width(), 200);
    settle();
    bar.setCurrentTab(3);
    EXPECT_LT(bar.tabRect(0).top(), 0);
    EXPECT_EQ(bar.selectTab(bar.tabRect(3).center()), 3);
    bar.removeAllTabs();
    // Without tabs no point hits one, and the answer is -1.
    EXPECT_EQ(bar.selectTab({5, 5}), -1);
}

TEST_F(SmallWidgets, ButtonsBreakTheirTextAtBlanksToTheirWidth) {
    Gq_MultiLineCheckBox box("&mmmm  mmmm\tmmmm mmmmmmmmmmmmmmmm", nullptr);
    showActive(box);
    const int word = box.fontMetrics().horizontalAdvance("mmmm");
    // What the box needs besides its text: the minimum width less the longest word, which can't be
    // broken. Adding it to the room gives the width to test.
    const int offset =
        box.minimumSizeHint().width() - box.fontMetrics().horizontalAdvance("mmmmmmmmmmmmmmmm");
    // Room for two and a half words takes two on a line, with one blank between them. Room for ten
    // takes them all, and the text is again exactly as given, tab and double blank included. Even
    // with negative room no word is broken.
    const std::pair<int, const char*> cases[] = {
        {word * 5 / 2, "&mmmm mmmm\nmmmm\nmmmmmmmmmmmmmmmm"},
        {word * 10, "&mmmm  mmmm\tmmmm mmmmmmmmmmmmmmmm"},
        {-5, "&mmmm\nmmmm\nmmmm\nmmmmmmmmmmmmmmmm"},
    };
    for (const auto& [room, text] : cases) {
        box.resize(offset + room, 100);
        settle();
        EXPECT_EQ(box.text(), text);
        EXPECT_GE(box.heightForWidth(box.width()),
                  (box.text().count('\n') + 1) * box.fontMetrics().lineSpacing());
    }
    QTest::mouseClick(&box, Qt::LeftButton, {}, {4, 4});
    EXPECT_TRUE(box.isChecked());
    // The shortcut must still work after the text has been rewrapped, and it undoes the click.
    press(box, "Alt+M");
    EXPECT_TRUE(eventually([&] { return !box.isChecked(); }));
}

TEST_F(SmallWidgets, WrappingButtonsGetTheirHeightInALayoutAndTheIndicatorStandsAtTheTop) {
    QWidget window;
    const QString text = "one two three four five six seven eight nine ten eleven twelve";
    auto* const push = new Gq_MultiLinePushButton(text, &window);
    auto* const radio = new Gq_MultiLineRadioButton(text, &window);
    auto* const column = new QVBoxLayout(&window);
    column->addWidget(push);
    column->addWidget(radio);
    window.resize(160, 400);
    window.show();
    settle();
    EXPECT_EQ(window.width(), 160);
    for (const QAbstractButton* button : std::initializer_list<QAbstractButton*>{push, radio}) {
        const QSize needed = button->fontMetrics().size(0, button->text());
        // The text fits both ways exactly when bounding its size by that of the button changes
        // nothing.
        EXPECT_EQ(needed.boundedTo(button->size()), needed);
    }
    // Grabbed anew at each call. Centring the indicator moves it out of this corner, so the two
    // images must differ.
    const auto topLeftCorner = [&] { return radio->grab({0, 0, 14, 14}).toImage(); };
    const QImage withIndicator = topLeftCorner();
    radio->setIndicatorAlignment(Gq_MultiLineButtonMixin::IndicatorAlignCenter);
    EXPECT_NE(topLeftCorner(), withIndicator);
}

TEST_F(SmallWidgets, ALinkAnswersOnlyTheLeftButtonOnItsText) {
    const Recorder browser(*this);
    Gq_HelpManager::getInstance()->writeWebBrowserToRegistry(browser.command());
    Gq_LinkLabel link("link");
    link.setToolTip("tip");
    link.setUrl("first");
    link.setUrl("u:ä b");
    link.resize(300, 20);
    showActive(link);
    const QSignalSpy clicks(&link, &Gq_LinkLabel::mouseClicked),
        aways(&link, &Gq_LinkLabel::mouseAwayFromLink);
    const auto clickAt = [&](int x, Qt::MouseButton button) {
        QTest::mouseMove(link.windowHandle(), {x, 10});
        QTest::mouseClick(link.windowHandle(), button, {}, {x, 10});
    };
    // At x = 200 the click is beside the short text, and at 3 on it but with the wrong button. The
    // pointer rests on the text afterwards, hence the hand.
    clickAt(200, Qt::LeftButton);
    clickAt(3, Qt::RightButton);
    EXPECT_EQ(clicks.size(), 0);
    EXPECT_EQ(link.cursor().shape(), Qt::PointingHandCursor);
    EXPECT_EQ(link.QWidget::toolTip(), "tip");
    // Aligned right, the text is now at the other end of the 300 pixels, so the point to click
    // moves too.
    link.setAlignment(Qt::AlignRight);
    clickAt(297, Qt::LeftButton);
    // The last URL counts, and it arrives as a single argument in spite of its blank.
    EXPECT_EQ(browser.nextArguments(), QStringList{"u:ä b"});

    QEvent leave(QEvent::Leave);
    QApplication::sendEvent(&link, &leave);
    EXPECT_EQ(aways.size(), 1);
    EXPECT_EQ(link.cursor().shape(), Qt::ArrowCursor);

    // Once a click, however often the URL was set.
    Gq_HelpManager::getInstance()->writeWebBrowserToRegistry({});
    link.setUrl("-refused");
    expectBox();
    clickAt(296, Qt::LeftButton);
}

// Opens the grid as a user would. The reference is good only until the grid closes, as it then
// deletes itself, so each opening needs a new call.
QWidget& openGrid(Gq_ColorPicker& picker) {
    showActive(picker);
    click(child<QPushButton>(picker, "colorButton"));
    return *QApplication::activePopupWidget();
}

TEST_F(SmallWidgets, ColoursAreChosenFromAGridByKeysAndClicks) {
    Gq_ColorPicker picker(nullptr, nullptr, false, true);
    const QSignalSpy changes(&picker, &Qt_ColorPicker::colorChanged);
    EXPECT_FALSE(picker.currentColor().isValid());
    const auto buttons = openGrid(picker).findChildren<QToolButton*>();
    ASSERT_EQ(buttons.size(), 41);
    click(*buttons[2]);
    EXPECT_EQ(picker.currentColor().name(), "#804000");
    settle();

    press(openGrid(picker), "Down, Right, Return");
    EXPECT_EQ(picker.currentColor().name(), "#808000");
    settle();
    // Esc closes the grid without choosing, so there are still just two changes.
    press(openGrid(picker), "Down, Esc");
    EXPECT_EQ(QApplication::activePopupWidget(), nullptr);
    EXPECT_EQ(changes.size(), 2);
}

TEST_F(SmallWidgets, MixedColoursAreStoredAndRemovedOnesStayAway) {
    const Gq_Settings store(nullptr, true, false, true);
    const auto stored = [&] { return store.entryList(""); };
    {
        Gq_ColorPicker picker(Gq_ColorPicker::StandardColors17);
        // Red takes index 0, which is why the mixed colour is looked up under 1.
        Qt_ColorPicker::setCustomColors({Qt::red});
        expectDialog([](QDialog& dialog) {
            static_cast<QColorDialog&>(dialog).setCurrentColor(QColor("#123456"));
            dialog.accept();
        });
        clickButton(openGrid(picker), "More Colors...");
        // The dialog opens from a queued call, so the colour can't have changed before events are
        // handled.
        settle();
        EXPECT_EQ(picker.currentColor().name(), "#123456");
    }
    EXPECT_EQ(store.readEntry("ColorPickerCustomColors-1"), "#123456");
    // Saving an empty list must also remove the entries stored before, or they would come back at
    // the next loading.
    Qt_ColorPicker::setCustomColors({});
    Gq_ColorPicker::saveCustomColors();
    EXPECT_EQ(stored(), QStringList());
}

using SmallWidgetsDeathTest = GuiTest;

// Runs in a child process, which the threadsafe style starts afresh, so no colours of other tests
// are in the list. The exit code carries the count: loading stops at "mud", so 2 of the 3 proper
// colours arrive.
TEST_F(SmallWidgetsDeathTest, StoredColoursAreLoadedUpToTheFirstThatIsNone) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto countLoaded = [] {
        Gq_Settings store(nullptr, true, false, true);
        int index = 0;
        for (const char* name : {"#010203", "#040506", "mud", "#070809"})
            store.writeEntry(QString("ColorPickerCustomColors-%1").arg(index++), name);
        Gq_ColorPicker::loadCustomColors();
        std::vector<QColor> colors;
        Qt_ColorPicker::getCustomColors(colors);
        return static_cast<int>(colors.size());
    };
    EXPECT_EXIT(std::_Exit(countLoaded()), testing::ExitedWithCode(2), "");
}

}  // namespace
