#include "gui/dialogs/propsheet/Gq_PropItem.h"

#include "gui/appfw/help/Gq_HelpManager.h"
#include "gui/dialogs/Gq_MessageBox.h"
#include "gui/dialogs/propsheet/Gq_PropSheet.h"
#include "gui/dialogs/propsheet/Gq_PropSheetEvent.h"
#include "gui/dialogs/propsheet/detail/Gq_PropItemListItem.h"

Gq_PropItem::Gq_PropItem(const QString& name, const QString& title, const QString& subTitle,
                         const QString& helpFile, const QString& helpTopic, QObject* creator,
                         const char* slot, const char* internalName)
    : name_(name), title_(title), subTitle_(subTitle), helpFile_(helpFile), helpTopic_(helpTopic) {
    setObjectName(internalName);
    setPropPageCreator(creator, slot);
}

Gq_PropItem::Gq_PropItem(const QString& name, const QString& title, const QString& subTitle, QObject* creator,
                         const char* slot, const char* internalName)
    : Gq_PropItem(name, title, subTitle, {}, {}, creator, slot, internalName) {}

Gq_PropItem::Gq_PropItem(const QString& name, const QString& title, const QString& subTitle,
                         const char* internalName)
    : Gq_PropItem(name, title, subTitle, {}, {}, nullptr, nullptr, internalName) {}

Gq_PropItem::~Gq_PropItem() {
    if (page_ && !page_->parentWidget()) delete page_;
}

void Gq_PropItem::setName(const QString& name) {
    name_ = name;
    if (entry_) entry_->setText(0, name_);
    emit nameChanged(this);
}

void Gq_PropItem::setTitle(const QString& title) {
    title_ = title;
    emit titleChanged(this);
}

void Gq_PropItem::setSubTitle(const QString& subTitle) {
    subTitle_ = subTitle;
    emit subTitleChanged(this);
}

void Gq_PropItem::setHelpFileNameAndTopic(const QString& file, const QString& topic) {
    helpFile_ = file;
    helpTopic_ = topic;
}

void Gq_PropItem::setPropPageCreator(QObject* creator, const char* slot) {
    disconnect(toCreator_);
    creator_ = creator;
    creatorSlot_ = slot;
    if (creator)
        toCreator_ =
            QObject::connect(this, SIGNAL(createPropPageRequest(QWidget*, Gq_PropItem*)), creator, slot);
}

void Gq_PropItem::getPropPageCreator(QObject*& creator, QString& slot) const {
    creator = creator_;
    slot = creator_ ? QString(creatorSlot_) : QString();
}

QWidget* Gq_PropItem::getPropPage(QWidget* parent) {
    if (QWidget* cached = getCachedPropPage()) return cached;
    QWidget* const page = createPropPage(parent);
    if (page && page != getCachedPropPage()) setCachedPropPage(page);
    return page;
}

QWidget* Gq_PropItem::createPropPage(QWidget* parent) {
    emit createPropPageRequest(parent, this);
    return getCachedPropPage();
}

template <class Event>
void Gq_PropItem::sendToPage() {
    Event event(getPropSheet(), this);
    if (QWidget* page = getCachedPropPage()) QCoreApplication::sendEvent(page, &event);
}

void Gq_PropItem::applyPropPageChanges() { sendToPage<Gq_PropSheetApplyEvent>(); }

void Gq_PropItem::activatePropPage() { sendToPage<Gq_PropSheetActivateEvent>(); }

void Gq_PropItem::reactivatePropPage() { sendToPage<Gq_PropSheetReactivateEvent>(); }

void Gq_PropItem::deactivatePropPage() { sendToPage<Gq_PropSheetDeactivateEvent>(); }

void Gq_PropItem::showPropPageHelp() {
    if (helpFile_.isEmpty() || helpTopic_.isEmpty()) {
        sendToPage<Gq_PropSheetHelpEvent>();
    } else {
        Gq_HelpManager::getInstance()->showHelpTopic(helpFile_, helpTopic_);
    }
}

bool Gq_PropItem::validatePropPageChanges() {
    if (!getCachedPropPage()) return true;
    const QPointer sheet = getPropSheet();
    if (sheet) sheet->setPropPageValidationError({});
    sendToPage<Gq_PropSheetValidateEvent>();
    const QString error = sheet ? sheet->getPropPageValidationError() : QString();
    if (error.isEmpty()) return true;

    // The box's own event loop paints the page behind it.
    sheet->selectPropItem(this, true);
    const gui::DialogHolder box(new Gq_MessageBox(Gq_PropSheet::getStandardErrorText(), error,
                                                  QMessageBox::Warning, QMessageBox::Ok, 0, 0, sheet));
    box->exec();
    return false;
}

Gq_PropSheet* Gq_PropItem::getPropSheet() const { return qobject_cast<Gq_PropSheet*>(sheet_); }

std::vector<Gq_PropItem*> Gq_PropItem::getChildItems() const {
    return Gq_PropItemListItem::itemsBelow(entry_);
}

QTreeWidgetItem* Gq_PropItem::connect(QTreeWidget* list, Gq_PropSheet* sheet, Gq_PropItem* parent) {
    sheet_ = sheet;
    QTreeWidgetItem* const above = parent ? parent->entry_ : list->invisibleRootItem();
    if (!above || above->treeWidget() != list) return nullptr;
    parentItem_ = parent;
    entry_ = new Gq_PropItemListItem(this);
    above->addChild(entry_);
    return entry_;
}
