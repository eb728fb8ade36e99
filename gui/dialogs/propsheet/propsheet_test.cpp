/*
 * Drives property sheets with clicks and keys and checks what their pages are told. Each item
 * names a PageMaker as its creator, whose slot makes the page when the sheet needs it. A page
 * writes each event into the maker's log and then calls `react`, through which a test refuses,
 * keeps the sheet open or deletes things in the middle of an event. Tests read the log with
 * takeLog(), which also empties it, so each check covers only what happened since the last.
 */
#include <QLineEdit>
#include <QTest>
#include <QTreeWidget>

#include "gui/dialogs/propsheet/Gq_PropSheet.h"
#include "gui/dialogs/propsheet/Gq_PropSheetEvent.h"
#include "gui/testing/GuiTest.h"

using namespace gui::test;
using Event = Gq_PropSheetEvent;

namespace {

// Makes pages with one field, and writes down what they are told.
class PageMaker : public QObject {
    Q_OBJECT

    struct Page : QWidget {
        // The field gives the page something that can take the focus, which the Tab check needs.
        // The layout makes the page its parent.
        Page(QWidget* parent, PageMaker& pages) : QWidget(parent), maker(pages) {
            (new QVBoxLayout(this))->addWidget(new QLineEdit);
        }
        // Read anew at each call, so a test can change the size of pages that exist already.
        QSize sizeHint() const override { return maker.pageSize; }
        // The cast relies on the sheet's events being the only custom ones sent to a page. Logging
        // comes before `react`, and nothing follows it, because `react` may delete the sheet and
        // this page with it.
        void customEvent(QEvent* event) override {
            auto& told = static_cast<Event&>(*event);
            maker.log << told.getPropItem()->getName() + ' ' + Event::getPseTypeName(told.getPseType());
            if (maker.react) maker.react(told);
        }
        // The maker must outlive its pages.
        PageMaker& maker;
    };

public:
    Gq_PropItem* item(const QString& name) {
        // SLOT() turns the signature into text that is matched at run time, so it has to change
        // along with make().
        return new Gq_PropItem(name, name, {}, this, SLOT(make(QWidget*, Gq_PropItem*)));
    }
    QString takeLog() { return std::exchange(log, {}).join(", "); }

    QStringList log;
    std::function<void(Event&)> react;
    QSize pageSize{100, 50};

public slots:
    void make(QWidget* parent, Gq_PropItem* item) { item->setCachedPropPage(new Page(parent, *this)); }
};

class PropertySheet : public GuiTest {
protected:
    // A with A1 and A2 below it, then B.
    void fill(Gq_PropSheet& sheet, Gq_PropSheet::ItemState state = Gq_PropSheet::ItemExpanded) {
        // A1 and A2 are added after B but below A, so the order of the tree is A, A1, A2, B.
        Gq_PropItem* const first = sheet.addItem(maker.item("A"), false, state);
        sheet.addItem(maker.item("B"));
        for (const char* name : {"A1", "A2"}) sheet.addItem(first, maker.item(name));
    }
    // The item must exist and the entries above it must be open, as an entry in a closed branch
    // has no rectangle to click. The match is exact, so "A" doesn't find "A1".
    static void clickItem(Gq_PropSheet& sheet, const char* name, Qt::KeyboardModifiers keys = {}) {
        QTreeWidget& tree = *sheet.getTreeView();
        const QRect place = tree.visualItemRect(tree.findItems(name, Qt::MatchRecursive).first());
        // visualItemRect() answers in the viewport's coordinates, so the click goes there and not
        // to the tree.
        QTest::mouseClick(tree.viewport(), Qt::LeftButton, keys, place.center());
    }

    PageMaker maker;
};

TEST_F(PropertySheet, PagesAreMadeWhenFirstShownAndToldOfEachSwitch) {
    Gq_PropSheet sheet;
    fill(sheet);
    // Adding items makes no page and sends no event.
    EXPECT_EQ(maker.takeLog(), "");
    showActive(sheet);
    clickItem(sheet, "B");
    EXPECT_EQ(sheet.windowTitle(), "Properties - B");
    press(sheet, "Home");
    clickButton(sheet, "Help");
    EXPECT_EQ(maker.takeLog(), "A Activate, A Deactivate, B Activate, B Deactivate, A Reactivate, A Help");

    press(sheet, "Tab");
    // Puts the focus back on the tree, so that the next Tab shows whether the page follows it in
    // the tab order.
    sheet.getTreeView()->setFocus();
    press(sheet, "Tab");
    EXPECT_TRUE(sheet.getCurrentPropPage()->isAncestorOf(sheet.focusWidget()));
    sheet.getCurrentPropItem()->setTitle("");
    EXPECT_EQ(sheet.windowTitle(), "Properties");
    clickButton(sheet, "Cancel");
    // Cancel sends the page nothing, not even Deactivate.
    EXPECT_EQ(maker.takeLog(), "");
}

TEST_F(PropertySheet, OkGoesToTheCurrentPageAndIfWantedToAllThatWereShown) {
    for (const bool allPages : {false, true}) {
        Gq_PropSheet sheet(nullptr, false, allPages);
        fill(sheet);
        sheet.show();
        // A was shown with the sheet, so A, B and A2 have pages now. A1 was never shown and is
        // never asked. The current A2 comes first, then A and B in tree order.
        for (const char* name : {"B", "A2"}) clickItem(sheet, name);
        maker.takeLog();
        clickButton(sheet, "OK");
        EXPECT_EQ(maker.takeLog(), allPages
                                       ? "A2 Validate, A Validate, B Validate, A2 Apply, A Apply, B Apply"
                                       : "A2 Validate, A2 Apply");
        EXPECT_EQ(sheet.result(), QDialog::Accepted);
    }
}

TEST_F(PropertySheet, APageThatRefusesIsShownAndNothingIsApplied) {
    Gq_PropSheet sheet(nullptr, false, true);
    fill(sheet);
    sheet.show();
    clickItem(sheet, "B");
    maker.takeLog();
    maker.react = [&](Event& event) {
        if (event.getPropItem()->getName() == "A") sheet.setPropPageValidationError("No.");
    };
    expectBox();
    clickButton(sheet, "OK");
    // No Apply follows the refusal. The sheet turns to A without the Deactivate and Reactivate
    // that a click would bring.
    EXPECT_EQ(maker.takeLog(), "B Validate, A Validate");
    EXPECT_EQ(boxes.last().caption + ": " + boxes.last().text, "Error: No.");
    EXPECT_EQ(sheet.getCurrentPropItem()->getName(), "A");

    // Pages accept again, but keep the sheet open when OK was pressed. For the Apply button
    // wantsToClose() is false, so dontClose() isn't called then.
    maker.react = [&](Event& event) {
        if (event.getPseType() == Event::PseApply && sheet.wantsToClose()) sheet.dontClose();
    };
    clickButton(sheet, "OK");
    EXPECT_EQ(sheet.getCancelButton()->text(), "Cancel");
    clickButton(sheet, "Apply");
    EXPECT_EQ(sheet.getCancelButton()->text(), "Close");
    EXPECT_TRUE(sheet.isVisible());
}

TEST_F(PropertySheet, ANamedSheetRemembersItsTree) {
    {
        Gq_PropSheet sheet(nullptr, true, false, nullptr, "Tree");
        fill(sheet);
        sheet.show();
        clickItem(sheet, "B");
        clickItem(sheet, "A2", Qt::ControlModifier);
        // B was selected first, but A2 stands before it in the tree and is the one shown.
        EXPECT_EQ(sheet.getCurrentPropItem()->getName(), "A2");
        clickButton(sheet, "OK");
    }
    // An entry is the item's name followed by that of its parent, in the order of the tree.
    EXPECT_EQ(Gq_Settings().readListEntry("Tree/Selected"), (QStringList{"A2-A", "B"}));
    Gq_PropSheet sheet(nullptr, true, false, nullptr, "Tree");
    fill(sheet, Gq_PropSheet::ItemCollapsed);
    // What was saved wins over these wishes: A opens although it is added collapsed, and C isn't
    // selected, which leaves two items and not three.
    sheet.addItem(maker.item("C"), true);
    sheet.show();
    EXPECT_TRUE(sheet.getTreeView()->topLevelItem(0)->isExpanded());
    EXPECT_EQ(sheet.getSelectedItems().size(), 2u);
}

TEST_F(PropertySheet, TheTreeComesWithTheSecondItemAndTheSheetOnlyGrows) {
    Gq_PropSheet sheet("Caption");
    Gq_PropItem* const first = sheet.addItem(maker.item("A"));
    // The same item again is ignored, so the sheet still has one item and no tree.
    sheet.addItem(first);
    sheet.show();
    EXPECT_FALSE(sheet.getTreeView()->isVisible());
    Gq_PropItem* const second = sheet.addItem(maker.item("B"));
    settle();
    EXPECT_TRUE(sheet.getTreeView()->isVisible() && sheet.getCurrentPropPage()->isVisible());

    maker.pageSize = {450, 400};
    sheet.selectPropItem(second);
    settle();
    EXPECT_EQ(sheet.getCurrentPropPage()->size(), maker.pageSize);
    // Both pages now ask for 10 by 10, yet the sheet keeps its size and the first page fills the
    // 450 by 400 the second one needed.
    maker.pageSize = {10, 10};
    sheet.selectPropItem(first);
    settle();
    EXPECT_EQ(sheet.getCurrentPropPage()->size(), QSize(450, 400));
}

TEST_F(PropertySheet, ItemsPagesCreatorsAndTheSheetMayGoAtAnyTime) {
    auto sheet = std::make_unique<Gq_PropSheet>(nullptr, false, true);
    fill(*sheet);
    auto creator = std::make_unique<PageMaker>();
    const QPointer withoutCreator = sheet->addItem(creator->item("C"));
    // Both are on the stack, so the sheet must leave them to the caller; taking them over would
    // delete them a second time.
    Gq_PropItem stranger("not added"), orphan("below it");
    sheet->addItem(&stranger, &orphan);
    creator.reset();
    sheet->show();

    // From here on the current page, the current item and the current tree entry are deleted in
    // turn, each followed by a click that has to switch away from what is gone.
    delete sheet->getCurrentPropPage();
    clickItem(*sheet, "C");
    EXPECT_EQ(sheet->getCurrentPropPage()->objectName(), "blankWidget");
    clickItem(*sheet, "B");
    delete sheet->getCurrentPropItem();
    clickItem(*sheet, "A1");
    delete sheet->getTreeView()->topLevelItem(0)->child(0);
    clickItem(*sheet, "A");
    EXPECT_TRUE(sheet->getCurrentPropPage()->isVisible());

    maker.react = [&](Event& event) {
        // release() empties `sheet`, so an Apply to a further page doesn't delete it twice.
        // deleteLater() keeps the object alive until the click has been dealt with.
        if (event.getPseType() == Event::PseApply && sheet) sheet.release()->deleteLater();
    };
    clickButton(*sheet, "OK");
    settle();
    // The sheet owned this item, so the null pointer shows that the sheet is gone too.
    EXPECT_FALSE(withoutCreator);
}

TEST_F(PropertySheet, APageMayDeleteTheSheetWhenItIsToldOfASwitch) {
    for (const int type : {Event::PseActivate, Event::PseReactivate, Event::PseDeactivate}) {
        QPointer sheet = new Gq_PropSheet;
        fill(*sheet);
        sheet->show();
        // Set after show(), so the first Activate of A passes. The click on A1 then brings
        // Deactivate and Activate; Reactivate needs the second click, back on A.
        maker.react = [&](Event& event) {
            if (event.getPseType() == type) delete sheet;
        };
        clickItem(*sheet, "A1");
        if (sheet) clickItem(*sheet, "A");
        EXPECT_FALSE(sheet) << type;
        // The lambda refers to this round's `sheet` and `type`, and the next sheet's show() would
        // call it after they are gone.
        maker.react = nullptr;
    }
}

}  // namespace

#include "propsheet_test.moc"
