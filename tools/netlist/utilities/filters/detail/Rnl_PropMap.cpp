#include "tools/netlist/utilities/filters/detail/Rnl_PropMap.h"

#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/streams/Port_Stream.h"
#include "foundation/portability/text/UT_STR.h"
#include "foundation/portability/text/dorform.h"
#include "tools/netlist/database/RN_STATUS.h"
#include "tools/netlist/utilities/filters/detail/Conversion.h"

using namespace netlist;

namespace {

constexpr int kUnweighted = -1;

struct TypeRow {
    const char* word;
    int weightIndex;
};

// In the order of RN_PROP_TYPE.
constexpr TypeRow kTypes[] = {
    {"NODATA", 0},
    {"INTEGER", 1},
    {"FLOAT", 2},
    {"STRING", 3},
    {"OBJECT", kUnweighted},
    {"TIMING", 4},
    {"PINREF", kUnweighted},
    {"PARAMETER", kUnweighted},
    {"TIMINGSTR", 5},
};

// A row for each external type, a column for each internal one.
constexpr int kWeights[6][6] = {
    {0, 3, 3, 3, 3, 3},  // NODATA
    {1, 0, 1, 1, 3, 3},  // INTEGER
    {1, 1, 0, 1, 3, 3},  // FLOAT
    {1, 2, 2, 0, 1, 1},  // STRING
    {3, 3, 3, 1, 0, 3},  // TIMING
    {3, 3, 3, 1, 3, 0},  // TIMINGSTR
};

bool isWord(const char* text, const char* word) { return UT_STR::ICompare(text, word) == 0; }
bool isTiming(RN_PROP_TYPE type) { return type == RN_PROP_TIMING || type == RN_PROP_TIMINGSTR; }
bool hasTimes(RN_PROP_TYPE type) { return isTiming(type) || type == RN_PROP_PINREF; }

void tell(const char* format, auto... values) { PORT_MESSAGE(kApplication).issueInternal(format, values...); }

Rnl_PropMap::Side sideOf(const Rnl_PropMap::Statement::Side& words) {
    if (!words.name) return {"", RN_PROP_NODATA};
    for (std::uint32_t type = 0; type < std::size(kTypes); ++type) {
        if (isWord(words.typeWord, kTypes[type].word)) return {words.name, static_cast<RN_PROP_TYPE>(type)};
    }
    tell("Ignoring unrecognized RNL type %s.\n", orEmpty(words.typeWord));
    return {words.name, RN_PROP_NODATA};
}

}  // namespace

bool netlist::saysTrue(const char* word, const char* complaint) {
    if (isWord(word, "TRUE")) return true;
    if (word && !isWord(word, "FALSE")) PORT_MESSAGE(kApplication).issueWarning(complaint, word);
    return false;
}

Rnl_PropMap::Rnl_PropMap(const Statement& statement, bool imports)
    : imports_(imports),
      replaces_(statement.replaces),
      exclusive_(saysTrue(statement.exclusive, "Exclusive value %s interpretted as FALSE.\n")),
      external_(sideOf(statement.external)),
      internal_(sideOf(statement.internal)),
      hasList_(statement.values && !statement.values->empty()) {
    checkTypes(statement);
    if (statement.values) {
        takeValues(*statement.values);
    } else if (source().type == RN_PROP_NODATA && target().type != RN_PROP_NODATA) {
        tell("Property map %s from NODATA to data type %s needs data translation.\n", source().name,
             kTypes[target().type].word);
    }
}

void Rnl_PropMap::checkTypes(const Statement& statement) const {
    const auto checkTiming = [](const Side& from, const char* fromWord, const Side& to, const char* toWord) {
        if (!fromWord || !isTiming(to.type) || from.type == RN_PROP_STRING || from.type == to.type) return;
        tell("Illegal property translation %s to %s on property %s.\n", fromWord, toWord, from.name);
    };
    const char* const externalWord = statement.external.typeWord;
    const char* const internalWord = statement.internal.typeWord;
    checkTiming(external_, externalWord, internal_, internalWord);
    checkTiming(internal_, internalWord, external_, externalWord);
    if (hasList_ && (hasTimes(external_.type) || hasTimes(internal_.type))) {
        tell("No data translations allowed for %s to %s.\n", orEmpty(externalWord), orEmpty(internalWord));
    }
}

void Rnl_PropMap::takeValues(const Rnl_PropFiltDataArray& values) {
    if (values.size() > 1 && (external_.type == RN_PROP_NODATA || internal_.type == RN_PROP_NODATA)) {
        return tell("Multiple data value translations for NODATA property, %s\n", external_.name);
    }
    for (const auto& [external, internal] : values) {
        if (!isWord(external.c_str(), "scale")) {
            pairs_.push_back({constantOf(external, external_.type), constantOf(internal, internal_.type)});
        } else if (const auto factor = floatOf(internal)) {
            scale_ = *factor;
        } else {
            tell("Invalid %s scale value.\n", internal);
        }
    }
}

Rnl_PropMap::Constant Rnl_PropMap::constantOf(const std::string& text, RN_PROP_TYPE type) {
    switch (type) {
        case RN_PROP_NODATA:
            if (!text.empty()) tell("Invalid %s property value (no data expected).\n", text);
            return std::monostate();
        case RN_PROP_INTEGER:
            if (int number = 0; UT_STR::StrToINT32(text.c_str(), &number)) return number;
            if (!text.empty()) tell("Invalid %s property value (INTEGER expected).\n", text);
            break;
        case RN_PROP_FLOAT:
            if (const auto number = floatOf(text)) return *number;
            if (!text.empty()) tell("Invalid %s property value (Port_Type::FLOAT32 expected)\n", text);
            break;
        case RN_PROP_STRING:
            if (!text.empty()) return text;
            break;
        case RN_PROP_OBJECT:
        case RN_PROP_PARAMETER:
            tell("Unsupported property type.\n");
            break;
        default:
            PORT_MESSAGE(kApplication)
                .issueWarning("Ignoring data translations for timing/pinref property type.\n");
    }
    return std::nullopt;
}

int Rnl_PropMap::weight() const {
    const int row = kTypes[external_.type].weightIndex;
    const int column = kTypes[internal_.type].weightIndex;
    return row == kUnweighted || column == kUnweighted ? 0 : kWeights[row][column];
}

bool Rnl_PropMap::matches(const Constant& constant, const RN_PROPERTY& property) {
    if (int number = 0; property.get_data(&number)) return constant == Constant(number);
    if (double number = 0; property.get_data(&number)) return constant == Constant(number);
    if (property.get_type() != RN_PROP_STRING) failSanity();
    const char* text = nullptr;
    property.get_data(&text);
    if (constant) return isWord(text, std::get<std::string>(*constant).c_str());
    if (text && *text && !property.is_named(text)) {
        PORT_MESSAGE(kApplication)
            .issueWarning("ignoring unexpected data value '%s' on '%s' property\n", text,
                          property.get_name());
    }
    return true;
}

// The last one that matches; null when none does.
const Rnl_PropMap::Pair* Rnl_PropMap::decidingPair(const RN_PROPERTY& property) const {
    if (property.get_type() == RN_PROP_NODATA) return &pairs_.front();
    const Pair* deciding = nullptr;
    for (const Pair& pair : pairs_) {
        if (matches(imports_ ? pair.external : pair.internal, property)) deciding = &pair;
    }
    return deciding;
}

std::unique_ptr<RN_PROPERTY> Rnl_PropMap::propertyOf(const Constant& constant) {
    constexpr char kName[] = "dummy";
    if (!constant) return nullptr;
    if (const auto* const number = std::get_if<int>(&*constant)) return RN_PROPERTY::make(kName, *number);
    if (const auto* const number = std::get_if<double>(&*constant)) return RN_PROPERTY::make(kName, *number);
    if (const auto* const text = std::get_if<std::string>(&*constant)) {
        return RN_PROPERTY::make(kName, RN_PROPERTY::Text{text->c_str()});
    }
    return RN_PROPERTY::make(kName, {});
}

std::unique_ptr<RN_PROPERTY> Rnl_PropMap::translate(const RN_PROPERTY* value) const {
    const auto converted = convert(value, target().type, scale_);
    return converted ? RN_PROPERTY::make(target().name.c_str(), *converted) : nullptr;
}

Rnl_PropMap::Outcome Rnl_PropMap::apply(const RN_PROPERTY& property) const {
    if (pairs_.empty()) return {translate(&property), true};
    if (const Pair* const pair = decidingPair(property)) {
        auto translation = translate(propertyOf(imports_ ? pair->internal : pair->external).get());
        // The empty text is how a pair drops a value.
        if (translation || target().type == RN_PROP_STRING) return {std::move(translation), true};
    }
    if (exclusive_) return {nullptr, false};
    return {translate(&property), true};
}

std::string Rnl_PropMap::shown(const Constant& constant) {
    if (!constant || std::holds_alternative<std::monostate>(*constant)) return "No data";
    if (const auto* const number = std::get_if<int>(&*constant)) return dorform("%d", *number);
    if (const auto* const number = std::get_if<double>(&*constant)) return dorform("%.3f", *number);
    return std::get<std::string>(*constant);
}

void Rnl_PropMap::dump(Port::Stream& out) const {
    out << dorform("Ext Prop Name: %s. Type %s\n", external_.name, kTypes[external_.type].word);
    out << dorform("Int Prop Name: %s. Type %s\n", internal_.name, kTypes[internal_.type].word);
    out << (replaces_ ? "Properties will replace existing props\n"
                      : "Properties will not replace existing props\n");
    if (hasList_ && exclusive_) out << "Exclusive data translations\n";
    if (hasList_) out << dorform("Scale factor is %f\n", scale_);
    if (!pairs_.empty()) out << "   Ext data: Int data\n";
    for (const auto& [external, internal] : pairs_) {
        out << dorform("   %s: \t", shown(external));
        out << (internal ? dorform("%s\n", shown(internal)) : "   No data: \t");
    }
    out << '\n';
}
