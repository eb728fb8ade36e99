/*
 * Builds the window of the wizard: the left panel beside a column with the headings over the
 * pages, then a line and the row of buttons. The member initialisers create the stacks and buttons
 * before the constructor body runs, and the body only sets them up and puts them into layouts. The
 * wizard adds the contents of the heading stack later, one entry for each page.
 */
#pragma once

#include <QStackedWidget>

#include "gui/dialogs/detail/Forms.h"

class Gq_WizardUi : public gui::Form {
    Q_DECLARE_TR_FUNCTIONS(Gq_WizardUi)

public:
    explicit Gq_WizardUi(QWidget* wizard) : Form("Gq_WizardUi", wizard, {528, 209}) {
        setWindowTitle(tr("Wizard"));
        /* The panel keeps the width it asks for, so that extra width goes to the page column,
           which has the stretch of 1 in FrameLayout. */
        LeftLayout->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
        PageHeadings->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
        cancelButton->setShortcut(tr("Alt+C"));

        auto* const page = gui::layoutNamed<QVBoxLayout>("PageLayout", 0, 0);
        page->addWidget(PageHeadings);
        /* The stretch gives extra height to the pages; the headings have a fixed height policy. */
        page->addWidget(PageWidgets, 1);
        auto* const frame = gui::layoutNamed<QHBoxLayout>("FrameLayout", 0, 0);
        frame->addWidget(LeftLayout);
        frame->addLayout(page, 1);

        auto* const buttons = gui::layoutNamed<QHBoxLayout>("ButtonLayout", 6, 3);
        gui::addWidgets(buttons, {moreInfoButton, advancedButton});
        buttons->addStretch();
        /* Next and Finish both stand in the row. A hidden widget takes no room in a Qt layout, so
           whichever is shown moves into the place of the other. */
        gui::addWidgets(buttons, {backButton, nextButton, finishButton});
        buttons->addSpacing(kGapBeforeCancel);
        buttons->addWidget(cancelButton);

        auto* const all = gui::layoutNamed<QVBoxLayout>("Gq_WizardUiLayout", 0, 0, this);
        all->addLayout(frame, 1);
        all->addWidget(gui::horizontalLine("HorizontalSeparator", this));
        all->addLayout(buttons);
    }

    QStackedWidget* const LeftLayout = gui::named<QStackedWidget>("LeftLayout", this);
    QStackedWidget* const PageHeadings = gui::named<QStackedWidget>("PageHeadings", this);
    QStackedWidget* const PageWidgets = gui::named<QStackedWidget>("PageWidgets", this);
    QPushButton* const moreInfoButton = gui::named<QPushButton>("moreInfoButton", tr("&More Info"), this);
    QPushButton* const advancedButton = gui::named<QPushButton>("advancedButton", tr("&Advanced"), this);
    QPushButton* const backButton = gui::named<QPushButton>("backButton", tr("< &Back"), this);
    QPushButton* const nextButton = gui::named<QPushButton>("nextButton", tr("&Next >"), this);
    QPushButton* const finishButton = gui::named<QPushButton>("finishButton", tr("&Finish"), this);
    QPushButton* const cancelButton = gui::named<QPushButton>("cancelButton", tr("Cancel"), this);

private:
    static constexpr int kGapBeforeCancel = 10;
};
