#include "gui/docview/detail/FileDialog.h"

#include <QFileDialog>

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

    QString selected = inQtsSpelling(selectedFilter);
    const auto run =
        purpose == FilePurpose::Open ? &QFileDialog::getOpenFileName : &QFileDialog::getSaveFileName;
    const QString name = run(windowForDialogs(), {}, start, shown.join(";;"), &selected, {});
    return {name, given.value(shown.indexOf(selected))};
}

}  // namespace gui
