// Rnl_Util: setting and collecting properties, and adding up delays.
#include <algorithm>
#include <limits>

#include "foundation/portability/text/UT_STR.h"
#include "tools/netlist/utilities/Rnl_Util.h"
#include "tools/netlist/utilities/detail/Arguments.h"
#include "utilities/text/UT_TIMESTAMP.h"

using namespace netlist;

namespace {

// Shared by the int, timing and pin reference forms of replace_prop.
constexpr char kNoInteger[] = "property %s is not integer type\n";

// The latest first.
constexpr std::pair<const char*, Rnl_Util::RNL_STATUS> kStages[] = {
    {"ANNO_TIMESTAMP", Rnl_Util::RNL_ANNOTATED},
    {"MAP_TIMESTAMP", Rnl_Util::RNL_MAPPED},
    {"BUILD_TIMESTAMP", Rnl_Util::RNL_BUILT},
};

// Sets one bit for each argument, so kinds(1, 3) is 2 | 8 = 10. It needs at least one argument,
// and each must be less than the number of bits in an unsigned.
constexpr unsigned kinds(auto... each) { return ((1U << each) | ...); }

// The kinds of pin that have an internal delay on one type of primitive.
struct InternalDelays {
    RN_PRIMITIVE_TYPE type;
    unsigned kinds;  // a bit for each
};

// One row for a type, since the search stops at the first that fits. A type without a row has no
// such pins.
constexpr InternalDelays kInternalDelays[] = {
    {RN_PRIM_FF, kinds(RN_KIND_CLK, RN_KIND_RST, RN_KIND_SET)},
    {RN_PRIM_SFF, kinds(RN_KIND_CLK, RN_KIND_RST, RN_KIND_SET)},
    {RN_PRIM_LATCH, kinds(RN_KIND_IN, RN_KIND_CE, RN_KIND_CLK, RN_KIND_RST, RN_KIND_SET)},
    {RN_PRIM_RAM, kinds(RN_KIND_IN, RN_KIND_CLK, RN_KIND_ADR)},
    {RN_PRIM_RAMS, kinds(RN_KIND_CLK, RN_KIND_ADR)},
    {RN_PRIM_RAMD, kinds(RN_KIND_CLK, RN_KIND_RADR)},
};

// Changes a property in place, so pointers to it stay good, and creates one only when there is
// none. When the value is refused there is a warning, and the existing property is returned all
// the same.
template <class Value>
RN_PROPERTY* setOrCreate(RN_OBJECT& object, RN_PROPERTY* existing, const char* name, const Value& value,
                         const char* complaint) {
    if (!existing) return object.create_prop(name, value);
    if (!existing->set_data(value)) PORT_MESSAGE(kApplication).issueWarning(complaint, name);
    return existing;
}

bool isExactlyNamed(const RN_PROPERTY& property, const char* name) {
    return UT_STR::Compare(property.get_name(), name) == 0;
}

// Finds the first property with this name whose value has the type Value and passes the test. One
// of the same name but another type is skipped, not reported.
template <class Value, class Test>
RN_PROPERTY* findByValue(const RN_OBJECT* object, const char* name, Test test) {
    for (RN_PROPERTY* const property : needed(object).properties()) {
        Value value;
        // get_data comes first, since there is nothing in value to test until it succeeds.
        if (property->get_data(&value) && isExactlyNamed(*property, name) && test(value)) return property;
    }
    return nullptr;
}

// A null name takes every property. The list is added to, not emptied.
void collect(BLISTS_RN_PROPERTY& list, const RN_OBJECT& object, const char* name) {
    for (RN_PROPERTY* const property : object.properties()) {
        if (!name || property->is_named(name)) list.l_append(property);
    }
}

// Those by which the pin's outer signal leads up.
std::vector<const RN_PIN*> pinsAbove(const RN_PIN& pin) {
    const RN_SIGNAL* const signal = pin.get_parent_signal();
    // A pin without an outer signal, or on a global one, leads no further.
    if (!signal || signal->isglobal()) return {};
    std::vector<const RN_PIN*> above;
    for (const RN_CONN* const conn : signal->conns()) {
        // A connection to the signal's own owner is to a pin of the enclosing block, seen from
        // inside, and so is one level up.
        if (conn->get_block() == signal->get_owner()) above.push_back(conn->get_pin());
    }
    return above;
}

// It stops short of the value that means unset.
std::int32_t sumOfTimes(std::int32_t a, std::int32_t b) {
    // An unset time adds nothing: unset and 5 give 5, and two unset times stay unset.
    if (a == RN_UNSET_TIME) return b;
    if (b == RN_UNSET_TIME) return a;
    // Added in 64 bits, so the sum itself can't overflow, and then limited: 2000000000 twice gives
    // 2147483647. The lower limit keeps a real sum from reading as unset.
    return static_cast<std::int32_t>(std::clamp<std::int64_t>(std::int64_t{a} + b, RN_UNSET_TIME + 1,
                                                              std::numeric_limits<std::int32_t>::max()));
}

// An existing property must hold a Delay. Both callers get it from find_prop, which has just read
// that type from it, so the result of get_data isn't tested.
template <class Delay>
RN_PROPERTY* addDelay(RN_PIN& pin, RN_PROPERTY* existing, const char* name, const Delay& delay) {
    if (!existing) return pin.create_prop(name, delay);
    Delay sum;
    existing->get_data(&sum);
    sum.first = sumOfTimes(sum.first, delay.first);
    sum.second = sumOfTimes(sum.second, delay.second);
    existing->set_data(sum);
    return existing;
}

}  // namespace

// The first stamp found decides, so a design with both BUILD_TIMESTAMP and MAP_TIMESTAMP is
// RNL_MAPPED.
Rnl_Util::RNL_STATUS Rnl_Util::get_rnl_status(const RN_DESIGN* design) {
    for (const auto& [stamp, stage] : kStages) {
        if (needed(design).find_prop(stamp)) return stage;
    }
    return RNL_UNKNOWN;
}

// True when the stamp is new, false when it took the place of an older one.
bool Rnl_Util::create_tstamp_prop(RN_OBJECT* object, const char* name) {
    const bool replaces = needed(object).delete_prop(needed(name), false);
    object->create_prop(name, static_cast<int>(UT_TIMESTAMP().get_absolute_time()));
    return !replaces;
}

bool Rnl_Util::replace_prop(RN_OBJECT* object, const RN_PROPERTY* property) {
    if (!property) return false;
    // Looked up before the new one is made, so that the two can't be confused.
    RN_PROPERTY* const old = needed(object).find_prop(property->get_name());
    object->create_prop(property, nullptr);  // first, since it may be the old one
    if (old) object->delete_prop(old);
    return true;
}

RN_PROPERTY* Rnl_Util::replace_prop(RN_OBJECT* object, const char* name, const char* text) {
    RN_PROPERTY* const existing = needed(object).find_prop(name);
    return setOrCreate(*object, existing, name, text, "property %s is not string type\n");
}

RN_PROPERTY* Rnl_Util::replace_prop(RN_OBJECT* object, const char* name, int value) {
    RN_PROPERTY* const existing = needed(object).find_prop(name);
    return setOrCreate(*object, existing, name, value, kNoInteger);
}

RN_PROPERTY* Rnl_Util::replace_prop(RN_OBJECT* object, const char* name, double value) {
    RN_PROPERTY* const existing = needed(object).find_prop(name);
    return setOrCreate(*object, existing, name, value, "property %s is not float type\n");
}

// The edge is part of the match. A value for another edge is left alone and a second property of
// the same name is made, so rise and fall can stand side by side.
RN_PROPERTY* Rnl_Util::replace_prop(RN_OBJECT* object, const char* name, const RN_PROP_TIMING_DATA& value) {
    RN_PROPERTY* const existing = find_prop(object, name, value.edge);
    return setOrCreate(*object, existing, name, value, kNoInteger);
}

// Both edges must match for a property to be changed; otherwise another is created.
RN_PROPERTY* Rnl_Util::replace_prop(RN_OBJECT* object, const char* name, const RN_PROP_PINREF_DATA& value) {
    RN_PROPERTY* const existing = find_prop(object, name, value.pin_edge, value.edge);
    return setOrCreate(*object, existing, name, value, kNoInteger);
}

// An existing property keeps whatever value it has; a new one has no data.
RN_PROPERTY* Rnl_Util::set_prop(RN_OBJECT* object, const char* name) {
    RN_PROPERTY* const existing = needed(object).find_prop(name);
    return existing ? existing : object->create_prop(name, RN_PROP_NODATA);
}

const char* Rnl_Util::get_string_prop(const RN_OBJECT* object, const char* name) {
    return needed(object).find_text(name);
}

RN_PROPERTY* Rnl_Util::find_prop(const RN_OBJECT* object, const char* name, RN_TIMING_EDGE edge) {
    return findByValue<RN_PROP_TIMING_DATA>(object, name,
                                            [&](const auto& timing) { return timing.edge == edge; });
}

RN_PROPERTY* Rnl_Util::find_prop(const RN_OBJECT* object, const char* name, RN_TIMING_EDGE pin_edge,
                                 RN_TIMING_EDGE edge) {
    return findByValue<RN_PROP_PINREF_DATA>(object, name, [&](const auto& reference) {
        return reference.pin_edge == pin_edge && reference.edge == edge;
    });
}

// Goes from the block up to its root, so the nearest block's properties come first. A null block
// adds nothing.
void Rnl_Util::scan_props(BLISTS_RN_PROPERTY* list, const RN_BLOCK* block, const char* name) {
    needed(list, "Unexpected list pointer.\n");
    for (; block; block = block->get_parent()) collect(*list, *block, name);
}

void Rnl_Util::scan_props(BLISTS_RN_PROPERTY* list, const RN_PIN* pin, const char* name) {
    needed(list, "Unexpected list pointer.\n");
    if (!pin) return;
    // A stack of pins still to visit, which makes the walk depth first: a pin's own properties,
    // then all that lies above its first outer pin, then the next.
    for (std::vector<const RN_PIN*> waiting{pin}; !waiting.empty();) {
        // Refers to the pin itself, not to the element that is popped next.
        const RN_PIN& next = *waiting.back();
        waiting.pop_back();
        collect(*list, next, name);
        const auto above = pinsAbove(next);
        // Pushed in reverse, so that the first pin above is on top and is visited first.
        waiting.insert(waiting.end(), above.rbegin(), above.rend());
    }
}

// Adds to the delay of the same edge only: 100 and 120 with 30 and 40 added become 130 and 160.
// With no delay for that edge, this one is stored as a new property.
RN_PROPERTY* Rnl_Util::add_delay(RN_PIN* pin, const char* name, RN_PROP_TIMING_DATA delay) {
    RN_PIN& target = needed(pin);
    return addDelay(target, find_prop(pin, name, delay.edge), name, delay);
}

// As for timing data, but the pin's edge must match too.
RN_PROPERTY* Rnl_Util::add_delay(RN_PIN* pin, const char* name, RN_PROP_PINREF_DATA delay) {
    RN_PIN& target = needed(pin);
    return addDelay(target, find_prop(pin, name, delay.pin_edge, delay.edge), name, delay);
}

void Rnl_Util::clear_delays(RN_PIN* pin) {
    for (RN_PROPERTY* const property : needed(pin).properties()) {
        if (isExactlyNamed(*property, "DELAY") || isExactlyNamed(*property, "INTDELAY"))
            pin->delete_prop(property);
    }
}

// An index without a pin is fatal, not false.
bool Rnl_Util::pin_is_intdelay(const RN_PRIMITIVE* primitive, std::uint16_t pin) {
    const RN_PIN_PRIMITIVE* const asked = needed(primitive, "NULL block argument\n").get_prim_pin(pin);
    if (!asked) {
        PORT_MESSAGE(kApplication)
            .issueFatal(kExitCode, "invalid pin index %d on prim %s.\n", pin,
                        primitive->get_block()->get_hiername());
    }
    const auto row = std::ranges::find(kInternalDelays, primitive->get_prim_type(), &InternalDelays::type);
    // An RN_KIND_IN pin counts on RN_PRIM_LATCH, for instance, but not on RN_PRIM_FF, whose row
    // lacks that bit.
    return row != std::end(kInternalDelays) && (row->kinds & kinds(asked->get_prim_type())) != 0;
}

// Edges other than rise and fall come back unchanged.
RN_TIMING_EDGE Rnl_Util::invert_edge(RN_TIMING_EDGE edge) {
    if (edge == RN_EDGE_RISE) return RN_EDGE_FALL;
    return edge == RN_EDGE_FALL ? RN_EDGE_RISE : edge;
}
