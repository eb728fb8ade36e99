#include "gui/docview/detail/FileDialog.h"

#include <QFileDialog>
#include <QFileInfo>

#include "gui/dialogs/Gq_Dialog.h"

namespace gui {
namespace {

// To Qt "*.*" hides the names without a dot, and a ';' between patterns hides all.
QString inQtsSpelling(QString filter) { return filter.replace("*.*", "*").replace(';', ' ').simplified(); }

}  // namespace

ChosenFile askForFile(FilePurpose purpose, const QString& start, const QString& filters,
                      const QString& selectedFilter) {
    const QStringList given = filters.split(";;", Qt::SkipEmptyParts);
    QStringList shown;
    for (const QString& filter : given) shown << inQtsSpelling(filter);

    const DialogHolder dialog(new QFileDialog(windowForDialogs(), {}, start, shown.join(";;")));
    if (purpose == FilePurpose::Open) {
        dialog->setFileMode(QFileDialog::ExistingFile);
    } else {
        dialog->setAcceptMode(QFileDialog::AcceptSave);
        dialog->selectFile(QFileInfo(start).fileName());
    }
    if (!selectedFilter.isEmpty()) dialog->selectNameFilter(inQtsSpelling(selectedFilter));
    if (dialog->exec() != QDialog::Accepted || !dialog) return {};
    return {dialog->selectedFiles().value(0), given.value(shown.indexOf(dialog->selectedNameFilter()))};
}

}  // namespace gui
