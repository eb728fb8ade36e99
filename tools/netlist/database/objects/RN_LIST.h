#pragma once

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <vector>

#include "platform/Export.h"
#include "tools/netlist/database/Declarations.h"

template <class Element>
class RN_LIST_ITER;

// Pointers, never null, in the order in which they were appended; the list doesn't own them.
//
//     for (RN_CONN* conn : *signal->get_conn_list()) use(conn);
//
// Anything may happen while a loop or an iterator runs: what is removed isn't met any more, what is appended
// is met, and the end of the list's life is the end of the loop.
template <class Element>
class DORVEL_API RN_LIST {
public:
    // The member in which each element of a list remembers where it stands. With one, finding and removing
    // take constant time; without, the list is searched.
    using Place = std::uint32_t Element::*;

    RN_LIST() = default;
    explicit RN_LIST(Place place) : place_(place) {}
    ~RN_LIST() {
        for (auto* iterator = iterators_; iterator; iterator = iterator->other_) iterator->list_ = nullptr;
    }
    RN_LIST(const RN_LIST&) = delete;
    RN_LIST& operator=(const RN_LIST&) = delete;

    std::uint32_t get_count() const { return count_; }
    bool empty() const { return count_ == 0; }
    bool l_find(const Element* element) const { return indexOf(element) < slots_.size(); }

    void l_append(Element* element) {
        if (!element) return;
        if (place_) element->*place_ = static_cast<std::uint32_t>(slots_.size());
        if (slots_.empty()) slots_.reserve(kFirstRoom);
        slots_.push_back(element);
        ++count_;
    }

    // False when it is no member.
    bool l_remove(const Element* element) {
        const std::size_t index = indexOf(element);
        if (index >= slots_.size()) return false;
        slots_[index] = nullptr;
        --count_;
        while (leadingGaps_ < slots_.size() && !slots_[leadingGaps_]) ++leadingGaps_;
        if (!iterators_ && slots_.size() > 2 * std::size_t{count_}) closeGaps();
        return true;
    }

    // The first element that passes the test, or null.
    template <class Test>
    Element* find_if(Test test) const {
        for (Element* const element : *this) {
            if (test(element)) return element;
        }
        return nullptr;
    }
    Element* first() const { return *begin(); }

    // A copy of the list as it is now.
    std::vector<Element*> elements() const {
        std::vector<Element*> all;
        all.reserve(count_);
        std::ranges::remove_copy(slots_, std::back_inserter(all), nullptr);
        return all;
    }

    class Loop {
    public:
        explicit Loop(const RN_LIST* list) : iterator_(list), current_(iterator_.l_next()) {}
        Element* operator*() const { return current_; }
        void operator++() { current_ = iterator_.l_next(); }
        bool operator==(std::default_sentinel_t) const { return !current_; }

    private:
        RN_LIST_ITER<Element> iterator_;
        Element* current_;
    };
    Loop begin() const { return Loop(this); }
    std::default_sentinel_t end() const { return {}; }

private:
    friend class RN_LIST_ITER<Element>;
    static constexpr std::size_t kFirstRoom = 3;  // what the smallest allocation holds anyway

    std::size_t indexOf(const Element* element) const {
        if (!element) return slots_.size();
        if (!place_) return static_cast<std::size_t>(std::ranges::find(slots_, element) - slots_.begin());
        const std::size_t index = element->*place_;
        return index < slots_.size() && slots_[index] == element ? index : slots_.size();
    }

    void closeGaps() {
        std::erase(slots_, nullptr);
        leadingGaps_ = 0;
        if (!place_) return;
        for (std::uint32_t index = 0; index < slots_.size(); ++index) slots_[index]->*place_ = index;
    }

    std::vector<Element*> slots_;  // null where an element was removed
    Place place_ = nullptr;
    mutable RN_LIST_ITER<Element>* iterators_ = nullptr;  // the latest of those that run
    std::uint32_t count_ = 0;
    std::uint32_t leadingGaps_ = 0;  // so that taking the first element again and again doesn't cross them
};

template <class Element>
class DORVEL_API RN_LIST_ITER {
public:
    explicit RN_LIST_ITER(const RN_LIST<Element>* list) : list_(list), other_(list->iterators_) {
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdangling-pointer"  // g++ doesn't see that the destructor undoes it
        list->iterators_ = this;
#pragma GCC diagnostic pop
    }
    ~RN_LIST_ITER() {
        if (!list_) return;
        RN_LIST_ITER** link = &list_->iterators_;
        while (*link != this) link = &(*link)->other_;
        *link = other_;
    }
    RN_LIST_ITER(const RN_LIST_ITER&) = delete;
    RN_LIST_ITER& operator=(const RN_LIST_ITER&) = delete;

    // Null at the end.
    Element* l_next() {
        if (!list_) return nullptr;
        index_ = std::max<std::size_t>(index_, list_->leadingGaps_);
        while (index_ < list_->slots_.size()) {
            if (Element* const element = list_->slots_[index_++]) return element;
        }
        return nullptr;
    }
    void reset() { index_ = 0; }

private:
    friend class RN_LIST<Element>;

    const RN_LIST<Element>* list_;  // null when it has gone
    RN_LIST_ITER* other_;           // the one before this on the same list
    std::size_t index_ = 0;
};

using BLIST_RN_BLOCK = RN_LIST<RN_BLOCK>;
using BLIST_RN_CONN = RN_LIST<RN_CONN>;
using BLIST_RN_NETWORK = RN_LIST<RN_NETWORK>;
using BLIST_RN_SIGNAL = RN_LIST<RN_SIGNAL>;
using BLIST_ITER_RN_BLOCK = RN_LIST_ITER<RN_BLOCK>;
using BLIST_ITER_RN_CONN = RN_LIST_ITER<RN_CONN>;
using BLIST_ITER_RN_NETWORK = RN_LIST_ITER<RN_NETWORK>;
using BLIST_ITER_RN_SIGNAL = RN_LIST_ITER<RN_SIGNAL>;
using BLISTS_ITER_RN_SIGNAL = RN_LIST_ITER<RN_SIGNAL>;
