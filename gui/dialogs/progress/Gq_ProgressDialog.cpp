#include "gui/dialogs/progress/Gq_ProgressDialog.h"

#include <QCloseEvent>
#include <QKeyEvent>

#include "gui/appfw/basics/Gq_String.h"
#include "gui/dialogs/Gq_Dialog.h"
#include "gui/dialogs/Gq_MessageBox.h"
#include "gui/dialogs/detail/Forms.h"
#include "gui/dialogs/progress/Gq_ProgressBar.h"

namespace {

// Leaves the title bar room for the caption.
constexpr int kNarrowestBar = 300;
constexpr int kGap = 12;

}  // namespace

Gq_ProgressDialog::Gq_ProgressDialog(const char* caption, QWidget* parent, const char* name, bool modal,
                                     Qt::WindowFlags flags)
    : QDialog(parent, flags),
      text_(gui::named<QLabel>("Gq_ProgressDialogText", this)),
      bar_(new Gq_ProgressBar(this, "Gq_ProgressDialogBar")),
      cancelButton_(gui::named<QPushButton>("Gq_ProgressDialogCancel", "Cancel", this)),
      helpButton_(gui::named<QPushButton>("Gq_ProgressDialogHelp", "Help", this)) {
    setObjectName(name ? name : "Gq_ProgressDialog");
    setModal(modal);
    bar_->setMinimumWidth(kNarrowestBar);

    auto* const buttons = gui::innerLayout<QHBoxLayout>("Gq_ProgressHeartbeatSubLayout");
    buttons->addStretch();
    gui::addWidgets(buttons, {cancelButton_, helpButton_});
    auto* const all = gui::formLayout<QVBoxLayout>("Gq_ProgressHeartbeatLayout", this);
    gui::addWidgets(all, {text_, bar_});
    all->addSpacing(kGap);
    all->addStretch();
    all->addLayout(buttons);

    connect(cancelButton_, &QPushButton::clicked, this, &Gq_ProgressDialog::onCancel);
    connect(helpButton_, &QPushButton::clicked, this, &Gq_ProgressDialog::helpClick);
    connect(this, &Gq_ProgressDialog::complete, this, &Gq_ProgressDialog::onComplete);
    showHelp(false);
    setCaption(caption ? caption : "Progress Dialog");
}

Gq_ProgressDialog::Gq_ProgressDialog(QWidget* parent, const char* name, bool modal, Qt::WindowFlags flags)
    : Gq_ProgressDialog(nullptr, parent, name, modal, flags) {
    disconnect(cancelButton_, &QPushButton::clicked, this, nullptr);
    connect(cancelButton_, &QPushButton::clicked, this, &Gq_ProgressDialog::cancelClick);
}

void Gq_ProgressDialog::setCaption(const char* caption) {
    caption_ = gui::toQString(caption);
    refreshCaption();
}

void Gq_ProgressDialog::refreshCaption() {
    setWindowTitle(QString("%1 [%2]").arg(caption_, getProgressString()));
}

QString Gq_ProgressDialog::getText() const { return text_->text(); }

void Gq_ProgressDialog::setText(const char* description) { text_->setText(gui::toQString(description)); }

int Gq_ProgressDialog::getTotalSteps() const { return bar_->getTotalSteps(); }

int Gq_ProgressDialog::getProgress() const { return bar_->getProgress(); }

QString Gq_ProgressDialog::getProgressString() const { return bar_->getProgressString(); }

void Gq_ProgressDialog::reset() {
    bar_->reset();
    refreshCaption();
}

void Gq_ProgressDialog::step() {
    bar_->step();
    refreshCaption();
    checkCompletion();
}

void Gq_ProgressDialog::tick() { bar_->tick(); }

void Gq_ProgressDialog::setTotalSteps(int totalSteps) { bar_->setTotalSteps(totalSteps); }

void Gq_ProgressDialog::setProgress(int progress) {
    bar_->setProgress(progress);
    checkCompletion();
}

void Gq_ProgressDialog::setProgress(int progress, int totalSteps) {
    bar_->setProgress(progress, totalSteps);
    checkCompletion();
}

void Gq_ProgressDialog::checkCompletion() {
    if (getProgress() == getTotalSteps()) emit complete();
}

void Gq_ProgressDialog::showCancel(bool status) { cancelButton_->setVisible(status); }

void Gq_ProgressDialog::showHelp(bool status) { helpButton_->setVisible(status); }

void Gq_ProgressDialog::onCancel() {
    const QPointer alive = this;
    emit cancel();
    if (!alive) return;

    const gui::DialogHolder question(
        new Gq_MessageBox("Cancel Operation?", "Do you want to cancel this operation?", QMessageBox::Question,
                          QMessageBox::Yes, QMessageBox::No, 0, this));
    // When the work ends meanwhile there is nothing left to cancel.
    connect(this, &QDialog::finished, question, [&question] { question->done(QMessageBox::No); });
    if (question->exec() == QMessageBox::Yes && alive) reject();
}

void Gq_ProgressDialog::keyPressEvent(QKeyEvent* event) {
    if (!event->matches(QKeySequence::Cancel)) return QDialog::keyPressEvent(event);
    if (cancelButton_->isVisible()) cancelButton_->click();
}

void Gq_ProgressDialog::closeEvent(QCloseEvent* event) {
    if (!event->spontaneous()) return QDialog::closeEvent(event);
    event->ignore();
    if (cancelButton_->isVisible()) cancelButton_->click();
}

void Gq_ProgressDialog::cancelClick() {
    const QPointer alive = this;
    emit cancel();
    if (alive) onCancel();
}

void Gq_ProgressDialog::helpClick() {
    const QPointer alive = this;
    emit help();
    if (alive) onHelp();
}
