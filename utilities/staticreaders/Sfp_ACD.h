#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <set>
#include <string_view>
#include <utility>

#include "foundation/portability/text/Port_String.h"

// The entries of a keyed data file.
namespace Sfp_ACD {

using Text = Port::StringBase<char>;
using Entry = std::pair<Text, Text>;  // key and value

struct Record {
    Entry entry;
    std::int32_t weight;  // length of the search key that selected the block, 0 for entries added later
};

struct ByKey {
    using is_transparent = void;

    static std::string_view key(const Record& record) { return record.entry.first; }
    static std::string_view key(std::string_view key) { return key; }
    bool operator()(const auto& a, const auto& b) const { return key(a) < key(b); }
};
using Table = std::set<Record, ByKey>;

// Goes through the entries in the order of the bytes of their keys.
class Iterator {
public:
    using iterator_category = std::bidirectional_iterator_tag;
    using value_type = Entry;
    using difference_type = std::ptrdiff_t;
    using pointer = const Entry*;
    using reference = const Entry&;

    Iterator() = default;
    explicit Iterator(Table::const_iterator place) : place_(place) {}

    reference operator*() const { return place_->entry; }
    pointer operator->() const { return &place_->entry; }
    Iterator& operator++() { return ++place_, *this; }
    Iterator operator++(int) { return Iterator(place_++); }
    Iterator& operator--() { return --place_, *this; }
    Iterator operator--(int) { return Iterator(place_--); }
    bool operator==(const Iterator&) const = default;

private:
    Table::const_iterator place_;
};

}  // namespace Sfp_ACD
