/*
 * Builds the widgets of a property sheet and lays them out in two stages. The constructor stacks
 * the subtitle and the pages in one column above the buttons, and keeps the tree with its label
 * and splitter hidden. showTree() then moves the subtitle and the pages into the splitter's right
 * side, with the tree on the left. The size hints of the nested classes decide how far each side
 * can be narrowed.
 */
#pragma once

#include <QSizeGrip>
#include <QSplitter>
#include <QStackedWidget>
#include <QTreeWidget>

#include "gui/dialogs/detail/Forms.h"

// The widgets of a property sheet: at first only the pages above the buttons, after showTree() beside the
// item list.
class Gq_PropSheetUi : public gui::Form {
    // Makes tr() here look texts up under Gq_PropSheet, so "&Apply" is translated in that context
    // and not in this class's.
    Q_DECLARE_TR_FUNCTIONS(Gq_PropSheet)

    class ItemList : public QTreeWidget {
    public:
        using QTreeWidget::QTreeWidget;
        // As wide as the names, within reason.
        QSize sizeHint() const override {
            // With names 100 wide and an indentation of 20 the hint is 140; with names 50 wide, 90
            // is raised to kUsualList. The tree's ordinary width is the upper limit and must not
            // be below kUsualList, as std::clamp needs ordered bounds.
            const int names = sizeHintForColumn(0) + 2 * indentation();
            return {std::clamp(names, kUsualList, QTreeWidget::sizeHint().width()),
                    QTreeWidget::sizeHint().height()};
        }
        QSize minimumSizeHint() const override {
            return {kNarrowestList, QTreeWidget::minimumSizeHint().height()};
        }
    };

    class PageStack : public QStackedWidget {
    public:
        using QStackedWidget::QStackedWidget;
        // Replaces only the width, so a page with a wide minimum doesn't stop the user from
        // narrowing the sheet or moving the splitter.
        QSize minimumSizeHint() const override {
            return {kNarrowestPage, QStackedWidget::minimumSizeHint().height()};
        }
    };

    // Its handle is only a gap.
    class Splitter : public QSplitter {
        struct Gap : QSplitterHandle {
            using QSplitterHandle::QSplitterHandle;
            // Draws nothing, but the inherited mouse handling still lets the user drag the gap.
            void paintEvent(QPaintEvent*) override {}
        };

    public:
        using QSplitter::QSplitter;
        QSplitterHandle* createHandle() override { return new Gap(orientation(), this); }
    };

public:
    explicit Gq_PropSheetUi(QWidget* dialog) : Form("imp", dialog, {}) {
        itemList->setHeaderLabel("main");
        itemList->setHeaderHidden(true);
        itemList->setRootIsDecorated(false);
        // The label's mnemonic, from "&Category", moves the focus to the tree.
        topLabel->setBuddy(itemList);
        topLabel->setContentsMargins(kGap, kGap, 0, kGap / 2);
        topLabel->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
        splitter->setHandleWidth(gui::kFormSpacing);
        splitter->setChildrenCollapsible(false);
        // Index 1 is `right`, so extra width goes to the pages and the list keeps its own.
        splitter->setStretchFactor(1, 1);
        subTitleLabel->setContentsMargins(kGap, kGap, kGap, 0);
        pages->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
        // The first widget added to a stack becomes its current one, so the blank page shows until
        // another is raised.
        pages->addWidget(blankPage);
        okButton->setDefault(true);
        // An explicit hide() outlasts the showing of the dialog; these stay away until something
        // shows them by name.
        for (QWidget* widget : QWidgetList{topLabel, splitter, itemList, subTitleLabel}) widget->hide();

        gui::addWidgets(all_, {topLabel, subTitleLabel, pages});
        // A hidden widget takes no room in a layout, so this stretch counts only after showTree().
        // Until then the Expanding policy of the pages fills the space.
        all_->addWidget(splitter, 1);
        all_->addSpacing(kGap);
        all_->addLayout(buttonRow());
    }

    // To be called once at most, since it gives `left` and `right` their layouts.
    void showTree() {
        auto* const listSide = gui::layoutNamed<QHBoxLayout>("left", 0, 0, left);
        listSide->setContentsMargins(kGap, 0, kInnerGap, 0);
        listSide->addWidget(itemList);
        auto* const pageSide = gui::layoutNamed<QVBoxLayout>("right", 0, kGap, right);
        pageSide->setContentsMargins(kInnerGap, 0, kGap, 0);
        subTitleLabel->setContentsMargins({});
        for (QWidget* widget : QWidgetList{subTitleLabel, pages}) {
            all_->removeWidget(widget);
            pageSide->addWidget(widget);
        }
        // The pages are in this list because Qt hides a widget whose parent changes.
        for (QWidget* widget : QWidgetList{topLabel, splitter, itemList, pages}) widget->show();
    }

    // Members are initialised in the order they are declared, and some are the parents of later
    // ones: `splitter` must come before `left` and `right`, `left` before `itemList`, and `pages`
    // before `blankPage`.
    QLabel* const topLabel = gui::named<QLabel>("topLabel", QWidget::tr("&Category"), this);
    QSplitter* const splitter = gui::named<Splitter>("splitter", this);
    QFrame* const left = gui::named<QFrame>("left", splitter);
    QFrame* const right = gui::named<QFrame>("right", splitter);
    QTreeWidget* const itemList = gui::named<ItemList>("itemList", left);
    QLabel* const subTitleLabel = gui::wrappingLabel("subTitleLabel", this);
    QStackedWidget* const pages = gui::named<PageStack>("pages", this);
    QWidget* const blankPage = gui::named<QWidget>("blankWidget", pages);
    QPushButton* const okButton = gui::named<QPushButton>("okButton", this);
    QPushButton* const cancelButton = gui::named<QPushButton>("cancelButton", this);
    QPushButton* const applyButton = gui::named<QPushButton>("applyButton", tr("&Apply"), this);
    QPushButton* const helpButton = gui::named<QPushButton>("helpButton", this);

private:
    static constexpr int kGap = 8;
    static constexpr int kInnerGap = 2;
    static constexpr int kUsualList = 120;
    static constexpr int kNarrowestList = 32;
    static constexpr int kNarrowestPage = 16;

    // The grid's second column and row, kGap wide and high, hold the size grip in the corner. They
    // also serve as the margin right of and below the buttons, whose own margins there are zero.
    QLayout* buttonRow() {
        auto* const buttons = gui::layoutNamed<QHBoxLayout>("buttons", 0, kGap);
        buttons->setContentsMargins(kGap, 0, 0, 0);
        buttons->addStretch();
        gui::addWidgets(buttons, {okButton, cancelButton, applyButton, helpButton});
        auto* const bottom = gui::layoutNamed<QGridLayout>("bottom", 0, 0);
        bottom->addLayout(buttons, 0, 0);
        bottom->addWidget(gui::named<QSizeGrip>("sizeGrip", this), 1, 1);
        bottom->setColumnStretch(0, 1);
        bottom->setColumnMinimumWidth(1, kGap);
        bottom->setRowMinimumHeight(1, kGap);
        return bottom;
    }

    QVBoxLayout* const all_ = gui::layoutNamed<QVBoxLayout>("v", 0, 0, this);
};
