#pragma once

#include <unordered_map>
#include <vector>

namespace gui {

// The caller's record of every row, and the way back from a record to its row.
class RowRecords {
public:
    int count() const { return static_cast<int>(records_.size()); }
    const std::vector<void*>& all() const { return records_; }
    // Null outside the table.
    void* at(int row) const { return row >= 0 && row < count() ? records_[row] : nullptr; }
    // The last row that has the record; -1 when none has, and for null.
    int rowOf(void* record) const;

    void set(int row, void* record);
    void assign(std::vector<void*> records);
    void resize(int rows);
    void forgetLookup() { lookup_ = {}; }

private:
    struct Lookup {
        std::unordered_map<void*, int> rows;
        bool isBuilt = false;
        bool hasRepeats = false;
    };

    std::vector<void*> records_;
    mutable Lookup lookup_;
};

}  // namespace gui
