// What only a real X server shows. Runs under xvfb-run, and xdotool plays the user.
#include <QLineEdit>
#include <QProcess>

#include "gui/appfw/keyboard/Gq_KeyboardStateStatusPane.h"
#include "gui/dialogs/Gq_QueryDialog.h"
#include "gui/testing/GuiTest.h"

using namespace gui::test;

namespace {

void xdotool(const QStringList& arguments) { ASSERT_EQ(QProcess::execute("xdotool", arguments), 0); }

class RealKeyboard : public GuiTest {
    const char* platform() const override { return "xcb"; }
};

TEST_F(RealKeyboard, LockKeysSwitchTheirPanesOnAndOff) {
    QWidget window;
    const Gq_CapsLockStatusPane caps(&window);
    const Gq_NumLockStatusPane num(&window);
    const Gq_ScrollLockStatusPane scroll(&window);
    showActive(window);
    settle();
    const std::pair<const char*, const QLabel*> locks[] = {
        {"Caps_Lock", &caps}, {"Num_Lock", &num}, {"Scroll_Lock", &scroll}};
    for (const auto& [key, pane] : locks) {
        for (const bool isOn : {true, false}) {
            EXPECT_NE(pane->isEnabled(), isOn) << key;
            xdotool({"key", key});
            EXPECT_TRUE(eventually([&, pane = pane] { return pane->isEnabled() == isOn; })) << key;
        }
    }
}

TEST_F(RealKeyboard, AKeyIsSeenToBeDownWithoutAWindow) {
    xdotool({"keydown", "Shift_R"});
    EXPECT_TRUE(Gq_KeyboardMonitor::isKeyPressedAsync(Qt::Key_Shift));
    EXPECT_FALSE(Gq_KeyboardMonitor::isKeyPressedAsync(Qt::Key_Control));
    xdotool({"keyup", "Shift_R"});
    EXPECT_FALSE(Gq_KeyboardMonitor::isKeyPressedAsync(Qt::Key_Shift));
}

TEST_F(RealKeyboard, AnAnswerIsTypedAndConfirmed) {
    Gq_QueryDialog dialog;
    showActive(dialog);
    xdotool({"type", "Lab bench 7"});
    xdotool({"key", "BackSpace", "8", "Return"});
    EXPECT_TRUE(eventually([&] { return dialog.result() == QDialog::Accepted; }));
    EXPECT_EQ(dialog.getAnswer(), "Lab bench 8");
}

}  // namespace
