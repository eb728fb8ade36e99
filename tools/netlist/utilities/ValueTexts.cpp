// Rnl_Util: the values of properties as texts, both ways.
#include "tools/netlist/utilities/detail/ValueTexts.h"

#include <cmath>
#include <cstring>

#include "foundation/portability/text/UT_STR.h"
#include "foundation/portability/text/dorform.h"
#include "tools/netlist/utilities/Rnl_Util.h"
#include "tools/netlist/utilities/detail/Arguments.h"

using namespace netlist;

namespace {

constexpr char kBadTiming[] = "badly formed data in timing property: %s";
constexpr char kBadPinReference[] = "badly formed data in pinref property: %s";

// A text of items with commas between them, taken from the front.
class Items {
public:
    explicit Items(const char* text) : rest_(text) {}

    // Nothing when the rest is blank.
    std::optional<std::string> next() {
        // The buffer is as long as the rest, so an item of any length fits. The surplus zeros are
        // dropped by the c_str() in the return.
        std::string item(rest_.size(), '\0');
        const int ending = UT_STR::GetToken(rest_.data(), item.data(), ",");
        // GetToken shortens the text in place and leaves the string's own length as it was.
        // Without this, rest().empty() would not become true at the end.
        rest_.resize(std::strlen(rest_.c_str()));
        wasLast_ = ending != ',';
        if (ending == 0) return std::nullopt;
        return item.c_str();
    }
    // Whether not even a comma followed the latest item.
    bool wasLast() const { return wasLast_; }
    const std::string& rest() const { return rest_; }

private:
    std::string rest_;
    bool wasLast_ = false;
};

std::optional<int> decimalInteger(const std::string& text) {
    int number = 0;
    if (!UT_STR::StrToINT32(text.c_str(), &number)) return std::nullopt;
    return number;
}

// An empty word counts as the unknown edge, not as an error, and takeTiming relies on that for a
// missing item. The position of a word is the value of its edge, so RN_EDGE_WORDS and the
// enumeration must keep the same order.
std::optional<RN_TIMING_EDGE> edgeNamed(const std::string& word) {
    if (word.empty()) return RN_EDGE_UNKNOWN;
    const auto found = std::find(std::begin(RN_EDGE_WORDS), std::end(RN_EDGE_WORDS), word);
    if (found == std::end(RN_EDGE_WORDS)) return std::nullopt;
    return static_cast<RN_TIMING_EDGE>(found - std::begin(RN_EDGE_WORDS));
}

// Values beyond RN_EDGE_UNKNOWN take its word, which keeps the index inside the table.
const char* wordOf(RN_TIMING_EDGE edge) { return RN_EDGE_WORDS[std::min(edge, RN_EDGE_UNKNOWN)]; }

ParsedValue refusal(const char* format, auto... values) { return {std::nullopt, dorform(format, values...)}; }

// Takes a time, perhaps a second one and perhaps an edge. Answers null, or what is wrong.
char* takeTiming(Items& items, RN_PROP_TIMING_DATA& timing) {
    // Kept for the messages, because next() uses up the text.
    const std::string whole = items.rest();
    const auto first = items.next();
    if (!first) return dorform(kBadTiming, whole);
    const auto time = decimalInteger(*first);
    if (!time) return dorform("error translating timing value %s to long", *first);
    timing = {*time, *time};

    // With "5" there is no second item. The empty text names the unknown edge, so the result is 5,
    // 5 and that edge.
    const std::string second = items.next().value_or("");
    if (const auto edge = edgeNamed(second)) {
        timing.edge = *edge;
        return nullptr;
    }
    timing.second = decimalInteger(second).value_or(*time);
    // A comma behind the second time promises another item: "5,7" is complete here, while "5,7,"
    // goes on and is refused for want of a third.
    if (items.wasLast()) return nullptr;

    // The third item is read from a copy, and items moves on only if it is an edge. Any other word
    // is left for the caller: parseTimingWithText takes it as its string, parsePinReference as the
    // edge of the pin, and parseTiming refuses it as extra data.
    Items behindThird = items;
    const auto third = behindThird.next();
    if (!third) return dorform(kBadTiming, whole);
    if (const auto edge = edgeNamed(*third)) {
        timing.edge = *edge;
        items = behindThird;
    }
    return nullptr;
}

// Primitives know their pins by the names of their type, too.
std::uint16_t pinNamed(const RN_BLOCK& block, const std::string& name) {
    // The names of the type are tried first and must match exactly. The block's own pin names come
    // second, without regard to case.
    if (const RN_PRIMITIVE* const primitive = block.get_primitive()) {
        for (std::uint16_t index = 0; index < primitive->get_pin_count(); ++index) {
            if (name == primitive->get_prim_pinname(index)) return index;
        }
    }
    return Rnl_Util::find_pin(&block, name.c_str(), false);
}

// Reads a pin, a timing and perhaps an edge for the pin. On a block with a pin A, "A,3" gives that
// pin with both times 3 and an unknown timing edge, and ends before the edge of the pin is looked
// for.
ParsedValue parsePinReference(const char* name, const char* text, const RN_BLOCK* block) {
    needed(block, "NULL block pointer parsing pinref property\n");
    if (!*text) return refusal("no value for pinref property %s", name);
    Items items(text);
    const auto pinName = items.next();
    if (!pinName) return refusal(kBadPinReference, text);
    // A pin alone is not enough, as the timing has to follow.
    if (items.rest().empty()) return refusal("incomplete data for pinref prop: %s", text);
    const std::uint16_t pin = pinNamed(*block, *pinName);
    if (pin == RN_NO_PIN)
        return refusal("pin %s does not exist on block %s.", *pinName, orEmpty(block->get_name()));

    RN_PROP_TIMING_DATA timing;
    // The message is passed on as it is, since takeTiming has already worded it.
    if (char* const message = takeTiming(items, timing)) return {std::nullopt, message};
    RN_PROP_PINREF_DATA reference{timing.first, timing.second, timing.edge, pin};
    if (items.rest().empty()) return {reference};

    const auto word = items.next();
    if (!word) return refusal(kBadPinReference, text);
    if (!items.rest().empty()) return refusal("ignoring extra data in pinref property %s", items.rest());
    const auto pinEdge = edgeNamed(*word);
    if (!pinEdge) return refusal("Unrecognized edge in property: %s", *word);
    reference.pin_edge = *pinEdge;
    return {reference};
}

// Value and message are independent: a refusal has just a message, but a flag with a text has
// both, as the text is dropped and the flag still made.
ParsedValue parseAs(RN_PROP_TYPE type, const char* name, const char* text, const RN_BLOCK* block) {
    switch (type) {
        case RN_PROP_NODATA:
            return {std::monostate(), *text ? dorform("ignoring %s property value", name) : nullptr};
        case RN_PROP_INTEGER:
            if (const auto number = decimalInteger(text)) return {*number};
            return refusal("invalid %s property value (integer expected)", name);
        case RN_PROP_FLOAT:
            if (const auto number = decimalNumber(text)) return {*number};
            return refusal("invalid %s property value (float expected)", name);
        case RN_PROP_STRING:
            return {RN_PROPERTY::Text{text}};
        case RN_PROP_OBJECT:
            return refusal("cannot create %s property (object data required)", name);
        case RN_PROP_TIMING:
            return parseTiming(name, text);
        case RN_PROP_TIMINGSTR:
            return parseTimingWithText(name, text);
        case RN_PROP_PINREF:
            return parsePinReference(name, text, block);
        // Parameters are made by parse_prop from a leading '@' and never get this far. A name
        // whose type is parameter but whose text has no '@' ends the process below.
        case RN_PROP_PARAMETER:
            break;
    }
    PORT_MESSAGE(kApplication).issueFatal(kExitCode, "property type for %s is parameter\n", name);
}

// The integer has to be tried before the float, because a text such as "12" passes decimalNumber
// as well. Whatever is no number is a string, and an empty text makes a flag.
RN_PROP_TYPE typeOfText(const char* text) {
    if (!*text) return RN_PROP_NODATA;
    if (decimalInteger(text)) return RN_PROP_INTEGER;
    return decimalNumber(text) ? RN_PROP_FLOAT : RN_PROP_STRING;
}

}  // namespace

std::optional<double> netlist::decimalNumber(const std::string& text) {
    // That keeps out what else the C library takes for numbers, such as "INF" and "0x10".
    if (text.find_first_not_of(" \t+-.0123456789eE") != text.npos) return std::nullopt;
    char* end = nullptr;
    const double number = UT_STR::StrToD(text.c_str(), &end);
    // Refuses a text in which no number was found, one with something behind the number, such as
    // "5 ", and one whose number is not finite.
    if (end == text.c_str() || *end || !std::isfinite(number)) return std::nullopt;
    return number;
}

// Stricter than parseTimingWithText: whatever is left behind the timing costs the value.
ParsedValue netlist::parseTiming(const char* name, const char* text) {
    if (!*text) return refusal("No value for timing property %s", name);
    Items items(text);
    RN_PROP_TIMING_DATA timing;
    if (char* const message = takeTiming(items, timing)) return {std::nullopt, message};
    if (!items.rest().empty()) return refusal("Extra data on timing property %s", name);
    return {timing};
}

ParsedValue netlist::parseTimingWithText(const char* name, const char* text) {
    if (!*text) return refusal("No value for timing property %s", name);
    Items items(text);
    RN_PROP_TIMING_DATA timing;
    if (char* const message = takeTiming(items, timing)) return {std::nullopt, message};
    // Copied before next() takes the word, so that the message can still show what stood there.
    const std::string remainder = items.rest();
    const auto word = items.next();
    if (!word) return refusal("missing string in timing/string property: %s", remainder);
    ParsedValue parsed{RN_PROPERTY::TimingText{timing, word->c_str()}};
    // The value is kept although there is a message. Only the first item behind the timing becomes
    // the string.
    if (!items.rest().empty()) {
        parsed.message = dorform("ignoring extra data in timing/string property %s", items.rest());
    }
    return parsed;
}

// The caller owns the property. Null means that there is no value, and then message says why. A
// message can also come with a property, so it is no sign of failure by itself.
RN_PROPERTY* Rnl_Util::parse_prop(const char* name, const char* value, char*& message,
                                  const RN_BLOCK* block) {
    needed(name);
    const char* const text = orEmpty(value);
    message = nullptr;
    // The '@' is looked for before the type of the name, so any property can be given as a
    // parameter. The '@' itself is not stored.
    if (text[0] == '@') return new RN_PROPERTY_PARAMETER(name, text + 1);
    RN_PROP_TYPE type = RN_PROP_NODATA;
    // The text decides the type only for names that have none of their own.
    if (!RN_PROPERTY::get_type(name, type)) type = typeOfText(text);
    const ParsedValue parsed = parseAs(type, name, text, block);
    message = parsed.message;
    return parsed.value ? RN_PROPERTY::make(name, *parsed.value).release() : nullptr;
}

char* Rnl_Util::form_timing(RN_PROP_TIMING_DATA timing) {
    // Equal times are written once: 5 and 5 give "5," and the edge, 5 and 7 give "5,7," and the
    // edge. takeTiming reads a single time back as both.
    if (timing.first == timing.second) return dorform("%d,%s", timing.second, wordOf(timing.edge));
    return dorform("%d,%d,%s", timing.first, timing.second, wordOf(timing.edge));
}

char* Rnl_Util::form_timingstr(const RN_PROPERTY* property) {
    RN_PROP_TIMING_DATA timing;
    const char* text = nullptr;
    needed(property, "NULL object argument\n").get_data(&timing, &text);
    return dorform("%s,%s", form_timing(timing), orEmpty(text));
}

char* Rnl_Util::form_pinref(RN_PROP_PINREF_DATA reference, const RN_BLOCK* block) {
    const RN_PIN* const pin = needed(block).get_pin(reference.pin_index);
    const char* name = "";
    // The primitive's name for the pin comes first, as in pinNamed, so that the text leads back to
    // the same pin. Without a primitive, a missing pin leaves the name empty.
    if (const RN_PRIMITIVE* const primitive = block->get_primitive()) {
        name = primitive->get_prim_pinname(reference.pin_index);
    } else if (expect(pin, RN_BAD_PIN)) {
        name = orEmpty(pin->get_name());
    }
    const char* const timing = form_timing({reference.first, reference.second, reference.edge});
    return dorform("%s,%s,%s", name, timing, wordOf(reference.pin_edge));
}
