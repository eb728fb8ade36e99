#pragma once

#include <optional>

#include "tcl/script/types/TclType.h"

namespace Script {

class TclCmdArgFmt;

// The word that a call gives for an argument: its value or, for an output, the name of a variable.
class DORVEL_API TclCmdArgument {
public:
    TclCmdArgument(TclCmdArgFmt* format, TclObject value) : format_(format), value_(std::move(value)) {}

    TclCmdArgFmt* GetFormat() const { return format_; }
    TclObject GetValue() const { return value_; }
    // The value of the variable that the word names; nothing when there is no such variable.
    TclObject GetVariableValue(Tcl_Interp* interp) const;

private:
    TclCmdArgFmt* format_;
    TclObject value_;
};

// One argument of a task, and the word that the present call gives for it. Texts and type are kept as
// pointers, so they must last. The default value is a Tcl text, or null for none.
class DORVEL_API TclCmdArgFmt {
public:
    TclCmdArgFmt(const char* name, const TclType* type, const char* defaultValue)
        : name_(name), type_(type), defaultValue_(defaultValue) {}
    TclCmdArgFmt(const TclCmdArgFmt&) = delete;
    virtual ~TclCmdArgFmt() = default;

    virtual bool IsIn() const { return false; }
    virtual bool IsOut() const { return false; }
    virtual bool IsInout() const { return false; }
    virtual const char* GetDirectionName() const = 0;
    // Whether a file name has an extension that the argument allows. This may put another object, with an
    // extension added, in the value's place.
    virtual bool CheckExtension(TclObject&) const { return true; }

    const char* GetName() const { return name_; }
    const TclType* GetType() const { return type_; }
    const char* GetDefaultValue() const { return defaultValue_; }

    // The argument set says whether the argument is optional, and gives the required ones their index.
    bool IsOptional() const { return isOptional_; }
    void SetOptional(bool isOptional) { isOptional_ = isOptional; }
    unsigned GetIndex() const { return index_; }
    void SetIndex(unsigned index) { index_ = index; }

    // Takes a word of a call. When that doesn't fit, the answer is false, `error` says why and there is no
    // argument.
    bool SetArgument(Tcl_Interp* interp, TclObject value, String& error);
    // The word that was taken last; null when there is none.
    TclCmdArgument* GetArgument() { return argument_ ? &*argument_ : nullptr; }
    void DeleteArgument() { argument_.reset(); }

protected:
    TclCmdArgFmt() = default;

    // What the error about a wrong extension names.
    virtual const char* wantedExtensions() const { return ""; }

private:
    const char* name_ = "";
    const TclType* type_ = nullptr;
    const char* defaultValue_ = nullptr;
    bool isOptional_ = false;
    unsigned index_ = 0xFFFFFFFF;
    std::optional<TclCmdArgument> argument_;
};

// An argument that is given as a value. A file name without an extension gets `optExt` or, when that is null,
// the first of `reqExt` (such as ".bit|.bin"); only in the second case are other extensions refused. Both may
// be null.
class DORVEL_API TclCmdArgFmtIn : public TclCmdArgFmt {
public:
    TclCmdArgFmtIn(const char* name, const TclType* type, const char* defaultValue, const char* reqExt,
                   const char* optExt)
        : TclCmdArgFmt(name, type, defaultValue), reqExt_(reqExt), optExt_(optExt) {}

    bool IsIn() const override { return true; }
    const char* GetDirectionName() const override { return "IN"; }
    bool CheckExtension(TclObject& value) const override;

    const char* GetReqExt() const { return reqExt_; }
    const char* GetOptExt() const { return optExt_; }

private:
    const char* wantedExtensions() const override { return reqExt_ ? reqExt_ : ""; }

    const char* reqExt_;
    const char* optExt_;
};

// An argument that is given as the name of a variable, which receives the value.
class DORVEL_API TclCmdArgFmtOut : public TclCmdArgFmt {
public:
    using TclCmdArgFmt::TclCmdArgFmt;

    bool IsOut() const override { return true; }
    const char* GetDirectionName() const override { return "OUT"; }
};

// An argument that is given as the name of a variable, which has the value and receives it back.
class DORVEL_API TclCmdArgFmtInout : public TclCmdArgFmt {
public:
    using TclCmdArgFmt::TclCmdArgFmt;

    bool IsInout() const override { return true; }
    const char* GetDirectionName() const override { return "INOUT"; }
};

}  // namespace Script
