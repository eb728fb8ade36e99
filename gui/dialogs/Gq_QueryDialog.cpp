#include "gui/dialogs/Gq_QueryDialog.h"

#include "gui/dialogs/detail/ComboBoxes.h"
#include "gui/dialogs/detail/Gq_QueryDialogUi.h"

namespace {

Gq_QueryDialog* publishedDialog = nullptr;

}  // namespace

Gq_QueryDialog::Gq_QueryDialog(Type type, QWidget* parent, Gq_Settings* settings, const char* name,
                               bool modal, Qt::WindowFlags flags)
    : Gq_Dialog(parent, settings, name ? name : "Gq_QueryDialog", modal, flags),
      form_(new Gq_QueryDialogUi(this)) {
    createLayout()->addWidget(form_);
    setType(type);
    setWindowTitle(tr("Query"));
    setOkButton(form_->okButton);
    setCancelButton(form_->cancelButton);
    setHelpButton(form_->helpButton);
    setSaveAndRestorePlacementFlag(false);
    form_->rightButton->hide();
}

Gq_QueryDialog::~Gq_QueryDialog() {
    if (publishedDialog == this) publishedDialog = nullptr;
}

Gq_QueryDialog* Gq_QueryDialog::setInstance(Gq_QueryDialog* dialog) {
    return std::exchange(publishedDialog, dialog);
}

Gq_QueryDialog* Gq_QueryDialog::getInstance() { return publishedDialog; }

void Gq_QueryDialog::setType(Type type) {
    type_ = type == LineEdit ? LineEdit : ComboBox;
    form_->lineEdit->setVisible(type_ == LineEdit);
    form_->comboBox->setVisible(type_ == ComboBox);
    form_->leftTextLabel->setBuddy(type_ == LineEdit ? static_cast<QWidget*>(form_->lineEdit)
                                                     : form_->comboBox);
}

void Gq_QueryDialog::setAnswer(const QString& answer) {
    answer_ = answer;
    form_->lineEdit->setText(answer_);
    if (form_->comboBox->count() == 0) return;
    if (form_->comboBox->findText(answer_) < 0) form_->comboBox->addItem(answer_);
    form_->comboBox->setCurrentText(answer_);
}

void Gq_QueryDialog::setPossibleAnswers(const QStringList& answers) {
    form_->comboBox->clear();
    form_->comboBox->addItems(answers);
    if (!answer_.isEmpty()) form_->comboBox->setCurrentText(answer_);
}

QStringList Gq_QueryDialog::getPossibleAnswers() const { return gui::entriesOf(*form_->comboBox); }

void Gq_QueryDialog::accept() {
    answer_ = type_ == LineEdit ? form_->lineEdit->text() : form_->comboBox->currentText();
    Gq_Dialog::accept();
}

void Gq_QueryDialog::setTopLabelText(const QString& text) { form_->topTextLabel->setText(text); }

QString Gq_QueryDialog::getTopLabelText() const { return form_->topTextLabel->text(); }

void Gq_QueryDialog::setTopLabelVisibility(bool visible) { form_->topTextLabel->setVisible(visible); }

bool Gq_QueryDialog::isTopLabelVisible() const { return form_->topTextLabel->isVisibleTo(this); }

void Gq_QueryDialog::setLeftLabelText(const QString& text) { form_->leftTextLabel->setText(text); }

QString Gq_QueryDialog::getLeftLabelText() const { return form_->leftTextLabel->text(); }

void Gq_QueryDialog::setLeftLabelVisibility(bool visible) { form_->leftTextLabel->setVisible(visible); }

bool Gq_QueryDialog::isLeftLabelVisible() const { return form_->leftTextLabel->isVisibleTo(this); }

QPushButton* Gq_QueryDialog::getRightButton() const { return form_->rightButton; }

QLineEdit* Gq_QueryDialog::getLineEdit() const { return form_->lineEdit; }

QComboBox* Gq_QueryDialog::getComboBox() const { return form_->comboBox; }

QBoxLayout* Gq_QueryDialog::getAnswerLayout() const { return form_->answerLayout; }

QBoxLayout* Gq_QueryDialog::getButtonLayout() const { return form_->buttonLayout; }

QWidget* Gq_QueryDialog::getImpWidget() const { return form_; }
