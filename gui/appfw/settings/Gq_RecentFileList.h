#pragma once

#include <QStringList>
#include <cstddef>

#include "platform/Export.h"

// The files that the user has worked on, the most recent first and each once. Names are kept absolute and
// without "." and "..", so that one file has one entry however it is written.
class DORVEL_API Gq_RecentFileList {
public:
    using const_iterator = QStringList::const_iterator;

    explicit Gq_RecentFileList(std::size_t capacity = 4) : capacity_(capacity) {}

    std::size_t size() const { return static_cast<std::size_t>(entries_.size()); }
    std::size_t capacity() const { return capacity_; }
    // Drops the oldest entries that have no room.
    void set_capacity(std::size_t capacity);
    void setCapacity(std::size_t capacity) { set_capacity(capacity); }
    void clear() { entries_.clear(); }

    // A full list drops the entry at its other end.
    void push_front(const QString& fileName);
    void pushFront(const QString& fileName) { push_front(fileName); }
    void push_back(const QString& fileName);
    void pushBack(const QString& fileName) { push_back(fileName); }
    void remove(const QString& fileName) { entries_.removeOne(canonicalName(fileName)); }
    bool contains(const QString& fileName) const { return entries_.contains(canonicalName(fileName)); }

    const_iterator begin() const { return entries_.begin(); }
    const_iterator end() const { return entries_.end(); }
    // end() when there is no such entry.
    const_iterator at(std::size_t index) const {
        return index < size() ? begin() + static_cast<qsizetype>(index) : end();
    }

private:
    static QString canonicalName(const QString& fileName);

    QStringList entries_;
    std::size_t capacity_;
};
