/*
 * Decides how a property is carried over when a filter meets it. map_prop looks at the TYPE of the
 * object first and then at the name and kind of the property, and the first case that fits makes
 * the result: a copy, a translated property, or null when it is to be dropped. What fits no case
 * goes to the map_prop that takes no object. Obsolete point-to-point specifications are counted
 * along the way in obsoleteCount_.
 */
#include "tools/netlist/utilities/filters/Rnl_PropFiltWrapper.h"

#include <algorithm>

#include "foundation/portability/text/UT_STR.h"
#include "tools/netlist/database/objects/ReservedProperties.h"
#include "tools/netlist/utilities/detail/Arguments.h"

using namespace netlist;

namespace {

constexpr const char* kPointToPointForms[] = {"C2P", "C2S", "P2S", "P2P"};

bool isString(const RN_PROPERTY& property) { return property.get_type() == RN_PROP_STRING; }
bool isFlag(const RN_PROPERTY& property) { return property.get_type() == RN_PROP_NODATA; }
bool namesSpecification(const RN_PROPERTY& property) {
    return UT_STR::INCompare(property.get_name(), "TS", 2) == 0;
}

const char* textOf(const RN_PROPERTY& property) {
    const char* text = nullptr;
    property.get_data(&text);
    return orEmpty(text);
}

RN_PROPERTY* copyOf(const RN_PROPERTY& property) {
    return Rnl_PropFiltWrapper::make_prop(&property, property.get_name());
}

// A flag becomes an empty string property, a string is copied, and other kinds give null.
RN_PROPERTY* translateIgnoredTiming(const RN_PROPERTY& property) {
    if (isFlag(property)) return new RN_PROPERTY_STRING(property.name(), "");
    return isString(property) ? copyOf(property) : nullptr;
}

// Switched off means no property at all. Otherwise the value must be one of those listed, with
// empty slots passed over, and the listed spelling is used, not the given one. An unlisted value
// ends the process.
RN_PROPERTY* translateReserved(const ReservedProperty& reserved, const char* given) {
    if (UT_STR::ICompare(given, kReservedOff) == 0) return nullptr;
    for (const char* const value : reserved.values) {
        if (!value || UT_STR::ICompare(given, value) != 0) continue;
        return new RN_PROPERTY_STRING(scrambled(reserved.name).c_str(), scrambled(value).c_str());
    }
    PORT_MESSAGE(kApplication).issueFatal(kExitCode, "corrupt input netlist\n");
}

}  // namespace

// The caller owns the result. It is null if the property or the name is missing.
RN_PROPERTY* Rnl_PropFiltWrapper::make_prop(const RN_PROPERTY* property, const char* name) {
    if (!expect(property, RN_REDUNDANT) || !expect(name, RN_BAD_NAME)) return nullptr;
    return RN_PROPERTY::make(name, property->value()).release();
}

RN_PROPERTY* Rnl_PropFiltWrapper::translateSpecification(const RN_PROPERTY& property) {
    if (!isString(property) || !namesSpecification(property)) return copyOf(property);
    // A copy, because Upper changes it in place and the warning shows the text as it was given.
    std::string capitals = textOf(property);
    UT_STR::Upper(capitals.data());
    const auto has = [&](const char* word) { return capitals.find(word) != capitals.npos; };
    // A text with both FROM and TO is in the current form, even if a word such as C2S occurs in
    // it. "c2s=20" has neither and is obsolete.
    const bool isPointToPoint = !(has("FROM") && has("TO")) && std::ranges::any_of(kPointToPointForms, has);
    if (!isPointToPoint && !capitals.ends_with("AUTO")) return copyOf(property);
    PORT_MESSAGE(kApplication)
        .issueWarning(" Timespec \"%s = %s\" is an obsolete form and will not be translated.\n",
                      property.get_name(), textOf(property));
    // Specifications that are refused just for ending in AUTO get the warning but are not counted.
    if (isPointToPoint) ++obsoleteCount_;
    return nullptr;
}

bool Rnl_PropFiltWrapper::map_prop(const RN_OBJECT* object, const RN_PROPERTY* property,
                                   RN_PROPERTY*& result) {
    result = nullptr;
    const char* const type = needed(object, "nil object pointer in filter wrap function\n").find_text("TYPE");
    if (!property) return false;
    const ReservedProperty* const reserved =
        isString(*property) ? findReserved(property->get_name()) : nullptr;
    // On objects other than a TIMESPEC, such a property is copied without the check for obsolete
    // forms.
    const bool isSpecification = namesSpecification(*property) && (isString(*property) || isFlag(*property));
    // The object's type goes before the property's name, so a TIG on a TIMESPEC is not translated
    // as a TIG.
    if (UT_STR::ICompare(type, "TIMESPEC") == 0) {
        result = translateSpecification(*property);
    } else if (UT_STR::ICompare(type, "TIMEGRP") == 0 || isSpecification) {
        result = copyOf(*property);
    } else if (property->is_named("TIG")) {
        result = translateIgnoredTiming(*property);
    } else if (reserved) {
        result = translateReserved(*reserved, textOf(*property));
    } else {
        return map_prop(property, result);
    }
    // The cases above all answer false, so a caller has to look at result to learn whether there
    // is a property.
    return false;
}
