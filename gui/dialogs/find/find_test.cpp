#include <QSignalSpy>
#include <QTest>

#include "foundation/portability/components/CommonI_TRefCountHelper.h"
#include "gui/dialogs/find/Gq_FindComboBox.h"
#include "gui/dialogs/find/Gq_FindReplaceDialog.h"
#include "gui/dialogs/find/Gq_FindSettings.h"
#include "gui/testing/GuiTest.h"

using namespace gui::test;
using Dialog = Gq_FindReplaceDialog;

namespace {

using Finding = GuiTest;

TEST_F(Finding, EachButtonListsTheTextAndThenSignals) {
    Dialog dialog;
    QStringList listAtSignal;
    QObject::connect(&dialog, &Dialog::find, [&] { listAtSignal = dialog.getFindComboContents(); });
    const QSignalSpy marks(&dialog, &Dialog::markAll);
    dialog.setFindString("typed");
    dialog.setFindComboContents({"old", "abc"});
    EXPECT_EQ(dialog.getFindString(), "typed");
    showActive(dialog);

    press(dialog, "Ctrl+A");
    QTest::keyClicks(dialog.focusWidget(), "ABC");
    press(dialog, "Return");
    EXPECT_EQ(dialog.getFindString(), "ABC");
    EXPECT_EQ(listAtSignal, (QStringList{"ABC", "old", "abc"}));
    dialog.setFindString("abc");
    clickButton(dialog, "Mark All");
    EXPECT_EQ(dialog.getFindComboContents(), listAtSignal);
    EXPECT_EQ(marks.size(), 1);
    EXPECT_TRUE(dialog.isVisible());
}

TEST_F(Finding, InTheSelectionThereIsOnlyReplaceAll) {
    Dialog dialog(Dialog::ReplaceMode);
    dialog.show();
    const QSignalSpy replaces(&dialog, &Dialog::replace), replacesAll(&dialog, &Dialog::replaceAll);
    for (const char* button : {"Selection", "Replace", "Replace All"}) clickButton(dialog, button);
    EXPECT_EQ(replaces.size(), 0);
    EXPECT_EQ(replacesAll.size(), 1);

    dialog.setScopeSelectionEnabled(false);
    dialog.setSelection(true);
    EXPECT_FALSE(dialog.isSelection());
    clickButton(dialog, "Replace");
    EXPECT_EQ(replaces.size(), 1);

    dialog.setReplacementString("new");
    EXPECT_EQ(dialog.getCaption(), "FindReplace");
    dialog.setMode(Dialog::FindMode);
    EXPECT_EQ(dialog.getCaption(), "Find");
    EXPECT_EQ(dialog.getReplacementString(), "");
}

TEST_F(Finding, OptionsAndTextsAreKeptAlsoAfterTheDialogHasClosed) {
    Dialog first(Dialog::ReplaceMode);
    first.show();
    first.setFindString("a, b");
    first.setReplacementString("@c");
    first.setFindUpDirection(true);
    for (const char* button : {"Match case", "Regular expression", "Cancel"}) clickButton(first, button);
    first.saveSettingToRegistry();

    Dialog second;
    second.loadSettingFromRegistry();
    EXPECT_TRUE(second.isFindUpDirection() && second.isFindMatchCase() && second.isFindPatternRegexpr());
    EXPECT_FALSE(second.isFindMatchWholeWords());
    EXPECT_EQ(second.getFindComboContents() + second.getReplacementComboContents(),
              (QStringList{"a, b", "@c"}));
    second.showOrHideMatchCaseCheckBox(true);
    EXPECT_FALSE(second.isFindMatchCase());
}

TEST_F(Finding, TheHistoryKeepsTheNewestAndComboBoxesFollowIt) {
    const Gq_FindComboBox following, deaf(nullptr, nullptr, false);
    const QSignalSpy added(Gq_FindSettings::getInstance(), &Gq_FindSettings::findStringAdded);
    for (int number = 1; number <= 26; ++number)
        Gq_FindSettings::getInstance()->addFindString(QString::number(number));
    Gq_FindSettings::getInstance()->addFindString("7");
    EXPECT_EQ(added.size(), 26);
    EXPECT_EQ(following.count(), 25);
    EXPECT_EQ(following.itemText(0) + ' ' + following.itemText(24), "26 2");
    EXPECT_EQ(deaf.count(), 0);
}

TEST_F(Finding, TheComboBoxHandsOverItsTextAndThenAsksForTheCommand) {
    struct Host final : CommonI::TComponent<Gq_IFindTextService, Gq_IFindCommandService> {
        void setSearchText(const Port::StringBase<char>& text) override { heard << text.c_str(); }
        void postCommand(const char* name) override { heard << name; }
        QStringList heard;
    };
    auto* const host = new Host;
    const auto held = CommonI::RefCountPtr<Gq_IFindTextService>::Adopt(host);
    Gq_FindComboBox box;
    QTest::keyClicks(&box, "a");
    QTest::keyClick(&box, Qt::Key_Return);

    const auto services = {Gq_FindComboBox::findTextServiceId, Gq_FindComboBox::findCommandServiceId};
    for (const Port::DUID& service : services) CitP::InstanceTable::RegisterInstance(service, held.get());
    QTest::keyClicks(&box, "b");
    QTest::keyClick(&box, Qt::Key_Return);
    for (const Port::DUID& service : services) CitP::InstanceTable::RegisterInstance(service, nullptr);
    EXPECT_EQ(host->heard, (QStringList{"ab", "edit-find-from-combobox"}));
}

TEST_F(Finding, TheComboBoxSearchesAtEnterButNotWhenItLosesTheFocus) {
    Gq_FindComboBox box;
    box.addItems({"new", "old"});
    const QSignalSpy searches(&box, &QComboBox::textActivated);
    showActive(box);
    box.setFocus();
    box.clearEditText();
    QTest::keyClicks(&box, "old");
    box.clearFocus();
    EXPECT_EQ(searches.size(), 0);
    QTest::keyClick(&box, Qt::Key_Return);
    EXPECT_EQ(searches.size(), 1);
}

}  // namespace
