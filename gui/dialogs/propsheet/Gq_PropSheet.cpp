#include "gui/dialogs/propsheet/Gq_PropSheet.h"

#include <QApplication>
#include <QScopeGuard>

#include "gui/appfw/settings/detail/SettingsFile.h"
#include "gui/dialogs/propsheet/detail/Gq_PropItemListItem.h"
#include "gui/dialogs/propsheet/detail/Gq_PropSheetUi.h"

namespace {

constexpr char kExpandedKey[] = "/Expanded";
constexpr char kCollapsedKey[] = "/Collapsed";
constexpr char kSelectedKey[] = "/Selected";

// "Colors-Editor" for the item Colors below Editor.
QString pathOf(const Gq_PropItem& item) {
    return item.getParentItem() ? item.getName() + '-' + pathOf(*item.getParentItem()) : item.getName();
}

}  // namespace

Gq_PropSheet::Gq_PropSheet(const QString& caption, QWidget* parent, bool extendedSelection, bool allPages,
                           Gq_Settings* settings, const char* name, bool modal, Qt::WindowFlags flags)
    : Gq_Dialog(parent, settings, name ? name : "Gq_PropSheet", modal, flags),
      form_(new Gq_PropSheetUi(this)),
      allPages_(allPages),
      treeStateKey_(name) {
    createLayout()->addWidget(form_);
    setSaveAndRestorePlacementFlag(false);
    if (extendedSelection) form_->itemList->setSelectionMode(QAbstractItemView::ExtendedSelection);
    setOkButton(form_->okButton);
    setCancelButton(form_->cancelButton);
    setHelpButton(form_->helpButton);
    connect(form_->applyButton, &QPushButton::clicked, this, &Gq_PropSheet::apply);
    connect(form_->itemList, &QTreeWidget::itemSelectionChanged, this, &Gq_PropSheet::itemSelectionChanged);
    qApp->installEventFilter(this);
    Gq_PropSheet::setCaption(caption);
    readTreeState();
}

Gq_PropSheet::Gq_PropSheet(QWidget* parent, bool extendedSelection, bool allPages, Gq_Settings* settings,
                           const char* name, bool modal, Qt::WindowFlags flags)
    : Gq_PropSheet(getStandardPropertiesText(), parent, extendedSelection, allPages, settings, name, modal,
                   flags) {}

// The items go while the sheet is still whole, and no page is shown for a selection that goes with them.
Gq_PropSheet::~Gq_PropSheet() {
    qApp->removeEventFilter(this);
    form_->itemList->disconnect(this);
    form_->itemList->clear();
    if (!isSwitching_) return;
    // The page that deletes the sheet hears of a selection, which Qt goes on with.
    form_->itemList->setParent(nullptr);
    form_->itemList->deleteLater();
}

Gq_PropItem* Gq_PropSheet::addItem(Gq_PropItem* item, bool select, ItemState state) {
    return addItem(nullptr, item, select, state);
}

Gq_PropItem* Gq_PropSheet::addItem(Gq_PropItem* parent, Gq_PropItem* item, bool select, ItemState state) {
    if (!item || item->entry_) return item;
    connect(item, &Gq_PropItem::titleChanged, this, &Gq_PropSheet::onItemTitleChanged, Qt::UniqueConnection);
    connect(item, &Gq_PropItem::subTitleChanged, this, &Gq_PropSheet::onItemSubTitleChanged,
            Qt::UniqueConnection);
    QTreeWidget* const list = form_->itemList;
    if (!item->connect(list, this, parent)) return item;

    if (savedSelected_.isEmpty() ? select : savedSelected_.contains(pathOf(*item))) toSelect_ << item;
    if (savedCollapsed_.contains(item->getName())) state = ItemCollapsed;
    if (savedExpanded_.contains(item->getName())) state = ItemExpanded;
    if (state != ItemCollapsed) toExpand_.append({item, state});

    if (list->isHidden() && itemsInTreeOrder().size() > 1) form_->showTree();
    if (parent) list->setRootIsDecorated(true);
    return item;
}

QTreeWidgetItem* Gq_PropSheet::entryOf(const Gq_PropItem* item) const {
    return item && item->entry_ && item->entry_->treeWidget() == form_->itemList ? item->entry_ : nullptr;
}

Gq_PropSheet::Items Gq_PropSheet::itemsInTreeOrder() const {
    Items items;
    for (QTreeWidgetItemIterator entry(form_->itemList); *entry; ++entry) {
        if (Gq_PropItem* item = Gq_PropItemListItem::itemOf(*entry)) items << item;
    }
    return items;
}

std::vector<Gq_PropItem*> Gq_PropSheet::getRootItems() const {
    return Gq_PropItemListItem::itemsBelow(form_->itemList->invisibleRootItem());
}

std::vector<Gq_PropItem*> Gq_PropSheet::getSelectedItems() const {
    std::vector<Gq_PropItem*> selected;
    for (Gq_PropItem* item : itemsInTreeOrder()) {
        if (form_->itemList->selectionModel()->isSelected(form_->itemList->indexFromItem(item->entry_)))
            selected.push_back(item);
    }
    return selected;
}

QWidget* Gq_PropSheet::getCurrentPropPage() const { return form_->pages->currentWidget(); }

QTreeWidget* Gq_PropSheet::getTreeView() const { return form_->itemList; }

QPushButton* Gq_PropSheet::getApplyButton() const { return form_->applyButton; }

Gq_PropItem* Gq_PropSheet::getPropItem(const std::vector<Gq_PropItem*>& items) const {
    return items.empty() ? Gq_PropItemListItem::itemOf(form_->itemList->topLevelItem(0)) : items.front();
}

void Gq_PropSheet::select(QTreeWidgetItem* entry, bool exclusive) {
    if (!entry) return;
    const bool alone = exclusive || form_->itemList->selectionMode() == QAbstractItemView::SingleSelection;
    form_->itemList->setCurrentItem(
        entry, 0, alone ? QItemSelectionModel::ClearAndSelect : QItemSelectionModel::Select);
}

void Gq_PropSheet::selectPropItem(Gq_PropItem* item, bool exclusive) {
    if (!entryOf(item)) return;
    if (exclusive) toSelect_.clear();
    form_->itemList->scrollToItem(entryOf(item));
    select(entryOf(item), exclusive);
}

void Gq_PropSheet::polish() {
    const QPointer alive = this;
    QTreeWidget* const list = form_->itemList;
    if (list->selectionMode() == QAbstractItemView::SingleSelection) toSelect_ = toSelect_.mid(0, 1);
    for (const auto& item : std::exchange(toSelect_, {}))
        if (alive) select(entryOf(item), false);
    if (alive && list->selectedItems().isEmpty()) select(list->topLevelItem(0), true);
    if (!alive) return;

    for (const auto& [item, state] : std::exchange(toExpand_, {})) {
        if (!entryOf(item)) continue;
        entryOf(item)->setExpanded(true);
        if (state == ItemExpandedAll) list->expandRecursively(list->indexFromItem(entryOf(item)));
    }
    list->scrollToTop();
    Gq_Dialog::polish();
}

void Gq_PropSheet::itemSelectionChanged() {
    const std::vector<Gq_PropItem*> selected = getSelectedItems();
    if (form_->itemList->selectionMode() != QAbstractItemView::SingleSelection) {
        showPropItem(getPropItem(selected));
    } else {
        showPropItem(selected.empty() ? nullptr : selected.front());
    }
}

void Gq_PropSheet::showPropItem(Gq_PropItem* item) {
    // The pages' own code runs in between, and may delete either, or the sheet.
    const QPointer alive = this;
    const bool isOuter = !std::exchange(isSwitching_, true);
    const auto afterwards = qScopeGuard([&] {
        if (alive && isOuter) isSwitching_ = false;
    });
    const QPointer shown = item;
    const QPointer page = item ? item->getPropPage(form_->pages) : nullptr;
    if (!alive || (item == current_ && page == getCurrentPropPage())) return;
    if (tellsOfSwitches_ && current_) current_->deactivatePropPage();
    if (!alive) return;

    if (shown && page) {
        raisePage(*shown, page);
    } else {
        form_->pages->setCurrentWidget(form_->blankPage);
    }
    if (!alive) return;
    if (shown) {
        pageTitle_ = shown->getTitle();
        setCaption(caption_);
        form_->subTitleLabel->setText(shown->getSubTitle());
        form_->subTitleLabel->setHidden(shown->getSubTitle().isEmpty());
    }
    current_ = shown;
    if (isVisible()) growToFit(page);
    if (page) chainTabOrderInto(*page);
}

void Gq_PropSheet::raisePage(Gq_PropItem& item, QWidget* page) {
    const QPointer sheet = this;
    const QPointer alive = page;
    if (form_->pages->indexOf(page) < 0) {
        form_->pages->addWidget(page);
        item.activatePropPage();
    } else if (tellsOfSwitches_) {
        item.reactivatePropPage();
    }
    if (sheet) form_->pages->setCurrentWidget(alive ? page : form_->blankPage);
}

void Gq_PropSheet::growToFit(const QWidget* page) {
    const QSize before = size();
    // A subtitle that has just come or gone changes the room of the pages.
    for (QWidget* widget : QWidgetList{form_, form_->right}) {
        if (widget->layout()) widget->layout()->activate();
    }
    QSize needed = page ? page->sizeHint() : QSize(0, 0);
    if (!form_->subTitleLabel->isHidden()) needed = needed.expandedTo(form_->subTitleLabel->sizeHint());
    const QSize shortfall = (needed - form_->pages->size()).expandedTo({0, 0});
    if (!shortfall.isNull()) resize(before + shortfall);
}

// So that Tab leads from the tree into the page.
void Gq_PropSheet::chainTabOrderInto(const QWidget& page) {
    QWidgetList chain{form_->itemList};
    for (QWidget* widget = nextInFocusChain(); widget != this; widget = widget->nextInFocusChain()) {
        if (page.isAncestorOf(widget) && widget->focusPolicy() & Qt::TabFocus) chain << widget;
    }
    gui::chainTabOrder(chain);
}

void Gq_PropSheet::setCaption(const QString& caption) {
    caption_ = caption;
    QStringList parts{caption_, pageTitle_};
    parts.removeAll(QString());
    if (!parts.isEmpty()) Gq_Dialog::setCaption(parts.join(" - "));
}

void Gq_PropSheet::onItemNameChanged(Gq_PropItem*) { form_->itemList->resizeColumnToContents(0); }

void Gq_PropSheet::onItemTitleChanged(Gq_PropItem* item) {
    if (item->getCachedPropPage() != getCurrentPropPage()) return;
    pageTitle_ = item->getTitle();
    setCaption(caption_);
}

void Gq_PropSheet::onItemSubTitleChanged(Gq_PropItem* item) {
    if (item->getCachedPropPage() == getCurrentPropPage()) form_->subTitleLabel->setText(item->getSubTitle());
}

void Gq_PropSheet::changeCancelToClose() { form_->cancelButton->setText(tr("Close")); }

void Gq_PropSheet::help() {
    if (current_) current_->showPropPageHelp();
}

void Gq_PropSheet::accept() {
    const QPointer alive = this;
    wantsToClose_ = true;
    staysOpen_ = false;
    if (!validatePropPageChanges() || !alive) return;
    applyPropPageChanges();
    if (!alive || staysOpen_) return;
    writeTreeState();
    Gq_Dialog::accept();
}

void Gq_PropSheet::apply() {
    const QPointer alive = this;
    wantsToClose_ = false;
    staysOpen_ = true;
    if (!validatePropPageChanges() || !alive) return;
    applyPropPageChanges();
    if (alive) changeCancelToClose();
}

Gq_PropSheet::Items Gq_PropSheet::itemsToAsk() const {
    Items items = allPages_ ? itemsInTreeOrder() : Items();
    items.removeAll(current_);
    items.prepend(current_);
    return items;
}

// A sheet that a page destroys takes its items with it, so these loops then touch nothing more.
bool Gq_PropSheet::validatePropPageChanges() {
    const QPointer alive = this;
    tellsOfSwitches_ = false;
    const bool valid = std::ranges::all_of(itemsToAsk(), [&](const QPointer<Gq_PropItem>& item) {
        return !item || validatePropItemPageChanges(item);
    });
    if (alive) tellsOfSwitches_ = true;
    return valid;
}

void Gq_PropSheet::applyPropPageChanges() {
    for (const auto& item : itemsToAsk()) {
        if (item) applyPropItemPageChanges(item);
    }
}

// A click gives the focus also to widgets that Qt would give it only by Tab, so that the one before knows it
// is done.
bool Gq_PropSheet::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::MouseButtonPress && watched->isWidgetType()) {
        auto* const widget = static_cast<QWidget*>(watched);
        if (widget->focusPolicy() != Qt::NoFocus && form_->pages->isAncestorOf(widget))
            widget->setFocus(Qt::MouseFocusReason);
    }
    return Gq_Dialog::eventFilter(watched, event);
}

QString Gq_PropSheet::getWidgetPlacementKey() const {
    return QString::asprintf("Settings/%s%sPlacement", metaObject()->className(),
                             form_->itemList->isHidden() ? "NoTree" : "");
}

void Gq_PropSheet::readTreeState() {
    const Gq_Settings* settings = getSettings();
    if (!settings || treeStateKey_.isEmpty()) return;
    savedExpanded_ = settings->readListEntry(treeStateKey_ + kExpandedKey);
    savedCollapsed_ = settings->readListEntry(treeStateKey_ + kCollapsedKey);
    savedSelected_ = settings->readListEntry(treeStateKey_ + kSelectedKey);
}

void Gq_PropSheet::writeTreeState() const {
    if (!getSettings() || treeStateKey_.isEmpty()) return;
    QStringList expanded, collapsed, selected;
    for (int index = 0; const QTreeWidgetItem* entry = form_->itemList->topLevelItem(index); ++index)
        (entry->isExpanded() ? expanded : collapsed) << entry->text(0);
    for (const Gq_PropItem* item : getSelectedItems()) selected << pathOf(*item);

    gui::changeSettings(*getSettings(), [&](QSettings& file) {
        file.setValue(treeStateKey_ + kExpandedKey, expanded);
        file.setValue(treeStateKey_ + kCollapsedKey, collapsed);
        file.setValue(treeStateKey_ + kSelectedKey, selected);
    });
}
