/*
 * Owns the items and keeps them matched to the rows of the model. rows_ has a slot for each row,
 * rowless_ holds owned items without one. bind() reads the tree's shape and fills the slots,
 * adopt() and release() move ownership in and out, and sortModel() lets followSort() rearrange the
 * slots. Handles share one pointer with their item; it is redirected when another item takes over
 * the row and cleared when items are deleted, so holders must expect null.
 */
#include <QScopedValueRollback>
#include <algorithm>
#include <unordered_map>

#include "gui/listview/detail/Gq_ListViewPrivate.h"

using gui::TreeShape;

gui::ItemHandle::ItemHandle(Gq_ListViewItem* item) : shared_(Gq_ListViewPrivate::handleOf(item)) {}

std::shared_ptr<Gq_ListViewItem*> Gq_ListViewPrivate::handleOf(Item* item) {
    if (!item) return nullptr;
    // Made on first demand and then shared, so one write to it reaches every holder.
    if (!item->handle_) item->handle_ = std::make_shared<Item*>(item);
    return item->handle_;
}

Gq_ListViewItem* Gq_ListViewPrivate::item(int row) const {
    if (row == TreeShape::kRoot) return root();
    return row >= 0 && row < std::ssize(rows_) ? rows_[row].get() : nullptr;
}

int Gq_ListViewPrivate::rowOf(const Item* item) const {
    // Null, an item of another view and a stray row all give kNone, so callers may ask about any
    // item.
    return item && item->tree() == this && !shape.isStray(item->row_) ? item->row_ : TreeShape::kNone;
}

bool Gq_ListViewPrivate::isReachable(int row) const {
    return !shape.isStray(row) && item(row)->isEnabled() && item(row)->height() > 0;
}

// Starts beside the row, never at it: from row 4 with step -1 it tries 3, 2, 1, 0. The step must
// not be 0.
Gq_ListViewItem* Gq_ListViewPrivate::nearestReachable(int row, int step) const {
    for (row += step; row >= 0 && row < rowCount(); row += step)
        if (isReachable(row)) return item(row);
    return nullptr;
}

void Gq_ListViewPrivate::createRoot() {
    root_.reset(new Item);
    root_->model_ = model;
    root_->listView_ = &view;
    root_->owner_ = this;
    root_->row_ = TreeShape::kRoot;
    root_->state_.open = true;
}

void Gq_ListViewPrivate::deleteItems() {
    // The destructor of a subclass may ask the view anything: it finds it empty already.
    const auto oldRoot = std::exchange(root_, nullptr);
    const auto oldRows = std::exchange(rows_, {});
    const auto oldRowless = std::exchange(rowless_, {});
    const auto disown = [](const std::unique_ptr<Item>& item) {
        // rows_ has empty slots while bind() is still filling it.
        if (!item) return;
        item->owner_ = nullptr;
        item->model_ = nullptr;
        if (item->handle_) *item->handle_ = nullptr;
    };
    // Every old item loses its owner, and its handles read null, before the first one is
    // destroyed. The locals hold them until the closing brace, when the new root is already in
    // place.
    disown(oldRoot);
    std::ranges::for_each(oldRows, disown);
    std::ranges::for_each(oldRowless, disown);

    shape = {};
    layout_ = gui::RowLayout();
    layoutIsStale_ = true;
    modelOrder = {};
    createRoot();
}

void Gq_ListViewPrivate::bind(Gq_IAbstractTreeModel* newModel) {
    model = newModel;
    root_->setModel(model);
    if (!model) return;
    root_->index_ = model->index(-1, -1, {});
    resetColumns();

    // Keeps layout() and sortModel() from working on rows_ while slots are still empty.
    const QScopedValueRollback frozen(orderFrozen, true);
    const std::vector<Gq::QModelIndex> indexes = readShape(std::max(model->rowCount({}), 0));
    rows_.resize(indexes.size());
    for (int row = 0; row < rowCount(); ++row) {
        auto* const made = new Item(&view, indexes[row]);
        // Creating an item may already have put it into its slot; otherwise adopt() does so.
        if (made->row_ != row) adopt(made, row);
    }
    // Forgets the last sort key, as sortModel() skips a key equal to it.
    modelOrder = {};
    invalidateLayout();
}

void Gq_ListViewPrivate::resetColumns() {
    const int columns = std::max(model->columnCount({}), 0);
    header->reset(columns);
    widthModes.assign(columns, Gq_ListView::Manual);
    for (int column = 0; column < columns; ++column)
        view.setColumnText(column, QIcon(),
                           model->headerData(column, Qt::Horizontal, Qt::DisplayRole).toString());
}

// Answers the index of every row; the invalid one where the model gave the index of another row.
std::vector<Gq::QModelIndex> Gq_ListViewPrivate::readShape(int rows) {
    // Also replaces shape. The model numbers the rows of the whole tree in one sequence, so each
    // is asked for with an empty parent. Three rows with the last one below the first give the
    // parents kRoot, kRoot, 0; a skipped row keeps kNone.
    std::vector<Gq::QModelIndex> indexes(rows);
    std::vector<int> parents(rows, TreeShape::kNone);
    for (int row = 0; row < rows; ++row) {
        const Gq::QModelIndex index = model->index(row, 0, {});
        if (!index.isValid() || index.row() != row) continue;
        indexes[row] = index;
        const Gq::QModelIndex parent = model->parent(index);
        parents[row] = parent.isValid() ? parent.row() : TreeShape::kRoot;
    }
    shape = TreeShape(parents);
    return indexes;
}

// Who held on to `from` holds on to `to` from now on.
void Gq_ListViewPrivate::handOver(Item& from, Item& to) {
    to.state_ = from.state_;
    to.configured_ = false;
    to.owner_ = std::exchange(from.owner_, nullptr);
    to.row_ = std::exchange(from.row_, Item::kNoRow);
    // Handles given out for `to` earlier become null; those of `from` now lead to `to`.
    if (to.handle_) *to.handle_ = nullptr;
    to.handle_ = std::move(from.handle_);
    if (to.handle_) *to.handle_ = &to;
}

void Gq_ListViewPrivate::adopt(Item* item, int row) {
    if (item->owner_ == this && item->row_ == row) return;
    // The item leaves its former place first, so that no two owners would delete it.
    if (item->owner_) item->owner_->release(item);
    item->owner_ = this;
    if (row < 0 || row >= std::ssize(rows_)) {
        rowless_.emplace_back(item);
        return;
    }
    // The former item lives until the method returns, long enough for handOver() to read it. It is
    // then deleted without owner or row.
    const std::unique_ptr<Item> old = std::exchange(rows_[row], std::unique_ptr<Item>(item));
    item->row_ = row;
    if (!old) return;
    handOver(*old, *item);
    invalidateLayout();
}

// Gives up ownership without deleting the item; that is up to the caller from here on.
void Gq_ListViewPrivate::release(Item* item) {
    if (item->row_ == Item::kNoRow) {
        const auto place = std::ranges::find(rowless_, item, &std::unique_ptr<Item>::get);
        item->owner_ = nullptr;
        std::ignore = place->release();
        rowless_.erase(place);
        return;
    }
    std::unique_ptr<Item>& place = slot(item->row_);
    std::ignore = place.release();
    // A fresh item fills the slot, so rows_ keeps one per row. It takes over index, state and
    // handles.
    place.reset(new Item);
    place->model_ = model;
    place->listView_ = &view;
    place->index_ = item->index_;
    handOver(*item, *place);
    invalidateLayout();
}

void Gq_ListViewPrivate::enforceSortOrder() const { root_->enforceSortOrder(); }

void Gq_ListViewPrivate::sortModel(SortKey key) {
    if (!model || orderFrozen || key == modelOrder || key.column == kUnsorted) return;
    // Noted before model->sort(), so that a call from within with the same key returns at once.
    modelOrder = key;
    if (rows_.empty()) return;
    const Watch watch(*this);
    model->sort(key.column, {}, key.ascending ? Qt::AscendingOrder : Qt::DescendingOrder);
    // Sorting may run code that deletes the items; rows_ and shape are then no longer those of
    // this sort.
    if (watch.itemsGone()) return;
    invalidateLayout();
    followSort(readShape(rowCount()));
}

// Moves each item to the row that its node has now. Where the internal pointers don't tell the nodes
// apart, all items keep their rows, and a rename is dropped: it might write into another node.
void Gq_ListViewPrivate::followSort(const std::vector<Gq::QModelIndex>& indexes) {
    std::unordered_map<const void*, int> oldRowOfNode(rows_.size());
    for (int row = 0; row < rowCount(); ++row)
        if (const void* node = rows_[row]->index_.data()) oldRowOfNode.emplace(node, row);

    std::vector<int> oldRows;
    // extract() uses up each entry. Nodes A, B, C sorted to C, A, B give 2, 0, 1; with A, A, B one
    // row finds no entry, the count falls short and the items stay put.
    for (const Gq::QModelIndex& index : indexes)
        if (const auto found = oldRowOfNode.extract(index.data())) oldRows.push_back(found.mapped());

    const bool itemsFollow = oldRows.size() == rows_.size();
    if (itemsFollow) {
        std::vector<std::unique_ptr<Item>> sorted;
        sorted.reserve(rows_.size());
        for (const int oldRow : oldRows) sorted.push_back(std::move(rows_[oldRow]));
        rows_ = std::move(sorted);
    }
    // Needed in both cases: even items that keep their rows must take the model's new indexes.
    for (int row = 0; row < rowCount(); ++row) {
        rows_[row]->row_ = row;
        rows_[row]->index_ = indexes[row];
    }
    // A rename that is being committed may itself have caused the sort, so its editor is left open
    // here.
    if (!itemsFollow && view.isRenaming() && !rename.isCommitting) closeEditor();
}
