#include "tools/netlist/database/objects/RN_OBJECT.h"

#include <algorithm>
#include <string>
#include <tuple>

#include "tools/netlist/database/RN_ENVIRONMENT.h"
#include "tools/netlist/database/detail/Dumping.h"
#include "tools/netlist/database/detail/Overloads.h"
#include "tools/netlist/database/detail/ShortLists.h"
#include "tools/netlist/database/detail/TextBuffer.h"

using namespace netlist;

namespace {

// These differ from run to run.
constexpr const char* kNotDiffable[] = {
    "CREATE_TIMESTAMP", "BUILD_TIMESTAMP", "BUILD_VERSION",     "MAP_TIMESTAMP",     "MAP_VERSION",
    "ANNO_TIMESTAMP",   "ANNO_VERSION",    "DDM2RNL_TIMESTAMP", "PNT2RNL_TIMESTAMP",
};

bool differsFromRunToRun(const RN_PROPERTY* property) {
    return std::ranges::any_of(kNotDiffable, [&](const char* name) { return property->is_named(name); });
}

bool valueIsBefore(const RN_PROPERTY::Value& first, const RN_PROPERTY::Value& second) {
    using Text = RN_PROPERTY::Text;
    using Parameter = RN_PROPERTY::Parameter;
    const Overloads isBefore{
        [](int a, int b) { return a < b; },
        [](double a, double b) { return a < b; },
        [](const Text& a, const Text& b) { return sortKey(a.text.text()) < sortKey(b.text.text()); },
        [](const Parameter& a, const Parameter& b) {
            return sortKey(a.text.text()) < sortKey(b.text.text());
        },
        [](const RN_PROP_TIMING_DATA& a, const RN_PROP_TIMING_DATA& b) {
            return std::tie(a.edge, a.second) < std::tie(b.edge, b.second);
        },
        [](const RN_PROP_PINREF_DATA& a, const RN_PROP_PINREF_DATA& b) {
            return std::tie(a.pin_index, a.pin_edge, a.edge, a.second) <
                   std::tie(b.pin_index, b.pin_edge, b.edge, b.second);
        },
        [&](const auto&, const auto&) { return first.index() < second.index(); },
    };
    return std::visit(isBefore, first, second);
}

bool propertyIsBefore(const RN_PROPERTY* a, const RN_PROPERTY* b) {
    if (a->name() != b->name()) return sortKey(a->get_name()) < sortKey(b->get_name());
    return valueIsBefore(a->value(), b->value());
}

}  // namespace

void Destroy::operator()(const RN_OBJECT* object) const { delete object; }

RN_OBJECT::~RN_OBJECT() { clear_properties(); }

const char* RN_OBJECT::concat_names(const char* a, const char* b) {
    static TextBuffer buffer;
    return buffer.hold(joinedNames(orEmpty(a), orEmpty(b)));
}

std::vector<RN_PROPERTY*> RN_OBJECT::properties() const { return elementsOf(properties_.get()); }

RN_PROPERTY* RN_OBJECT::find_prop(const char* name) const {
    return findIn(properties_.get(), [&](const RN_PROPERTY* property) { return property->is_named(name); });
}

const char* RN_OBJECT::find_text(const char* name) const {
    const char* text = nullptr;
    if (const RN_PROPERTY* const property = find_prop(name)) property->get_data(&text);
    return text;
}

void RN_OBJECT::create_prop_iter(BLISTS_ITER_RN_PROPERTY*& iterator) const {
    iterator = properties_ ? new BLISTS_ITER_RN_PROPERTY(properties_.get()) : nullptr;
}

RN_PROPERTY* RN_OBJECT::append(Name name, const RN_PROPERTY::Value& value) {
    if (!expect(static_cast<bool>(name), RN_BAD_NAME)) return nullptr;
    if (!properties_) properties_ = std::make_unique<BLISTS_RN_PROPERTY>(kShortListBlock);
    auto property = RN_PROPERTY::make(std::move(name), value);
    properties_->l_append(property.get());
    return property.release();
}

RN_PROPERTY* RN_OBJECT::create_prop(const char* name, RN_PROP_TYPE type) {
    const RN_PROPERTY::Value defaults[] = {
        std::monostate(),
        0,
        0.0,
        RN_PROPERTY::Text(),
        static_cast<RN_OBJECT*>(nullptr),
        RN_PROP_TIMING_DATA(),
        RN_PROP_PINREF_DATA(),
        RN_PROPERTY::Parameter(),
        RN_PROPERTY::TimingText(),
    };
    if (!expect(type < std::size(defaults), RN_BAD_PROPERTY_TYPE)) return nullptr;
    return append(name, defaults[type]);
}

RN_PROPERTY* RN_OBJECT::create_prop(const char* name, int value) { return append(name, value); }
RN_PROPERTY* RN_OBJECT::create_prop(const char* name, double value) { return append(name, value); }
RN_PROPERTY* RN_OBJECT::create_prop(const char* name, RN_OBJECT* value) { return append(name, value); }

RN_PROPERTY* RN_OBJECT::create_prop(const char* name, const char* value, bool) {
    return append(name, RN_PROPERTY::Text{value});
}

RN_PROPERTY* RN_OBJECT::create_prop(const char* name, const RN_PROP_TIMING_DATA& value) {
    return append(name, value);
}

RN_PROPERTY* RN_OBJECT::create_prop(const char* name, const RN_PROP_TIMING_DATA& value, const char* text) {
    return append(name, RN_PROPERTY::TimingText{value, text});
}

RN_PROPERTY* RN_OBJECT::create_prop(const char* name, const RN_PROP_PINREF_DATA& value) {
    return append(name, value);
}

RN_PROPERTY* RN_OBJECT::create_parameter(const char* name, const char* value) {
    return append(name, RN_PROPERTY::Parameter{value});
}

RN_PROPERTY* RN_OBJECT::create_prop(const RN_PROPERTY* source, const char* name) {
    if (!expect(source, RN_REDUNDANT)) return nullptr;
    return append(name ? name : source->name(), source->value());
}

void RN_OBJECT::copy_properties(BLISTS_RN_PROPERTY* list, bool allow_same_name) {
    for (const RN_PROPERTY* const source : elementsOf(list)) {
        const auto isInTheWay = [&](const RN_PROPERTY* held) {
            return held->is_equal(source) || (!allow_same_name && held->name() == source->name());
        };
        if (!findIn(properties_.get(), isInTheWay)) create_prop(source, nullptr);
    }
}

bool RN_OBJECT::delete_prop(RN_PROPERTY* property) {
    if (!properties_ || !expect(properties_->l_remove(property), RN_NOT_A_MEMBER)) return false;
    delete property;
    return true;
}

bool RN_OBJECT::delete_prop(const char* name, bool first_only) {
    bool deleted = false;
    for (RN_PROPERTY* const property : properties()) {
        if (!property->is_named(name)) continue;
        deleted = delete_prop(property);
        if (first_only) break;
    }
    return deleted;
}

void RN_OBJECT::clear_properties() {
    for (const RN_PROPERTY* const property : properties()) delete property;
    properties_.reset();
}

void RN_OBJECT::add_name_marks(bool skip_own_name) const {
    if (!skip_own_name) name_.mark();
    for (const RN_PROPERTY* const property : properties()) property->add_name_marks();
}

void RN_OBJECT::dump(Port::Stream& out, std::uint8_t level, bool with_properties) const {
    if (!with_properties) return;
    auto shown = properties();
    if (rn_env->get_dump_diffable()) std::erase_if(shown, differsFromRunToRun);
    if (rn_env->get_dump_sort()) std::ranges::stable_sort(shown, propertyIsBefore);
    for (const RN_PROPERTY* const property : shown) property->dump(out, level);
}
