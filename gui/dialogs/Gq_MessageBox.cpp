#include "gui/dialogs/Gq_MessageBox.h"

#include "gui/appfw/Gq_Application.h"
#include "gui/dialogs/Gq_Dialog.h"

namespace {

int run(Gq_MessageBox* newBox) {
    const gui::DialogHolder box(newBox);
    box->exec();
    return box ? box->standardButton(box->clickedButton()) : QMessageBox::NoButton;
}

// A box that ends without a click answers as if it had been escaped.
int runWithTexts(QMessageBox::Icon icon, const QString& text, QStringList texts, int defaultNumber,
                 int escapeNumber) {
    const gui::DialogHolder box(new Gq_MessageBox(text, icon, 0));
    if (texts.first().isEmpty()) texts.first() = QMessageBox::tr("OK");
    // In one role they keep their order.
    QList<QPushButton*> buttons;
    for (const QString& label : texts)
        buttons << (label.isEmpty() ? nullptr : box->addButton(label, QMessageBox::ActionRole));
    box->setDefaultButton(buttons.value(defaultNumber));
    box->setEscapeButton(buttons.value(escapeNumber));
    box->exec();
    return box && box->clickedButton() ? static_cast<int>(buttons.indexOf(box->clickedButton()))
                                       : escapeNumber;
}

}  // namespace

Gq_MessageBox::Gq_MessageBox(const QString& caption, const QString& text, Icon icon, int button0, int button1,
                             int button2, QWidget* parent, const char* name, bool modal,
                             Qt::WindowFlags flags)
    : QMessageBox(icon, caption.isEmpty() ? defaultCaption() : caption, text, NoButton,
                  parent ? parent : gui::windowForDialogs(), flags) {
    setObjectName(name);
    setModal(modal);
    for (const int code : {button0, button1, button2}) {
        const auto kind = static_cast<StandardButton>(code & ButtonMask);
        if (kind < FirstButton) continue;
        QPushButton* const button = addButton(kind);
        if (code & Default) setDefaultButton(button);
        if (code & Escape) setEscapeButton(button);
    }
}

Gq_MessageBox::Gq_MessageBox(const QString& text, Icon icon, int button0, int button1, int button2,
                             QWidget* parent, const char* name, bool modal, Qt::WindowFlags flags)
    : Gq_MessageBox({}, text, icon, button0, button1, button2, parent, name, modal, flags) {}

QString Gq_MessageBox::defaultCaption() {
    const Gq_Application* application = Gq_Application::getInstance();
    return application ? application->getAppName() : QString();
}

int Gq_MessageBox::information(const QString& text, int button0, int button1, int button2) {
    return run(new Gq_MessageBox(text, Information, button0, button1, button2));
}

int Gq_MessageBox::question(const QString& text, int button0, int button1, int button2) {
    return run(new Gq_MessageBox(text, Question, button0, button1, button2));
}

int Gq_MessageBox::warning(const QString& text, int button0, int button1, int button2) {
    return run(new Gq_MessageBox(text, Warning, button0, button1, button2));
}

int Gq_MessageBox::critical(const QString& text, int button0, int button1, int button2) {
    return run(new Gq_MessageBox(text, Critical, button0, button1, button2));
}

int Gq_MessageBox::information(const QString& text, const QString& button0Text, const QString& button1Text,
                               const QString& button2Text, int defaultButtonNumber, int escapeButtonNumber) {
    return runWithTexts(Information, text, {button0Text, button1Text, button2Text}, defaultButtonNumber,
                        escapeButtonNumber);
}

int Gq_MessageBox::question(const QString& text, const QString& button0Text, const QString& button1Text,
                            const QString& button2Text, int defaultButtonNumber, int escapeButtonNumber) {
    return runWithTexts(Question, text, {button0Text, button1Text, button2Text}, defaultButtonNumber,
                        escapeButtonNumber);
}

int Gq_MessageBox::warning(const QString& text, const QString& button0Text, const QString& button1Text,
                           const QString& button2Text, int defaultButtonNumber, int escapeButtonNumber) {
    return runWithTexts(Warning, text, {button0Text, button1Text, button2Text}, defaultButtonNumber,
                        escapeButtonNumber);
}

int Gq_MessageBox::critical(const QString& text, const QString& button0Text, const QString& button1Text,
                            const QString& button2Text, int defaultButtonNumber, int escapeButtonNumber) {
    return runWithTexts(Critical, text, {button0Text, button1Text, button2Text}, defaultButtonNumber,
                        escapeButtonNumber);
}

int Gq_MessageBox::debug(const QString& text) { return run(new Gq_MessageBox("DEBUG", text, Information)); }
