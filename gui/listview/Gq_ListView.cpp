#include "gui/listview/Gq_ListView.h"

#include <QScopedValueRollback>
#include <QSignalBlocker>
#include <array>

#include "gui/listview/detail/ContentsEvents.h"
#include "gui/listview/detail/Gq_ListViewPrivate.h"

using namespace std::chrono_literals;

namespace {

constexpr int kRowsInSizeHint = 10;
constexpr int kHeightHintWithoutRows = 140;

// The kinds of match of findItem, the best first.
constexpr std::array kMatches = {Gq_ListView::ExactMatch, Gq_ListView::BeginsWith, Gq_ListView::EndsWith,
                                 Gq_ListView::Contains};

bool matches(const QString& cell, const QString& text, Gq_ListView::ComparisonFlag kind,
             Qt::CaseSensitivity sensitivity) {
    if (kind == Gq_ListView::BeginsWith) return cell.startsWith(text, sensitivity);
    if (kind == Gq_ListView::EndsWith) return cell.endsWith(text, sensitivity);
    if (kind == Gq_ListView::Contains) return cell.contains(text, sensitivity);
    return cell.compare(text, sensitivity) == 0;
}

template <class Function>
void setUpTimer(QTimer& timer, std::chrono::milliseconds interval, bool singleShot, Function function) {
    timer.setInterval(interval);
    timer.setSingleShot(singleShot);
    timer.callOnTimeout(function);
}

}  // namespace

Gq_ListViewPrivate::Gq_ListViewPrivate(Gq_ListView& view)
    : view(view), header(new Gq_Header(&view, "list view header")), fontHeight(view.fontMetrics().height()) {
    createRoot();
    options.palette = view.palette();
    options.font = view.font();
    options.displayAlignment = options.decorationAlignment = {};

    setUpTimer(updateTimer, 0ms, true, [&view] { view.updateContents(); });
    setUpTimer(makeVisibleTimer, 1ms, true, [this] { this->view.ensureItemVisible(current); });
    setUpTimer(autoScrollTimer, 100ms, false, [&view] { view.doAutoScroll(); });
    setUpTimer(autoOpenTimer, 750ms, true, [this] { this->view.setOpen(current, true); });
    setUpTimer(renameTimer, 0ms, true, [this] {
        if (current) current->startRename(mouse.renameColumn);
    });
}

Gq_ListViewPrivate::~Gq_ListViewPrivate() { root_->owner_ = nullptr; }

Gq_ListView::Gq_ListView(QWidget* parent, const char* name, Qt::WindowFlags flags)
    : QAbstractScrollArea(parent), d_(std::make_unique<Gq_ListViewPrivate>(*this)) {
    setObjectName(name);
    if (flags) setWindowFlags(flags);
    setMouseTracking(true);
    setFocusPolicy(Qt::WheelFocus);
    viewport()->setFocusPolicy(Qt::WheelFocus);
    viewport()->setAcceptDrops(true);
    viewport()->setBackgroundRole(QPalette::Base);

    header()->setTracking(true);
    header()->installEventFilter(this);
    connect(header(), &Gq_Header::sizeChange, this, &Gq_ListView::triggerUpdate);
    connect(header(), &Gq_Header::sectionHandleDoubleClicked, this, &Gq_ListView::adjustColumn);
    connect(header(), &Gq_Header::indexChange, this, [this] {
        triggerUpdate();
        d_->endRename();
    });
    connect(header(), &Gq_Header::sectionClicked, this, [this](int index) {
        const Gq_ListViewPrivate::Watch watch(*d_);
        d_->endRename();
        if (watch.itemsGone() || sortColumn() == Gq_ListViewPrivate::kUnsorted) return;
        const int column = header()->mapToSection(index);
        setSorting(column, column != sortColumn() || sortOrder() == Qt::DescendingOrder);
    });
}

Gq_ListView::~Gq_ListView() {
    header()->removeEventFilter(this);
    header()->disconnect(this);
    if (d_->rename.editor) d_->rename.editor->removeEventFilter(this);
    d_->deleteItems();
}

void Gq_ListView::setModel(Gq_IAbstractTreeModel* model) {
    if (model == d_->model) return;
    clear();
    d_->bind(model);
}

Gq_IAbstractTreeModel* Gq_ListView::model() const { return d_->model; }

void Gq_ListView::clear() {
    {
        const QSignalBlocker silence(this);
        const QScopedValueRollback frozen(d_->orderFrozen, true);
        d_->closeEditor();
        clearSelection();
        d_->deleteItems();
    }
    d_->mouse = {};
    for (QTimer* timer : {&d_->renameTimer, &d_->autoScrollTimer, &d_->autoOpenTimer}) timer->stop();
    setContentsPos(0, 0);
    triggerUpdate();
}

int Gq_ListView::addColumn(const QIcon& icon, const QString& label, int width) {
    const int column = header()->addLabel(icon, label, width);
    d_->widthModes.resize(columns(), Manual);
    d_->widthModes[column] = width < 0 ? Maximum : Manual;
    if (resizeMode() != NoColumn) setResizeMode(resizeMode());
    d_->reconfigureItems();
    updateGeometry();
    return column;
}

int Gq_ListView::addColumn(const QString& label, int width) { return addColumn(QIcon(), label, width); }

void Gq_ListView::removeColumn(int column) {
    if (column < 0 || column >= columns()) return;
    d_->widthModes.resize(columns(), Manual);
    d_->widthModes.erase(d_->widthModes.begin() + column);
    header()->removeLabel(column);
    if (resizeMode() == LastColumn) setResizeMode(LastColumn);
    if (columns() == 0) clear();
    triggerUpdate();
    updateGeometry();
}

int Gq_ListView::columns() const { return header()->count(); }

void Gq_ListView::setColumnText(int column, const QIcon& icon, const QString& label) {
    header()->setLabel(column, icon, label);
    triggerUpdate();
}

void Gq_ListView::setColumnText(int column, const QString& label) {
    header()->setLabel(column, label);
    triggerUpdate();
}

QString Gq_ListView::columnText(int column) const { return header()->label(column); }

void Gq_ListView::setColumnWidth(int column, int width) {
    if (column < 0 || column >= columns() || width < 0) return;
    const int oldWidth = columnWidth(column);
    header()->resizeSection(column, width);
    emit header()->sizeChange(column, oldWidth, columnWidth(column));
}

int Gq_ListView::columnWidth(int column) const { return header()->sectionSize(column); }

void Gq_ListView::hideColumn(int column) { setColumnWidth(column, 0); }

void Gq_ListView::adjustColumn(int column) {
    if (column < 0 || column >= columns()) return;
    if (!header()->isStretchEnabled() && !header()->isStretchEnabled(column))
        setColumnWidth(column, d_->widthOfColumn(column));
}

void Gq_ListView::setColumnWidthMode(int column, WidthMode mode) {
    if (column < 0 || column >= columns()) return;
    d_->widthModes.resize(columns(), Manual);
    d_->widthModes[column] = mode;
    if (mode == Maximum) d_->reconfigureItems();
}

Gq_ListView::WidthMode Gq_ListView::columnWidthMode(int column) const {
    return column >= 0 && column < std::ssize(d_->widthModes) ? d_->widthModes[column] : Manual;
}

void Gq_ListView::setColumnAlignment(int column, int) {
    if (column >= 0) triggerUpdate();
}

int Gq_ListView::columnAlignment(int column) const {
    if (column < 0 || !model()) return 0;
    const QVariant value = model()->data(Gq::QModelIndex(0, column, nullptr), Qt::TextAlignmentRole);
    const bool isFlags = value.metaType() == QMetaType::fromType<Qt::Alignment>();
    return isFlags ? value.value<Qt::Alignment>().toInt() : value.toInt();
}

void Gq_ListView::setResizeMode(ResizeMode mode) {
    d_->resizeMode = mode;
    if (mode == LastColumn && columns() > 0)
        header()->setStretchEnabled(true, columns() - 1);
    else
        header()->setStretchEnabled(mode == AllColumns);
}

Gq_ListView::ResizeMode Gq_ListView::resizeMode() const { return d_->resizeMode; }

Gq_Header* Gq_ListView::header() const { return d_->header; }

void Gq_ListView::insertItem(Gq_ListViewItem* item) { d_->root()->insertItem(item); }

void Gq_ListView::takeItem(Gq_ListViewItem* item) { d_->root()->takeItem(item); }

void Gq_ListView::removeItem(Gq_ListViewItem* item) { d_->root()->removeItem(item); }

Gq_ListViewItem* Gq_ListView::firstChild() const { return d_->root()->firstChild(); }

Gq_ListViewItem* Gq_ListView::lastItem() const {
    d_->enforceSortOrder();
    for (int row = d_->rowCount() - 1; row >= 0; --row)
        if (!d_->shape.isStray(row)) return d_->item(row);
    return nullptr;
}

int Gq_ListView::childCount() const { return d_->root()->childCount(); }

Gq_ListViewItem* Gq_ListView::findItem(const QString& text, int column, int flags) const {
    d_->enforceSortOrder();
    const Qt::CaseSensitivity sensitivity = flags & CaseSensitive ? Qt::CaseSensitive : Qt::CaseInsensitive;
    if ((flags & ~CaseSensitive) == 0) flags |= ExactMatch;
    const int start = std::max(d_->rowOf(d_->current), 0);
    for (const ComparisonFlag kind : kMatches) {
        for (int step = 0; flags & kind && step < d_->rowCount(); ++step) {
            const int row = (start + step) % d_->rowCount();
            if (!d_->shape.isStray(row) && matches(d_->item(row)->text(column), text, kind, sensitivity))
                return d_->item(row);
        }
    }
    return nullptr;
}

Gq_ListViewItem* Gq_ListView::itemAt(const QPoint& position) const {
    if (position.x() > header()->headerWidth() - horizontalScrollBar()->value()) return nullptr;
    return d_->itemAtY(position.y() + verticalScrollBar()->value());
}

QRect Gq_ListView::itemRect(const Gq_ListViewItem* item) const {
    const QRect row = d_->rowRect(item).translated(-gui::contentsOrigin(*this));
    const bool inSight = row.isValid() && row.bottom() >= 0 && row.top() < viewport()->height();
    return inSight ? row : QRect(0, 0, -1, -1);
}

int Gq_ListView::itemPos(const Gq_ListViewItem* item) const { return item ? item->itemPos() : 0; }

void Gq_ListView::setOpen(Gq_ListViewItem* item, bool open) {
    if (item && (!open || item->isExpandable())) item->setOpen(open);
}

bool Gq_ListView::isOpen(const Gq_ListViewItem* item) const { return item && item->isOpen(); }

void Gq_ListView::ensureItemVisible(const Gq_ListViewItem* target) {
    if (d_->rowOf(target) < 0 || !target->isVisible()) return;
    const gui::ItemHandle item = d_->item(d_->rowOf(target));
    for (gui::ItemHandle above = item->parent(); above; above = above->parent()) {
        if (!above->isOpen()) above->setOpen(true);
        if (!item) return;
    }
    d_->updateGeometries();
    const QRect row = d_->rowRect(item);
    if (!row.isValid()) return;
    QScrollBar& bar = *verticalScrollBar();
    bar.setValue(std::min(std::max(bar.value(), row.bottom() + 1 - viewport()->height()), row.top()));
}

void Gq_ListView::repaintItem(const Gq_ListViewItem* item) const {
    // A layout that is due repaints everything.
    if (!item || d_->updateTimer.isActive()) return;
    if (const QRect row = itemRect(item); row.isValid()) viewport()->update(row);
}

void Gq_ListView::triggerUpdate() {
    if (!d_->updateTimer.isActive()) d_->updateTimer.start();
}

void Gq_ListView::updateContents() {
    d_->updateGeometries();
    d_->updateTimer.stop();
    viewport()->update();
}

void Gq_ListView::setContentsPos(int x, int y) {
    if (x != 0 || y != 0) d_->updateGeometries();
    horizontalScrollBar()->setValue(x);
    verticalScrollBar()->setValue(y);
}

void Gq_ListView::setTreeStepSize(int pixels) {
    d_->treeStep = std::max(pixels, 0);
    triggerUpdate();
}

int Gq_ListView::treeStepSize() const { return d_->treeStep; }

void Gq_ListView::setItemMargin(int pixels) {
    if (std::exchange(d_->itemMargin, pixels) != pixels) d_->reconfigureItems();
}

int Gq_ListView::itemMargin() const { return d_->itemMargin; }

void Gq_ListView::setRootIsDecorated(bool decorated) {
    d_->rootIsDecorated = decorated;
    triggerUpdate();
}

bool Gq_ListView::rootIsDecorated() const { return d_->rootIsDecorated; }

void Gq_ListView::setAllColumnsShowFocus(bool all) {
    d_->allColumnsShowFocus = all;
    repaintItem(d_->current);
}

bool Gq_ListView::allColumnsShowFocus() const { return d_->allColumnsShowFocus; }

void Gq_ListView::setShowToolTips(bool show) { d_->showToolTips = show; }

bool Gq_ListView::showToolTips() const { return d_->showToolTips; }

void Gq_ListView::setSorting(int column, bool ascending) {
    const Gq_ListViewPrivate::SortKey key{column < 0 ? Gq_ListViewPrivate::kUnsorted : column, ascending};
    if (std::exchange(d_->wantedOrder, key) == key) return;
    setShowSortIndicator(showSortIndicator());
    triggerUpdate();
}

void Gq_ListView::sort() { d_->root()->sort(); }

void Gq_ListView::setSortColumn(int column) { setSorting(column, d_->wantedOrder.ascending); }

int Gq_ListView::sortColumn() const { return d_->wantedOrder.column; }

void Gq_ListView::setSortOrder(Qt::SortOrder order) { setSorting(sortColumn(), order == Qt::AscendingOrder); }

Qt::SortOrder Gq_ListView::sortOrder() const {
    return d_->wantedOrder.ascending ? Qt::AscendingOrder : Qt::DescendingOrder;
}

void Gq_ListView::setShowSortIndicator(bool show) {
    d_->showSortIndicator = show;
    const bool shown = show && sortColumn() != Gq_ListViewPrivate::kUnsorted;
    header()->setSortIndicator(shown ? sortColumn() : -1, sortOrder());
}

bool Gq_ListView::showSortIndicator() const { return d_->showSortIndicator; }

void Gq_ListView::setDefaultRenameAction(RenameAction action) { d_->renameAction = action; }

Gq_ListView::RenameAction Gq_ListView::defaultRenameAction() const { return d_->renameAction; }

bool Gq_ListView::isRenaming() const { return d_->rename.item && d_->rename.editor; }

QSize Gq_ListView::sizeHint() const {
    QSize size = header()->sizeHint() + 2 * QSize(frameWidth(), frameWidth());
    if (verticalScrollBar()->isVisible()) size.rwidth() += verticalScrollBar()->sizeHint().width();
    const gui::RowLayout& rows = d_->layout();
    const int firstLine = rows.lineAt(0);
    size.rheight() += firstLine < 0 ? kHeightHintWithoutRows : kRowsInSizeHint * rows.height(firstLine);
    return {size.width(), std::clamp(size.height(), size.width() / 3, size.width() * 3)};
}
