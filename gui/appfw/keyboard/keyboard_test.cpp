#include <QPlainTextEdit>
#include <QSignalSpy>
#include <QTest>
#include <QTextEdit>

#include "gui/appfw/keyboard/Gq_KeyboardStateStatusPane.h"
#include "gui/appfw/keyboard/detail/KeyTable.h"
#include "gui/testing/GuiTest.h"

using namespace gui::test;
using Monitor = Gq_KeyboardMonitor;

namespace {

using Keyboard = GuiTest;

TEST(KeyNames, LeadToTheirKeysAndBack) {
    EXPECT_EQ(gui::keyTable().size(), 212u);
    for (const gui::KeyRow& row : gui::keyTable())
        EXPECT_EQ(Monitor::getKeyName(Monitor::getKey(row.name)), row.name);
    EXPECT_EQ(Monitor::getKey("Key_Prior"), Qt::Key_PageUp);
    EXPECT_EQ(int{Monitor::getKey("Key_udiaeresis")}, QChar(u'ü').unicode());
    EXPECT_EQ(Monitor::getKey("key_escape"), Qt::Key_unknown);
    EXPECT_EQ(Monitor::getKeyName(Qt::Key_Agrave), "");
}

TEST_F(Keyboard, KnowsWhatIsHeldDown) {
    QWidget window;
    const Monitor& monitor = *Monitor::getInstance();
    for (const Qt::Key key : {Qt::Key_A, Qt::Key_F30}) QTest::keyPress(&window, key);
    EXPECT_TRUE(monitor.isKeyPressed(Qt::Key_F30) && Monitor::isKeyPressedAsync(Qt::Key_A));
    EXPECT_FALSE(Monitor::isKeyPressedAsync(Qt::Key_F30));
    for (const Qt::Key key : {Qt::Key_A, Qt::Key_F30}) QTest::keyRelease(&window, key);
    EXPECT_FALSE(monitor.isKeyPressed(Qt::Key_A));
}

TEST_F(Keyboard, EachPressOfALockKeyChangesItsOwnPaneOnce) {
    QWidget window;
    Gq_CapsLockStatusPane caps(&window);
    Gq_ScrollLockStatusPane scroll(&window);
    (new QPushButton(&window))->setFocus();
    showActive(window);
    const QSignalSpy changes(Monitor::getInstance(), &Monitor::stateChanged);

    press(window, "ScrollLock");
    settle();
    EXPECT_EQ(changes.size(), 1);
    EXPECT_EQ(scroll.text(), "SCRL");
    EXPECT_TRUE(scroll.isEnabled() && !caps.isEnabled());

    scroll.setOnPolicy(Gq_KeyboardStateStatusPane::Hidden);
    scroll.setOffPolicy(Gq_KeyboardStateStatusPane::Blank);
    EXPECT_TRUE(scroll.isVisible());
    settle();
    EXPECT_FALSE(scroll.isVisible());
    press(window, "ScrollLock");
    settle();
    EXPECT_TRUE(scroll.isVisible());
    EXPECT_EQ(scroll.palette().color(QPalette::WindowText).alpha(), 0);
}

TEST_F(Keyboard, TheInsertPaneFollowsTheWritableEditorWithTheFocus) {
    QWidget window;
    Gq_TextEditInsertModeStatusPane pane(&window);
    auto* const rich = new QTextEdit(&window);
    auto* const plain = new QPlainTextEdit(&window);
    auto* const locked = new QTextEdit(&window);
    plain->setOverwriteMode(true);
    locked->setReadOnly(true);
    showActive(window);
    const auto shown = [&] { return settle(), pane.isVisible() ? pane.text() : "hidden"; };

    const std::pair<QWidget*, const char*> cases[] = {
        {plain, "OVR"}, {locked, "hidden"}, {&window, "hidden"}, {rich, "INS"}};
    for (const auto& [widget, text] : cases) {
        widget->setFocus();
        EXPECT_EQ(shown(), text);
    }
    QTest::keyClick(rich, Qt::Key_Insert);
    rich->setOverwriteMode(true);
    EXPECT_EQ(shown(), "OVR");

    QTextEdit elsewhere;
    showActive(elsewhere);
    EXPECT_EQ(shown(), "hidden");
}

}  // namespace
