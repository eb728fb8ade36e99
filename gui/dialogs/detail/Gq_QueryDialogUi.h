#pragma once

#include <QComboBox>
#include <QLineEdit>

#include "gui/dialogs/detail/Forms.h"

class Gq_QueryDialogUi : public gui::Form {
    Q_DECLARE_TR_FUNCTIONS(Gq_QueryDialogUi)

public:
    explicit Gq_QueryDialogUi(QWidget* dialog) : Form("Gq_QueryDialogUi", dialog, {331, 0}) {
        topTextLabel->setText(tr("Top Text"));
        leftTextLabel->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
        comboBox->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
        rightButton->setFixedWidth(kRightButtonWidth);
        okButton->setDefault(true);

        gui::addWidgets(answerLayout, {leftTextLabel, lineEdit, comboBox, rightButton});
        buttonLayout->addStretch();
        gui::addWidgets(buttonLayout, {okButton, cancelButton, helpButton});
        buttonLayout->addStretch();

        auto* const all = gui::formLayout<QVBoxLayout>("Gq_QueryDialogUiLayout", this);
        all->addWidget(topTextLabel);
        all->addLayout(answerLayout);
        all->addSpacing(kGap);
        all->addLayout(buttonLayout);
        all->addStretch();
    }

    QLabel* const topTextLabel = gui::wrappingLabel("topTextLabel", this);
    QLabel* const leftTextLabel = gui::named<QLabel>("leftTextLabel", tr("Left Text"), this);
    QLineEdit* const lineEdit = gui::named<QLineEdit>("lineEdit", this);
    QComboBox* const comboBox = gui::named<QComboBox>("comboBox", this);
    QPushButton* const rightButton = gui::named<QPushButton>("rightButton", tr("..."), this);
    QPushButton* const okButton = gui::named<QPushButton>("okButton", this);
    QPushButton* const cancelButton = gui::named<QPushButton>("cancelButton", this);
    QPushButton* const helpButton = gui::named<QPushButton>("helpButton", this);
    QHBoxLayout* const answerLayout = gui::innerLayout<QHBoxLayout>("answerLayout");
    QHBoxLayout* const buttonLayout = gui::innerLayout<QHBoxLayout>("buttonLayout");

private:
    static constexpr int kRightButtonWidth = 30;
    static constexpr int kGap = 16;
};
