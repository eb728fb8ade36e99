#pragma once

#include <QListWidget>
#include <QTreeWidget>

#include "platform/Export.h"

// Lets an entry of a list carry a pointer of its maker's, which it neither owns nor follows.
class DORVEL_API Gq_ListItemData {
public:
    explicit Gq_ListItemData(void* data = nullptr) : data_(data) {}
    Gq_ListItemData(const Gq_ListItemData&) = default;
    Gq_ListItemData& operator=(const Gq_ListItemData&) = default;
    virtual ~Gq_ListItemData() = default;

    void setData(void* data) { data_ = data; }
    void* getData() const { return data_; }

private:
    void* data_;
};

// The constructors of these two entries put them into the list, behind `after` or first when that is null.
// The list then owns them.
class DORVEL_API Gq_ListBoxDataItem : public QListWidgetItem, public Gq_ListItemData {
public:
    Gq_ListBoxDataItem(QListWidget* listBox, const QString& text, void* data, QListWidgetItem* after)
        : QListWidgetItem(text), Gq_ListItemData(data) {
        if (listBox) listBox->insertItem(after ? listBox->row(after) + 1 : 0, this);
    }

    using Gq_ListItemData::setData;
    using QListWidgetItem::setData;
};

class DORVEL_API Gq_ListViewDataItem : public QTreeWidgetItem, public Gq_ListItemData {
public:
    Gq_ListViewDataItem(QTreeWidget* listView, const QString& text, void* data, QTreeWidgetItem* after)
        : QTreeWidgetItem(listView, after), Gq_ListItemData(data) {
        setText(0, text);
    }

    using Gq_ListItemData::setData;
    using QTreeWidgetItem::setData;
};
