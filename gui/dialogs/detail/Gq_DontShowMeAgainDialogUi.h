#pragma once

#include <QCheckBox>

#include "gui/dialogs/detail/Forms.h"

class Gq_DontShowMeAgainDialogUi : public gui::Form {
    Q_DECLARE_TR_FUNCTIONS(Gq_DontShowMeAgainDialogUi)

public:
    explicit Gq_DontShowMeAgainDialogUi(QWidget* dialog)
        : Form("Gq_DontShowMeAgainDialogUi", dialog, {357, 110}) {
        okButton->setDefault(true);
        buttonLayout->addStretch();
        for (QPushButton* button : {okButton, middleButton, helpButton}) buttonLayout->addWidget(button);
        buttonLayout->addStretch();

        auto* const all = gui::formLayout<QVBoxLayout>("Gq_DontShowMeAgainDialogUiLayout", this);
        all->addWidget(textLabel, 1);
        all->addWidget(dontShowAgainCheck);
        all->addLayout(buttonLayout);
    }

    QLabel* const textLabel = gui::wrappingLabel("textLabel", this);
    QCheckBox* const dontShowAgainCheck =
        gui::named<QCheckBox>("dontShowAgainCheck", tr("Do not show this dialog box again"), this);
    QPushButton* const okButton = gui::named<QPushButton>("okButton", this);
    QPushButton* const middleButton = gui::named<QPushButton>("middleButton", this);
    QPushButton* const helpButton = gui::named<QPushButton>("helpButton", this);
    QHBoxLayout* const buttonLayout = gui::layoutNamed<QHBoxLayout>("buttonLayout", 0, 10);
};
