#pragma once

#include <QCheckBox>
#include <QGroupBox>
#include <QRadioButton>

#include "gui/dialogs/detail/ComboBoxes.h"
#include "gui/dialogs/detail/Forms.h"

// The widgets stand here in the order in which Tab visits them.
class Gq_FindReplaceDialogUi : public gui::Form {
    Q_DECLARE_TR_FUNCTIONS(Gq_FindReplaceDialogUi)

public:
    explicit Gq_FindReplaceDialogUi(QWidget* dialog) : Form("Gq_FindReplaceDialogImp", dialog, {484, 0}) {
        setWindowTitle(tr("FindReplace"));
        findButton->setDefault(true);

        auto* const left = gui::innerLayout<QVBoxLayout>("widgetLayout");
        left->addLayout(textRows());
        left->addLayout(options());
        left->addStretch();

        auto* const buttons = gui::innerLayout<QVBoxLayout>("buttonLayout");
        gui::addWidgets(
            buttons, {findButton, markAllButton, replaceButton, replaceAllButton, closeButton, helpButton});
        buttons->addStretch();

        auto* const all = gui::formLayout<QGridLayout>("Gq_FindReplaceDialogUiLayout", this);
        all->addLayout(left, 0, 0);
        all->addLayout(buttons, 0, 1);
        all->setColumnStretch(0, 1);
    }

    QLabel* const findWhatLabel = gui::named<QLabel>("findWhatLabel", tr("Fi&nd what:"), this);
    QComboBox* const findWhatComboBox = gui::named<QComboBox>("findWhatComboBox", this);
    QLabel* const replaceWithLabel = gui::named<QLabel>("replaceWithLabel", tr("Re&place with:"), this);
    QComboBox* const replaceWithComboBox = gui::named<QComboBox>("replaceWithComboBox", this);

    QGroupBox* const checkBoxGroup = group("checkBoxGroup", tr("Options"));
    QCheckBox* const matchWholeWordCheckBox =
        inGroup<QCheckBox>(checkBoxGroup, "matchWholeWordCheckBox", tr("Match &whole word only"));
    QCheckBox* const matchCaseCheckBox =
        inGroup<QCheckBox>(checkBoxGroup, "matchCaseCheckBox", tr("Match &case"));
    QCheckBox* const regexpCheckBox =
        inGroup<QCheckBox>(checkBoxGroup, "regexpCheckBox", tr("Regular &expression"));

    QGroupBox* const directionButtonGroup = group("directionButtonGroup", tr("Direction"));
    QRadioButton* const upRadioButton =
        inGroup<QRadioButton>(directionButtonGroup, "upRadioButton", tr("&Up"));
    QRadioButton* const downRadioButton =
        inGroup<QRadioButton>(directionButtonGroup, "downRadioButton", tr("&Down"));

    QGroupBox* const replaceInButtonGroup = group("replaceInButtonGroup", tr("Replace In"));
    QRadioButton* const selectionRadioButton =
        inGroup<QRadioButton>(replaceInButtonGroup, "selectionRadioButton", tr("&Selection"));
    QRadioButton* const wholeFileRadioButton =
        inGroup<QRadioButton>(replaceInButtonGroup, "wholeFileRadioButton", tr("Wh&ole file"));

    QPushButton* const findButton = gui::named<QPushButton>("findButton", tr("&Find Next"), this);
    QPushButton* const markAllButton = gui::named<QPushButton>("markAllButton", tr("&Mark All"), this);
    QPushButton* const replaceButton = gui::named<QPushButton>("replaceButton", tr("&Replace"), this);
    QPushButton* const replaceAllButton =
        gui::named<QPushButton>("replaceAllButton", tr("Replace &All"), this);
    QPushButton* const closeButton = gui::named<QPushButton>("closeButton", this);
    QPushButton* const helpButton = gui::named<QPushButton>("helpButton", this);

private:
    QGroupBox* group(const char* name, const QString& title) {
        auto* const box = gui::named<QGroupBox>(name, title, this);
        (new QVBoxLayout(box))->setAlignment(Qt::AlignTop);
        return box;
    }

    template <class Button>
    static Button* inGroup(QGroupBox* box, const char* name, const QString& text) {
        auto* const button = gui::named<Button>(name, text, box);
        box->layout()->addWidget(button);
        return button;
    }

    QLayout* textRows() {
        auto* const rows = gui::innerLayout<QGridLayout>("comboBoxLayout");
        int row = 0;
        for (const auto& [label, box] :
             {std::pair(findWhatLabel, findWhatComboBox), std::pair(replaceWithLabel, replaceWithComboBox)}) {
            gui::makeEditable(*box);
            box->setInsertPolicy(QComboBox::InsertAtTop);
            box->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
            box->setSizeAdjustPolicy(
                QComboBox::AdjustToMinimumContentsLengthWithIcon);  // whatever was searched before
            label->setBuddy(box);
            rows->addWidget(label, row, 0);
            rows->addWidget(box, row++, 1);
        }
        return rows;
    }

    QLayout* options() {
        auto* const row = gui::innerLayout<QHBoxLayout>("optionsLayout");
        gui::addWidgets(row, {checkBoxGroup, directionButtonGroup, replaceInButtonGroup});
        return row;
    }
};
