/*
 * Builds the pins of a primitive from the shape of its type: a list of groups, where a row has as
 * many pins as the primitive is wide and any other group has one. The width is not stored but
 * computed back from the number of pins, and a pin is found by adding up the sizes of the groups
 * before it. Both work only while the pins keep the order and number that the shape gives them.
 * Library names come from the shape as well, unless the state of certain pins selects another.
 */
#include "tools/netlist/database/blocks/RN_PRIMITIVE.h"

#include <limits>

#include "foundation/portability/text/dorform.h"
#include "tools/netlist/database/detail/Dumping.h"
#include "tools/netlist/database/detail/PrimitiveTable.h"
#include "tools/netlist/database/detail/TextBuffer.h"

using namespace netlist;

namespace {

// The constructor makes no pins for a row narrower than this, although check_width lets a width of
// 1 pass.
constexpr std::uint16_t kLeastWidth = 2;

// By the direction of their pin.
constexpr const char* kPadNames[] = {"D_UPAD", "D_IPAD", "D_OPAD", "D_OPAD", "D_BPAD"};

std::string pinName(const PinGroup& group, std::uint16_t n) {
    return n == RN_NO_PIN ? group.name : group.name + std::to_string(n);
}

// Four address bits give "16". From 64 bits on the shift would be undefined, so the count is
// written as a power, such as "2^64".
std::string wordCount(std::uint16_t addressBits) {
    if (addressBits >= std::numeric_limits<std::uint64_t>::digits) return dorform("2^%d", addressBits);
    return std::to_string(std::uint64_t{1} << addressBits);
}

}  // namespace

// The type must have a shape, since it is used here without a test; check_width reports a type
// that has none. An AND of width 3 gets its inputs at indexes 0 to 2 and its output at 3.
RN_PRIMITIVE::RN_PRIMITIVE(RN_PRIMITIVE_TYPE type, std::uint16_t width) : type_(type) {
    const PrimitiveShape& shape = *shapeOf(type);
    if (shape.rows() > 0 && !expect(width >= kLeastWidth, RN_BAD_PIN)) return;
    pins_.reserve(shape.pinCount(width));
    for (const PinGroup& group : shape.groups) {
        for (std::uint16_t n = 0; n < (group.isRow ? width : 1); ++n) {
            const std::string name = pinName(group, group.isRow ? n : RN_NO_PIN);
            pins_.emplace_back(new RN_PIN_PRIMITIVE(name.c_str(), group.direction, group.kind));
        }
    }
}

RN_PRIMITIVE::RN_PRIMITIVE(const RN_PRIMITIVE* source, bool withProperties) : type_(source->type_) {
    pins_.reserve(source->get_pin_count());
    for (std::uint16_t index = 0; index < source->get_pin_count(); ++index) {
        const RN_PIN_PRIMITIVE& original = *source->get_prim_pin(index);
        // Made from name, direction and kind instead of by the copying constructor, which would
        // also take over the signals.
        pins_.emplace_back(new RN_PIN_PRIMITIVE(original.name(), original.get_type(), original.kind_));
        get_prim_pin(index)->set_inverted(original.get_inverted());
        if (withProperties) get_pin(index)->copy_properties(original.get_properties(), true);
    }
}

std::uint16_t RN_PRIMITIVE::get_width() const {
    const PrimitiveShape& shape = *shapeOf(type_);
    if (shape.rows() == 0) return RN_NO_WIDTH;
    // A primitive left without pins would make the unsigned subtraction below wrap around.
    // Otherwise, a RN_PRIM_RAMD with 12 pins has 4 single ones and 2 rows, so its width is (12 -
    // 4) / 2 = 4.
    if (pins_.size() < shape.singlePins()) return 0;
    return static_cast<std::uint16_t>((pins_.size() - shape.singlePins()) / shape.rows());
}

bool RN_PRIMITIVE::check_width(RN_PRIMITIVE_TYPE type, std::uint16_t width) {
    const PrimitiveShape* const shape = shapeOf(type);
    if (!expect(shape, RN_BAD_PRIMITIVE)) return false;
    if (shape->rows() == 0) return expect(width == RN_NO_WIDTH, RN_BAD_PRIMITIVE);
    // Pin indexes have 16 bits and RN_NO_PIN must not be one of them, so the highest index allowed
    // is one below it.
    return expect(width > 0 && shape->pinCount(width) <= RN_NO_PIN, RN_BAD_PRIMITIVE);
}

const char* RN_PRIMITIVE::get_prim_name(RN_PRIMITIVE_TYPE type, std::uint16_t width) {
    static TextBuffer buffer;
    const PrimitiveShape* const shape = shapeOf(type);
    if (!expect(shape, RN_BAD_PRIMITIVE)) return "";
    if (width == RN_NO_WIDTH) return shape->libraryName;
    return buffer.hold(shape->libraryName +
                       (shape->isNamedByWords ? wordCount(width) : std::to_string(width)));
}

const char* RN_PRIMITIVE::get_prim_name() const {
    const auto pinOf = [&](RN_PIN_PRIMITIVE_TYPE kind) { return get_prim_pin(kind, 0); };
    // Only one inverted pin makes an inverter; inversions at both ends cancel out, and the name
    // stays that of a buffer.
    if (type_ == RN_PRIM_BUF && pinOf(RN_KIND_IN)->get_inverted() != pinOf(RN_KIND_OUT)->get_inverted()) {
        return "D_INV";
    }
    if (type_ == RN_PRIM_LATCH && pinOf(RN_KIND_CE)->get_parent_signal()) return "D_LATCHE";
    if (type_ == RN_PRIM_PAD && pinOf(RN_KIND_PAD)->get_type() < std::size(kPadNames)) {
        return kPadNames[pinOf(RN_KIND_PAD)->get_type()];
    }
    return get_prim_name(type_, get_width());
}

RN_PIN_PRIMITIVE* RN_PRIMITIVE::get_prim_pin(std::uint16_t index) const {
    return static_cast<RN_PIN_PRIMITIVE*>(get_pin(index));
}

RN_PIN_PRIMITIVE* RN_PRIMITIVE::get_prim_pin(RN_PIN_PRIMITIVE_TYPE kind, std::uint16_t n) const {
    return get_prim_pin(get_prim_index(kind, n));
}

// Adds up the groups before the wanted one. In a RN_PRIM_RAMD of width 4, RADR takes indexes 0 to
// 3, so WADR number 2 is at 4 + 2 = 6.
std::uint16_t RN_PRIMITIVE::get_prim_index(RN_PIN_PRIMITIVE_TYPE kind, std::uint16_t n) const {
    // Without pins the rows count as 0 wide, but a single group would still count as 1 and yield
    // the index of a pin that does not exist.
    if (pins_.empty()) return RN_NO_PIN;
    if (n == RN_NO_PIN) n = 0;
    std::uint16_t first = 0;
    for (const PinGroup& group : shapeOf(type_)->groups) {
        const std::uint16_t count = group.isRow ? get_width() : 1;
        if (group.kind == kind) return n < count ? first + n : RN_NO_PIN;
        first += count;
    }
    return RN_NO_PIN;
}

void RN_PRIMITIVE::get_index_prim(std::uint16_t index, RN_PIN_PRIMITIVE_TYPE& kind, std::uint16_t& n) const {
    if (!get_pin(index)) return;
    kind = get_prim_pin(index)->get_prim_type();
    n = is_param_pin(kind) ? index - get_prim_index(kind, 0) : RN_NO_PIN;
}

bool RN_PRIMITIVE::is_param_pin(RN_PIN_PRIMITIVE_TYPE kind) const {
    const PinGroup* const group = shapeOf(type_)->groupOf(kind);
    return group && group->isRow;
}

bool RN_PRIMITIVE::is_param_pin(std::uint16_t index) const {
    return get_pin(index) && is_param_pin(get_prim_pin(index)->get_prim_type());
}

const char* RN_PRIMITIVE::get_prim_pinname(RN_PIN_PRIMITIVE_TYPE kind, std::uint16_t n) const {
    static TextBuffer buffer;
    const PinGroup* const group = shapeOf(type_)->groupOf(kind);
    return expect(group, RN_BAD_PIN) ? buffer.hold(pinName(*group, n)) : "";
}

const char* RN_PRIMITIVE::get_prim_pinname(std::uint16_t index) const {
    // These values remain when the index has no pin, and the lookup by kind then has no group to
    // find.
    RN_PIN_PRIMITIVE_TYPE kind = RN_KIND_ANY;
    std::uint16_t n = RN_NO_PIN;
    get_index_prim(index, kind, n);
    return get_prim_pinname(kind, n);
}

bool RN_PRIMITIVE::swap_inversions(const std::uint16_t* map, std::uint16_t count) {
    if (!expect(count <= get_pin_count(), RN_BAD_BLOCK)) return false;
    // All inversions are read before any is written. With the map {1, 0}, writing at once would
    // make pin 1 read back what pin 0 had just received; it would also leave half a change behind
    // when a later entry fails.
    std::vector<bool> inversions;
    for (std::uint16_t index = 0; index < count; ++index) {
        const RN_PIN_PRIMITIVE* const from = map[index] < count ? get_prim_pin(map[index]) : nullptr;
        if (!expect(from && from->kind_ == get_prim_pin(index)->kind_, RN_BAD_PIN)) return false;
        inversions.push_back(from->get_inverted());
    }
    for (std::uint16_t index = 0; index < count; ++index)
        get_prim_pin(index)->set_inverted(inversions[index]);
    return true;
}

bool RN_PRIMITIVE::hasPinsOfType() const {
    const PrimitiveShape& shape = *shapeOf(type_);
    const std::uint16_t width = get_width();
    // The division in get_width drops a remainder, so the count is compared too: a RN_PRIM_RAMD
    // with 13 pins also yields width 4, but needs 12. A type without rows passes the first test
    // because RN_NO_WIDTH is large.
    if (width < kLeastWidth || pins_.size() != shape.pinCount(width)) return false;
    std::uint16_t index = 0;
    for (const PinGroup& group : shape.groups) {
        for (std::uint16_t n = 0; n < (group.isRow ? width : 1); ++n) {
            if (get_prim_pin(index++)->kind_ != group.kind) return false;
        }
    }
    return true;
}

bool RN_PRIMITIVE::check() const { return expect(hasPinsOfType(), RN_PRIMITIVE_CHECK_FAILED); }

void RN_PRIMITIVE::dump(Port::Stream& out, std::uint8_t level, bool properties) const {
    out << Indent{level} << "primitive type " << shapeOf(type_)->word << '\n';
    PinPart::dump(out, level, properties);
}
