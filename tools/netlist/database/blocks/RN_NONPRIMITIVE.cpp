/*
 * Creates, adds, removes and reorders the pins of a block. Changes of index go through
 * rearrange(), which takes one new index for each old one and updates connections and pin
 * references as it moves the pins. Its callers decide first whether the change is allowed, so a
 * refused call leaves the pins as they were.
 */
#include "tools/netlist/database/blocks/RN_NONPRIMITIVE.h"

#include <numeric>

#include "tools/netlist/database/NetDb.h"
#include "tools/netlist/database/detail/PinReferences.h"
#include "tools/netlist/database/detail/PinsByName.h"

using namespace netlist;

namespace {

// The new indexes of `count` pins when only some of them stay.
template <class Stays>
std::vector<std::uint16_t> closingUp(std::uint16_t count, Stays stays) {
    // If pin 1 of four leaves, the answer is 0, RN_NO_PIN, 1, 2: the others keep their order and
    // close the gap.
    std::vector<std::uint16_t> newIndexes;
    std::uint16_t next = 0;
    for (std::uint16_t index = 0; index < count; ++index)
        newIndexes.push_back(stays(index) ? next++ : RN_NO_PIN);
    return newIndexes;
}

}  // namespace

RN_NONPRIMITIVE::RN_NONPRIMITIVE(const RN_NONPRIMITIVE* source, bool withProperties) {
    pins_.reserve(source->pins_.size());
    for (const auto& original : source->pins_) {
        pins_.emplace_back(new RN_PIN(original->name(), original->get_type()));
        if (withProperties) pins_.back()->copy_properties(original->get_properties(), true);
    }
}

bool RN_NONPRIMITIVE::create_pins(std::uint16_t count) {
    return expect(pins_.empty(), RN_BAD_BLOCK) && expand_pins(count);
}

bool RN_NONPRIMITIVE::expand_pins(std::uint16_t count) {
    if (!expect(count >= pins_.size(), RN_BAD_BLOCK)) return false;
    while (pins_.size() < count) pins_.push_back(std::make_unique<RN_PIN>());
    return true;
}

void RN_NONPRIMITIVE::set_pin(std::uint16_t index, const char* name, RN_PIN_TYPE type) {
    if (!expect(index < pins_.size(), RN_BAD_BLOCK)) return;
    pins_[index]->set_name(name);
    pins_[index]->set_type(type);
}

std::uint16_t RN_NONPRIMITIVE::add_pin(RN_PIN_TYPE type, const char* name, bool at_front) {
    const std::uint16_t last = get_pin_count();
    // The last index is 65534, because RN_NO_PIN must not be an index itself.
    if (!expect(last < RN_NO_PIN, RN_BAD_BLOCK)) return RN_NO_PIN;
    pins_.emplace_back(new RN_PIN(name, type));
    if (!at_front) return last;
    // With three pins before, the list becomes 1, 2, 3, 0: the new pin at the end goes to the
    // front, and the others move up by one.
    std::vector<std::uint16_t> newIndexes(pins_.size());
    std::iota(newIndexes.begin(), newIndexes.end(), 1);
    newIndexes.back() = 0;
    rearrange(newIndexes);
    return 0;
}

bool RN_NONPRIMITIVE::remove_pin(std::uint16_t index) {
    const RN_PIN* const pin = get_pin(index);
    if (!expect(pin && !(pin->get_parent_signal() && pin->get_child_signal()), RN_BAD_PIN)) return false;
    rearrange(closingUp(get_pin_count(), [&](std::uint16_t other) { return other != index; }));
    return true;
}

bool RN_NONPRIMITIVE::remove_pin(const char* name, bool case_sensitive) {
    const std::uint16_t index = PinsByName(*get_block(), case_sensitive).find(name);
    // An unknown name answers false without a status from here.
    return index != RN_NO_PIN && remove_pin(index);
}

std::uint16_t RN_NONPRIMITIVE::remove_unused_pins() {
    const std::uint16_t before = get_pin_count();
    // A pin that has a signal only on the inside goes too, and disconnect() detaches it.
    rearrange(closingUp(before, [&](std::uint16_t index) { return pins_[index]->get_parent_signal(); }));
    return before - get_pin_count();
}

bool RN_NONPRIMITIVE::reorder_pins(const RN_BLOCK* reference) {
    if (!reference || reference->get_pin_count() != get_pin_count()) return false;
    const PinsByName wanted(*reference, false);
    std::vector<std::uint16_t> newIndexes;
    std::vector<bool> taken(pins_.size());
    for (const auto& pin : pins_) {
        const std::uint16_t index = wanted.find(pin->get_name());
        // Two pins of the same name would find the same index. As the counts are equal and no
        // index is taken twice, each index is used once, which rearrange() needs.
        if (index == RN_NO_PIN || taken[index]) return false;
        taken[index] = true;
        newIndexes.push_back(index);
    }
    rearrange(newIndexes);
    return true;
}

// No network splits: such a pin has a signal on one side at most.
void RN_NONPRIMITIVE::disconnect(std::uint16_t index) {
    RN_PIN& pin = *pins_[index];
    if (RN_BASEPHYSBLOCK* const physical = get_block()->as_physical(); physical && pin.get_map_signal()) {
        physical->delete_map_signal(index);
    }
    for (const auto side : {RN_PIN::Outside, RN_PIN::Inside, RN_PIN::Mapping}) pin.detach(side);
}

void RN_NONPRIMITIVE::rearrange(const std::vector<std::uint16_t>& newIndexes) {
    Pins arranged(pins_.size() - static_cast<std::size_t>(std::ranges::count(newIndexes, RN_NO_PIN)));
    for (std::uint16_t index = 0; index < pins_.size(); ++index) {
        if (newIndexes[index] == RN_NO_PIN) {
            // The pin is still at its old index in pins_ here, and that index is what
            // delete_map_signal() is given.
            disconnect(index);
            continue;
        }
        // Connections record the index of their pin, so they have to follow it; a side without a
        // connection has a null `conn`.
        for (const RN_PIN::Tie& tie : pins_[index]->ties_) {
            if (tie.conn) tie.conn->index_ = newIndexes[index];
        }
        followPins(pins_[index]->properties(), newIndexes);
        arranged[newIndexes[index]] = std::move(pins_[index]);
    }
    // The removed pins were not moved over, so they are destroyed with the old vector.
    pins_ = std::move(arranged);
}

bool RN_NONPRIMITIVE::check() const {
    const auto isMissing = [](const auto& pin) { return !pin; };
    // A gap in the indexes given to rearrange() would leave such an empty place.
    return expect(std::ranges::none_of(pins_, isMissing), RN_NONPRIMITIVE_CHECK_FAILED);
}
