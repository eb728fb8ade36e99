#include "gui/dialogs/Gq_QueryListDialog.h"

#include "gui/dialogs/Gq_ListItemData.h"
#include "gui/dialogs/detail/Gq_QueryListDialogUi.h"

namespace {

void* dataOf(const auto* item) {
    const auto* carrier = dynamic_cast<const Gq_ListItemData*>(item);
    return carrier ? carrier->getData() : nullptr;
}

std::optional<QPersistentModelIndex> entryOf(const auto* list, const auto* item) {
    if (!item) return std::nullopt;
    return list->indexFromItem(item);
}

}  // namespace

Gq_QueryListDialog::Gq_QueryListDialog(ListType type, QWidget* parent, Gq_Settings* settings,
                                       const char* name, bool modal, Qt::WindowFlags flags)
    : Gq_Dialog(parent, settings, name ? name : "Gq_QueryListDialog", modal, flags),
      form_(new Gq_QueryListDialogUi(this)) {
    createLayout()->addWidget(form_);
    setListType(type);
    setWindowTitle(tr("Query List"));
    setOkButton(form_->okButton);
    setCancelButton(form_->cancelButton);
    setHelpButton(form_->helpButton);
    setSaveAndRestorePlacementFlag(false);
    form_->topTextLabel->setBuddy(listInUse());
}

void Gq_QueryListDialog::setListType(ListType type) {
    type_ = type == ListBox ? ListBox : ListView;
    form_->listBox->setVisible(type_ == ListBox);
    form_->listView->setVisible(type_ == ListView);
}

void Gq_QueryListDialog::setSelectionMode(SelectionMode mode) {
    constexpr QAbstractItemView::SelectionMode kQtModes[] = {QAbstractItemView::NoSelection,
                                                             QAbstractItemView::SingleSelection,
                                                             QAbstractItemView::ExtendedSelection};
    mode_ = mode == NoSelection || mode == SingleSelection ? mode : ExtendedSelection;
    form_->listBox->setSelectionMode(kQtModes[mode_]);
    form_->listView->setSelectionMode(kQtModes[mode_]);
}

void Gq_QueryListDialog::setTopLabelText(const QString& text) { form_->topTextLabel->setText(text); }

QString Gq_QueryListDialog::getTopLabelText() const { return form_->topTextLabel->text(); }

void Gq_QueryListDialog::setTopLabelVisibility(bool visible) { form_->topTextLabel->setVisible(visible); }

bool Gq_QueryListDialog::isTopLabelVisible() const { return form_->topTextLabel->isVisible(); }

QListWidget* Gq_QueryListDialog::getListBox() const { return form_->listBox; }

QTreeWidget* Gq_QueryListDialog::getListView() const { return form_->listView; }

QBoxLayout* Gq_QueryListDialog::getButtonLayout() const { return form_->buttonLayout; }

QWidget* Gq_QueryListDialog::getImpWidget() const { return form_; }

QAbstractItemView* Gq_QueryListDialog::listInUse() const {
    if (type_ == ListBox) return form_->listBox;
    return form_->listView;
}

QModelIndex Gq_QueryListDialog::entryAt(int index) const { return listInUse()->model()->index(index, 0); }

int Gq_QueryListDialog::rowOf(const LastEntry& last) const {
    if (!last) return -1;
    return last->isValid() ? last->row() : getItemCount() - 1;
}

void Gq_QueryListDialog::clearList() {
    form_->listBox->clear();
    form_->listView->clear();
    lastInListBox_.reset();
    lastInListView_.reset();
}

void Gq_QueryListDialog::addItem(const QString& text, void* data) {
    if (type_ == ListBox) {
        QListWidgetItem* const after = getListBoxItem(rowOf(lastInListBox_));
        lastInListBox_ = entryOf(form_->listBox, createListBoxItem(text, data, form_->listBox, after));
    } else {
        QTreeWidgetItem* const after = getListViewItem(rowOf(lastInListView_));
        lastInListView_ = entryOf(form_->listView, createListViewItem(text, data, form_->listView, after));
    }
    if (getItemCount() == 1) setSelected(0);
}

void Gq_QueryListDialog::addItems(const QStringList& texts) {
    for (const QString& text : texts) addItem(text);
}

QListWidgetItem* Gq_QueryListDialog::createListBoxItem(const QString& text, void* data, QListWidget* listBox,
                                                       QListWidgetItem* after) {
    if (listBoxItemCreator_) return listBoxItemCreator_(text, data, listBox, after);
    return new Gq_ListBoxDataItem(listBox, text, data, after);
}

QTreeWidgetItem* Gq_QueryListDialog::createListViewItem(const QString& text, void* data,
                                                        QTreeWidget* listView, QTreeWidgetItem* after) {
    if (listViewItemCreator_) return listViewItemCreator_(text, data, listView, after);
    return new Gq_ListViewDataItem(listView, text, data, after);
}

int Gq_QueryListDialog::getItemCount() const { return listInUse()->model()->rowCount(); }

QListWidgetItem* Gq_QueryListDialog::getListBoxItem(int index) const {
    return type_ == ListBox ? form_->listBox->item(index) : nullptr;
}

QTreeWidgetItem* Gq_QueryListDialog::getListViewItem(int index) const {
    return form_->listView->topLevelItem(index);
}

QString Gq_QueryListDialog::getItemText(int index) const { return entryAt(index).data().toString(); }

void* Gq_QueryListDialog::getItemData(int index) const {
    if (!entryAt(index).isValid()) return nullptr;
    return type_ == ListBox ? getItemData(getListBoxItem(index)) : getItemData(getListViewItem(index));
}

void* Gq_QueryListDialog::getItemData(QTreeWidgetItem* item) const { return dataOf(item); }

void* Gq_QueryListDialog::getItemData(QListWidgetItem* item) const { return dataOf(item); }

void Gq_QueryListDialog::clearSelection() { listInUse()->clearSelection(); }

void Gq_QueryListDialog::setSelected(int index, bool select) {
    const QModelIndex entry = entryAt(index);
    const QAbstractItemView::SelectionMode mode = listInUse()->selectionMode();
    if (!entry.isValid() || (select && mode == QAbstractItemView::NoSelection)) return;
    QItemSelectionModel* const selection = listInUse()->selectionModel();
    if (select && mode == QAbstractItemView::SingleSelection) {
        selection->setCurrentIndex(entry, QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
    } else {
        selection->select(entry, (select ? QItemSelectionModel::Select : QItemSelectionModel::Deselect) |
                                     QItemSelectionModel::Rows);
    }
}

bool Gq_QueryListDialog::isSelected(int index) const {
    return listInUse()->selectionModel()->isSelected(entryAt(index));
}

QList<int> Gq_QueryListDialog::getSelectedIndices() const {
    QList<int> indices;
    for (const QModelIndex& entry : listInUse()->selectionModel()->selectedIndexes()) {
        if (entry.column() == 0 && !entry.parent().isValid()) indices << entry.row();
    }
    std::ranges::sort(indices);
    return indices;
}

QStringList Gq_QueryListDialog::getSelectedTexts() const {
    QStringList texts;
    for (const int index : getSelectedIndices()) texts << getItemText(index);
    return texts;
}
