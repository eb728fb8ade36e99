/*
 * Turns the list of modified documents into a decision that can be carried out later. With several
 * documents getUsersChoice only sorts them by the boxes the user has checked; carryOut then saves,
 * and gives up the other changes only when all the saving has succeeded. An entry without a model
 * is passed over.
 */
#include "gui/docview/Gq_MvModifiedFileChoice.h"

#include <algorithm>

#include "gui/dialogs/Gq_SaveModifiedFilesDialog.h"
#include "gui/docview/Gq_MvModel.h"

Gq_MvModifiedFileChoice Gq_MvModifiedFileChoice::getUsersChoice(Gq_MvDataCollector& collector,
                                                                QWidget* parent) {
    Gq_MvModifiedFileChoice choice;
    const int count = collector.getModifiedFileDataCount();
    if (count == 0) return choice;
    if (count == 1) {
        const auto [model, fileName] = collector.getModifiedFileData(0);
        // With false the document asks and saves but isn't closed. An entry without a model counts
        // as consent.
        choice.setContinueWithOperation(!model || model->doCloseFileActions(false));
        choice.ignoreFile(model, fileName);
        return choice;
    }

    const gui::DialogHolder dialog(new Gq_SaveModifiedFilesDialog(parent));
    for (int index = 0; index < count; ++index)
        dialog->addItem(collector.getModifiedFileData(index).fileName);
    // Cancelling yields a choice without files that doesn't continue. The holder is tested too,
    // before the boxes are read through it.
    if (dialog->exec() != QDialog::Accepted || !dialog) return Gq_MvModifiedFileChoice(false);
    for (int index = 0; index < count; ++index)
        (dialog->isChecked(index) ? choice.toSave_ : choice.toIgnore_)
            << collector.getModifiedFileData(index);
    return choice;
}

bool Gq_MvModifiedFileChoice::doSaveActions(const Gq_MvModifiedFileChoice& choice) {
    return std::ranges::all_of(choice.toSave_, [](const Gq_MvModifiedFileData& file) {
        return !file.model || file.model->doSaveFileActions();
    });
}

bool Gq_MvModifiedFileChoice::carryOut() const {
    if (!doSaveActions(*this)) return false;
    for (const Gq_MvModifiedFileData& file : toIgnore_)
        if (file.model) file.model->giveUpChanges();
    return true;
}
