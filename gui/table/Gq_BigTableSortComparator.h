#pragma once

#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

class Gq_BigTable;

// Orders the records of a Gq_BigTable. It is never asked about a null record, and must not change the table.
class DORVEL_API Gq_BigTableSortComparator {
public:
    Gq_BigTableSortComparator() = default;
    Gq_BigTableSortComparator(const Gq_BigTableSortComparator&) = default;
    Gq_BigTableSortComparator& operator=(const Gq_BigTableSortComparator&) = default;
    virtual ~Gq_BigTableSortComparator() = default;

    // The table calls this before every sort.
    void setTableColumnAndDirection(Gq_BigTable* table, int col, bool ascending) {
        table_ = table;
        column_ = col;
        ascending_ = ascending;
    }

    // True when the first record belongs above the second, in the direction that was set. Answers that
    // contradict each other give some order of the same records.
    virtual bool operator()(void* rowDataA, void* rowDataB) = 0;

protected:
    Gq_BigTable* table_ = nullptr;
    int column_ = -1;
    bool ascending_ = true;
};

// The default: compares Gq_BigTable::getSortText; without a table or column, the records' addresses.
class DORVEL_API Gq_BigTablePortStringSortComparator : public Gq_BigTableSortComparator {
public:
    using CompareType = Port::StringCompare;

    Gq_BigTablePortStringSortComparator() = default;
    explicit Gq_BigTablePortStringSortComparator(CompareType type) : type_(type) {}

    CompareType getCompareType() const { return type_; }
    void setCompareType(CompareType type) { type_ = type; }

    bool operator()(void* rowDataA, void* rowDataB) override;

private:
    CompareType type_ = CompareType::NaturalIgnoreCase;
};
