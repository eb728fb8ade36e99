/*
 * Gives dialogs their standard buttons, help on F1, a layout that can collect child widgets, and a
 * placement stored under the name of the derived class. Buttons get their roles through
 * registerButton, which connects them to a slot. F1 belongs either to the help button or to a
 * shortcut of the dialog, and setF1Wanted decides between them. The first setVisible(true)
 * completes the layout and restores the placement, and done saves it.
 */
#include "gui/dialogs/Gq_Dialog.h"

#include <QShortcut>

#include "gui/appfw/Gq_Application.h"
#include "gui/appfw/help/Gq_HelpManager.h"
#include "gui/dialogs/detail/Forms.h"

namespace {

// Looks into nested layouts too, so that polish doesn't add a child again that already sits in an
// inner one.
bool holds(const QLayout& layout, const QWidget* widget) {
    for (int index = 0; index < layout.count(); ++index) {
        QLayoutItem* const item = layout.itemAt(index);
        if (item->widget() == widget || (item->layout() && holds(*item->layout(), widget))) return true;
    }
    return false;
}

QLayout* newLayout(Gq_Dialog::LayoutType type) {
    if (type == Gq_Dialog::VBoxLayout) return new QVBoxLayout;
    if (type == Gq_Dialog::GridLayout) return new QGridLayout;
    return new QHBoxLayout;
}

}  // namespace

QWidget* gui::windowForDialogs() {
    QWidget* const active = QApplication::activeWindow();
    // A splash screen goes away after the start, so it can't be a parent; the main window stands
    // in for it if it is visible.
    if (!active || active->windowType() != Qt::SplashScreen) return active;
    const Gq_Application* const application = Gq_Application::getInstance();
    QWidget* const window = application ? application->mainWidget() : nullptr;
    return window && window->isVisible() ? window : nullptr;
}

Gq_Dialog::Gq_Dialog(QWidget* parent, Gq_Settings* settings, const char* name, bool modal,
                     Qt::WindowFlags flags)
    : QDialog(parent ? parent : gui::windowForDialogs(), flags ? flags : gui::kDialogFlags),
      settings_(settings),
      f1_(createF1HelpAccel(this, SLOT(help()), 0, false)) {
    setObjectName(name ? name : "Gq_Dialog");
    setModal(modal);
}

Gq_Dialog::~Gq_Dialog() = default;

QShortcut* Gq_Dialog::createF1HelpAccel(QWidget* widget, const char* member, int, bool enabled) {
    auto* const shortcut = new QShortcut(Qt::Key_F1, widget, member);
    shortcut->setEnabled(enabled);
    return shortcut;
}

void Gq_Dialog::registerButton(QPointer<QPushButton>& role, QPushButton* button, const char* slot,
                               const QString& text) {
    // The role is a QPointer, so a button deleted meanwhile counts as null and is skipped.
    if (role) disconnect(role, SIGNAL(clicked()), this, slot);
    role = button;
    if (!button) return;
    connect(button, SIGNAL(clicked()), this, slot);
    button->setText(text);
}

void Gq_Dialog::setOkButton(QPushButton* button) {
    registerButton(okButton_, button, SLOT(accept()), tr("OK"));
}

void Gq_Dialog::setCancelButton(QPushButton* button) {
    registerButton(cancelButton_, button, SLOT(reject()), tr("Cancel"));
}

void Gq_Dialog::setHelpButton(QPushButton* button) {
    if (helpButton_) f1Wanted_ = false;
    registerButton(helpButton_, button, SLOT(help()), tr("Help"));
    // Has to follow registerButton, because setText replaces a button's shortcut with the one its
    // label defines.
    giveF1To(button);
}

void Gq_Dialog::giveF1To(QAbstractButton* button) {
    if (f1Button_) f1Button_->setShortcut({});
    f1Button_ = button;
    if (button) {
        button->setShortcut(tr("F1"));
        button->installEventFilter(this);
    }
    setF1Wanted(f1Wanted_);
}

void Gq_Dialog::setF1Wanted(bool wanted) {
    f1Wanted_ = wanted;
    // Two enabled F1 shortcuts in one window would be ambiguous to Qt and neither would act, so
    // the dialog's own gives way to a button that can be used.
    const bool buttonHasIt =
        f1Button_ && f1Button_->isVisible() && f1Button_->isEnabled() && f1Button_->shortcut() == f1_->key();
    f1_->setEnabled(wanted && !buttonHasIt);
}

bool Gq_Dialog::eventFilter(QObject* watched, QEvent* event) {
    const QEvent::Type type = event->type();
    // The button isn't visible before the dialog is, so it first takes over F1 here, at its Show
    // event.
    if ((type == QEvent::Show || type == QEvent::Hide || type == QEvent::EnabledChange) &&
        watched == f1Button_)
        setF1Wanted(f1Wanted_);
    return QDialog::eventFilter(watched, event);
}

bool Gq_Dialog::isHelpButtonVisible() const { return helpButton_ && helpButton_->isVisible(); }

void Gq_Dialog::setHelpButtonVisibility(bool visible) {
    if (helpButton_) helpButton_->setVisible(visible);
    setF1Wanted(visible);
}

void Gq_Dialog::setHelpFileNameAndTopic(const QString& file, const QString& topic) {
    setHelpFileName(file);
    setHelpTopic(topic);
}

QString Gq_Dialog::getHelpFileName() const {
    const Gq_Application* application = Gq_Application::getInstance();
    return helpFileName_.isEmpty() && application ? application->getHelpFileName() : helpFileName_;
}

QString Gq_Dialog::derivedClassName() const {
    // A class without Q_OBJECT reports its nearest base that has it, and so shares that one's help
    // topic and placement key.
    return metaObject() == &staticMetaObject ? QString() : metaObject()->className();
}

QString Gq_Dialog::getHelpTopic() const { return helpTopic_.isEmpty() ? derivedClassName() : helpTopic_; }

void Gq_Dialog::help() { Gq_HelpManager::getInstance()->showHelpTopic(getHelpFileName(), getHelpTopic()); }

QLayout* Gq_Dialog::createLayout(bool autoAdd, QLayout::SizeConstraint mode, LayoutType type) {
    if (layout_) return layout_;
    setLayout(newLayout(type));
    layout_->setContentsMargins({});
    layout_->setSizeConstraint(mode);
    addsChildren_ = autoAdd;
    return layout_;
}

void Gq_Dialog::setLayout(QLayout* layout) {
    if (layout_ || !layout) return;
    layout_ = layout;
    // A layout that already has a parent is managed there, so it is only remembered.
    if (!layout->parent()) QWidget::setLayout(layout);
}

void Gq_Dialog::polish() {
    if (!addsChildren_ || !layout_) return;
    for (QWidget* child : findChildren<QWidget*>(Qt::FindDirectChildrenOnly)) {
        if (!child->isWindow() && !holds(*layout_, child)) layout_->addWidget(child);
    }
}

// Placed before it is shown, as Gq_MainFrame is.
void Gq_Dialog::setVisible(bool visible) {
    const QPointer alive = this;
    // The flag is set before restoring, which can itself show the dialog and enter setVisible
    // again; that inner call then goes straight to QDialog.
    if (visible && !std::exchange(wasShown_, true)) {
        polish();
        if (alive) restoreWidgetState();
    }
    if (alive) QDialog::setVisible(visible);
}

void Gq_Dialog::done(int result) {
    // Saved before QDialog::done hides the dialog, or the placement would be stored as hidden.
    saveWidgetState();
    QDialog::done(result);
}

Gq_Settings* Gq_Dialog::getSettings() const {
    Gq_Application* const application = Gq_Application::getInstance();
    return settings_ || !application ? settings_ : application->getSettings();
}

QString Gq_Dialog::getWidgetPlacementKey() const {
    const QString name = derivedClassName();
    // For Gq_AboutDialog this gives Settings/Gq_AboutDialogPlacement. A plain Gq_Dialog has an
    // empty key, with which nothing is saved or restored.
    return name.isEmpty() ? name : "Settings/" + name + "Placement";
}

bool Gq_Dialog::saveWidgetPlacement() {
    return Gq_WidgetState::saveWidgetPlacement(this, getSettings(), getWidgetPlacementKey());
}

bool Gq_Dialog::restoreWidgetPlacement() {
    return Gq_WidgetState::restoreWidgetPlacement(this, getSettings(), getWidgetPlacementKey(), true);
}

bool Gq_Dialog::saveWidgetState() {
    if (keepsPlacement_) saveWidgetPlacement();
    return true;
}

bool Gq_Dialog::restoreWidgetState() {
    if (keepsPlacement_) restoreWidgetPlacement();
    return true;
}
