#pragma once

#include <cstdint>

#include "tcl/script/values/TclObject.h"

// For each kind of value: its default, a new Tcl object of it, the change of an unshared object, and the
// reading of one. Readers leave Tcl's message in the interpreter, if they are given one.
namespace Script {

class DORVEL_API TclFunction {
public:
    static Tcl_Obj* NewIntObj(int value);
    static void SetIntObj(Tcl_Obj* object, int value);
    static int GetIntFromObj(Tcl_Interp* interp, Tcl_Obj* object, int* value);
    static Tcl_Obj* NewDoubleObj(double value);
    static void SetDoubleObj(Tcl_Obj* object, double value);
    static int GetDoubleFromObj(Tcl_Interp* interp, Tcl_Obj* object, double* value);
};
DORVEL_API int DefaultIntVal();
DORVEL_API double DefaultDoubleVal();

DORVEL_API bool DefaultBoolVal();
DORVEL_API Tcl_Obj* NewBoolObj(bool value);
DORVEL_API void SetBoolObj(Tcl_Obj* object, bool value);
DORVEL_API int GetBoolFromObj(Tcl_Interp* interp, Tcl_Obj* object, bool* value);  // sets false on failure

// GetStringFromObj answers the object's own text, which must not be changed. One with characters above U+FFFF
// is a copy, which is valid until the thread reads the next such text.
DORVEL_API char* DefaultStringVal();
DORVEL_API Tcl_Obj* NewStringObj(char* value);
DORVEL_API void SetStringObj(Tcl_Obj* object, char* value);
DORVEL_API int GetStringFromObj(Tcl_Interp* interp, Tcl_Obj* object, char** value);

DORVEL_API std::int64_t DefaultWideIntVal();
DORVEL_API Tcl_Obj* NewWideIntObj(std::int64_t value);
DORVEL_API void SetWideIntObj(Tcl_Obj* object, std::int64_t value);
DORVEL_API int GetWideIntFromObj(Tcl_Interp* interp, Tcl_Obj* object, std::int64_t* value);

// Paths and lists are Tcl objects already: New… and Set… only give `value` the inner form of its kind, where
// it can have that. New… answers that same object, Set… leaves `target` as it is.
DORVEL_API TclObject DefaultFsPathVal();  // "."
DORVEL_API Tcl_Obj* NewFsPathObj(const TclObject& value);
DORVEL_API void SetFsPathObj(Tcl_Obj* target, const TclObject& value);
DORVEL_API int GetFsPathFromObj(Tcl_Interp* interp, Tcl_Obj* object, TclObject* value);

DORVEL_API TclObject DefaultListVal();
DORVEL_API Tcl_Obj* NewListObj(const TclObject& value);
DORVEL_API void SetListObj(Tcl_Obj* target, const TclObject& value);
DORVEL_API int GetListFromObj(Tcl_Interp* interp, Tcl_Obj* object, TclObject* value);

}  // namespace Script
