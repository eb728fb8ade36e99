#include "gui/dialogs/Gq_NewDialog.h"

#include <QListWidget>

Gq_NewDialog::Gq_NewDialog(QWidget* parent, Gq_Settings* settings, const char* name, bool modal,
                           Qt::WindowFlags flags)
    : Gq_QueryListDialog(ListBox, parent, settings, name ? name : "Gq_NewDialog", modal, flags) {
    setWindowTitle(tr("New"));
    setTopLabelVisibility(false);
    setHelpTopic("file-new-dialog");
    connect(getListBox(), &QListWidget::itemDoubleClicked, this, &Gq_NewDialog::accept);
}

void Gq_NewDialog::accept() {
    if (getSelectedIndex() >= 0) Gq_QueryListDialog::accept();
}
