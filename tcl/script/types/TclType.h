#pragma once

#include <cstdint>
#include <map>

#include "tcl/script/values/TclObject.h"

namespace Script {

// One kind of value on both sides: which Tcl values it takes, and how they become native ones and back. The
// untyped pointers lead to native variables of the kind. Names are kept as pointers, so they must last.
class DORVEL_API TclType {
public:
    using Types = std::map<String, const TclType*>;

    explicit TclType(const char* name) : name_(name) {}
    virtual ~TclType() = default;

    // These answer whether the value fits. CheckTclObj empties `error`, or puts the reason there; TclObjToCpp
    // stores the native value.
    virtual bool CheckTclObj(TclObject value, String& error) const = 0;
    virtual bool TclObjToCpp(void* destination, TclObject value) const = 0;
    virtual TclObject CppToTclObj(const void* source) const = 0;
    virtual void CopyCppVal(void* destination, const void* source) const = 0;
    virtual void CopyCppPtr(void** destination, void* source) const { *destination = source; }
    // Lets a type that is made of others find them by their names. This is called before it checks a value.
    virtual void SetTypePointers(const Types*) {}

    const char* GetTypeName() const { return name_; }
    // The usual text for a value that doesn't fit, with `extra` behind it unless that is null.
    void TypeMismatchError(String& error, TclObject value, const char* extra) const;

protected:
    TclType() = default;

    // Answers `fits`, and sets `error` accordingly.
    bool verdict(bool fits, const TclObject& value, String& error) const;

private:
    const char* name_ = "";
};

// A kind of number or text, which its name chooses: "int8", "int16", "int32", "int64", the same with a "u"
// before them, "double", "bool" and "string" (a Script::String). "uint64" takes decimal digits only. With any
// other name nothing fits.
class DORVEL_API TclTypeBuiltin : public TclType {
public:
    explicit TclTypeBuiltin(const char* name);

    bool CheckTclObj(TclObject value, String& error) const override;
    bool TclObjToCpp(void* destination, TclObject value) const override;
    TclObject CppToTclObj(const void* source) const override;
    void CopyCppVal(void* destination, const void* source) const override;

    struct Kind;

private:
    const Kind* kind_;
};

// An int from `min` to `max`. For one outside the range TclObjToCpp answers false, but stores it, too.
class DORVEL_API TclTypeRange : public TclType {
public:
    TclTypeRange(const char* name, int min, int max) : TclType(name), min_(min), max_(max) {}

    int GetMin() const { return min_; }
    int GetMax() const { return max_; }

    bool CheckTclObj(TclObject value, String& error) const override;
    bool TclObjToCpp(void* destination, TclObject value) const override;
    TclObject CppToTclObj(const void* source) const override;
    void CopyCppVal(void* destination, const void* source) const override;

private:
    int min_, max_;
};

// The base for enumerations: the value is one of some names, each of which stands for a number.
class DORVEL_API TclTypeEnumBase : public TclType {
public:
    explicit TclTypeEnumBase(const char* name) : TclType(name) {}

    bool CheckTclObj(TclObject value, String& error) const override;
    virtual bool IsValue(const char* name) const { return values_.contains(name); }

protected:
    // A name keeps its first value.
    void InsertValue(const char* name, std::int64_t value) { values_.emplace(name, value); }
    bool TclObjToIntVal(std::int64_t* value, TclObject object) const;
    // The name that stands for the number; of several the first in the alphabet, without one the empty text.
    TclObject IntValToStrObj(std::int64_t value) const;

private:
    std::map<String, std::int64_t> values_;
};

// The base for lists of any length whose elements are of one type.
class DORVEL_API TclTypeVectorBase : public TclType {
public:
    TclTypeVectorBase(const char* name, const char* elementTypeName)
        : TclType(name), elementTypeName_(elementTypeName) {}

    const char* GetElementTypeName() const { return elementTypeName_; }
    // The answer is null while no type of that name is known; then no element fits.
    const TclType* GetElementType() const { return elementType_; }

    bool CheckTclObj(TclObject value, String& error) const override;
    void SetTypePointers(const Types* types) override;

private:
    const char* elementTypeName_;
    const TclType* elementType_ = nullptr;
};

// The base for lists that must have `size` elements of one type.
class DORVEL_API TclTypeArrayBase : public TclTypeVectorBase {
public:
    TclTypeArrayBase(const char* name, const char* elementTypeName, unsigned size)
        : TclTypeVectorBase(name, elementTypeName), size_(size) {}

    unsigned GetSize() const { return size_; }

    bool CheckTclObj(TclObject value, String& error) const override;

private:
    unsigned size_;
};

// The base for native objects, whose handles need an interpreter.
class DORVEL_API TclTypeOpaqueBase : public TclType {
public:
    TclTypeOpaqueBase(Tcl_Interp* interp, const char* name) : TclType(name), interp_(interp) {}

protected:
    Tcl_Interp* GetInterp() const { return interp_; }

private:
    Tcl_Interp* interp_;
};

}  // namespace Script
