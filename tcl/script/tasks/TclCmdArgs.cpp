#include "tcl/script/tasks/TclCmdArgs.h"

#include <tcl.h>

#include <algorithm>
#include <span>

#include "foundation/portstd/Port_Printf.h"
#include "tcl/text/Text.h"

namespace Script {
namespace {

constexpr char kNoSuchArgument[] = "The argument \"%s\" does not exist.\n";

template <class Pointer>
std::span<const Pointer> upToNull(const Pointer* array) {
    std::size_t count = 0;
    while (array && array[count]) ++count;
    return {array, count};
}

std::string_view nameOf(const TclCmdArgFmt* format) { return format->GetName(); }
bool goesIn(const TclCmdArgFmt& format) { return format.IsIn() || format.IsInout(); }
bool comesOut(const TclCmdArgFmt& format) { return format.IsOut() || format.IsInout(); }

std::vector<TclCmdArgFmt*> sortedByName(std::vector<TclCmdArgFmt*> formats) {
    std::ranges::stable_sort(formats, {}, nameOf);
    formats.erase(std::ranges::unique(formats, {}, nameOf).begin(), formats.end());
    return formats;
}

}  // namespace

void TclCmdArgs::complain(const char* format, auto... values) {
    AppendError(Port::formatted(format, values...).c_str());
}

TclCmdArgs::TclCmdArgs(Tcl_Interp* interp, const TclType* const types[], const char* const paramNames[],
                       const char* resultTypeName, TclCmdArgFmt* const requiredArgs[],
                       TclCmdArgFmt* const optionalArgs[])
    : interp_(interp), resultTypeName_(resultTypeName) {
    for (const TclType* const type : upToNull(types)) {
        types_.emplace(type->GetTypeName(), type);
        if (!resultType_ && resultTypeName && std::string_view(resultTypeName) == type->GetTypeName())
            resultType_ = type;
    }
    for (const TclType* const type : upToNull(types)) const_cast<TclType*>(type)->SetTypePointers(&types_);

    const auto required = upToNull(requiredArgs), optional = upToNull(optionalArgs);
    formats_.reserve(required.size() + optional.size());
    for (TclCmdArgFmt* const format : required) {
        format->SetIndex(static_cast<unsigned>(requiredCount_++));
        formats_.push_back(format);
    }
    for (TclCmdArgFmt* const format : optional) {
        format->SetOptional(true);
        formats_.push_back(format);
    }

    parameters_.reserve(formats_.size());
    for (const char* const* names = paramNames; names && names[0]; names += 2) {
        parameters_.push_back({names[0], names[1] ? names[1] : names[0], find(names[0])});
        if (!parameters_.back().format) complain(kNoSuchArgument, names[0]);
    }
}

TclCmdArgs::~TclCmdArgs() {
    for (TclCmdArgFmt* const format : formats_) format->DeleteArgument();
}

void TclCmdArgs::AppendError(const char* text) {
    hasError_ = true;
    errorText_ += text;
}

void TclCmdArgs::complainAbout(const TclCmdArgFmt& format, const char* message) {
    if (format.IsOptional())
        return complain("Error in optional argument \"%s\": %s\n", format.GetName(), message);
    complain("Error in required argument \"%s\" at index %u: %s\n", format.GetName(), format.GetIndex(),
             message);
}

void TclCmdArgs::complainOfMissingDefault(const TclCmdArgFmt& format) {
    complainAbout(format, Port::formatted("Default value is required for %s argument, but none was found.",
                                          format.GetDirectionName())
                              .c_str());
}

TclCmdArgFmt* TclCmdArgs::find(std::string_view name) const {
    const auto found = std::ranges::find(formats_, name, nameOf);
    return found == formats_.end() ? nullptr : *found;
}

const char* TclCmdArgs::variableOf(const TclCmdArgFmt& format) const {
    const auto found = std::ranges::find(parameters_, &format, &Parameter::format);
    return found == parameters_.end() ? format.GetName() : found->variable;
}

// Nothing when the call has no such argument, or its variable doesn't exist.
TclObject TclCmdArgs::givenValue(TclCmdArgFmt& format) const {
    const TclCmdArgument* const argument = format.GetArgument();
    if (!argument) return {};
    return format.IsIn() ? argument->GetValue() : argument->GetVariableValue(interp_);
}

void TclCmdArgs::SetTclArgs(int objc, Tcl_Obj* const objv[]) {
    if (hasError_) return;
    const auto given = static_cast<std::size_t>(std::max(objc - 1, 0));
    for (std::size_t i = 0; i < std::min(given, requiredCount_); ++i) readWord(*formats_[i], objv[i + 1]);
    if (given < requiredCount_) {
        return complain("Argument number error: %d arguments required; %d arguments found.\n", requiredCount_,
                        given);
    }
    if (given > requiredCount_) readOptionalWords(objv + 1 + requiredCount_, objv + objc);
}

void TclCmdArgs::readWord(TclCmdArgFmt& format, Tcl_Obj* word) {
    String message;
    if (!format.SetArgument(interp_, word, message)) complainAbout(format, message.c_str());
}

void TclCmdArgs::readOptionalWords(Tcl_Obj* const* word, Tcl_Obj* const* end) {
    const auto optional = std::span(formats_).subspan(requiredCount_);
    while (word != end) {
        const std::string text = tcl::textOf(*word++);
        const char* const name = text.c_str();
        if (name[0] != '-') {
            complain("Expected optional argument name preceded by hyphen; found \"%s\".\n", name);
        } else if (const auto format = std::ranges::find(optional, name + 1, nameOf);
                   format == optional.end()) {
            complain("Optional argument name not recognized; argument name=\"%s\".\n", name);
        } else if (word == end) {
            complain("Argument value missing for argument; argument name=\"%s\".\n", name + 1);
        } else {
            readWord(**format, *word++);
        }
    }
}

void TclCmdArgs::setAddresses(Addresses& addresses, void* result, void* const args[]) {
    const auto given = upToNull(args);
    addresses.result = result;
    if (given.size() == parameters_.size()) return addresses.parameters.assign(given.begin(), given.end());
    complain("Error in number of C++ arguments: expected %d, found %d\n", parameters_.size(), given.size());
}

bool TclCmdArgs::hasAddresses(const Addresses& addresses) {
    if (addresses.parameters.size() == parameters_.size()) return true;
    complain("Error in number of C++ arguments: expected %d, found %d\n", parameters_.size(), 0);
    return false;
}

bool TclCmdArgs::hasResult(const Addresses& addresses) {
    if (resultType_ && !addresses.result) AppendError("Invalid pointer to C++ result.");
    return resultType_ && addresses.result;
}

void TclCmdArgs::SetCppArgs(bool fromCpp) {
    if (hasError_ || !hasAddresses(implementation_) || (fromCpp && !hasAddresses(caller_))) return;
    for (std::size_t i = 0; i < parameters_.size(); ++i) {
        TclCmdArgFmt& format = *parameters_[i].format;
        void* const parameter = implementation_.parameters[i];
        if (!fromCpp) {
            fillParameter(format, parameter);
        } else if (format.IsIn()) {
            format.GetType()->CopyCppVal(parameter, caller_.parameters[i]);
        } else {
            format.GetType()->CopyCppPtr(static_cast<void**>(parameter), caller_.parameters[i]);
        }
    }
}

void TclCmdArgs::fillParameter(TclCmdArgFmt& format, void* parameter) {
    if (goesIn(format) && format.GetArgument()) return convert(format, givenValue(format), parameter);
    if (!format.GetDefaultValue()) {
        if (goesIn(format)) complainOfMissingDefault(format);
        return;
    }
    const TclObject value = format.GetDefaultValue();
    String reason;
    if (format.GetType()->CheckTclObj(value, reason)) return convert(format, value, parameter);
    complainAbout(
        format, Port::formatted("Default value for argument does not have correct type: %s.", reason.c_str())
                    .c_str());
}

// Without a value the variable stays as it is.
void TclCmdArgs::convert(const TclCmdArgFmt& format, const TclObject& value, void* variable) {
    if (!value || format.GetType()->TclObjToCpp(variable, value)) return;
    String reason;
    format.GetType()->TypeMismatchError(reason, value, nullptr);
    complainAbout(format, reason.c_str());
}

// Into the variable that the call names, if it names one.
void TclCmdArgs::storeForCaller(TclCmdArgFmt& format, const TclObject& value) {
    if (!value ||
        Tcl_ObjSetVar2(interp_, format.GetArgument()->GetValue(), nullptr, value, TCL_LEAVE_ERR_MSG))
        return;
    complainAbout(format, tcl::resultOf(interp_).c_str());
}

void TclCmdArgs::CopyBackCppArgs(bool fromCpp) {
    if (hasError_) return;
    if (fromCpp) {
        if (hasResult(caller_) && hasResult(implementation_))
            resultType_->CopyCppVal(caller_.result, implementation_.result);
        return;
    }
    if (!hasAddresses(implementation_)) return;
    for (std::size_t i = 0; i < parameters_.size(); ++i) {
        TclCmdArgFmt& format = *parameters_[i].format;
        if (comesOut(format) && format.GetArgument())
            storeForCaller(format, format.GetType()->CppToTclObj(implementation_.parameters[i]));
    }
    if (hasResult(implementation_)) SetTclResult(implementation_.result);
}

void TclCmdArgs::SetTclArgs(bool fromCpp, Tcl_Interp* target) {
    if (hasError_ || (fromCpp && !hasAddresses(caller_))) return;
    const auto set = [target](const char* variable, const TclObject& value) {
        if (value) Tcl_SetVar2Ex(target, variable, nullptr, value, 0);
    };
    if (fromCpp) {
        for (std::size_t i = 0; i < parameters_.size(); ++i) {
            const auto& [name, variable, format] = parameters_[i];
            if (goesIn(*format)) set(variable, format->GetType()->CppToTclObj(caller_.parameters[i]));
        }
        return;
    }
    for (TclCmdArgFmt* const format : sortedByName(formats_)) {
        if (!goesIn(*format)) continue;
        TclObject value = givenValue(*format);
        if (!value && format->GetDefaultValue()) value = format->GetDefaultValue();
        if (!value) complainOfMissingDefault(*format);
        set(variableOf(*format), value);
    }
}

void TclCmdArgs::CopyBackTclArgs(bool fromCpp, Tcl_Interp* source) {
    if (hasError_) return;
    if (fromCpp) return copyBackToNativeCaller(source);
    const TclObject result = Tcl_GetObjResult(source);
    for (TclCmdArgFmt* const format : sortedByName(formats_)) {
        if (comesOut(*format) && format->GetArgument())
            storeForCaller(*format, Tcl_GetVar2Ex(source, variableOf(*format), nullptr, 0));
    }
    Tcl_SetObjResult(interp_, result);
}

void TclCmdArgs::copyBackToNativeCaller(Tcl_Interp* source) {
    if (!hasAddresses(caller_)) return;
    const TclObject result = Tcl_GetObjResult(source);
    for (std::size_t i = 0; i < parameters_.size(); ++i) {
        const auto& [name, variable, format] = parameters_[i];
        if (comesOut(*format))
            convert(*format, Tcl_GetVar2Ex(source, variable, nullptr, 0), caller_.parameters[i]);
    }
    if (hasResult(caller_) && !resultType_->TclObjToCpp(caller_.result, result))
        AppendError("Cannot convert result from Tcl to C++.");
}

void TclCmdArgs::SetTclResult(void* result) {
    const TclObject value = resultType_ && result ? resultType_->CppToTclObj(result) : TclObject();
    Tcl_SetObjResult(interp_, value ? value : TclObject(""));
}

void TclCmdArgs::SetTclErrorResult(const char* text) { Tcl_SetObjResult(interp_, TclObject(text)); }

String TclCmdArgs::GetStringArgValueByName(const char* name) {
    if (TclCmdArgFmt* const format = find(name)) return givenValue(*format).text();
    complain(kNoSuchArgument, name);
    return {};
}

}  // namespace Script
