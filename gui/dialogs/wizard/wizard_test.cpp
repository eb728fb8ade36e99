#include <QLineEdit>

#include "gui/dialogs/wizard/Gq_Wizard.h"
#include "gui/testing/GuiTest.h"

using namespace gui::test;

namespace {

// Writes down its handlers as "next:a", and refuses those that the test names so.
struct Page : Gq_WizardPage {
    Page(const QString& name, QStringList& calls, const QStringList& vetoes)
        : Gq_WizardPage(nullptr, name, new QLineEdit), log(calls), refused(vetoes) {}

    bool note(const char* handler) {
        return !refused.contains(log.emplace_back(handler + (':' + pageName())));
    }
    void init() override { note("init"); }
    void onActive() override { note("active"); }
    bool onNext() override { return note("next"); }
    bool onBack() override { return note("back"); }
    bool onCancel() override { return note("cancel"); }
    bool onFinish() override { return note("finish"); }
    void onAdvanced() override { note("advanced"); }
    QWidget* firstControl() override { return pageWidget(); }

    QStringList& log;
    const QStringList& refused;
};

class Wizard : public GuiTest {
protected:
    void SetUp() override {
        GuiTest::SetUp();
        wizard = std::make_unique<Gq_Wizard>("%2 Setup");
    }
    void addPages(const QString& names, const QImage& graphic = {}) {
        for (const QString& name : names.split(' ')) {
            pages[name] = new Page(name, log, refused);
            pages[name]->setPageGraphic(graphic);
            wizard->addPage(pages[name]);
        }
    }
    QString takeLog() { return std::exchange(log, {}).join(' '); }
    // Those that can be pressed.
    QString buttons() const {
        QStringList names;
        for (const QPushButton* button : wizard->findChildren<QPushButton*>()) {
            if (button->isVisible() && button->isEnabled()) names << button->objectName().remove("Button");
        }
        return names.join(' ');
    }
    bool shows(const char* name) const { return child<QWidget>(*wizard, name).isVisible(); }

    std::unique_ptr<Gq_Wizard> wizard;
    QMap<QString, Page*> pages;
    QStringList log, refused;
};

TEST_F(Wizard, LeadsThroughItsPagesInTheOrderInWhichTheyWereAdded) {
    addPages("b a c");
    Page sameName("a", log, refused);
    EXPECT_FALSE(wizard->addPage(&sameName));
    delete sameName.pageWidget();
    showActive(*wizard);
    EXPECT_EQ(takeLog(), "init:a init:b init:c active:b");
    EXPECT_EQ(wizard->windowTitle(), "%2 Setup - b");
    EXPECT_EQ(buttons(), "next cancel");

    press(*wizard, "Return, Return");
    EXPECT_EQ(buttons(), "back finish cancel");
    EXPECT_TRUE(pages["c"]->pageWidget()->hasFocus());
    for (const char* button : {"< Back", "Next >", "Finish"}) clickButton(*wizard, button);
    EXPECT_EQ(takeLog(), "next:b active:a next:a active:c back:c active:a next:a active:c finish:c");
    EXPECT_EQ(wizard->result(), QDialog::Accepted);
}

TEST_F(Wizard, APageMayRefuseEachStep) {
    addPages("a b");
    refused = QStringList{"next:a", "cancel:a", "back:b", "finish:b"};
    wizard->show();
    takeLog();
    for (const char* button : {"Next >", "Cancel"}) clickButton(*wizard, button);
    wizard->showPage("b");
    for (const char* button : {"< Back", "Finish"}) clickButton(*wizard, button);
    EXPECT_EQ(takeLog(), "next:a cancel:a active:b back:b finish:b");
    EXPECT_TRUE(wizard->isVisible());

    expectBox();
    wizard->showPage("z");
    EXPECT_EQ(boxes.last().text, "Could not find page name z\n");
    EXPECT_EQ(buttons(), "back finish cancel");
}

TEST_F(Wizard, HiddenPagesArePassedOverWithTheirHandlers) {
    addPages("a b c d e");
    wizard->enablePages(false, "b", "z");
    EXPECT_FALSE(pages["b"]->isHidden());
    wizard->enablePages(false, "b", "c");
    wizard->enablePages(false, pages["e"]);
    wizard->show();
    takeLog();
    clickButton(*wizard, "Next >");
    EXPECT_EQ(buttons(), "back finish cancel");
    wizard->enableNext(false);
    clickButton(*wizard, "< Back");
    EXPECT_EQ(
        takeLog(),
        "next:a active:b next:b active:c next:c active:d back:d active:c back:c active:b back:b active:a");
    EXPECT_EQ(buttons(), "next cancel");
}

TEST_F(Wizard, EnterNeverCancelsBecauseNextWasOffForAWhile) {
    for (const char* name : {"a", "b"}) wizard->addPage(new Gq_WizardPage(nullptr, name, nullptr));
    showActive(*wizard);
    child<QPushButton>(*wizard, "nextButton").setFocus();
    wizard->enableNext(false);
    press(*wizard, "Return");
    wizard->enableNext(true);
    press(*wizard, "Return");
    EXPECT_TRUE(wizard->isVisible());
    EXPECT_EQ(wizard->windowTitle(), "%2 Setup - b");
}

TEST_F(Wizard, HasRoomForTheWrappedTextsOfAllPages) {
    wizard->setLayoutStyle(Gq_Wizard::LayoutHeadings);
    QList<QLabel*> texts;
    for (const char* name : {"a", "b", "c"}) {
        texts << new QLabel(QString("many words ").repeated(20));
        texts.last()->setWordWrap(true);
        auto* const page = new Gq_WizardPage(nullptr, name, new QWidget);
        (new QVBoxLayout(page->pageWidget()))->addWidget(texts.last());
        page->setPageDescription(QString("much to read ").repeated(11));
        wizard->addPage(page);
    }
    wizard->show();
    for (QLabel* text : texts) {
        settle();
        EXPECT_GE(text->height(), text->heightForWidth(text->width()));
        const QWidget& button = child<QWidget>(*wizard, "cancelButton");
        EXPECT_LE(text->mapTo(wizard.get(), text->rect().bottomLeft()).y(),
                  button.mapTo(wizard.get(), QPoint()).y());
        for (const QLabel* heading : wizard->findChildren<QLabel*>("EntryDescription")) {
            const int needed = heading->isVisible() ? heading->heightForWidth(heading->width()) : 0;
            EXPECT_GE(heading->height(), needed);
        }
        clickButton(*wizard, text == texts.last() ? "Finish" : "Next >");
    }
}

TEST_F(Wizard, InBatchModeItFinishesByItself) {
    addPages("a b");
    wizard->setBatchMode();
    expectDialog([](QDialog&) {});
    EXPECT_EQ(wizard->exec(), QDialog::Accepted);
    EXPECT_EQ(takeLog(), "init:a init:b active:a next:a active:b finish:b");
}

TEST_F(Wizard, LinksInARingAndMissingWidgetsHangNothing) {
    wizard->show();
    for (const char* button : {"Finish", "Cancel"}) clickButton(*wizard, button);
    EXPECT_FALSE(wizard->isVisible());

    addPages("a b");
    wizard->addPage(new Gq_WizardPage(nullptr, "empty", nullptr));
    pages["a"]->setPageBackName("b");
    pages["b"]->setPageNextName("a");
    for (Page* page : pages) page->listPage(false);
    wizard->enablePages(false, "a", "empty");
    wizard->showPage("a");
    EXPECT_EQ(takeLog(), "active:a next:a active:b next:b active:a");
    wizard->showPage("empty");
    EXPECT_EQ(wizard->windowTitle(), "%2 Setup - empty");
}

TEST_F(Wizard, OptionalButtonsFollowThePagesWishOrElseTheWizards) {
    addPages("a b");
    pages["b"]->showAdvanced(Gq_WizardPage::DisplayOff);
    pages["b"]->showMoreInfo(Gq_WizardPage::DisplayOn);
    pages["b"]->enableMoreInfo(Gq_WizardPage::DisplayOn);
    wizard->show();
    wizard->showAdvanced();
    wizard->enableAdvanced();
    EXPECT_EQ(buttons(), "advanced next cancel");
    clickButton(*wizard, "Advanced");
    EXPECT_EQ(log.last(), "advanced:a");
    clickButton(*wizard, "Next >");
    EXPECT_EQ(buttons(), "moreInfo back finish cancel");
}

TEST_F(Wizard, HeadingsAndThePictureTakeTurnsInAWindowOfOneSize) {
    QImage graphic(90, 70, QImage::Format_RGB32);
    graphic.fill(Qt::blue);
    wizard->setLayoutStyle(Gq_Wizard::LayoutHeadings);
    addPages("a b c", graphic);
    wizard->show();
    settle();
    const QSize size = wizard->size();
    for (const auto& [name, isInner] : {std::pair("a", false), {"b", true}, {"c", false}}) {
        wizard->showPage(name);
        settle();
        EXPECT_EQ(shows("PageHeadings"), isInner) << name;
        EXPECT_EQ(shows("PageGraphic"), !isInner) << name;
        EXPECT_EQ(wizard->size(), size) << name;
    }
}

TEST_F(Wizard, ThePageListMarksTheLastListedPageAndHasRoomForAll) {
    addPages("a b");
    wizard->addPage(new Gq_WizardPage(nullptr, "unlisted", nullptr, {}, {}, nullptr, false, false));
    addPages("c d e f");
    wizard->setLayoutStyle(Gq_Wizard::LayoutPageList);
    wizard->show();
    wizard->showPage("unlisted");
    settle();
    QString marks;
    for (const QLabel* arrow : wizard->findChildren<QLabel*>("EntryArrow")) {
        const QLabel& label = child<QLabel>(*arrow->parent(), "EntryLabel");
        marks += arrow->isVisible() ? '>' : label.isEnabled() ? '+' : '-';
        EXPECT_GE(label.height(), label.sizeHint().height());
    }
    EXPECT_EQ(marks, "+>----");

    wizard->setCopyrightLink("link");
    EXPECT_TRUE(shows("TrademarkLink") && !shows("Trademark"));
    wizard->showCopyright(false);
    wizard->showPageList(false);
    EXPECT_FALSE(shows("LeftLayout"));
}

}  // namespace
