/*
 * Lets one row of a tree model be read, changed, measured and painted through an object. Texts,
 * pictures, selection and flags stay in the model and are fetched anew through cell(); the item
 * keeps its index, its row, its height and states such as open or visible. Its relatives come from
 * the shape that the view's items share, reached through tree(), which is null while the item has
 * no row there. Many changes only drop the shared layout or model order, to be made good when next
 * needed. Model writes and signals can run code that deletes the item, so setText, setPixmap and
 * okRename test an ItemHandle before going on.
 */
#include "gui/listview/Gq_ListViewItem.h"

#include <QPainter>

#include "gui/listview/Gq_IAbstractItemDelegate.h"
#include "gui/listview/detail/BranchLines.h"
#include "gui/listview/detail/Gq_ListViewPrivate.h"

using gui::TreeShape;

namespace {

// An empty text has 0 lines, "a" has 1, and "a\n" has 2, as the line after the break counts.
qsizetype lineCount(const QString& text) { return text.isEmpty() ? 0 : text.count('\n') + 1; }

// Measured in device-independent pixels, so that it can be added to font sizes: a pixmap of 32 by
// 32 with a pixel ratio of 2 counts as 16 by 16.
QSize sizeOf(const QPixmap* pixmap) {
    return pixmap ? pixmap->deviceIndependentSize().toSize() : QSize(0, 0);
}

}  // namespace

Gq_ListViewItem::Gq_ListViewItem(Gq_ListView* parent, const Gq::QModelIndex& index) {
    bind(parent, nullptr, index);
}

Gq_ListViewItem::Gq_ListViewItem(Gq_ListViewItem* parent, const Gq::QModelIndex& index) {
    bind(parent ? parent->listView() : nullptr, parent, index);
}

// The second item is ignored, since the model decides the order of the rows. The index is invalid,
// so the item starts without a row.
Gq_ListViewItem::Gq_ListViewItem(Gq_ListView* parent, Gq_ListViewItem*)
    : Gq_ListViewItem(parent, Gq::QModelIndex()) {}

Gq_ListViewItem::Gq_ListViewItem(Gq_ListViewItem* parent, Gq_ListViewItem*)
    : Gq_ListViewItem(parent, Gq::QModelIndex()) {}

Gq_ListViewItem::Gq_ListViewItem(Gq_ListView* parent, const QString& label1, const QString& label2,
                                 const QString& label3, const QString& label4, const QString& label5,
                                 const QString& label6, const QString& label7, const QString& label8)
    : Gq_ListViewItem(parent, nullptr, label1, label2, label3, label4, label5, label6, label7, label8) {}

Gq_ListViewItem::Gq_ListViewItem(Gq_ListViewItem* parent, const QString& label1, const QString& label2,
                                 const QString& label3, const QString& label4, const QString& label5,
                                 const QString& label6, const QString& label7, const QString& label8)
    : Gq_ListViewItem(parent, nullptr, label1, label2, label3, label4, label5, label6, label7, label8) {}

Gq_ListViewItem::Gq_ListViewItem(Gq_ListView* parent, Gq_ListViewItem* after, const QString& label1,
                                 const QString& label2, const QString& label3, const QString& label4,
                                 const QString& label5, const QString& label6, const QString& label7,
                                 const QString& label8)
    : Gq_ListViewItem(parent, after) {
    setLabels({label1, label2, label3, label4, label5, label6, label7, label8});
}

Gq_ListViewItem::Gq_ListViewItem(Gq_ListViewItem* parent, Gq_ListViewItem* after, const QString& label1,
                                 const QString& label2, const QString& label3, const QString& label4,
                                 const QString& label5, const QString& label6, const QString& label7,
                                 const QString& label8)
    : Gq_ListViewItem(parent, after) {
    setLabels({label1, label2, label3, label4, label5, label6, label7, label8});
}

// Leaves the owner's records first, then clears the pointer that handle_ leads to, by which those
// who still share it can tell that the item is gone.
Gq_ListViewItem::~Gq_ListViewItem() {
    if (owner_) owner_->release(this);
    if (handle_) *handle_ = nullptr;
}

// The view and the model must be set first, since setIndex does nothing without a model.
// insertItem must run before the item is adopted: it takes an item without an owner for a new one
// and then spares the model another sort.
void Gq_ListViewItem::bind(Gq_ListView* view, Gq_ListViewItem* parent, const Gq::QModelIndex& index) {
    listView_ = view;
    model_ = parent ? parent->model() : view ? view->model() : nullptr;
    if (parent)
        parent->insertItem(this);
    else if (view)
        view->insertItem(this);
    Gq_ListViewItem::setIndex(index);
    // Without a model, setIndex has returned before adopting the item. It still gets its owner
    // here, but no row.
    if (view && !owner_) view->d_->adopt(this, kNoRow);
}

// Fills the columns from 0 upwards. setText skips a label that equals the shown text, so an empty
// label writes nothing to an empty cell.
void Gq_ListViewItem::setLabels(std::initializer_list<QString> labels) {
    int column = 0;
    for (const QString& label : labels) Gq_ListViewItem::setText(column++, label);
}

// An invalid index takes the item's row away, after which tree() answers null. The root item is
// not adopted again, so it keeps its special row whatever the index.
void Gq_ListViewItem::setIndex(Gq::QModelIndex index) {
    if (!model_) return;
    if (listView_ && row_ != TreeShape::kRoot)
        listView_->d_->adopt(this, index.isValid() ? index.row() : kNoRow);
    index_ = index;
}

// The gate for nearly all methods here. It is null for an item without an owner, with an owner
// other than its listView_, or without a row; callers then fall back to null, 0 or -1, or do
// nothing.
Gq_ListViewPrivate* Gq_ListViewItem::tree() const {
    return owner_ && &owner_->view == listView_ && row_ != kNoRow ? owner_ : nullptr;
}

Gq_ListViewItem* Gq_ListViewItem::parent() const {
    return tree() ? tree()->item(tree()->shape.parent(row_)) : nullptr;
}

// Sorts the model first if its order is out of date, and reads row_ for the child only after that.
// nextSibling() doesn't sort, so a walk over the children should begin here.
Gq_ListViewItem* Gq_ListViewItem::firstChild() const {
    if (!tree()) return nullptr;
    tree()->item(row_)->enforceSortOrder();
    return tree()->item(tree()->shape.firstChild(row_));
}

Gq_ListViewItem* Gq_ListViewItem::nextSibling() const {
    return tree() ? tree()->item(tree()->shape.nextSibling(row_)) : nullptr;
}

int Gq_ListViewItem::childCount() const { return tree() ? tree()->shape.childCount(row_) : 0; }

int Gq_ListViewItem::depth() const { return tree() ? tree()->shape.depth(row_) : -1; }

Gq_ListViewItem* Gq_ListViewItem::itemAbove() const {
    return tree() ? tree()->nearestReachable(row_, -1) : nullptr;
}

Gq_ListViewItem* Gq_ListViewItem::itemBelow() const {
    return tree() ? tree()->nearestReachable(row_, 1) : nullptr;
}

// Adds nothing to the tree, whose shape is the model's. The child only loses its height, so that
// height() measures it again, and an open rename ends.
void Gq_ListViewItem::insertItem(Gq_ListViewItem* newChild) {
    Gq_ListViewPrivate* const tree = this->tree();
    if (!model_ || !tree || !newChild) return;
    newChild->ownHeight_ = 0;
    newChild->configured_ = false;
    // An item that is just being constructed brings no new values; replacing many must not sort each time.
    if (newChild->owner_) {
        // An empty order no longer matches the wanted one, which makes enforceSortOrder() sort
        // again.
        tree->modelOrder = {};
        tree->invalidateLayout();
    }
    tree->endRename();
}

// Doesn't change the order of the rows. A rename goes on if both items have the same parent.
void Gq_ListViewItem::moveItem(Gq_ListViewItem* after) {
    if (!after || after == this || !tree()) return;
    configured_ = false;
    tree()->invalidateLayout();
    if (after->parent() != parent()) tree()->endRename();
}

// The model wants the parent's index as well, so this one is built from the item above. The result
// is invalid for a negative column, and callers must test for that.
Gq::QModelIndex Gq_ListViewItem::cell(int column) const {
    if (!hasNode() || column < 0) return {};
    const Gq_ListViewItem* const above = parent();
    return model_->index(index_.row(), column, above ? above->index_ : Gq::QModelIndex());
}

QString Gq_ListViewItem::displayText(int column) const {
    const Gq::QModelIndex index = cell(column);
    return index.isValid() ? model_->data(index, Qt::DisplayRole).toString() : QString();
}

QString Gq_ListViewItem::text(int column) { return displayText(column); }

// Compares with the shown text but writes with the edit role. If the model refuses the value,
// neither order nor layout is touched.
void Gq_ListViewItem::setText(int column, const QString& text) {
    const Gq::QModelIndex index = cell(column);
    const QString oldText = displayText(column);
    if (!index.isValid() || oldText == text) return;
    // setData may delete the item or change the string that `text` refers to, hence the handle and
    // the copy.
    const gui::ItemHandle item = this;
    const QString newText = text;
    if (model_->setData(index, Qt::EditRole, newText) && item) item->textChanged(column, oldText, newText);
}

// Takes the value from the rename editor, so it works only while this very item is being renamed.
// Whether something changed is found by comparing the shown text before and after the delegate has
// written.
void Gq_ListViewItem::setText(int column) {
    const Gq::QModelIndex index = cell(column);
    if (!index.isValid() || !tree() || tree()->rename.item != this || !model_->itemDelegate()) return;
    const gui::ItemHandle item = this;
    const QString oldText = displayText(column);
    model_->itemDelegate()->setModelData(tree()->rename.editor, model_, index);
    if (!item) return;
    if (const QString newText = item->displayText(column); newText != oldText)
        item->textChanged(column, oldText, newText);
}

// A new text in the sorted column makes the model's order stale. The height is measured again only
// if the number of lines differs: "a" to "a\nb" goes from 1 to 2 and needs setup(), while "a" to
// "b" can only change the width.
void Gq_ListViewItem::textChanged(int column, const QString& oldText, const QString& newText) {
    if (!tree()) return;
    if (column == tree()->modelOrder.column) tree()->modelOrder = {};
    listView_->triggerUpdate();
    if (state_.multiLines && lineCount(oldText) != lineCount(newText))
        setup();
    else
        widthChanged(column);
}

// The result points to one pixmap shared by the whole view and holds only until the next call for
// any of its items; copy it to keep it. A decoration of another type, such as a QIcon, gives null.
const QPixmap* Gq_ListViewItem::pixmap(int column) const {
    const Gq::QModelIndex index = cell(column);
    if (!index.isValid() || !tree()) return nullptr;
    const QVariant decoration = model_->data(index, Qt::DecorationRole);
    if (decoration.typeId() != QMetaType::QPixmap) return nullptr;
    tree()->sharedPixmap = decoration.value<QPixmap>();
    return tree()->sharedPixmap.isNull() ? nullptr : &tree()->sharedPixmap;
}

void Gq_ListViewItem::setPixmap(int column, const QPixmap& given) {
    const QPixmap wanted = given;  // it may be the shared one, which the next line overwrites
    const QPixmap* const old = pixmap(column);
    const Gq::QModelIndex index = cell(column);
    if (!index.isValid() || wanted.cacheKey() == (old ? old->cacheKey() : QPixmap().cacheKey())) return;

    // Must be taken now: `old` points to the shared pixmap, which the later call of pixmap() fills
    // again.
    const QSize oldSize = sizeOf(old);
    const gui::ItemHandle item = this;
    model_->setData(index, Qt::DecorationRole, wanted.isNull() ? QVariant() : QVariant(wanted));
    if (!item) return;
    if (sizeOf(item->pixmap(column)) != oldSize) item->setup();
    // setup() drops the layout only when the height changes, so this covers a new picture that
    // leaves the height as it was.
    item->invalidateHeight();
}

QString Gq_ListViewItem::key(int column, bool) { return text(column); }

// Both cells are put to this item's model, so `other` must belong to the same one. A null item or
// a missing cell counts as equal, and the direction of sorting doesn't alter the result.
int Gq_ListViewItem::compare(Gq_ListViewItem* other, int column, bool) const {
    if (!other) return 0;
    const Gq::QModelIndex own = cell(column), others = other->cell(column);
    if (!own.isValid() || !others.isValid() || model_->equal(own, others)) return 0;
    return model_->greaterThan(own, others) ? 1 : -1;
}

// Sorts the whole model, not just the children of this item. A negative column is ignored.
void Gq_ListViewItem::sortChildItems(int column, bool ascending) {
    if (tree() && column >= 0) tree()->sortModel({column, ascending});
}

void Gq_ListViewItem::sort() {
    if (!tree()) return;
    tree()->modelOrder = {};
    listView_->triggerUpdate();
    enforceSortOrder();
}

// Does nothing while the order is frozen, while no sorting is wanted, or when the model already
// has the wanted order. If column 2 is wanted and the model was last sorted by column 0, it sorts
// by column 2.
void Gq_ListViewItem::enforceSortOrder() {
    if (!tree() || tree()->orderFrozen) return;
    const Gq_ListViewPrivate::SortKey wanted = tree()->wantedOrder;
    if (wanted.column != Gq_ListViewPrivate::kUnsorted && wanted != tree()->modelOrder)
        sortChildItems(wanted.column, wanted.ascending);
}

void Gq_ListViewItem::enforceSortOrderBackToRoot() {
    if (tree()) tree()->enforceSortOrder();
}

// A disabled item can be neither opened nor closed. An item without a row keeps the new state but
// emits nothing. The signal comes last because a slot may delete the item.
void Gq_ListViewItem::setOpen(bool open) {
    if (open == state_.open || !state_.enabled || row_ == TreeShape::kRoot) return;
    state_.open = open;
    if (!tree()) return;
    invalidateHeight();
    emit open ? listView_->expanded(this) : listView_->collapsed(this);
}

void Gq_ListViewItem::setVisible(bool visible) {
    if (visible == state_.visible || row_ == TreeShape::kRoot) return;
    // Showing an item below a hidden parent is refused, as it would leave a visible item inside a
    // hidden branch.
    if (visible && parent() && !parent()->isVisible()) return;
    state_.visible = visible;
    if (!tree()) return;
    const TreeShape& shape = tree()->shape;
    // Walks through closed branches too. Showing an item therefore also shows descendants that had
    // been hidden one by one before.
    for (int row = shape.firstChild(row_); row != TreeShape::kNone; row = shape.next(row, true, row_))
        tree()->item(row)->state_.visible = visible;
    invalidateHeight();
}

// Disabling also deselects the item; enabling it again doesn't bring the selection back.
void Gq_ListViewItem::setEnabled(bool enabled) {
    if (enabled == state_.enabled) return;
    state_.enabled = enabled;
    if (listView_) listView_->triggerUpdate();
    if (!enabled) setSelected(false);
}

// Asking to select an item that isn't selectable deselects it. In NoSelection mode the model is
// left alone, even for deselecting.
void Gq_ListViewItem::setSelected(bool select) {
    if (hasNode() && listView_ && listView_->selectionMode() != Gq_ListView::NoSelection)
        model_->setSelected(index_, select && isSelectable());
}

bool Gq_ListViewItem::isSelected() const { return hasNode() && model_->isSelected(index_); }

void Gq_ListViewItem::setSelectable(bool enable) {
    if (hasNode()) model_->setSelectable(index_, enable);
}

bool Gq_ListViewItem::isSelectable() const {
    return hasNode() && state_.enabled && model_->flags(index_) & Qt::ItemIsSelectable;
}

void Gq_ListViewItem::setRenameEnabled(int column, bool enable) {
    if (const Gq::QModelIndex index = cell(column); index.isValid()) model_->setEditable(index, enable);
}

bool Gq_ListViewItem::renameEnabled(int column) const {
    const Gq::QModelIndex index = cell(column);
    return index.isValid() && model_->flags(index) & Qt::ItemIsEditable;
}

void Gq_ListViewItem::startRename(int column) {
    if (tree() && state_.enabled && renameEnabled(column)) tree()->startRename(this, column);
}

// The editor must stay open until setText() has read it. The signals follow once it is closed, and
// also when the text is unchanged. A slot of the first may delete the item, so the handle is
// tested before each.
void Gq_ListViewItem::okRename(int column) {
    Gq_ListViewPrivate* const tree = this->tree();
    if (!tree || tree->rename.item != this) return;
    const gui::ItemHandle item = this;
    tree->rename.isCommitting = true;
    setText(column);
    if (item) tree->closeEditor();
    // The value that the model sorts by may have changed although the shown text hasn't.
    if (item && column == tree->modelOrder.column) {
        tree->modelOrder = {};
        tree->view.triggerUpdate();
    }
    if (item) emit tree->view.itemRenamed(item, column);
    if (item) emit tree->view.itemRenamed(item, column, item->text(column));
}

// Closes the editor without writing to the model, whichever column is given.
void Gq_ListViewItem::cancelRename(int) {
    if (tree() && tree()->rename.item == this) tree()->closeEditor();
}

// The row must hold its tallest cell, but never less than one line of text. With a fontHeight of
// 16, a picture 22 high, a text of two lines and an itemMargin of 1, that is max(16, 22, 32) + 2 =
// 34. Without multiLines the text's lines don't count, which gives 24.
void Gq_ListViewItem::setup() {
    if (!tree() || row_ == TreeShape::kRoot) return;
    int tallest = tree()->fontHeight;
    for (int column = 0; column < listView_->columns(); ++column) {
        tallest = std::max(tallest, sizeOf(pixmap(column)).height());
        if (state_.multiLines)
            tallest = std::max<qsizetype>(tallest, tree()->fontHeight * lineCount(text(column)));
    }
    widthChanged();
    setHeight(gui::madeEven(tallest + 2 * tree()->itemMargin));
}

// A negative height becomes 0. The item counts as configured even if the height stays the same, so
// that height() doesn't call setup() over a value set by hand.
void Gq_ListViewItem::setHeight(int height) {
    height = std::max(height, 0);
    configured_ = true;
    if (height == ownHeight_ || row_ == TreeShape::kRoot) return;
    ownHeight_ = height;
    invalidateHeight();
}

// Measures late, when the height is first asked for. configured_ is set before setup(), or a
// setup() that asks for the height would call itself without end. A hidden item answers 0 but
// keeps its own height for when it is shown again.
int Gq_ListViewItem::height() const {
    if (!configured_ && tree()) {
        Gq_ListViewItem* const self = tree()->item(row_);
        self->configured_ = true;
        self->setup();
    }
    return state_.visible ? ownHeight_ : 0;
}

// Goes down only into open items. An open item with two closed children, all 20 high, gives 60,
// whatever lies below the children. The sum is kept in 64 bits and capped, so that a huge tree
// can't overflow the int.
int Gq_ListViewItem::totalHeight() const {
    qint64 total = height();
    if (!tree() || !state_.open) return total;
    const TreeShape& shape = tree()->shape;
    for (int row = shape.firstChild(row_); row != TreeShape::kNone;) {
        const Gq_ListViewItem* const below = tree()->item(row);
        total += below->height();
        row = shape.next(row, below->isOpen(), row_);
    }
    return std::min<qint64>(total, INT_MAX);
}

void Gq_ListViewItem::invalidateHeight() {
    if (tree()) tree()->invalidateLayout();
}

void Gq_ListViewItem::setMultiLinesEnabled(bool enable) {
    if (enable == state_.multiLines) return;
    state_.multiLines = enable;
    configured_ = false;
    invalidateHeight();
}

// A text with line breaks counts with its widest line. A text of 40 pixels, a picture of 16 and a
// margin of 1 need 40 + 16 + 2 + 3 = 61; the gaps are added even without a picture.
int Gq_ListViewItem::width(const QFontMetrics& metrics, const Gq_ListView* view, int column) const {
    // The delegate keeps a pixel free between decoration and text, and one at either end.
    constexpr int kGaps = 3;
    const int margin = view ? view->itemMargin() : 0;
    return metrics.size(0, displayText(column)).width() + sizeOf(pixmap(column)).width() + 2 * margin + kGaps;
}

void Gq_ListViewItem::widthChanged(int column) const {
    if (tree()) tree()->widthChanged(this, column);
}

// An item inside a closed branch has no line of its own, so the search climbs to the nearest
// ancestor that has one and answers its top. If none has, the answer is 0.
int Gq_ListViewItem::itemPos() const {
    if (!tree()) return 0;
    const gui::RowLayout& rows = tree()->layout();
    for (int row = row_; row >= 0; row = tree()->shape.parent(row))
        if (const int line = rows.lineOf(row); line >= 0) return rows.top(line);
    return 0;
}

void Gq_ListViewItem::repaint() const {
    if (listView_) listView_->repaintItem(this);
}

// The painter's origin must be the cell's top left corner. The view's shared options are copied,
// so the states set for this cell don't leak into the next.
void Gq_ListViewItem::paintCell(QPainter* painter, const QPalette& colors, int column, int width, int align) {
    const Gq::QModelIndex index = cell(column);
    if (!painter || !tree() || !index.isValid() || !model_->itemDelegate()) return;
    QStyleOptionViewItem option = tree()->options;
    option.rect = QRect(0, 0, width, height());
    option.displayAlignment = Qt::Alignment::fromInt(align);
    option.state.setFlag(QStyle::State_Selected, model_->isSelected(index));
    option.state.setFlag(QStyle::State_Enabled, state_.enabled);
    model_->itemDelegate()->paint(painter, option, model_, index);

    // Below a text that is shorter than the row, the line to the first child begins already.
    if (!state_.multiLines || column != 0 || !state_.open || !isExpandable()) return;
    // With a treeStep of 20, a text 16 high, a margin of 1 and a row of 34, drawDown() gets 10, 18
    // and 33: from just below the text to the row's last pixel.
    const int textHeight = listView_->fontMetrics().size(align, text(0)).height() + 2 * tree()->itemMargin;
    gui::BranchLines(*painter, colors, itemPos())
        .drawDown(tree()->treeStep / 2, gui::madeEven(textHeight), height() - 1);
}

// The ground comes first, as it would cover the lines. It is painted even for an item that is
// hidden or has no row.
void Gq_ListViewItem::paintBranches(QPainter* painter, const QPalette& colors, int w, int y, int h) {
    if (!painter || !listView_) return;
    listView_->paintEmptyArea(painter, QRect(0, 0, w, h));
    if (tree() && state_.visible) tree()->paintBranches(this, *painter, colors, QSize(w, h), y);
}

void Gq_ListViewItem::ignoreDoubleClick() {
    if (listView_) listView_->d_->mouse.ignoreDoubleClick = true;
}

// Leaves `position` untouched when it answers false, which it does unless the view has an
// activation point recorded.
bool Gq_ListViewItem::activatedPos(QPoint& position) const {
    if (!tree() || !tree()->mouse.activation) return false;
    position = *tree()->mouse.activation;
    return true;
}
