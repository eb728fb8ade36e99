#include "gui/dialogs/Gq_SaveModifiedFilesDialog.h"

#include <QBoxLayout>
#include <QTreeWidget>

Gq_SaveModifiedFilesDialog::Gq_SaveModifiedFilesDialog(QWidget* parent, Gq_Settings* settings,
                                                       const char* name, bool modal, Qt::WindowFlags flags)
    : Gq_QueryListDialog(ListView, parent, settings, name ? name : "Gq_SaveModifiedFilesDialog", modal,
                         flags) {
    setWindowTitle(tr("Save Modified Files"));
    setSelectionMode(NoSelection);
    setTopLabelText(
        tr("The following files have been modifed.  Select the files you want to save by checking the box "
           "next to the "
           "name, and click the OK button.  Or click the Cancel button to cancel this operation."));
    setHelpTopic("save-modified-files-dialog");
    getListView()->setTextElideMode(Qt::ElideMiddle);  // of a long path the end matters

    constexpr int kGap = 8;
    getButtonLayout()->addSpacing(kGap);
    const auto addButton = [this](const QString& text, auto slot) {
        auto* const button = new QPushButton(text, getImpWidget());
        getButtonLayout()->addWidget(button);
        connect(button, &QPushButton::clicked, this, slot);
    };
    addButton(tr("&Check All"), &Gq_SaveModifiedFilesDialog::checkAll);
    addButton(tr("&Uncheck All"), &Gq_SaveModifiedFilesDialog::uncheckAll);
}

QTreeWidgetItem* Gq_SaveModifiedFilesDialog::createListViewItem(const QString& text, void*,
                                                                QTreeWidget* listView,
                                                                QTreeWidgetItem* after) {
    auto* const item = new QTreeWidgetItem(listView, after);
    item->setText(0, text);
    item->setCheckState(0, Qt::Checked);
    return item;
}

bool Gq_SaveModifiedFilesDialog::isChecked(int index) const {
    const QTreeWidgetItem* item = getListViewItem(index);
    return item && item->checkState(0) == Qt::Checked;
}

QStringList Gq_SaveModifiedFilesDialog::getCheckedTexts() const {
    QStringList texts;
    for (int index = 0; index < getItemCount(); ++index) {
        if (isChecked(index)) texts << getItemText(index);
    }
    return texts;
}

void Gq_SaveModifiedFilesDialog::setAllCheckFlags(bool checked) {
    for (int index = 0; QTreeWidgetItem* item = getListViewItem(index); ++index) {
        const bool hasCheckBox = item->data(0, Qt::CheckStateRole).isValid();
        if (hasCheckBox) item->setCheckState(0, checked ? Qt::Checked : Qt::Unchecked);
    }
}
