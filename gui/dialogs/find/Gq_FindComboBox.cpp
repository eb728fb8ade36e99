#include "gui/dialogs/find/Gq_FindComboBox.h"

#include <QLineEdit>

#include "gui/appfw/basics/Gq_String.h"
#include "gui/dialogs/detail/ComboBoxes.h"
#include "gui/dialogs/find/Gq_FindSettings.h"

Gq_FindComboBox::Gq_FindComboBox(QWidget* parent, const char* name, bool useFindHistory) : QComboBox(parent) {
    setObjectName(name);
    gui::makeEditable(*this);
    // Qt would take a listed text for confirmed when the field merely loses the focus.
    disconnect(lineEdit(), &QLineEdit::editingFinished, this, nullptr);
    connect(this, &QComboBox::textActivated, this, &Gq_FindComboBox::findComboBoxOperation);
    if (!useFindHistory) return;
    connect(Gq_FindSettings::getInstance(), &Gq_FindSettings::findStringAdded, this,
            &Gq_FindComboBox::setContents);
    addItems(Gq_FindSettings::getInstance()->getPastFindStrings());
}

void Gq_FindComboBox::postFindFromComboBoxCommand() {
    if (const auto service = gui::hostService<Gq_IFindCommandService>())
        service->postCommand(editFindFromComboBoxName());
}

void Gq_FindComboBox::setCurrentSearchString(const QString& text) {
    if (const auto service = gui::hostService<Gq_IFindTextService>())
        service->setSearchText(Gq_String::convert(text));
}

void Gq_FindComboBox::findComboBoxOperation(const QString& text) {
    setCurrentSearchString(text);
    postFindFromComboBoxCommand();
}

void Gq_FindComboBox::setContents(const QString&, const QStringList& findStringList) {
    clear();
    addItems(findStringList);
}

int Gq_FindComboBox::fixedWidth() const {
    constexpr int kDots = 45;
    return kDots * fontMetrics().horizontalAdvance('.');
}

QSize Gq_FindComboBox::sizeHint() const { return {fixedWidth(), QComboBox::sizeHint().height()}; }

QSize Gq_FindComboBox::minimumSizeHint() const { return {fixedWidth(), QWidget::minimumSizeHint().height()}; }
