/*
 * Puts a table interface in front of an inner Gq_QTable, which holds the state and does most of
 * the work. Rows stand for record pointers kept by the inner table: calls by row number look the
 * record up and pass it to hooks that take the record, whose versions here are empty or fall back
 * on the cell's text. What a column shows, measures and edits comes from its column item. An open
 * edit is dropped when its row or record goes, but accepted when its cell becomes read-only.
 */
#include "gui/table/Gq_BigTable.h"

#include <QApplication>
#include <QBoxLayout>
#include <QClipboard>
#include <QComboBox>
#include <QDrag>
#include <QKeyEvent>
#include <QMetaMethod>
#include <QPainter>

#include "gui/appfw/basics/Gq_String.h"
#include "gui/table/detail/Gq_QTable.h"

Gq_BigTable::Gq_BigTable(QWidget* parent, const char* name) : QWidget(parent) {
    setObjectName(name);
    table_ = new Gq_QTable(*this);
    auto* const layout = new QHBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(table_);
    setFocusProxy(table_);
    table_->installEventFilter(this);
    table_->viewport()->installEventFilter(this);
}

// The inner table calls the hooks for as long as it lives.
Gq_BigTable::~Gq_BigTable() {
    // In release mode this releases the records. The parts of derived classes are already gone, so
    // the releaseRowData that runs is the empty one of this class; a subclass that frees records
    // in its own has to empty the table in its own destructor.
    Gq_BigTable::setNumRows(0);
    table_->removeEventFilter(this);
    table_->viewport()->removeEventFilter(this);
    // table_ is null before the deletion starts, so event() and eventFilter() can tell that the
    // table is going and leave it alone.
    delete std::exchange(table_, nullptr);
}

QString Gq_BigTable::getText(RowDataPointer, int) const { return {}; }

Port::StringBase<char> Gq_BigTable::getSortText(RowDataPointer rowData, int col) const {
    return Gq_String::convert(getText(rowData, col));
}

QString Gq_BigTable::getToolTipText(RowDataPointer rowData, int col) const { return getText(rowData, col); }

QVariant Gq_BigTable::getAuxiliaryData(RowDataPointer, int, const QString&) const { return {}; }

void Gq_BigTable::setText(RowDataPointer, int, const QString&) {}

void Gq_BigTable::setAuxiliaryData(RowDataPointer, int, const QString&, const QVariant&) {}

void Gq_BigTable::releaseRowData(int, RowDataPointer) {}

QString Gq_BigTable::getText(int row, int col) const {
    // A row without a record answers with an empty text, so the hook isn't called with null.
    const RowDataPointer record = getRowData(row);
    return record ? getText(record, col) : QString();
}

QString Gq_BigTable::getToolTipText(int row, int col) const {
    const RowDataPointer record = getRowData(row);
    return record ? getToolTipText(record, col) : QString();
}

QVariant Gq_BigTable::getAuxiliaryData(int row, int col, const QString& auxName) const {
    const RowDataPointer record = getRowData(row);
    return record ? getAuxiliaryData(record, col, auxName) : QVariant();
}

void Gq_BigTable::setText(int row, int col, const QString& text) {
    if (const RowDataPointer record = getRowData(row)) setText(record, col, text);
}

void Gq_BigTable::setAuxiliaryData(int row, int col, const QString& auxName, const QVariant& variant) {
    if (const RowDataPointer record = getRowData(row)) setAuxiliaryData(record, col, auxName, variant);
}

void Gq_BigTable::setNumRows(int numRows) {
    if (numRows < 0) return;
    // The edit is dropped while its row and record still exist, whichever row it is in.
    table_->finishEditing(false);
    // Going from 10 rows to 7 releases 7, 8 and 9 while the table still counts them. Mode and row
    // count are read anew each time round, since a hook may change either.
    for (int row = numRows; isReleaseRowDataMode() && row < getNumRows(); ++row) {
        const RowDataPointer record = getRowData(row);
        // A hook that lets the table repaint must not meet a record that is gone.
        table_->cells().records().set(row, nullptr);
        if (record) releaseRowData(row, record);
    }
    setCurrentSortColumnAndDataOrder(-1, NoOrder);
    table_->setRows(numRows);
}

void Gq_BigTable::setRowVector(const RowVector& rowVector) {
    RowVector records = rowVector;  // releaseRowData may change the caller's
    // Going through zero sends every old record to the release loop, including those in rows that
    // the new list will fill again.
    setNumRows(0);
    setNumRows(static_cast<int>(records.size()));
    // The list must be as long as the table, whatever row count setNumRows() really arrived at.
    records.resize(getNumRows());
    table_->cells().records().assign(std::move(records));
    updateTable();
}

int Gq_BigTable::getNumRows() const { return table_->rows(); }

void Gq_BigTable::setRowData(int row, RowDataPointer rowData) {
    // An edit belongs to the record it began on, so setting the same record again leaves it open.
    // A replaced record isn't handed to releaseRowData here.
    if (row == getEditRow() && rowData != getRowData(row)) table_->finishEditing(false);
    table_->cells().records().set(row, rowData);
}

Gq_BigTable::RowDataPointer Gq_BigTable::getRowData(int row) const {
    return table_->cells().records().at(row);
}

int Gq_BigTable::getRow(RowDataPointer rowData) const { return table_->cells().records().rowOf(rowData); }

void Gq_BigTable::getRowVector(RowVector& out) const { out = table_->cells().records().all(); }

void Gq_BigTable::rebuildPointerMap() { table_->cells().records().forgetLookup(); }

void Gq_BigTable::setReleaseRowDataMode(bool releaseRowData) { table_->releasesRecords = releaseRowData; }

bool Gq_BigTable::isReleaseRowDataMode() const { return table_->releasesRecords; }

void Gq_BigTable::setRowHeight(int row, int height) {
    if (!table_->hasRow(row) || height < 0) return;
    // With its updates on, as each layout of the table leaves them, the header would work out the positions
    // of all rows.
    table_->verticalHeader()->setUpdatesEnabled(false);
    table_->setRowHeight(row, height);
}

int Gq_BigTable::getRowHeight(int row) const { return table_->hasRow(row) ? table_->rowHeight(row) : -1; }

int Gq_BigTable::getRowY(int row) const { return table_->verticalHeader()->sectionPosition(row); }

int Gq_BigTable::getRowAt(int y) const { return table_->cellAt({0, y}).row; }

int Gq_BigTable::getFirstVisibleRow() const { return getRowAt(table_->origin().y()); }

int Gq_BigTable::getLastVisibleRow() const {
    const int row = getRowAt(table_->origin().y() + getContentsSize().height());
    // When the rows end above the lower edge no row is found there, so the last one counts; an
    // empty table gives -1.
    return row < 0 ? getNumRows() - 1 : row;
}

void Gq_BigTable::setRowReadOnly(int row, bool isReadOnly) {
    // Marking needs an existing row, but a mark can be taken off a row that the table no longer
    // has.
    if (isReadOnly && table_->hasRow(row))
        table_->readOnlyRows.insert(row);
    else
        table_->readOnlyRows.erase(row);
    acceptEditThatIsLocked();
}

bool Gq_BigTable::isRowReadOnly(int row) const {
    return table_->hasRow(row) && table_->readOnlyRows.contains(row);
}

void Gq_BigTable::setNumColumns(int numCols) {
    const int old = getNumColumns();
    if (numCols > old) table_->addColumns(old, numCols - old);
    // From 5 columns to 3 this drops two, starting at column 3. A negative number meets neither
    // condition and changes nothing.
    if (numCols >= 0 && numCols < old) table_->dropColumns(numCols, old - numCols);
}

void Gq_BigTable::insertColumns(int col, int count) {
    // The limit keeps the new number of columns within int. A place outside is moved to the
    // nearest end: 9 in a table of four columns appends at 4.
    if (count > 0 && count <= INT_MAX - getNumColumns())
        table_->addColumns(std::clamp(col, 0, getNumColumns()), count);
}

void Gq_BigTable::removeColumn(int col) {
    if (table_->hasColumn(col)) table_->dropColumns(col, 1);
}

int Gq_BigTable::getNumColumns() const { return table_->columns(); }

void Gq_BigTable::setColumnItem(int col, Gq_BigTableColumnItem* item) {
    gui::TableColumn* const column = table_->cells().column(col);
    // The column owns its item, so resetting to the same pointer would delete the item and keep
    // its address. Null is allowed: getColumnItem() then makes a standard one when next asked.
    if (!column || column->item.get() == item) return;
    column->item.reset(item);
    updateTable();
}

Gq_BigTableColumnItem* Gq_BigTable::getColumnItem(int col) const {
    gui::TableColumn* const column = table_->cells().column(col);
    if (!column) return nullptr;
    // Made on first demand, so a column that was given no item can still paint, measure and edit.
    if (!column->item) column->item = std::make_unique<Gq_BigTableTextPixmapColumnItem>(&table_->owner);
    return column->item.get();
}

void Gq_BigTable::setColumnLabel(int col, const QString& label) {
    gui::TableColumn* const column = table_->cells().column(col);
    if (!column) return;
    column->label = label;
    emit table_->cells().headerDataChanged(Qt::Horizontal, col, col);
    const int wanted = table_->header().sizeHint().height();
    // A taller label raises the header, and a shorter one leaves it as it is. A height of 0 stays,
    // so a header folded away doesn't come back with a new label.
    if (table_->headerHeight != 0 && table_->headerHeight < wanted) setHorizontalHeaderHeight(wanted);
}

QString Gq_BigTable::getColumnLabel(int col) const {
    return table_->cells().headerData(col, Qt::Horizontal, Qt::DisplayRole).toString();
}

void Gq_BigTable::setColumnWidth(int col, int width) {
    if (!table_->hasColumn(col) || width < 0) return;
    table_->setColumnWidth(col, width);
    // A fixed column changes the room left for the stretchable ones. Setting a stretchable one
    // starts no new distribution, which could override the width just given.
    if (!isColumnStretchable(col)) table_->stretchColumns();
}

void Gq_BigTable::setColumnWidthToFit(int col) {
    if (!table_->hasColumn(col)) return;
    int width = fontMetrics().horizontalAdvance(getColumnLabel(col));
    // Asks for the size of every cell in the column, so the time grows with the number of rows. An
    // invalid size has width -1 and can't win.
    for (int row = 0; row < getNumRows(); ++row) width = std::max(width, getCellSizeHint(row, col).width());
    setColumnWidth(col, width);
}

int Gq_BigTable::getColumnWidth(int col) const {
    return table_->hasColumn(col) ? table_->columnWidth(col) : -1;
}

int Gq_BigTable::getColumnX(int col) const { return table_->header().sectionPosition(col); }

int Gq_BigTable::getColumnAt(int x) const { return table_->cellAt({x, 0}).column; }

int Gq_BigTable::getFirstVisibleColumn() const { return getColumnAt(table_->origin().x()); }

int Gq_BigTable::getLastVisibleColumn() const {
    const int column = getColumnAt(table_->origin().x() + getContentsSize().width());
    return column < 0 ? getNumColumns() - 1 : column;
}

void Gq_BigTable::hideColumn(int col) { table_->setColumnShown(col, false); }

void Gq_BigTable::showColumn(int col) { table_->setColumnShown(col, true); }

bool Gq_BigTable::isColumnHidden(int col) const {
    return table_->hasColumn(col) && table_->isColumnHidden(col);
}

void Gq_BigTable::setColumnStretchable(int col, bool isStretchable) {
    if (gui::TableColumn* const column = table_->cells().column(col)) column->stretchable = isStretchable;
    table_->stretchColumns();
}

bool Gq_BigTable::isColumnStretchable(int col) const {
    return table_->hasColumn(col) && table_->cells().column(col)->stretchable;
}

void Gq_BigTable::setColumnReadOnly(int col, bool isReadOnly) {
    if (gui::TableColumn* const column = table_->cells().column(col)) column->readOnly = isReadOnly;
    acceptEditThatIsLocked();
}

bool Gq_BigTable::isColumnReadOnly(int col) const {
    return table_->hasColumn(col) && table_->cells().column(col)->readOnly;
}

void Gq_BigTable::setTableReadOnly(bool isReadOnly) {
    table_->readOnly = isReadOnly;
    acceptEditThatIsLocked();
}

bool Gq_BigTable::isTableReadOnly() const { return table_->readOnly; }

bool Gq_BigTable::isCellReadOnly(int row, int col) const {
    // The setting for the whole table isn't part of this answer; isTableReadOnly() gives it.
    return isRowReadOnly(row) || isColumnReadOnly(col);
}

void Gq_BigTable::acceptEditThatIsLocked() {
    updateTable();
    // What was typed before the lock came is kept: the edit is finished with true, where a
    // vanishing row finishes it with false.
    if (isEditCell() && table_->isLocked(table_->editedCell())) table_->finishEditing(true);
}

QRect Gq_BigTable::getCellGeometry(int row, int col) const { return table_->cellRect({row, col}); }

QSize Gq_BigTable::getCellSizeHint(int row, int col) const {
    const Gq_BigTableColumnItem* const item = getColumnItem(col);
    return item ? item->sizeHint(row, col) : QSize();
}

void Gq_BigTable::setCurrentCell(int row, int col) { table_->setCurrentCell({row, col}); }

int Gq_BigTable::getCurrentRow() const { return table_->current().row; }

int Gq_BigTable::getCurrentColumn() const { return table_->current().column; }

void Gq_BigTable::activateNextCell() { table_->activateNextCell(); }

void Gq_BigTable::ensureCellVisible(int row, int col) { table_->showCell({row, col}); }

void Gq_BigTable::updateCell(int row, int col) { table_->updateCell({row, col}); }

void Gq_BigTable::updateTable() { table_->viewport()->update(); }

void Gq_BigTable::beginEditCell(int row, int col, bool initEditorValueFromCell) {
    // beginEdit() takes the opposite flag, whether the old content is replaced, hence the
    // negation.
    if (table_->hasCell({row, col})) beginEdit(row, col, !initEditorValueFromCell);
}

void Gq_BigTable::endEditCell(bool copyEditorValueToCell) {
    if (isEditCell()) endEdit(getEditRow(), getEditColumn(), copyEditorValueToCell, copyEditorValueToCell);
}

bool Gq_BigTable::isEditCell() const { return getEditRow() >= 0; }

int Gq_BigTable::getEditRow() const { return table_->editedCell().row; }

int Gq_BigTable::getEditColumn() const { return table_->editedCell().column; }

QWidget* Gq_BigTable::beginEdit(int row, int col, bool replace) {
    return table_->beginEdit({row, col}, replace);
}

void Gq_BigTable::endEdit(int row, int col, bool accept, bool) { table_->endEdit({row, col}, accept); }

QWidget* Gq_BigTable::createEditor(int row, int col, bool initFromCell) const {
    // Null means that the cell can't be edited. The column is tested first, since getColumnItem()
    // gives null for one that doesn't exist and its result is dereferenced below.
    if (!table_->hasColumn(col) || table_->isLocked({row, col}) || isCellReadOnly(row, col)) return nullptr;
    return getColumnItem(col)->createEditor(row, col, initFromCell);
}

void Gq_BigTable::setCellContentFromEditor(int row, int col) {
    if (QWidget* const editor = table_->editorOf({row, col}))
        getColumnItem(col)->setContentFromWidget(row, col, editor);
}

void Gq_BigTable::showEditCellComboBoxListBox() {
    // qobject_cast passes null through, so nothing happens without an open editor or with one of
    // another kind.
    if (auto* const combo = qobject_cast<QComboBox*>(table_->editorOf(table_->editedCell())))
        combo->showPopup();
}

void Gq_BigTable::setSingleClickEditMode(bool singleClick) { table_->editsOnSingleClick = singleClick; }

bool Gq_BigTable::isSingleClickEditMode() const { return table_->editsOnSingleClick; }

void Gq_BigTable::setSelectionMode(SelectionMode mode) {
    // The new mode is in place before the selection is cleared, so whoever hears of the change
    // already reads the new mode.
    if (std::exchange(table_->mode, mode) != mode) clearSelection();
    table_->header().viewport()->update();
}

Gq_BigTable::SelectionMode Gq_BigTable::getSelectionMode() const { return table_->mode; }

void Gq_BigTable::selectCell(int row, int col) { addSelectedCellRange({row, col, row, col}); }

// The order is top, left, bottom, right: row 2 of a table with four columns becomes {2, 0, 2, 3}.
void Gq_BigTable::selectRow(int row) { addSelectedCellRange({row, 0, row, getNumColumns() - 1}); }

void Gq_BigTable::selectColumn(int col) { addSelectedCellRange({0, col, getNumRows() - 1, col}); }

void Gq_BigTable::addSelectedCellRange(const Gq_BigTableCellRange& cellRange) {
    if (table_->select(cellRange)) table_->announceSelection();
}

void Gq_BigTable::setSelectedRows(const RowVector& rowVector) {
    bool changed = false;
    for (const RowDataPointer record : rowVector) {
        const int row = getRow(record);
        // `|=` calls select() for each record even after a change; the announcement then goes out
        // once for the whole list. What was selected before isn't cleared here.
        changed |= table_->select({row, 0, row, getNumColumns() - 1});
    }
    if (changed) table_->announceSelection();
}

void Gq_BigTable::removeSelectedCellRange(const Gq_BigTableCellRange& cellRange) {
    if (table_->selection.remove(cellRange)) table_->announceSelection();
}

void Gq_BigTable::clearSelection() {
    if (table_->selection.clear()) table_->announceSelection();
}

int Gq_BigTable::getNumSelectedCellRanges() const {
    return static_cast<int>(table_->selection.ranges().size());
}

Gq_BigTableCellRange Gq_BigTable::getSelectedCellRange(int index) const {
    return index >= 0 && index < getNumSelectedCellRanges() ? table_->selection.ranges()[index]
                                                            : Gq_BigTableCellRange();
}

void Gq_BigTable::getSelectedRows(RowVector& out) const {
    out.clear();
    // Ranges needn't span full rows, so one selected cell is enough to list its record. A row that
    // lies in two ranges is listed twice.
    for (const Gq_BigTableCellRange& range : table_->selection.ranges())
        for (int row = range.topRow(); row <= range.bottomRow(); ++row)
            if (const RowDataPointer record = getRowData(row)) out.push_back(record);
}

bool Gq_BigTable::isCellSelected(int row, int col) const { return table_->selection.contains({row, col}); }

bool Gq_BigTable::isRowSelected(int row) const { return table_->selection.containsRow(row, getNumColumns()); }

bool Gq_BigTable::isColumnSelected(int col) const { return table_->isColumnSelected(col); }

QAbstractScrollArea* Gq_BigTable::getScrollView() { return table_; }

QSize Gq_BigTable::getContentsSize() const { return table_->viewport()->size(); }

QPoint Gq_BigTable::contentsToViewport(const QPoint& point) const {
    // Viewport points here count from above the header, contents points from the top of the first
    // row. With the table scrolled down by 100 and a header of 20, contents y 130 becomes 130 -
    // 100 + 20 = 50.
    return point - table_->origin() + QPoint(0, table_->headerHeight);
}

QPoint Gq_BigTable::viewportToContents(const QPoint& point) const {
    return point + table_->origin() - QPoint(0, table_->headerHeight);
}

void Gq_BigTable::setHorizontalHeaderHeight(int height) {
    table_->headerHeight = std::clamp(height, 0, QWIDGETSIZE_MAX);
    table_->header().setFixedHeight(table_->headerHeight);
    table_->layOutHeader();
}

int Gq_BigTable::getHorizontalHeaderHeight() const { return table_->headerHeight; }

void Gq_BigTable::setHorizontalHeaderVisibility(bool isVisible) {
    table_->header().setHidden(!isVisible);
    table_->layOutHeader();
}

// Asks for the header's own hidden flag, so the answer holds even while the whole table isn't on
// screen.
bool Gq_BigTable::isHorizontalHeaderVisible() const { return !table_->header().isHidden(); }

void Gq_BigTable::setShowGrid(bool show) {
    table_->showsGrid = show;
    updateTable();
}

bool Gq_BigTable::isShowGrid() const { return table_->showsGrid; }

void Gq_BigTable::setToolTipMode(ToolTipMode mode) { table_->toolTipMode = mode; }

Gq_BigTable::ToolTipMode Gq_BigTable::getToolTipMode() const { return table_->toolTipMode; }

void Gq_BigTable::paintCell(QPainter* p, int row, int col, const QRect& cr, bool selected,
                            const QPalette& cg) {
    if (Gq_BigTableColumnItem* const item = getColumnItem(col))
        item->paintCell(p, row, col, cr, selected, cg);
    // The grid comes last so that the item's painting can't cover it.
    if (isShowGrid()) paintCellGrid(p, row, col, cr, selected, cg);
}

void Gq_BigTable::paintCellGrid(QPainter* p, int, int, const QRect& cr, bool, const QPalette& cg) {
    QStyleOption option;
    option.palette = cg;
    const int hint = style()->styleHint(QStyle::SH_Table_GridLineColor, &option, this);
    // The style's grid color is meant for the usual palette. With another palette, or when the
    // style answers -1, the lines take Mid from the palette passed in.
    const bool hasOwnColors = cg.isCopyOf(table_->palette()) || cg == palette();
    const QColor color = hint != -1 && hasOwnColors ? QColor::fromRgba(hint) : cg.color(QPalette::Mid);
    // The painter's origin has to be the cell's corner, as just the size of `cr` is used. In a
    // cell of 80 by 20 the lines lie at x = 79 and y = 19, the right and bottom edges, so
    // neighbours don't double them.
    p->fillRect(cr.width() - 1, 0, 1, cr.height(), color);
    p->fillRect(0, cr.height() - 1, cr.width(), 1, color);
}

void Gq_BigTable::paintCellFocus(QPainter* p, const QRect& cr) { table_->paintFocus(*p, cr); }

void Gq_BigTable::paintEmptyArea(QPainter* p, int cx, int cy, int cw, int ch) {
    table_->paintEmptyArea(*p, QRect(cx, cy, cw, ch));
}

void Gq_BigTable::setDragEnabled(bool dragEnabled) { table_->dragsEnabled = dragEnabled; }

bool Gq_BigTable::isDragEnabled() const { return table_->dragsEnabled; }

void Gq_BigTable::setDragSelectEnabled(bool dragSelect) { table_->dragSelects = dragSelect; }

bool Gq_BigTable::isDragSelectEnabled() const { return table_->dragSelects; }

QDrag* Gq_BigTable::getDragObject() { return nullptr; }

void Gq_BigTable::startDrag() {
    // Nothing is dragged as long as getDragObject() returns null, as it does here.
    if (QDrag* const drag = getDragObject()) drag->exec(Qt::CopyAction | Qt::MoveAction);
}

void Gq_BigTable::contentsDragEnterEvent(QDragEnterEvent* event) { table_->followDrag(*event); }

void Gq_BigTable::contentsDragMoveEvent(QDragMoveEvent* event) { table_->followDrag(*event); }

void Gq_BigTable::contentsDragLeaveEvent(QDragLeaveEvent*) { table_->restoreCurrentAfterDrag(); }

void Gq_BigTable::contentsDropEvent(QDropEvent* event) {
    table_->restoreCurrentAfterDrag();
    // Accepted before the signal, so a directly connected slot can still call ignore() on the
    // event.
    event->accept();
    emit dropped(event);
}

bool Gq_BigTable::event(QEvent* event) {
    // The inner table fills this widget and is what a drag meets first, so the setting has to be
    // passed on to it.
    if (event->type() == QEvent::AcceptDropsChange && table_) table_->setAcceptDrops(acceptDrops());
    return QWidget::event(event);
}

bool Gq_BigTable::eventFilter(QObject* watched, QEvent* event) {
    if (!table_) return false;
    const bool asksForShortcut = event->type() == QEvent::ShortcutOverride;
    const QKeyCombination copy(Qt::ControlModifier, Qt::Key_C);
    if (!asksForShortcut || static_cast<QKeyEvent*>(event)->keyCombination() != copy)
        return table_->filterEditorEvent(watched, *event);
    // Accepting the override keeps a Ctrl+C shortcut elsewhere in the window from taking the key.
    // Without a record in the current row the clipboard gets an empty text.
    QApplication::clipboard()->setText(getText(getCurrentRow(), getCurrentColumn()));
    event->accept();
    return true;
}

// Over the viewport the inner table has answered already.
void Gq_BigTable::contextMenuEvent(QContextMenuEvent* event) {
    // Answers for the header strip, reported as row -1, and only when someone listens; an ignored
    // event goes on to the parent widget.
    event->setAccepted(event->pos().y() <= table_->headerHeight &&
                       isSignalConnected(QMetaMethod::fromSignal(&Gq_BigTable::contextMenuRequested)));
    if (event->isAccepted())
        emit contextMenuRequested(-1, getColumnAt(viewportToContents(event->pos()).x()), event->globalPos());
}
