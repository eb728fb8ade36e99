#include "tcl/script/types/TclType.h"

#include <tcl.h>

#include <algorithm>
#include <charconv>
#include <optional>
#include <string_view>
#include <utility>

#include "foundation/portstd/Port_Printf.h"
#include "tcl/script/values/Conversions.h"
#include "tcl/text/Text.h"

namespace Script {
namespace {

// Tcl's own readers let numbers up to twice the largest one wrap round.
std::optional<std::int64_t> exactInteger(Tcl_Obj* object) {
    Tcl_WideInt value = 0;
    if (!object || Tcl_GetWideIntFromObj(nullptr, object, &value) != TCL_OK) return std::nullopt;
    const bool hasWrapped = object->typePtr && std::string_view(object->typePtr->name) == "bignum";
    return hasWrapped ? std::nullopt : std::optional<std::int64_t>(value);
}

template <std::integral Small>
bool read(Tcl_Obj* object, Small& value) {
    const auto number = exactInteger(object);
    if (!number || !std::in_range<Small>(*number)) return false;
    value = static_cast<Small>(*number);
    return true;
}

bool read(Tcl_Obj* object, std::int32_t& value) {
    return Tcl_GetIntFromObj(nullptr, object, &value) == TCL_OK;
}
bool read(Tcl_Obj* object, std::int64_t& value) {
    return GetWideIntFromObj(nullptr, object, &value) == TCL_OK;
}
bool read(Tcl_Obj* object, double& value) { return Tcl_GetDoubleFromObj(nullptr, object, &value) == TCL_OK; }
bool read(Tcl_Obj* object, bool& value) { return GetBoolFromObj(nullptr, object, &value) == TCL_OK; }

bool read(Tcl_Obj* object, std::uint64_t& value) {
    const std::string_view digits = Tcl_GetString(object);
    const auto [end, error] = std::from_chars(digits.begin(), digits.end(), value);
    return digits.empty() || (error == std::errc() && end == digits.end());
}

bool read(Tcl_Obj* object, String& value) {
    value = tcl::textOf(object).c_str();
    return true;
}

template <std::integral Number>
TclObject objectOf(Number value) {
    return Tcl_NewWideIntObj(value);
}
TclObject objectOf(double value) { return Tcl_NewDoubleObj(value); }
TclObject objectOf(const String& value) { return tcl::newText({value.data(), value.size()}); }
TclObject objectOf(std::uint64_t value) {
    return std::in_range<std::int64_t>(value) ? objectOf(static_cast<std::int64_t>(value))
                                              : std::to_string(value).c_str();
}

String notSupported(const char* name) {
    return Port::formatted("Type Error: Type \"%s\" is not supported.\n", name);
}

}  // namespace

struct TclTypeBuiltin::Kind {
    std::string_view name;
    bool (*convert)(void* destination, Tcl_Obj* object);  // only checks without a destination
    TclObject (*make)(const void* source);
    void (*copy)(void* destination, const void* source);
};

namespace {

template <class Native>
constexpr TclTypeBuiltin::Kind kind(std::string_view name) {
    return {name,
            [](void* destination, Tcl_Obj* object) {
                Native value{};
                if (!object || !read(object, value)) return false;
                if (destination) *static_cast<Native*>(destination) = std::move(value);
                return true;
            },
            [](const void* source) { return objectOf(*static_cast<const Native*>(source)); },
            [](void* destination, const void* source) {
                *static_cast<Native*>(destination) = *static_cast<const Native*>(source);
            }};
}

constexpr TclTypeBuiltin::Kind kKinds[] = {
    kind<std::int8_t>("int8"),
    kind<std::int16_t>("int16"),
    kind<std::int32_t>("int32"),
    kind<std::int64_t>("int64"),
    kind<std::uint8_t>("uint8"),
    kind<std::uint16_t>("uint16"),
    kind<std::uint32_t>("uint32"),
    kind<std::uint64_t>("uint64"),
    kind<double>("double"),
    kind<String>("string"),
    kind<bool>("bool"),
};

}  // namespace

void TclType::TypeMismatchError(String& error, TclObject value, const char* extra) const {
    error = Port::formatted("Type Error: value \"%s\" does not have the expected type \"%s\".%s%s\n",
                            value.text().c_str(), name_, extra ? " " : "", extra ? extra : "");
}

bool TclType::verdict(bool fits, const TclObject& value, String& error) const {
    error.Empty();
    if (!fits) TypeMismatchError(error, value, nullptr);
    return fits;
}

TclTypeBuiltin::TclTypeBuiltin(const char* name)
    : TclType(name), kind_(std::ranges::find(kKinds, name, &Kind::name)) {
    if (kind_ == std::end(kKinds)) kind_ = nullptr;
}

bool TclTypeBuiltin::CheckTclObj(TclObject value, String& error) const {
    if (kind_) return verdict(kind_->convert(nullptr, value), value, error);
    error = notSupported(GetTypeName());
    return false;
}

bool TclTypeBuiltin::TclObjToCpp(void* destination, TclObject value) const {
    return kind_ && kind_->convert(destination, value);
}

TclObject TclTypeBuiltin::CppToTclObj(const void* source) const {
    return kind_ ? kind_->make(source) : TclObject();
}

void TclTypeBuiltin::CopyCppVal(void* destination, const void* source) const {
    if (kind_) kind_->copy(destination, source);
}

bool TclTypeRange::CheckTclObj(TclObject value, String& error) const {
    int number = 0;
    return verdict(TclTypeRange::TclObjToCpp(&number, value), value, error);
}

bool TclTypeRange::TclObjToCpp(void* destination, TclObject value) const {
    const auto number = exactInteger(value);
    return number && read(value, *static_cast<int*>(destination)) && min_ <= *number && *number <= max_;
}

TclObject TclTypeRange::CppToTclObj(const void* source) const {
    return objectOf(*static_cast<const int*>(source));
}

void TclTypeRange::CopyCppVal(void* destination, const void* source) const {
    *static_cast<int*>(destination) = *static_cast<const int*>(source);
}

bool TclTypeEnumBase::CheckTclObj(TclObject value, String& error) const {
    return verdict(value && IsValue(value.text().c_str()), value, error);
}

bool TclTypeEnumBase::TclObjToIntVal(std::int64_t* value, TclObject object) const {
    const auto found = object ? values_.find(object.text().c_str()) : values_.end();
    if (found == values_.end()) return false;
    *value = found->second;
    return true;
}

TclObject TclTypeEnumBase::IntValToStrObj(std::int64_t value) const {
    const auto found =
        std::ranges::find_if(values_, [value](const auto& entry) { return entry.second == value; });
    return found == values_.end() ? "" : found->first.c_str();
}

bool TclTypeVectorBase::CheckTclObj(TclObject value, String& error) const {
    unsigned length = 0;
    if (!verdict(value.ListObjectLength(length), value, error)) return false;
    if (length > 0 && !elementType_) {
        error = notSupported(elementTypeName_);
        return false;
    }
    TclObject element;
    for (unsigned i = 0; i < length; ++i) {
        if (!verdict(value.ListObjectByIndex(i, element), value, error) ||
            !elementType_->CheckTclObj(element, error))
            return false;
    }
    return true;
}

void TclTypeVectorBase::SetTypePointers(const Types* types) {
    const auto found = types->find(elementTypeName_);
    if (found != types->end()) elementType_ = found->second;
}

bool TclTypeArrayBase::CheckTclObj(TclObject value, String& error) const {
    unsigned length = 0;
    if (!value.ListObjectLength(length) || length == size_)
        return TclTypeVectorBase::CheckTclObj(value, error);
    TypeMismatchError(
        error, value,
        Port::formatted("Expected array size = %u; actual array size = %u.", size_, length).c_str());
    return false;
}

}  // namespace Script
