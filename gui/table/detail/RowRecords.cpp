/*
 * Answers which row holds a record through a hash map that is built at the first question, dropped
 * by assign and resize, and patched in place by set while no record stands in two rows.
 */
#include "gui/table/detail/RowRecords.h"

#include <utility>

namespace gui {

int RowRecords::rowOf(void* record) const {
    if (!std::exchange(lookup_.isBuilt, true)) {
        lookup_.rows.reserve(records_.size());
        // Rows are entered upwards, so the last of equal records wins: for a, b, a the row of a is
        // 2.
        for (int row = 0; row < count(); ++row)
            if (records_[row] && !lookup_.rows.insert_or_assign(records_[row], row).second)
                lookup_.hasRepeats = true;
    }
    const auto found = lookup_.rows.find(record);
    return found == lookup_.rows.end() ? -1 : found->second;
}

void RowRecords::set(int row, void* record) {
    if (row < 0 || row >= count()) return;
    void* const old = std::exchange(records_[row], record);
    if (!lookup_.isBuilt) return;
    // Where a record stands in several rows, only a new look at all of them finds its last.
    lookup_.rows.erase(old);
    if (lookup_.hasRepeats || (record && !lookup_.rows.emplace(record, row).second)) forgetLookup();
}

void RowRecords::assign(std::vector<void*> records) {
    records_ = std::move(records);
    forgetLookup();
}

void RowRecords::resize(int rows) {
    records_.resize(rows);
    forgetLookup();
}

}  // namespace gui
