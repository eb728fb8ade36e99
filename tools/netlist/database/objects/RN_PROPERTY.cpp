#include "tools/netlist/database/objects/RN_PROPERTY.h"

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/text/UT_STR.h"
#include "tools/netlist/database/detail/Dumping.h"
#include "tools/netlist/database/detail/Overloads.h"

using namespace netlist;

namespace {

template <class Type>
bool fetch(const RN_PROPERTY::Value& from, Type* to) {
    const Type* const held = std::get_if<Type>(&from);
    if (held) *to = *held;
    return held != nullptr;
}

template <class Type>
bool store(RN_PROPERTY::Value& to, Type value) {
    Type* const held = std::get_if<Type>(&to);
    if (held) *held = std::move(value);
    return held != nullptr;
}

const char* wordOf(RN_TIMING_EDGE edge) {
    return edge < std::size(RN_EDGE_WORDS) ? RN_EDGE_WORDS[edge] : "**illegal**";
}

Port::Stream& operator<<(Port::Stream& out, const RN_PROP_TIMING_DATA& timing) {
    return out << wordOf(timing.edge) << " (" << timing.first << ", " << timing.second << ")";
}

Port::Stream& operator<<(Port::Stream& out, const RN_PROP_PINREF_DATA& reference) {
    static const bool withPathLength = Port_Env::GetEnv("DOR_RNL_DUMP_PATHLENGTH") != nullptr;
    out << wordOf(reference.pin_edge) << " Pin ";
    if (reference.pin_index == RN_NO_PIN) {
        out << "none";
    } else {
        out << reference.pin_index;
    }
    out << ", " << RN_PROP_TIMING_DATA{reference.first, reference.second, reference.edge};
    if (withPathLength) out << " path:" << int{reference.path_length};
    return out;
}

Port::Stream& operator<<(Port::Stream& out, const Name& text) {
    return text ? out << Quoted{text.text()} : out << "NULL";
}

}  // namespace

bool RN_PROPERTY::Parameter::operator==(const Parameter& other) const {
    return UT_STR::ICompare(text.text(), other.text.text()) == 0;
}

std::unique_ptr<RN_PROPERTY> RN_PROPERTY::make(Name name, const Value& value) {
    const Overloads create{
        [&](std::monostate) { return std::make_unique<RN_PROPERTY>(name); },
        [&](int number) { return std::make_unique<RN_PROPERTY_INTEGER>(name, number); },
        [&](double number) { return std::make_unique<RN_PROPERTY_FLOAT>(name, number); },
        [&](const Text& string) { return std::make_unique<RN_PROPERTY_STRING>(name, string.text); },
        [&](RN_OBJECT* object) { return std::make_unique<RN_PROPERTY_OBJECT>(name, object); },
        [&](const RN_PROP_TIMING_DATA& timing) { return std::make_unique<RN_PROPERTY_TIMING>(name, timing); },
        [&](const RN_PROP_PINREF_DATA& pin) { return std::make_unique<RN_PROPERTY_PINREF>(name, pin); },
        [&](const Parameter& given) { return std::make_unique<RN_PROPERTY_PARAMETER>(name, given.text); },
        [&](const TimingText& both) {
            return std::make_unique<RN_PROPERTY_TIMINGSTR>(name, both.timing, both.text);
        },
    };
    return std::visit<std::unique_ptr<RN_PROPERTY>>(create, value);
}

RN_PROPERTY::~RN_PROPERTY() = default;

bool RN_PROPERTY::is_named(const char* name) const { return name && UT_STR::ICompare(get_name(), name) == 0; }

const Name* RN_PROPERTY::text() const {
    if (const auto* const string = std::get_if<Text>(&value_)) return &string->text;
    if (const auto* const parameter = std::get_if<Parameter>(&value_)) return &parameter->text;
    if (const auto* const both = std::get_if<TimingText>(&value_)) return &both->text;
    return nullptr;
}

bool RN_PROPERTY::get_data(RN_PROP_PINREF_DATA* value) const { return fetch(value_, value); }
bool RN_PROPERTY::get_data(RN_PROP_TIMING_DATA* value) const { return fetch(value_, value); }
bool RN_PROPERTY::get_data(RN_OBJECT** value) const { return fetch(value_, value); }
bool RN_PROPERTY::get_data(double* value) const { return fetch(value_, value); }
bool RN_PROPERTY::get_data(int* value) const { return fetch(value_, value); }
bool RN_PROPERTY::get_data(char** text) const { return get_data(const_cast<const char**>(text)); }

bool RN_PROPERTY::get_data(const char** value) const {
    if (get_type() != RN_PROP_STRING && get_type() != RN_PROP_PARAMETER) return false;
    *value = text()->text();
    return true;
}

bool RN_PROPERTY::get_data(RN_PROP_TIMING_DATA* value, const char** text) const {
    const auto* const both = std::get_if<TimingText>(&value_);
    if (!both) return false;
    *value = both->timing;
    *text = both->text.text();
    return true;
}

bool RN_PROPERTY::set_data(const RN_PROP_PINREF_DATA& value) { return store(value_, value); }
bool RN_PROPERTY::set_data(const RN_PROP_TIMING_DATA& value) { return store(value_, value); }
bool RN_PROPERTY::set_data(RN_OBJECT* value) { return store(value_, value); }
bool RN_PROPERTY::set_data(double value) { return store(value_, value); }
bool RN_PROPERTY::set_data(int value) { return store(value_, value); }

bool RN_PROPERTY::set_data(const char* text) {
    return store(value_, Text{text}) || store(value_, Parameter{text});
}

bool RN_PROPERTY::set_data(const RN_PROP_TIMING_DATA& value, const char* text) {
    return store(value_, TimingText{value, text});
}

bool RN_PROPERTY::is_equal(const RN_PROPERTY* other) const {
    return other && value_ == other->value_ && (name_ == other->name_ || is_named(other->get_name()));
}

void RN_PROPERTY::add_name_marks() const {
    if (temporary_) return;
    name_.mark();
    if (text()) text()->mark();
}

void RN_PROPERTY::dump(Port::Stream& out, std::uint8_t level) const {
    out << Indent{level} << (temporary_ ? "(temp) " : "") << Quoted{get_name()};
    const Overloads print{
        [](std::monostate) {},
        [&](const Text& string) { out << " = " << string.text; },
        [&](RN_OBJECT* object) { object ? out << " = object at " << object : out << " = NULL"; },
        [&](const Parameter& parameter) { out << " = @" << Quoted{parameter.text.text()}; },
        [&](const TimingText& both) { out << " = " << both.timing << ", " << both.text; },
        [&](const auto& plain) { out << " = " << plain; },
    };
    std::visit(print, value_);
    out << '\n' << Port::Stream::flush;
}
