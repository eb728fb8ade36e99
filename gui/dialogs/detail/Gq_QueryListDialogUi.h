#pragma once

#include <QHeaderView>
#include <QListWidget>
#include <QTreeWidget>

#include "gui/dialogs/detail/Forms.h"

class Gq_QueryListDialogUi : public gui::Form {
    Q_DECLARE_TR_FUNCTIONS(Gq_QueryListDialogUi)

public:
    explicit Gq_QueryListDialogUi(QWidget* dialog) : Form("Gq_QueryListDialogUi", dialog, {343, 156}) {
        topTextLabel->setText(tr("Top Text Label"));
        listView->setHeaderLabel(tr("Column 1"));
        listView->header()->hide();
        listView->setRootIsDecorated(false);
        okButton->setDefault(true);

        auto* const lists = gui::innerLayout<QHBoxLayout>("listLayout");
        gui::addWidgets(lists, {listBox, listView});
        auto* const left = gui::innerLayout<QVBoxLayout>("textListLayout");
        left->addWidget(topTextLabel);
        left->addLayout(lists, 1);

        gui::addWidgets(buttonLayout, {okButton, cancelButton, helpButton});
        buttonLayout->addStretch();

        auto* const all = gui::formLayout<QHBoxLayout>("Gq_QueryListDialogUiLayout", this);
        all->addLayout(left, 1);
        all->addLayout(buttonLayout);
    }

    QLabel* const topTextLabel = gui::wrappingLabel("topTextLabel", this);
    QListWidget* const listBox = gui::named<QListWidget>("listBox", this);
    QTreeWidget* const listView = gui::named<QTreeWidget>("listView", this);
    QPushButton* const okButton = gui::named<QPushButton>("okButton", this);
    QPushButton* const cancelButton = gui::named<QPushButton>("cancelButton", this);
    QPushButton* const helpButton = gui::named<QPushButton>("helpButton", this);
    QVBoxLayout* const buttonLayout = gui::innerLayout<QVBoxLayout>("buttonLayout");
};
