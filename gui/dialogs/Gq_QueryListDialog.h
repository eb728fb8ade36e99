#pragma once

#include <QPersistentModelIndex>
#include <optional>

#include "gui/dialogs/Gq_Dialog.h"

class Gq_QueryListDialogUi;
class QAbstractItemView;
class QBoxLayout;
class QListWidget;
class QListWidgetItem;
class QTreeWidget;
class QTreeWidgetItem;

// Lets the user pick from a list of texts, each of which may carry a pointer of the caller's. The dialog has
// a list box and a list view and shows one of them; indexes count the top-level entries of that one. An index
// out of range gives an empty answer and changes nothing.
class DORVEL_API Gq_QueryListDialog : public Gq_Dialog {
    Q_OBJECT

public:
    enum ListType : int { ListBox, ListView };
    enum SelectionMode : int { NoSelection, SingleSelection, ExtendedSelection };
    // Makes an entry in the list, behind `after` or else first, and answers it.
    using ListBoxItemCreator = QListWidgetItem* (*)(const QString& text, void* data, QListWidget* listBox,
                                                    QListWidgetItem* after);
    using ListViewItemCreator = QTreeWidgetItem* (*)(const QString& text, void* data, QTreeWidget* listView,
                                                     QTreeWidgetItem* after);

    explicit Gq_QueryListDialog(ListType type = ListBox, QWidget* parent = nullptr,
                                Gq_Settings* settings = nullptr, const char* name = nullptr,
                                bool modal = true, Qt::WindowFlags flags = {});

    // Entries stay in the list that they were added to.
    void setListType(ListType type);
    ListType getListType() const { return type_; }
    void setSelectionMode(SelectionMode mode);
    SelectionMode getSelectionMode() const { return mode_; }

    void setTopLabelText(const QString& text);
    QString getTopLabelText() const;
    void setTopLabelVisibility(bool visible);
    // False also while the dialog itself isn't shown.
    bool isTopLabelVisible() const;

    QListWidget* getListBox() const;
    QTreeWidget* getListView() const;
    // Further buttons go into this layout, as children of getImpWidget().
    QBoxLayout* getButtonLayout() const;
    QWidget* getImpWidget() const;

    // What addItem makes its entries with. Null, as at first, stands for the dialog's own kind of entry.
    void setListBoxItemCreator(ListBoxItemCreator creator) { listBoxItemCreator_ = creator; }
    ListBoxItemCreator getListBoxItemCreator() const { return listBoxItemCreator_; }
    void setListViewItemCreator(ListViewItemCreator creator) { listViewItemCreator_ = creator; }
    ListViewItemCreator getListViewItemCreator() const { return listViewItemCreator_; }

    void clearList();
    // The first entry of a list starts out selected.
    virtual void addItem(const QString& text, void* data = nullptr);
    void addItems(const QStringList& texts);

    int getItemCount() const;
    // Null while the dialog shows the list view.
    QListWidgetItem* getListBoxItem(int index) const;
    QTreeWidgetItem* getListViewItem(int index) const;
    QString getItemText(int index) const;
    void* getItemData(int index) const;

    void clearSelection();
    void setSelected(int index, bool select = true);
    bool isSelected(int index) const;
    // The index and the text of the first selected entry; -1 and an empty text when none is selected.
    int getSelectedIndex() const { return getSelectedIndices().value(0, -1); }
    QString getSelectedText() const { return getItemText(getSelectedIndex()); }
    QStringList getSelectedTexts() const;
    QList<int> getSelectedIndices() const;

protected:
    // The pointer that an entry carries; null for an entry that is no Gq_ListItemData.
    virtual void* getItemData(QTreeWidgetItem* item) const;
    virtual void* getItemData(QListWidgetItem* item) const;
    // These make the entries for addItem, with the creator if one is set. An override also puts the entry
    // into the list, behind `after` or else first.
    virtual QListWidgetItem* createListBoxItem(const QString& text, void* data, QListWidget* listBox,
                                               QListWidgetItem* after);
    virtual QTreeWidgetItem* createListViewItem(const QString& text, void* data, QTreeWidget* listView,
                                                QTreeWidgetItem* after);

private:
    // The entry that was added last. Nothing: the next one goes first. Not valid: it is gone, and the next
    // goes last.
    using LastEntry = std::optional<QPersistentModelIndex>;

    QAbstractItemView* listInUse() const;
    QModelIndex entryAt(int index) const;
    int rowOf(const LastEntry& last) const;

    Gq_QueryListDialogUi* form_;
    ListType type_ = ListBox;
    SelectionMode mode_ = SingleSelection;
    LastEntry lastInListBox_;
    LastEntry lastInListView_;
    ListBoxItemCreator listBoxItemCreator_ = nullptr;
    ListViewItemCreator listViewItemCreator_ = nullptr;
};
