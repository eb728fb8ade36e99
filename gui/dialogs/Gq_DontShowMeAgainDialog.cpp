#include "gui/dialogs/Gq_DontShowMeAgainDialog.h"

#include "gui/appfw/settings/Gq_Settings.h"
#include "gui/dialogs/detail/Gq_DontShowMeAgainDialogUi.h"

Gq_DontShowMeAgainDialog::Gq_DontShowMeAgainDialog(const char* registryKeyTail, const QString& caption,
                                                   const QString& text, QWidget* parent,
                                                   Gq_Settings* settings, bool showMiddleButton,
                                                   const QString& middleButtonText, bool middleButtonRejects,
                                                   bool saveShowChoiceWhenMiddleButtonClicked,
                                                   const char* name, bool modal, Qt::WindowFlags flags)
    : Gq_Dialog(parent, settings, name ? name : registryKeyTail, modal, flags),
      form_(new Gq_DontShowMeAgainDialogUi(this)),
      keyTail_(registryKeyTail),
      savesWhenRejected_(saveShowChoiceWhenMiddleButtonClicked) {
    setSaveAndRestorePlacementFlag(false);
    createLayout()->addWidget(form_);
    setOkButton(form_->okButton);
    setHelpButton(form_->helpButton);
    setText(text);
    setWindowTitle(caption);
    setMiddleButtonVisibility(showMiddleButton);
    setMiddleButtonText(middleButtonText);
    if (middleButtonRejects)
        connect(form_->middleButton, &QPushButton::clicked, this, &Gq_DontShowMeAgainDialog::reject);
}

bool Gq_DontShowMeAgainDialog::showMeAgain(bool) const {
    return getShowChoiceFromRegistry().getValue() != Gq_ShowChoice::DontShow;
}

Gq_ShowChoice Gq_DontShowMeAgainDialog::getShowChoiceFromRegistry() const {
    return getSettings() ? getSettings()->readShowChoiceEntry(getRegistryKey()) : Gq_ShowChoice();
}

bool Gq_DontShowMeAgainDialog::saveShowChoiceInRegistry() {
    if (wasRejected_ && !savesWhenRejected_) return false;
    return getSettings() && getSettings()->writeEntry(getRegistryKey(), getShowChoiceFromCheckBox());
}

Gq_ShowChoice Gq_DontShowMeAgainDialog::getShowChoiceFromCheckBox() const {
    return Gq_ShowChoice(!form_->dontShowAgainCheck->isChecked());
}

QString Gq_DontShowMeAgainDialog::buildRegistryKey(const QString& head, const QString& tail) {
    return head.isEmpty() ? tail : head + '/' + tail;
}

void Gq_DontShowMeAgainDialog::setText(const QString& text) { form_->textLabel->setText(text); }

QString Gq_DontShowMeAgainDialog::getText() const { return form_->textLabel->text(); }

QPushButton* Gq_DontShowMeAgainDialog::getMiddleButton() const { return form_->middleButton; }

QBoxLayout* Gq_DontShowMeAgainDialog::getButtonLayout() const { return form_->buttonLayout; }

void Gq_DontShowMeAgainDialog::accept() {
    wasRejected_ = false;
    Gq_Dialog::accept();
}

void Gq_DontShowMeAgainDialog::reject() {
    wasRejected_ = true;
    Gq_Dialog::reject();
}

bool Gq_DontShowMeAgainDialog::saveWidgetState() {
    const bool savedPlacement = Gq_Dialog::saveWidgetState();
    return saveShowChoiceInRegistry() && savedPlacement;
}
