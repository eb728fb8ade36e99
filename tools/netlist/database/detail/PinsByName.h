#pragma once

#include <map>

#include "foundation/portability/text/UT_STR.h"
#include "tools/netlist/database/blocks/RN_BLOCK.h"
#include "tools/netlist/database/blocks/RN_PIN.h"

namespace netlist {

inline int compareNames(const char* a, const char* b, bool caseSensitive) {
    return caseSensitive ? UT_STR::Compare(a, b) : UT_STR::ICompare(a, b);
}

// Finds pins by their names; a missing name counts as the empty text.
class PinsByName {
public:
    explicit PinsByName(bool caseSensitive) : indexes_(Order{caseSensitive}) {}
    PinsByName(const RN_BLOCK& block, bool caseSensitive) : PinsByName(caseSensitive) {
        for (std::uint16_t index = 0; index < block.get_pin_count(); ++index) {
            add(block.get_pin(index)->get_name(), index);
        }
    }

    // False when an earlier pin has the name; that one keeps it.
    bool add(const char* name, std::uint16_t index) { return indexes_.emplace(name, index).second; }

    // RN_NO_PIN when there is none.
    std::uint16_t find(const char* name) const {
        const auto found = indexes_.find(name);
        return found == indexes_.end() ? RN_NO_PIN : found->second;
    }

private:
    struct Order {
        bool caseSensitive;
        bool operator()(const char* a, const char* b) const { return compareNames(a, b, caseSensitive) < 0; }
    };
    std::map<const char*, std::uint16_t, Order> indexes_;
};

}  // namespace netlist
