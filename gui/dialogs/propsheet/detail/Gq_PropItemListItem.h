#pragma once

#include <QPointer>
#include <QTreeWidget>

#include "gui/dialogs/propsheet/Gq_PropItem.h"

// The entry of an item in a sheet's tree. It owns the item.
class Gq_PropItemListItem : public QTreeWidgetItem {
public:
    explicit Gq_PropItemListItem(Gq_PropItem* item) : QTreeWidgetItem({item->getName()}), item_(item) {}
    ~Gq_PropItemListItem() override {
        if (item_) item_->entry_ = nullptr;
        delete item_;
    }

    // Null for an entry of the program's own, and for one whose item the program has deleted.
    static Gq_PropItem* itemOf(const QTreeWidgetItem* entry) {
        const auto* own = dynamic_cast<const Gq_PropItemListItem*>(entry);
        return own ? own->item_.data() : nullptr;
    }

    static std::vector<Gq_PropItem*> itemsBelow(const QTreeWidgetItem* parent) {
        std::vector<Gq_PropItem*> items;
        for (int index = 0; parent && index < parent->childCount(); ++index) {
            if (Gq_PropItem* item = itemOf(parent->child(index))) items.push_back(item);
        }
        return items;
    }

private:
    QPointer<Gq_PropItem> item_;
};
