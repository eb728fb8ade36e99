#include <QComboBox>
#include <QLineEdit>
#include <QTest>

#include "gui/appfw/settings/Gq_Settings.h"
#include "gui/dialogs/Gq_AboutDialog.h"
#include "gui/dialogs/Gq_DontShowMeAgainDialog.h"
#include "gui/dialogs/Gq_ListItemData.h"
#include "gui/dialogs/Gq_MessageBox.h"
#include "gui/dialogs/Gq_NewDialog.h"
#include "gui/dialogs/Gq_QueryDialog.h"
#include "gui/dialogs/Gq_SaveModifiedFilesDialog.h"
#include "gui/testing/GuiTest.h"

using namespace gui::test;

// Not in a namespace, which would be part of its name.
class OwnDialog : public Gq_Dialog {
    Q_OBJECT

public:
    OwnDialog() {
        createLayout(true, QLayout::SetMinimumSize, VBoxLayout);
        setOkButton(first);
        setHelpButton(new QPushButton(this));
    }
    void help() override { ++helps; }
    using Gq_Dialog::setOkButton;

    QPushButton* first = new QPushButton(this);
    QPushButton* second = new QPushButton(this);
    int helps = 0;
};

namespace {

using Dialogs = GuiTest;

void clickEntry(QAbstractItemView& list, int row, Qt::KeyboardModifiers keys = {}) {
    QTest::mouseClick(list.viewport(), Qt::LeftButton, keys,
                      list.visualRect(list.model()->index(row, 0)).center());
}

TEST_F(Dialogs, ADerivedOneKeepsItsPlacementUnderItsClassName) {
    Gq_Dialog().accept();
    Gq_QueryDialog().reject();
    EXPECT_EQ(Gq_Settings().entryList("Settings"), QStringList());
    {
        OwnDialog dialog;
        dialog.show();
        dialog.move(40, 50);
        dialog.resize(300, 200);
        dialog.close();
    }
    EXPECT_EQ(Gq_Settings().readEntry("Settings/OwnDialogPlacement"), "toplevel,normal,40,50,300,200");

    OwnDialog dialog;
    dialog.show();
    EXPECT_EQ(QRect(dialog.pos(), dialog.size()), QRect(40, 50, 300, 200));
    EXPECT_EQ(dialog.layout()->count(), 3);
    EXPECT_EQ(dialog.getHelpTopic(), "OwnDialog");
    dialog.hide();
    dialog.resize(310, 210);
    dialog.show();
    EXPECT_EQ(dialog.size(), QSize(310, 210));

    dialog.setOkButton(dialog.second);
    click(*dialog.first);
    EXPECT_TRUE(dialog.isVisible());
    click(*dialog.second);
    EXPECT_EQ(dialog.result(), QDialog::Accepted);
}

TEST_F(Dialogs, F1HasOneOwnerAtATime) {
    OwnDialog dialog;
    showActive(dialog);
    const auto answersF1 = [&] {
        dialog.helps = 0;
        press(dialog, "F1");
        // A button's key clicks it a moment later.
        return eventually([&] { return !dialog.getHelpButton()->isDown(); }) && dialog.helps == 1;
    };
    EXPECT_TRUE(answersF1());
    dialog.setHelpButtonVisibility(true);
    EXPECT_TRUE(answersF1());
    dialog.getHelpButton()->hide();
    EXPECT_TRUE(answersF1());
    dialog.setHelpButtonVisibility(false);
    EXPECT_FALSE(answersF1());
}

TEST_F(Dialogs, TheAboutBoxTellsNameVersionsAndCopyright) {
    EXPECT_EQ(Gq_AboutDialog::buildText("", "", false, false, false, false), "<qt>");
    EXPECT_EQ(
        Gq_AboutDialog::buildText("<i>V</i>", "", true, true, false, true),
        "<qt><h1><i>V</i></h1><center>Release Version: 12.1 (linux64)<br>Application Version: UNKNOWN<br>"
        "Copyright (c) the Dorvel developers.  <br>All rights reserved.");
    expectDialog([](QDialog& dialog) {
        EXPECT_EQ(dialog.windowTitle(), "About Viewer");
        EXPECT_FALSE(static_cast<Gq_AboutDialog&>(dialog).isHelpButtonVisible());
        press(dialog, "Return");
    });
    Gq_Application::getInstance()->showAboutDialog();
}

TEST_F(Dialogs, MessageBoxesAnswerTheButtonThatWasPressed) {
    const auto expectKey = [this](const char* key) {
        expectDialog([key](QDialog& box) { press(box, key); });
    };
    for (const char* key : {"Return", "Esc", "Return", "Esc"}) expectKey(key);
    for (const auto answer : {QMessageBox::No, QMessageBox::Ignore}) {
        EXPECT_EQ(Gq_MessageBox::question("?", QMessageBox::Yes, QMessageBox::No | QMessageBox::Default,
                                          QMessageBox::Ignore | QMessageBox::Escape),
                  answer);
    }
    for (const int answer : {1, 2}) EXPECT_EQ(Gq_MessageBox::warning("?", "A", "B", "C", 1, 2), answer);

    for (const char* button : {"C", "OK", "OK"}) expectBox(button);
    EXPECT_EQ(Gq_MessageBox::critical("?", "A", {}, "C"), 2);
    EXPECT_EQ(Gq_MessageBox::information("<b>rich</b>", 0, 0, 0), QMessageBox::Ok);
    Gq_MessageBox::debug("x");
    EXPECT_EQ(boxes[1].caption + boxes[1].text + boxes[2].caption, "Viewer<b>rich</b>DEBUG");
}

TEST_F(Dialogs, ABoxSurvivesTheEndOfItsParent) {
    auto window = std::make_unique<QWidget>();
    showActive(*window);
    expectDialog([&](QDialog& box) {
        EXPECT_EQ(box.parent(), window.get());
        window.reset();
    });
    EXPECT_EQ(Gq_MessageBox::warning("?", "Save", "Discard", "Cancel", 0, 2), 2);
}

TEST_F(Dialogs, ANoticeIsTurnedOffByOkAndByEscapeOnlyWhenThatIsWanted) {
    for (const bool savesWhenRejected : {false, true}) {
        Gq_Settings().removeEntry("Dont Show Me Again Dialogs/Notice");
        Gq_DontShowMeAgainDialog notice("Notice", "Caption", "Text", nullptr, nullptr, true, "Later", true,
                                        savesWhenRejected);
        notice.show();
        clickButton(notice, "Do not show this dialog box again");
        clickButton(notice, "Later");
        EXPECT_TRUE(notice.middleButtonClicked());
        EXPECT_EQ(notice.showMeAgain(), !savesWhenRejected);
        notice.show();
        clickButton(notice, "OK");
        EXPECT_EQ(Gq_Settings().readEntry("Dont Show Me Again Dialogs/Notice"), "DontShow");
    }
}

TEST_F(Dialogs, AQueryChangesItsAnswerOnlyWhenAccepted) {
    Gq_QueryDialog query;
    query.setAnswer("b");
    showActive(query);
    press(query, "End, X, Esc");
    EXPECT_EQ(query.getAnswer(), "b");
    showActive(query);
    press(query, "Return");
    EXPECT_EQ(query.getAnswer(), "bx");

    query.setType(Gq_QueryDialog::Type(5));
    query.setPossibleAnswers({"a", "bx", "c"});
    EXPECT_EQ(query.getComboBox()->currentText(), "bx");
    for (int round = 0; round < 2; ++round) query.setAnswer("A");
    EXPECT_EQ(query.getPossibleAnswers(), (QStringList{"a", "bx", "c", "A"}));
    query.show();
    QTest::keyClick(query.getComboBox(), Qt::Key_Up);
    clickButton(query, "OK");
    EXPECT_EQ(query.getAnswer(), "c");
}

TEST_F(Dialogs, BothListsTellWhatTheUserHasSelected) {
    for (const auto type : {Gq_QueryListDialog::ListBox, Gq_QueryListDialog::ListView}) {
        Gq_QueryListDialog dialog(type);
        int data = 0;
        dialog.addItems({"a", "b"});
        dialog.addItem("c", &data);
        dialog.show();
        EXPECT_EQ(dialog.getSelectedIndex(), 0);
        dialog.setSelected(1);
        dialog.setSelected(3);
        EXPECT_EQ(dialog.getSelectedTexts(), QStringList{"b"});

        QAbstractItemView& list = type == Gq_QueryListDialog::ListBox
                                      ? static_cast<QAbstractItemView&>(*dialog.getListBox())
                                      : *dialog.getListView();
        dialog.setSelectionMode(Gq_QueryListDialog::ExtendedSelection);
        clickEntry(list, 2);
        clickEntry(list, 0, Qt::ControlModifier);
        EXPECT_EQ(dialog.getSelectedIndices(), (QList<int>{0, 2}));
        EXPECT_EQ(dialog.getItemData(2), &data);
        EXPECT_EQ(dialog.getItemData(-1), nullptr);

        list.model()->removeRow(2);
        dialog.addItem("d");
        EXPECT_EQ(dialog.getItemText(2), "d");
        dialog.clearList();
        EXPECT_EQ(dialog.getSelectedText(), "");
    }
}

TEST_F(Dialogs, ACreatorMakesTheEntriesAndMayMakeNone) {
    Gq_QueryListDialog dialog(Gq_QueryListDialog::ListView);
    dialog.setListViewItemCreator([](const QString& text, void*, QTreeWidget* list, QTreeWidgetItem* after) {
        auto* const item = text == "none" ? nullptr : new QTreeWidgetItem(list, after);
        if (item) item->setText(0, text);
        return item;
    });
    for (const char* text : {"a", "b", "none", "c"}) dialog.addItem(text, &dialog);
    EXPECT_EQ(dialog.getItemText(0) + dialog.getItemText(1) + dialog.getItemText(2), "cab");
    EXPECT_EQ(dialog.getItemData(0), nullptr);
}

TEST_F(Dialogs, TheNewDialogNeedsASelectionAndTakesADoubleClick) {
    Gq_NewDialog dialog;
    dialog.addItems({"a", "b"});
    dialog.show();
    dialog.clearSelection();
    clickButton(dialog, "OK");
    EXPECT_TRUE(dialog.isVisible());
    QListWidget& list = *dialog.getListBox();
    clickEntry(list, 1);
    QTest::mouseDClick(list.viewport(), Qt::LeftButton, {}, list.visualItemRect(list.item(1)).center());
    EXPECT_EQ(dialog.result(), QDialog::Accepted);
    EXPECT_EQ(dialog.getSelectedText(), "b");
}

TEST_F(Dialogs, ModifiedFilesAreTickedOneByOneOrAll) {
    Gq_SaveModifiedFilesDialog dialog;
    dialog.addItems({"a", "b", "c"});
    showActive(dialog);
    press(dialog, "Down, Space");
    EXPECT_EQ(dialog.getCheckedTexts(), (QStringList{"a", "c"}));
    EXPECT_EQ(dialog.getSelectedIndex(), -1);
    clickButton(dialog, "Uncheck All");
    EXPECT_EQ(dialog.getCheckedTexts(), QStringList());
    clickButton(dialog, "Check All");
    EXPECT_EQ(dialog.getCheckedTexts().size(), 3);
}

}  // namespace

#include "dialogs_test.moc"
