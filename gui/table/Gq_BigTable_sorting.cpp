/*
 * Sorts the records of a table and keeps the header's sort mark in step. sortColumn leads the way:
 * it remembers the selection as records, since row numbers change, drops a running edit, then
 * sorts or reverses, moves the mark and selects the same records again. fullSort takes the empty
 * rows out first, so that no comparator meets a null record. It then compares texts fetched once
 * for the default comparator, and calls any other one through mergeSort. Slots may delete the
 * table during sortColumn, which therefore watches itself through a QPointer.
 */
#include <QPointer>
#include <algorithm>
#include <typeinfo>

#include "gui/appfw/basics/Gq_OverrideCursor.h"
#include "gui/table/Gq_BigTable.h"
#include "gui/table/detail/Gq_QTable.h"

namespace {

using RowVector = Gq_BigTable::RowVector;
using Text = Port::StringBase<char>;

// Descending swaps the two texts instead of negating the answer, so equal texts come first in
// neither direction and a stable sort keeps their order.
bool comesFirst(const Text& a, const Text& b, Port::StringCompare type, bool ascending) {
    return (ascending ? a.Compare(b, type) : b.Compare(a, type)) < 0;
}

// Stable, and unlike the library's sorts it stays within the records whatever the comparator answers.
void mergeSort(RowVector& records, Gq_BigTableSortComparator& comparator) {
    RowVector merged(records.size());
    // Caps a place at the end: with 5 records and runs of 2, the last merge gets the ranges 4 to 5
    // and 5 to 5.
    const auto at = [&](std::size_t place) { return records.begin() + std::min(place, records.size()); };
    for (std::size_t run = 1; run < records.size(); run *= 2) {
        // std::merge copies each record exactly once whatever the comparator says, so none is lost
        // or doubled.
        for (std::size_t first = 0; first < records.size(); first += 2 * run)
            std::merge(at(first), at(first + run), at(first + run), at(first + 2 * run),
                       merged.begin() + first, std::ref(comparator));
        records.swap(merged);
    }
}

// What the default comparator would do, but each text is fetched once instead of at every comparison.
void sortByTexts(RowVector& records, const Gq_BigTable& table, int column, Port::StringCompare type,
                 bool ascending) {
    std::vector<std::pair<Text, void*>> keyed;
    keyed.reserve(records.size());
    for (void* record : records) keyed.emplace_back(table.getSortText(record, column), record);
    std::stable_sort(keyed.begin(), keyed.end(), [&](const auto& a, const auto& b) {
        return comesFirst(a.first, b.first, type, ascending);
    });
    std::ranges::transform(keyed, records.begin(), &std::pair<Text, void*>::second);
}

}  // namespace

bool Gq_BigTablePortStringSortComparator::operator()(void* rowDataA, void* rowDataB) {
    if (!table_ || column_ < 0) return std::less<>()(rowDataA, rowDataB);
    return comesFirst(table_->getSortText(rowDataA, column_), table_->getSortText(rowDataB, column_), type_,
                      ascending_);
}

Gq_BigTableSortComparator* Gq_BigTable::getSortComparator() const {
    if (!table_->comparator) table_->comparator = std::make_unique<Gq_BigTablePortStringSortComparator>();
    return table_->comparator.get();
}

// Takes ownership. Setting the present comparator again must do nothing, as reset would delete it
// and keep the pointer; null brings the default back at the next use.
void Gq_BigTable::setSortComparator(Gq_BigTableSortComparator* sortComparator) {
    if (sortComparator != table_->comparator.get()) table_->comparator.reset(sortComparator);
}

void Gq_BigTable::fullSort(int col, DataOrder dataOrder) {
    table_->finishEditing(false);
    const Gq_WaitCursor waiting;
    const bool ascending = dataOrder != Descending;
    Gq_BigTableSortComparator& comparator = *getSortComparator();
    comparator.setTableColumnAndDirection(this, col, ascending);

    RowVector records = table_->cells().records().all();
    const std::size_t emptyRows = std::erase(records, nullptr);
    // Asks for the exact type, since a subclass may compare in its own way.
    if (col >= 0 && typeid(comparator) == typeid(Gq_BigTablePortStringSortComparator)) {
        const auto type = static_cast<Gq_BigTablePortStringSortComparator&>(comparator).getCompareType();
        sortByTexts(records, *this, col, type, ascending);
    } else {
        mergeSort(records, comparator);
    }
    // Empty rows go to the top when ascending and to the bottom when descending, just where a
    // reversal would take them.
    records.insert(ascending ? records.begin() : records.end(), emptyRows, nullptr);
    if (std::ssize(records) == getNumRows()) table_->cells().records().assign(std::move(records));
}

void Gq_BigTable::reverseItemOrderSort(int) {
    table_->finishEditing(false);
    gui::RowRecords& records = table_->cells().records();
    records.assign({records.all().rbegin(), records.all().rend()});
}

void Gq_BigTable::sortColumn(int col, bool keepSelection) {
    if (getNumRows() == 0 || !table_->hasColumn(col)) return;
    // The slots of sortAboutToStart may also remove rows or columns, hence the second check after
    // it.
    const QPointer<Gq_BigTable> alive = this;
    emit sortAboutToStart(col);
    if (!alive || getNumRows() == 0 || !table_->hasColumn(col)) return;
    RowVector selected;
    if (keepSelection) getSelectedRows(selected);
    clearSelection();
    if (alive) endEditCell(false);
    if (!alive) return;

    const DataOrder order = col == getCurrentSortColumn() ? getCurrentDataOrder() : NoOrder;
    order == NoOrder ? fullSort(col, Ascending) : reverseItemOrderSort(col);
    // `order` is the one before this sort: none or descending becomes ascending, ascending becomes
    // descending.
    setCurrentSortColumnAndDataOrder(col, reverseDataOrder(order));
    rebuildPointerMap();
    setSelectedRows(selected);
    if (!alive) return;
    updateTable();
    emit sortFinished(col);
}

void Gq_BigTable::setCurrentSortColumnAndDataOrder(int col, DataOrder dataOrder) {
    if (!isTableSortable()) return;
    table_->header().showSortOrder(dataOrder == NoOrder ? -1 : col,
                                   dataOrder == Descending ? Qt::DescendingOrder : Qt::AscendingOrder);
}

int Gq_BigTable::getCurrentSortColumn() const { return table_->header().sortColumn(); }

Gq_BigTable::DataOrder Gq_BigTable::getCurrentDataOrder() const {
    if (!table_->hasColumn(getCurrentSortColumn())) return NoOrder;
    return table_->header().sortOrder() == Qt::AscendingOrder ? Ascending : Descending;
}

Gq_BigTable::DataOrder Gq_BigTable::reverseDataOrder(DataOrder order) {
    return order == NoOrder || order == Descending ? Ascending : Descending;
}

void Gq_BigTable::setTableSortable(bool isSortable) {
    // The mark must go before the flag does, as setCurrentSortColumnAndDataOrder ignores a table
    // that isn't sortable.
    if (!isSortable) setCurrentSortColumnAndDataOrder(-1, NoOrder);
    table_->sortable = isSortable;
}

bool Gq_BigTable::isTableSortable() const { return table_->sortable; }

void Gq_BigTable::setColumnSortable(int col, bool isSortable) {
    if (gui::TableColumn* const column = table_->cells().column(col)) column->sortable = isSortable;
}

bool Gq_BigTable::isColumnSortable(int col) const {
    return table_->hasColumn(col) && table_->cells().column(col)->sortable;
}
