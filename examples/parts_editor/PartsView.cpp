/*
 * Shows a parts list as a tree of groups beside a table of the parts in the chosen group. The
 * table's rows are pointers to the document's own parts. An edit in a cell doesn't write to the
 * part itself: it hands the list a changed copy, and the list's change messages reach the view,
 * which refreshes counts and cells or builds the tree anew. Building it anew selects a group
 * again, and so fills the table too. A cell still being edited is ended before its rows are
 * replaced.
 */
#include "examples/parts_editor/PartsView.h"

#include <QApplication>
#include <QBoxLayout>
#include <QClipboard>
#include <QLineEdit>
#include <QRegularExpressionValidator>
#include <QScrollBar>
#include <QSet>

#include "gui/docview/Gq_MvMainFrame.h"
#include "gui/listview/Gq_ListViewItemIterator.h"

namespace {

constexpr int kGroupColumnWidth = 164;
constexpr int kNameColumnWidth = 140;
// Of the whole table: below it the names would get less than their width.
constexpr int kRoomyWidth = 400;

Part& partOf(void* record) { return *static_cast<Part*>(record); }

QStringList standardKinds() { return {"Capacitor", "Connector", "IC", "Resistor"}; }

}  // namespace

PartsTable::PartsTable(PartsList& list, QWidget* parent) : Gq_BigTable(parent), list_(list) {
    setNumColumns(ColumnCount);
    // The loop below uses the index as the column number, so the entries must stand in the order
    // of the Column enum.
    const std::pair<QString, int> columns[] = {{QObject::tr("Name"), kNameColumnWidth},
                                               {QObject::tr("Count"), 66},
                                               {QObject::tr("Fitted"), 66},
                                               {QObject::tr("Kind"), 104}};
    for (int col = 0; col < ColumnCount; ++col) {
        setColumnLabel(col, columns[col].first);
        setColumnWidth(col, columns[col].second);
    }
    getColumnItem(Count)->setDrawTextFlags(Qt::AlignRight | Qt::AlignVCenter);
    setColumnItem(Fitted, new Gq_BigTableCheckColumnItem(this));
    setColumnItem(Kind, new Gq_BigTableComboColumnItem(this, standardKinds(), false, true));
    setSingleClickEditMode(true);

    // A tick or a choice counts at once, not only when the cell is left.
    connect(this, &Gq_BigTable::valueChanged, this, [this] { endEditCell(true); });
    connect(this, &Gq_BigTable::clicked, this, [this](int, int col) {
        if (col == Fitted) endEditCell(true);
    });
    // Sorting would drop what is being typed, and saving would leave it out.
    connect(this, &Gq_BigTable::sortAboutToStart, this, [this] { endEditCell(true); });
    connect(&list, &PartsList::aboutToSave, this, [this] { endEditCell(true); });
}

// A stretchable column takes what the others leave, which in a narrow window is next to nothing.
void PartsTable::resizeEvent(QResizeEvent* event) {
    Gq_BigTable::resizeEvent(event);
    // The other columns take 66 + 66 + 104 = 236, so from a width of 400 up the stretched name has
    // about 164, more than its fixed 140. Below that the fixed width is set again, since
    // stretching may have left another.
    setColumnStretchable(Name, width() >= kRoomyWidth);
    if (!isColumnStretchable(Name)) setColumnWidth(Name, kNameColumnWidth);
}

void PartsTable::showGroup(const QString& path) {
    endEditCell(true);
    RowVector rows;
    for (Part* part : list_.parts())
        if (part->isIn(path)) rows.push_back(part);

    // Read before the rows change and put back afterwards, so that the choice survives the new
    // rows. Without an order the parts stay as the document lists them.
    const int sorted = getCurrentSortColumn();
    const DataOrder order = getCurrentDataOrder();
    setRowVector(rows);
    if (order != NoOrder) fullSort(sorted, order);
    setCurrentSortColumnAndDataOrder(sorted, order);
}

QString PartsTable::getText(void* record, int col) const {
    const Part& part = partOf(record);
    if (col == Name) return part.name;
    if (col == Count) return QString::number(part.count);
    return col == Kind ? part.kind : QString();
}

Port::StringBase<char> PartsTable::getSortText(void* record, int col) const {
    if (col == Fitted) return partOf(record).fitted ? "yes" : "no";
    return Gq_BigTable::getSortText(record, col);
}

QVariant PartsTable::getAuxiliaryData(void* record, int, const QString& auxName) const {
    if (auxName == Gq_BigTableCheckColumnItem::getCheckValueAuxName()) return partOf(record).fitted;
    if (auxName != Gq_BigTableComboColumnItem::getComboBoxValuesAuxName()) return {};
    // A kind that only this file knows must not get lost by a click.
    QStringList kinds = standardKinds();
    // A part of the kind Fuse is offered five entries, the four standard ones and then Fuse; a
    // part of the kind IC just the four.
    if (!kinds.contains(partOf(record).kind)) kinds << partOf(record).kind;
    return kinds;
}

void PartsTable::setText(void* record, int col, const QString& text) {
    Part values = partOf(record);
    bool isNumber = false;
    const int count = text.toInt(&isNumber);
    if (col == Name) values.name = QString(text).replace('\t', ' ').replace('\n', ' ');
    // The validator in createEditor lets an empty field and far too many digits through. toInt
    // refuses both, 99999999999 for instance, and the old count stays.
    if (col == Count && isNumber && count >= 0) values.count = count;
    if (col == Kind) values.kind = text;
    list_.change(partOf(record), values);
}

void PartsTable::setAuxiliaryData(void* record, int, const QString&, const QVariant& variant) {
    Part values = partOf(record);
    values.fitted = variant.toBool();
    list_.change(partOf(record), values);
}

// What is being typed makes the document modified already: Save is enabled, and closing asks.
QWidget* PartsTable::createEditor(int row, int col, bool initFromCell) const {
    QWidget* const editor = Gq_BigTable::createEditor(row, col, initFromCell);
    if (auto* const lineEdit = qobject_cast<QLineEdit*>(editor)) {
        lineEdit->selectAll();
        if (col == Count)
            lineEdit->setValidator(new QRegularExpressionValidator(QRegularExpression("[0-9]*"), lineEdit));
        // Qt sends textEdited only for the user's typing and not for setText, so filling the
        // editor from the cell doesn't mark the list as modified.
        connect(lineEdit, &QLineEdit::textEdited, &list_, [&list = list_] { list.setModified(true); });
    }
    return editor;
}

PartsView::PartsView(PartsList& list, Gq_MvViewFrame* frame) : Gq_MvView(&list, frame), list_(list) {
    auto* const layout = new QHBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(&splitter_);
    splitter_.setSizes({264, 420});
    splitter_.setStretchFactor(1, 1);
    setFocusProxy(&table_);
    connect(&table_, &Gq_BigTable::selectionChanged, &Gq_MvMainFrame::requestCmdWidgetUpdate);

    groups_.setRootIsDecorated(false);
    groups_.setItemMargin(3);  // room for the colours
    groups_.setDefaultRenameAction(Gq_ListView::Accept);
    connect(&list, &PartsList::aboutToSave, this, [this] {
        if (groups_.isRenaming()) groups_.currentItem()->setText(GroupTree::Name);
    });
    connect(&groups_, qOverload<Gq_ListViewItem*>(&Gq_ListView::selectionChanged), this,
            [this](Gq_ListViewItem* item) {
                // Remembered for later, since addPart adds to this group and onModelChanged
                // selects it again after the tree has been rebuilt.
                chosenPath_ = GroupTree::pathOf(item->index());
                table_.showGroup(chosenPath_);
            });
}

void PartsView::onInitialUpdate() {
    showGroups({});
    setFocus();
}

// A list view reads the shape of its model only when that is bound, and then forgets how it was arranged.
void PartsView::showGroups(const QString& chosenPath) {
    table_.endEditCell(true);
    const int nameWidth = groups_.model() ? groups_.columnWidth(GroupTree::Name) : kGroupColumnWidth;
    const int scrolled = groups_.verticalScrollBar()->value();
    // Keeps the closed groups and not the open ones, so that a group that is new or has a new path
    // appears open.
    QSet<QString> closed;
    for (Gq_ListViewItemIterator item(&groups_, Gq_ListViewItemIterator::Expandable); *item; ++item)
        if (!(*item)->isOpen()) closed << GroupTree::pathOf((*item)->index());

    // The view lets go of the model before readGroups changes it, and so holds no items for groups
    // that are gone.
    groups_.setModel(nullptr);
    tree_.readGroups(list_);
    groups_.setModel(&tree_);
    groups_.setColumnWidth(GroupTree::Name, nameWidth);
    groups_.setShowSortIndicator(true);
    groups_.setResizeMode(Gq_ListView::LastColumn);

    // Stays the choice when no item has the wanted path, for instance because its group is gone.
    Gq_ListViewItem* chosen = groups_.firstChild();
    for (Gq_ListViewItemIterator item(&groups_); *item; ++item) {
        const QString path = GroupTree::pathOf((*item)->index());
        groups_.setOpen(*item, !closed.contains(path));
        if (path == chosenPath) chosen = *item;
    }
    groups_.setContentsPos(0, scrolled);
    // Sets off the selectionChanged handler, which stores the path and fills the table; showGroups
    // does neither itself.
    groups_.setSelected(chosen, true);
    if (isVisible() && !chosenPath.isEmpty()) groups_.ensureItemVisible(chosen);
}

void PartsView::onModelChanged(Gq_MvModelChange* modelChange) {
    const auto* change = dynamic_cast<PartsChange*>(modelChange);
    if (!change || !groups_.model()) return;
    if (change->kind == PartsChange::Values) {
        tree_.countParts();
        groups_.triggerUpdate();
        table_.updateTable();
        return;
    }
    // Follows a group that gets another path: if A becomes B, the chosen A/C turns into B/C. The
    // slashes added on both sides keep a group AB out of it, since AB/ doesn't start with A/.
    QString path = chosenPath_;
    if (!change->oldGroup.isEmpty() && (path + '/').startsWith(change->oldGroup + '/'))
        path.replace(0, change->oldGroup.size(), change->newGroup);
    showGroups(path);
}

void PartsView::defineCmdTargets() {
    defineCmdHandler(kAddPartCommand, SLOT(addPart()));
    defineCmdHandler(editCopyName(), SLOT(copyParts()));
    defineCmdUpdater(editCopyName(), SLOT(enableWithSelection(Gq_MvCmdWidget*)));
    defineCmdHandler(editDeleteName(), SLOT(deleteParts()));
    defineCmdUpdater(editDeleteName(), SLOT(enableWithSelection(Gq_MvCmdWidget*)));
    defineCmdHandler(editSelectAllName(), SLOT(selectAllParts()));
    defineCmdUpdater(editSelectAllName(), SLOT(enableWithParts(Gq_MvCmdWidget*)));
}

std::vector<void*> PartsView::selectedParts() const {
    std::vector<void*> parts;
    for (int row = 0; row < table_.getNumRows(); ++row)
        if (table_.isRowSelected(row)) parts.push_back(table_.getRowData(row));
    return parts;
}

void PartsView::addPart() {
    // Relies on the list announcing the new part before add returns: only then has showGroup given
    // it a row that getRow can find. Sorting may have put that row anywhere.
    const int row = table_.getRow(list_.add(chosenPath_));
    table_.setCurrentCell(row, PartsTable::Name);
    table_.beginEditCell(row, PartsTable::Name, true);
}

void PartsView::copyParts() {
    QString text;
    for (void* record : selectedParts()) text += partOf(record).line();
    QApplication::clipboard()->setText(text);
}

void PartsView::deleteParts() {
    // Drops what is being typed instead of storing it, as the cell may belong to a part that is
    // about to go.
    table_.endEditCell(false);
    const std::vector<void*> parts = selectedParts();
    if (parts.empty()) return;
    // Taken before the removal, so that the current cell stays in place: after rows 2 and 3 are
    // deleted, row 2 holds the former row 4. Without a current column the first is used.
    const int row = table_.getRow(parts.front()), col = std::max(table_.getCurrentColumn(), 0);
    list_.remove(parts);
    table_.setCurrentCell(row, col);
}

void PartsView::selectAllParts() {
    table_.clearSelection();
    table_.selectColumn(PartsTable::Name);
}

void PartsView::enableWithSelection(Gq_MvCmdWidget* widget) {
    widget->setEnabled(table_.getNumSelectedCellRanges() > 0);
}

void PartsView::enableWithParts(Gq_MvCmdWidget* widget) { widget->setEnabled(table_.getNumRows() > 0); }
