#include "gui/dialogs/find/Gq_FindReplaceDialog.h"

#include <QStatusBar>

#include "gui/dialogs/find/Gq_FindSettings.h"
#include "gui/dialogs/find/detail/Gq_FindReplaceDialogUi.h"

namespace {

// Qt shows the first entry of a list that was empty, in place of what the user has typed.
void keepingTypedText(QComboBox& box, const auto& change) {
    const QString typed = box.currentText();
    change();
    if (box.currentText() != typed) box.setEditText(typed);
}

void replaceEntries(QComboBox& box, const QStringList& texts) {
    keepingTypedText(box, [&] {
        box.clear();
        box.addItems(texts);
    });
}

void clearAndShow(QCheckBox& option, bool show) {
    option.setChecked(false);
    option.setVisible(show);
}

}  // namespace

Gq_FindReplaceDialog::Gq_FindReplaceDialog(Mode mode, QWidget* parent, const char* name, bool modal,
                                           Qt::WindowFlags flags)
    : Gq_Dialog(parent, nullptr, name, modal, flags),
      form_(new Gq_FindReplaceDialogUi(this)),
      statusBar_(new QStatusBar(this)) {
    QLayout* const layout = createLayout(true, QLayout::SetDefaultConstraint, VBoxLayout);
    layout->setSpacing(0);
    layout->addWidget(form_);
    layout->addWidget(statusBar_);
    statusBar_->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    setMode(mode);
    setHelpButton(form_->helpButton);
    setHelpTopic("Gq_FindReplaceDialog");
    setCancelButton(form_->closeButton);
    setSaveAndRestorePlacementFlag(false);

    using Self = Gq_FindReplaceDialog;
    for (const auto& [button, signal] :
         {std::pair(form_->findButton, &Self::find), std::pair(form_->markAllButton, &Self::markAll),
          std::pair(form_->replaceButton, &Self::replace),
          std::pair(form_->replaceAllButton, &Self::replaceAll)}) {
        connect(button, &QPushButton::clicked, this, &Self::updateComboLists);
        connect(button, &QPushButton::clicked, this, signal);
    }
    connect(form_->selectionRadioButton, &QRadioButton::toggled, this, &Self::setSelection);
    setWindowTitle(form_->windowTitle());
}

void Gq_FindReplaceDialog::setMode(Mode mode) {
    mode_ = mode;
    statusMessage(tr("Enter the text you are looking for."));
    const bool finds = mode == FindMode;
    for (QWidget* widget : QWidgetList{form_->directionButtonGroup, form_->markAllButton})
        widget->setVisible(finds);
    for (QWidget* widget :
         QWidgetList{form_->replaceWithLabel, form_->replaceWithComboBox, form_->replaceInButtonGroup,
                     form_->replaceButton, form_->replaceAllButton})
        widget->setVisible(!finds);
    (finds ? form_->downRadioButton : form_->wholeFileRadioButton)->setChecked(true);
    setCaption(finds ? tr("Find") : tr("Replace"));
}

void Gq_FindReplaceDialog::statusMessage(const QString& text) { statusBar_->showMessage(text); }

void Gq_FindReplaceDialog::showOrHideMarkAllButton(bool show) { form_->markAllButton->setVisible(show); }

void Gq_FindReplaceDialog::showOrHideSearchOptions(bool show) {
    for (QCheckBox* option : form_->checkBoxGroup->findChildren<QCheckBox*>()) option->setChecked(false);
    form_->checkBoxGroup->setVisible(show);
}

void Gq_FindReplaceDialog::showOrHideMatchCaseCheckBox(bool show) {
    clearAndShow(*form_->matchCaseCheckBox, show);
}

void Gq_FindReplaceDialog::showOrHideMatchWholeWordCheckBox(bool show) {
    clearAndShow(*form_->matchWholeWordCheckBox, show);
}

void Gq_FindReplaceDialog::showOrHideRegexpCheckBox(bool show) { clearAndShow(*form_->regexpCheckBox, show); }

QString Gq_FindReplaceDialog::getFindString() const { return form_->findWhatComboBox->currentText(); }

void Gq_FindReplaceDialog::setFindString(const QString& text) {
    form_->findWhatComboBox->setCurrentText(text);
}

QString Gq_FindReplaceDialog::getReplacementString() const {
    return form_->replaceWithComboBox->isVisibleTo(this) ? form_->replaceWithComboBox->currentText()
                                                         : QString();
}

void Gq_FindReplaceDialog::setReplacementString(const QString& text) {
    form_->replaceWithComboBox->setCurrentText(text);
}

QStringList Gq_FindReplaceDialog::getFindComboContents() const {
    return gui::entriesOf(*form_->findWhatComboBox);
}

void Gq_FindReplaceDialog::setFindComboContents(const QStringList& texts) {
    replaceEntries(*form_->findWhatComboBox, texts);
}

QStringList Gq_FindReplaceDialog::getReplacementComboContents() const {
    return gui::entriesOf(*form_->replaceWithComboBox);
}

void Gq_FindReplaceDialog::setReplacementComboContents(const QStringList& texts) {
    replaceEntries(*form_->replaceWithComboBox, texts);
}

void Gq_FindReplaceDialog::updateComboLists() {
    for (QComboBox* box : {form_->findWhatComboBox, form_->replaceWithComboBox}) {
        const QString text = box->currentText();
        if (text.isEmpty() || box->findText(text) < 0)
            keepingTypedText(*box, [&] { box->insertItem(0, text); });
    }
}

bool Gq_FindReplaceDialog::isFindMatchCase() const { return form_->matchCaseCheckBox->isChecked(); }

void Gq_FindReplaceDialog::setFindMatchCase(bool match) { form_->matchCaseCheckBox->setChecked(match); }

bool Gq_FindReplaceDialog::isFindMatchWholeWords() const {
    return form_->matchWholeWordCheckBox->isChecked();
}

void Gq_FindReplaceDialog::setFindMatchWholeWords(bool match) {
    form_->matchWholeWordCheckBox->setChecked(match);
}

bool Gq_FindReplaceDialog::isFindPatternRegexpr() const { return form_->regexpCheckBox->isChecked(); }

void Gq_FindReplaceDialog::setFindPatternRegexpr(bool isExpression) {
    form_->regexpCheckBox->setChecked(isExpression);
}

bool Gq_FindReplaceDialog::isFindUpDirection() const { return form_->upRadioButton->isChecked(); }

void Gq_FindReplaceDialog::setFindUpDirection(bool up) {
    (up ? form_->upRadioButton : form_->downRadioButton)->setChecked(true);
}

bool Gq_FindReplaceDialog::isSelection() const { return form_->selectionRadioButton->isChecked(); }

void Gq_FindReplaceDialog::setSelection(bool selection) {
    const bool inSelection = selection && isScopeSelectionEnabled();
    form_->findButton->setEnabled(!inSelection);
    form_->replaceButton->setEnabled(!inSelection);
    (inSelection ? form_->selectionRadioButton : form_->wholeFileRadioButton)->setChecked(true);
}

bool Gq_FindReplaceDialog::isScopeSelectionEnabled() const {
    return form_->selectionRadioButton->isEnabledTo(this);
}

void Gq_FindReplaceDialog::setScopeSelectionEnabled(bool enabled) {
    form_->selectionRadioButton->setEnabled(enabled);
    if (!enabled) setSelection(false);
}

void Gq_FindReplaceDialog::saveSettingToRegistry() {
    Gq_FindSettings& settings = *Gq_FindSettings::getInstance();
    settings.findUpDirection(isFindUpDirection());
    settings.findMatchCase(isFindMatchCase());
    settings.findMatchWholeWords(isFindMatchWholeWords());
    settings.findPatternRegexpr(isFindPatternRegexpr());
    if (!getFindString().isEmpty()) settings.addFindString(getFindString());
    if (!getReplacementString().isEmpty()) settings.addReplaceString(getReplacementString());
}

void Gq_FindReplaceDialog::loadSettingFromRegistry() {
    const Gq_FindSettings& settings = *Gq_FindSettings::getInstance();
    setFindUpDirection(settings.isFindUpDirection());
    setFindMatchCase(settings.isFindMatchCase());
    setFindMatchWholeWords(settings.isFindMatchWholeWords());
    setFindPatternRegexpr(settings.isFindPatternRegexpr());
    setFindComboContents(settings.getPastFindStrings());
    setReplacementComboContents(settings.getPastReplaceStrings());
}
