/*
 * Builds a wizard page and keeps its name, title and end links in step. The pixmap constructor
 * delegates to the image one and adds the picture afterwards. The wizard is not stored but looked
 * up from the QObject parent at each call, so reParent() is enough to change it.
 */
#include "gui/dialogs/wizard/Gq_WizardPage.h"

#include "gui/dialogs/wizard/Gq_Wizard.h"

Gq_WizardPage::Gq_WizardPage(QWidget* parent, QWidget* widget, QString name, QString nextName,
                             QString backName, const QImage* graphic, bool hidden, bool listed)
    : QObject(parent),
      name_(name),
      title_(name),
      widget_(widget),
      graphic_(graphic ? *graphic : QImage()),
      nextName_(nextName),
      backName_(backName),
      hidden_(hidden),
      listed_(listed) {}

Gq_WizardPage::Gq_WizardPage(QWidget* parent, QString name, QWidget* widget, QString nextName,
                             QString backName, const QPixmap* graphic, bool hidden, bool listed)
    : Gq_WizardPage(parent, widget, name, nextName, backName, nullptr, hidden, listed) {
    setPageGraphic(graphic);
}

void Gq_WizardPage::setPageName(QString name) {
    // Compares with the old name, so this has to run before name_ is overwritten. With name and
    // title "A", renaming to "B" changes both; a title "Intro" stays.
    if (title_.isEmpty() || title_ == name_) title_ = name;
    name_ = name;
}

void Gq_WizardPage::setPageNextName(PagePosition position) {
    if (position == PageEnd) nextName_ = kEndTag;
}

void Gq_WizardPage::setPageBackName(PagePosition position) {
    if (position == PageBegin) backName_ = kBeginTag;
}

Gq_Wizard* Gq_WizardPage::wizard() const { return qobject_cast<Gq_Wizard*>(parent()); }

void Gq_WizardPage::reParent(Gq_Wizard* wizard) { setParent(wizard); }
