/*
 * Drives the whole editor as a user would, with clicks, keys, commands and dialogs, and then looks
 * at the tables, captions and saved files. Each test starts with a fresh factory and window, and
 * most open a small list written to disk. Expected dialogs and boxes are announced before the
 * action that brings them up. Several tests leave an editor open on purpose, since saving and
 * closing must take over what was typed but not entered.
 */
#include "examples/parts_editor/PartsEditor.h"

#include <QClipboard>
#include <QDir>
#include <QHeaderView>
#include <QTest>
#include <QTextDocumentFragment>

#include "examples/parts_editor/PartsView.h"
#include "gui/docview/Gq_MvFloatingViewFrame.h"
#include "gui/docview/Gq_MvMdiViewFrame.h"
#include "gui/testing/DocumentTest.h"
#include "tests/support/TestDisk.h"

namespace {

using namespace gui::test;

// C10 stands before C9, so sorting by name changes the order, and Power has a part of its own
// besides a subgroup.
constexpr char kBoard[] =
    "Power/Filters\tC10\t4\tno\tCapacitor\n"
    "Power\tC9\t6\tyes\tSupercap\n"
    "Logic\tU1\t1\tyes\tIC\n";

class PartsEditor : public DocumentTest {
protected:
    void SetUp() override {
        DocumentTest::SetUp();
        // The factory is there before the window and goes after it; TearDown undoes the steps in
        // reverse.
        factory = std::make_unique<PartsFactory>();
        application().addFactory(factory.get());
        window = std::make_unique<PartsWindow>();
        showActive(*window);
    }
    void TearDown() override {
        window.reset();
        factory.reset();
        DocumentTest::TearDown();
    }

    void open(const QString& file) {
        expectFileDialog(file);
        choose("file-open");
    }
    // Looks up the active view at each call, so after a new window it gives another table. A
    // document must be open.
    Gq_BigTable& table() const { return *window->getActiveMdiViewFrame()->findChild<Gq_BigTable*>(); }
    static void clickCell(Gq_BigTable& table, int row, int col) {
        const QRect cell = table.getCellGeometry(row, col);
        // Aims close to the left edge, which in the Fitted column hits the check box.
        QTest::mouseClick(table.getScrollView()->viewport(), Qt::LeftButton, {},
                          {cell.left() + 5, cell.center().y()});
    }
    static void type(const char* text) { QTest::keyClicks(QApplication::focusWidget(), text); }
    static QByteArray contentsOf(const QString& name) {
        QFile file(name);
        // The text tells a missing file from an empty one when a comparison fails.
        return file.open(QFile::ReadOnly) ? file.readAll() : "no file";
    }

    std::unique_ptr<PartsFactory> factory;
    std::unique_ptr<PartsWindow> window;
};

TEST_F(PartsEditor, OpensEditsInTwoWindowsFloatsDocksTilesSavesAndCloses) {
    EXPECT_FALSE(isEnabled("file-close"));
    const QString file = writeFile("board.parts", kBoard);
    open(file);
    Gq_BigTable& first = table();
    // Nothing is changed and nothing selected yet, so there is nothing to save or copy.
    EXPECT_FALSE(isEnabled("file-save") || isEnabled("edit-copy") || isEnabled("file-print"));
    EXPECT_TRUE(isEnabled("file-save-as") && isEnabled("edit-select-all"));

    QTest::mouseClick(first.findChild<QHeaderView*>("right table header")->viewport(), Qt::LeftButton, {},
                      {20, 5});
    // Numbers within names compare by value; by characters, C10 would come before C9.
    EXPECT_EQ(first.getText(0, PartsTable::Name), "C9");
    clickCell(first, 0, PartsTable::Count);
    type("12\r");
    EXPECT_EQ(window->getActiveMdiViewFrame()->caption(), "board.parts*");

    choose("window-new");
    Gq_BigTable& second = table();
    ASSERT_NE(&second, &first);
    // The new view isn't sorted: C9 is in row 1 as in the file, while the first view has it in row
    // 0.
    EXPECT_EQ(second.getText(1, PartsTable::Count), "12");
    clickCell(second, 0, PartsTable::Fitted);
    // The second view's row 0 is C10, which the sorted first view shows in row 1.
    EXPECT_EQ(first.getAuxiliaryData(1, PartsTable::Fitted, "checkValue"), true);

    choose("window-floating");
    // A QPointer turns null when the window is destroyed, which is how the docking is noticed
    // below.
    const QPointer<QWidget> floating = second.window();
    ASSERT_TRUE(eventually([&] { return floating->isActiveWindow() && floating != window.get(); }));
    EXPECT_EQ(window->getMdiViewFrameCount(), 1);
    second.beginEditCell(2, PartsTable::Kind, true);
    type("R");
    // This editor stays open and untouched while the group is renamed, and C9 must still be a
    // Supercap in the saved file.
    second.beginEditCell(1, PartsTable::Kind, true);
    auto& groups = *floating->findChild<Gq_ListView*>();
    groups.findItem("Power", GroupTree::Name)->startRename(GroupTree::Name);
    type("Supply\r");
    // Only the two parts of the renamed group are listed, one of them from its subgroup; U1 is
    // not.
    EXPECT_EQ(second.getNumRows(), 2);
    EXPECT_NE(first.parentWidget()->findChild<Gq_ListView*>()->findItem("Supply", GroupTree::Name), nullptr);

    choose("window-docking");
    ASSERT_TRUE(eventually([&] { return !floating && window->isActiveWindow(); }));
    choose("window-tile-horizontally");
    // Tiled one above the other, the second view must end before the first begins.
    EXPECT_LT(second.mapTo(window.get(), second.rect().bottomLeft()).y(),
              first.mapTo(window.get(), QPoint()).y());

    choose("parts-add");
    // No Return follows, so the name gets into the file only if saving takes it from the open
    // editor.
    type("L1");
    press(*window, "Ctrl+S");
    EXPECT_EQ(contentsOf(file),
              "Supply/Filters\tC10\t4\tyes\tCapacitor\n"
              "Supply\tC9\t12\tyes\tSupercap\n"
              "Logic\tU1\t1\tyes\tResistor\n"
              "Supply\tL1\t1\tyes\tIC\n");
    // No box is expected, as everything has just been saved.
    choose("file-close");
    EXPECT_EQ(factory->getModelCount(), 0);
    EXPECT_EQ(window->getMdiViewFrameCount(), 0);
}

TEST_F(PartsEditor, CreatesAListCopiesAndDeletesPartsAndSavesUnderANewName) {
    expectDialog([](QDialog& dialog) { clickButton(dialog, "OK"); });
    choose("file-new");
    EXPECT_EQ(window->getActiveMdiViewFrame()->caption(), "Untitled1");
    EXPECT_FALSE(isEnabled("edit-select-all"));
    for (const char* name : {"a\r", "b\r"}) {
        press(*window, "Ins");
        type(name);
    }
    choose("edit-select-all");
    choose("edit-copy");
    // Copied parts have the form of the lines in the file.
    EXPECT_EQ(QApplication::clipboard()->text(), "New group\ta\t1\tyes\tIC\nNew group\tb\t1\tyes\tIC\n");
    press(*window, "Up");
    press(*window, "Del");

    // The list has no file yet, so after the question whether to save comes the dialog for the
    // name.
    expectBox("Yes");
    expectFileDialog(pathOf("new"));
    press(*window, "Ctrl+F4");
    EXPECT_EQ(contentsOf(pathOf("new.parts")), "New group\tb\t1\tyes\tIC\n");
    EXPECT_EQ(window->getMdiViewFrameCount(), 0);
}

TEST_F(PartsEditor, SavesTheNameThatAGroupIsJustGetting) {
    const QString file = writeFile("board.parts", kBoard);
    open(file);
    window->findChild<Gq_ListView*>()->findItem("Power", GroupTree::Name)->startRename(GroupTree::Name);
    // Not entered either, but typing alone has marked the document as modified; otherwise closing
    // wouldn't ask.
    type("Supply");
    expectBox("Yes");
    EXPECT_TRUE(window->close());
    // Replaces both occurrences, since the subgroup's path changes along with the group's.
    EXPECT_EQ(contentsOf(file), QByteArray(kBoard).replace("Power", "Supply"));
}

TEST_F(PartsEditor, KeepsTheUsersPlaceWhenAPartIsDeleted) {
    open(writeFile("board.parts", kBoard));
    auto& groups = *window->findChild<Gq_ListView*>();
    groups.findItem("Power", GroupTree::Name)->setOpen(false);
    groups.setColumnWidth(GroupTree::Name, 99);
    press(*window, "Down");
    press(*window, "Down");
    press(*window, "Del");
    // U1 is the last part, so a current row that was set back to the top would fail here.
    EXPECT_EQ(table().getText(table().getCurrentRow(), PartsTable::Name), "U1");
    EXPECT_FALSE(groups.findItem("Power", GroupTree::Name)->isOpen());
    EXPECT_EQ(groups.columnWidth(GroupTree::Name), 99);
}

TEST_F(PartsEditor, ReportsFilesThatItCannotOpen) {
    QDir().mkpath(pathOf("folder.parts"));
    const std::pair<QString, const char*> cases[] = {
        {pathOf("missing.parts"), "No such file"},
        {pathOf("folder.parts"), "no ordinary file"},
        {writeFile("short.parts", QByteArray(kBoard) + "Power\tC1\n"), "Line 4"},
        {writeFile("count.parts", "a\tb\t4294967295\tyes\tc"), "Line 1"},
        {writeFile("bytes.parts", "a\t\xFF\t1\tyes\tc"), "UTF-8"},
    };
    for (const auto& [file, reason] : cases) {
        expectBox();
        EXPECT_FALSE(application().openFile(file));
        // The box holds rich text, so it is turned back into plain text before the search.
        EXPECT_TRUE(QTextDocumentFragment::fromHtml(boxes.last().text).toPlainText().contains(reason))
            << reason;
    }
    settle();
    EXPECT_EQ(factory->getModelCount(), 0);
}

TEST_F(PartsEditor, StaysOpenAndModifiedAfterAFailedSave) {
    open(writeFile("gone/board.parts", kBoard));
    clickCell(table(), 0, PartsTable::Name);
    type("typed, not yet entered");
    // Without its folder the file can't be written, so the question is followed by a second box
    // with the error.
    QDir(pathOf("gone")).removeRecursively();
    expectBox("Yes");
    expectBox();
    EXPECT_FALSE(window->close());
    EXPECT_TRUE(boxes.last().text.contains("Cannot"));
    EXPECT_EQ(window->getActiveMdiViewFrame()->caption(), "board.parts*");
    // The typed name was taken into the document before the save failed, so it isn't lost.
    EXPECT_EQ(table().getText(0, PartsTable::Name), "typed, not yet entered");
}

TEST_F(PartsEditor, KeepsTheOldFileWhenTheNewOneFindsNoRoom) {
    const QString file = writeFile("board.parts", kBoard);
    open(file);
    choose("parts-add");
    Gq_MvModel& list = *factory->getModel(file);

    expectBox();
    const bool saved = [&] {
        // The disk is full only within the lambda; the checks after it run under normal
        // conditions.
        const platform::FullDisk full(10);
        return list.doSaveFileActions();
    }();
    EXPECT_FALSE(saved);
    EXPECT_TRUE(list.isModified());
    EXPECT_EQ(contentsOf(file), kBoard);
}

}  // namespace
