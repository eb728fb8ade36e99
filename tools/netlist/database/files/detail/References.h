#pragma once

#include <deque>
#include <map>
#include <variant>

#include "tools/netlist/database/files/detail/FileInput.h"
#include "tools/netlist/database/objects/Name.h"

struct RN_LIBLINK;

namespace netlist {

using Reference = std::uint32_t;

// What the numbers of a file stand for. A number that stands for two things, for nothing or for something of
// another kind than is asked for throws DamagedFile.
class References {
public:
    explicit References(const FileInput& input) : input_(input) {}

    template <class Thing>
    void add(Reference number, Thing thing) {
        require(number != 0);
        Entry& entry = placeFor(number);
        require(std::holds_alternative<std::monostate>(entry) || entry == Entry(thing));
        entry = std::move(thing);
    }

    // Null, or no name, for the number 0.
    template <class Thing>
    Thing find(Reference number) {
        if (number == 0) return Thing();
        const Thing* const thing = std::get_if<Thing>(entryOf(number));
        require(thing);
        return *thing;
    }

    // The number stays taken, but nothing may refer to it any more.
    void close(Reference number) { *entryOf(number) = Closed(); }

private:
    struct Closed {
        bool operator==(const Closed&) const = default;
    };
    using Entry = std::variant<std::monostate, Closed, Name, RN_BLOCK*, RN_NETWORK*, RN_SIGNAL*,
                               RN_MAPSIGNAL*, RN_LIBLINK*>;

    Entry* entryOf(Reference number) {
        if (number < counted_.size() && !std::holds_alternative<std::monostate>(counted_[number])) {
            return &counted_[number];
        }
        const auto found = others_.find(number);
        return found == others_.end() ? nullptr : &found->second;
    }

    // Writers count up, so a number is no greater than the count of numbers before it. Old ones used any.
    Entry& placeFor(Reference number) {
        if (Entry* const known = entryOf(number)) return *known;
        if (number > input_.consumed() / sizeof(Reference)) return others_[number];
        if (number >= counted_.size()) counted_.resize(std::size_t{number} + 1);
        return counted_[number];
    }

    const FileInput& input_;
    std::deque<Entry> counted_;  // which grows without a second copy of itself
    std::map<Reference, Entry> others_;
};

}  // namespace netlist
