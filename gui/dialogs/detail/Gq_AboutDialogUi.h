#pragma once

#include "gui/dialogs/Gq_AboutDialog.h"
#include "gui/dialogs/detail/Forms.h"

class Gq_AboutDialogUi : public gui::Form {
    Q_DECLARE_TR_FUNCTIONS(Gq_AboutDialogUi)

public:
    explicit Gq_AboutDialogUi(QWidget* dialog) : Form("Gq_AboutDialogUi", dialog, {326, 0}) {
        pixmapLabel->setMaximumSize(Gq_AboutDialog::kPictureSide, Gq_AboutDialog::kPictureSide);
        textLabel->setAlignment(Qt::AlignTop | Qt::AlignHCenter);
        extendedTextLabel->setAlignment(Qt::AlignTop | Qt::AlignLeft);
        okButton->setDefault(true);

        auto* const head = gui::innerLayout<QHBoxLayout>("layout4");
        head->addWidget(pixmapLabel, 0, Qt::AlignTop);
        head->addWidget(textLabel, 1);

        auto* const buttons = gui::innerLayout<QHBoxLayout>("buttonLayout");
        buttons->addStretch();
        gui::addWidgets(buttons, {okButton, middleButton, helpButton});
        buttons->addStretch();

        auto* const all = gui::formLayout<QVBoxLayout>("Gq_AboutDialogUiLayout", this);
        all->addLayout(head, 1);
        all->addWidget(extendedTextLabel);
        all->addSpacing(kGap);
        all->addLayout(buttons);
    }

    QLabel* const pixmapLabel = gui::named<QLabel>("pixmapLabel", this);
    QLabel* const textLabel = gui::named<QLabel>("textLabel", this);
    QLabel* const extendedTextLabel = gui::named<QLabel>("extendedTextLabel", this);
    QPushButton* const okButton = gui::named<QPushButton>("okButton", this);
    QPushButton* const middleButton = gui::named<QPushButton>("middleButton", tr("Middle"), this);
    QPushButton* const helpButton = gui::named<QPushButton>("helpButton", this);

private:
    static constexpr int kGap = 16;
};
