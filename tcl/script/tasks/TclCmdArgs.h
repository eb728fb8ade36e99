#pragma once

#include <string_view>
#include <vector>

#include "tcl/script/tasks/TclCmdArgFmt.h"

namespace Script {

// The arguments of one call of a task, on their way from its caller to its implementation and back. Each is
// Tcl or native code; `fromCpp` is true for a native caller.
//
//     caller    implementation   steps
//     Tcl       native           SetTclArgs(words), SetCppArgPtrs, SetCppArgs, …, CopyBackCppArgs
//     native    native           SetCppIntfcArgPtrs, SetCppArgPtrs, SetCppArgs, …, CopyBackCppArgs
//     Tcl       script           SetTclArgs(words), SetTclArgs(target), …, CopyBackTclArgs
//     native    script           SetCppIntfcArgPtrs, SetTclArgs(target), …, CopyBackTclArgs
//
// Errors are collected as text; after the step with the first one, the others do nothing.
class DORVEL_API TclCmdArgs {
public:
    // The arrays end with a null, and what they point to must outlive the set. `paramNames` has two entries
    // for each parameter of the implementation: the argument's name, and that of a script's variable, or null
    // for the same. A task whose result type isn't among `types` has no native result.
    TclCmdArgs(Tcl_Interp* interp, const TclType* const types[], const char* const paramNames[],
               const char* resultTypeName, TclCmdArgFmt* const requiredArgs[],
               TclCmdArgFmt* const optionalArgs[]);
    ~TclCmdArgs();
    TclCmdArgs(const TclCmdArgs&) = delete;
    TclCmdArgs& operator=(const TclCmdArgs&) = delete;

    void AppendError(const char* text);
    bool GetError() const { return hasError_; }
    const String& GetErrorString() const { return errorText_; }
    Tcl_Interp* GetInterp() const { return interp_; }
    const char* GetResultTypeName() const { return resultTypeName_; }
    // The selection is a mark for the owner.
    void Select(bool isSelected) { isSelected_ = isSelected; }
    bool IsSelected() const { return isSelected_; }

    // The words of a command: its name, the required arguments in their order, then "-name value" for others.
    void SetTclArgs(int objc, Tcl_Obj* const objv[]);
    // Where the result and the parameters of a native implementation are, and those of a native caller.
    // `args` ends with a null. For a native caller, the implementation's variable for an output is a pointer
    // to the caller's.
    void SetCppArgPtrs(void* result, void* const args[]) { setAddresses(implementation_, result, args); }
    void SetCppIntfcArgPtrs(void* result, void* const args[]) { setAddresses(caller_, result, args); }

    void SetCppArgs(bool fromCpp);
    void CopyBackCppArgs(bool fromCpp);
    // These do the same with the variables and the result of a script's interpreter.
    void SetTclArgs(bool fromCpp, Tcl_Interp* target);
    void CopyBackTclArgs(bool fromCpp, Tcl_Interp* source);

    // These set the result of the caller's interpreter: to the native value that `result` points to, or to a
    // text.
    void SetTclResult(void* result);
    void SetTclErrorResult(const char* text);

    // The value that the call gives for an argument; empty when it gives none, whatever the default.
    String GetStringArgValueByName(const char* name);

private:
    struct Parameter {
        const char* name;
        const char* variable;
        TclCmdArgFmt* format;
    };
    struct Addresses {
        void* result = nullptr;
        std::vector<void*> parameters;
    };

    TclCmdArgFmt* find(std::string_view name) const;
    const char* variableOf(const TclCmdArgFmt& format) const;
    TclObject givenValue(TclCmdArgFmt& format) const;

    void readWord(TclCmdArgFmt& format, Tcl_Obj* word);
    void readOptionalWords(Tcl_Obj* const* word, Tcl_Obj* const* end);
    void setAddresses(Addresses& addresses, void* result, void* const args[]);
    bool hasAddresses(const Addresses& addresses);
    bool hasResult(const Addresses& addresses);
    void fillParameter(TclCmdArgFmt& format, void* parameter);
    void convert(const TclCmdArgFmt& format, const TclObject& value, void* variable);
    void storeForCaller(TclCmdArgFmt& format, const TclObject& value);
    void copyBackToNativeCaller(Tcl_Interp* source);

    void complain(const char* format, auto... values);
    void complainAbout(const TclCmdArgFmt& format, const char* message);
    void complainOfMissingDefault(const TclCmdArgFmt& format);

    Tcl_Interp* interp_;
    const char* resultTypeName_;
    const TclType* resultType_ = nullptr;
    TclType::Types types_;
    std::vector<TclCmdArgFmt*> formats_;  // the required ones first
    std::size_t requiredCount_ = 0;
    std::vector<Parameter> parameters_;
    Addresses implementation_, caller_;
    bool hasError_ = false;
    bool isSelected_ = false;
    String errorText_;
};

}  // namespace Script
