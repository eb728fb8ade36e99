#pragma once

namespace Gq {

// Names one cell of a Gq_IAbstractItemModel. It has nothing to do with Qt's class of the same name, so
// always write the qualifier.
class QModelIndex {
public:
    enum SpecialValue { Null };

    // The invalid index.
    constexpr QModelIndex(SpecialValue = Null) {}
    constexpr QModelIndex(int row, int column, void* data) : row_(row), column_(column), data_(data) {}

    constexpr int row() const { return row_; }
    constexpr int column() const { return column_; }
    // Whatever the model chose; the toolkit only compares it.
    constexpr void* data() const { return data_; }
    constexpr bool isValid() const { return row_ >= 0 && column_ >= 0; }

    constexpr bool operator==(const QModelIndex&) const = default;

private:
    int row_ = -1;
    int column_ = -1;
    void* data_ = nullptr;
};

}  // namespace Gq
