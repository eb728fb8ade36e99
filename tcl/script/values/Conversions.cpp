#include "tcl/script/values/Conversions.h"

#include <tcl.h>

#include "tcl/text/Text.h"

namespace Script {

int DefaultIntVal() { return 0; }
Tcl_Obj* TclFunction::NewIntObj(int value) { return Tcl_NewIntObj(value); }
void TclFunction::SetIntObj(Tcl_Obj* object, int value) { Tcl_SetIntObj(object, value); }
int TclFunction::GetIntFromObj(Tcl_Interp* interp, Tcl_Obj* object, int* value) {
    return Tcl_GetIntFromObj(interp, object, value);
}

double DefaultDoubleVal() { return 0; }
Tcl_Obj* TclFunction::NewDoubleObj(double value) { return Tcl_NewDoubleObj(value); }
void TclFunction::SetDoubleObj(Tcl_Obj* object, double value) { Tcl_SetDoubleObj(object, value); }
int TclFunction::GetDoubleFromObj(Tcl_Interp* interp, Tcl_Obj* object, double* value) {
    return Tcl_GetDoubleFromObj(interp, object, value);
}

bool DefaultBoolVal() { return false; }
Tcl_Obj* NewBoolObj(bool value) { return Tcl_NewBooleanObj(value); }
void SetBoolObj(Tcl_Obj* object, bool value) { Tcl_SetBooleanObj(object, value); }
int GetBoolFromObj(Tcl_Interp* interp, Tcl_Obj* object, bool* value) {
    int number = 0;
    const int code = Tcl_GetBooleanFromObj(interp, object, &number);
    *value = code == TCL_OK && number != 0;
    return code;
}

char* DefaultStringVal() {
    static char empty[] = "";
    return empty;
}
Tcl_Obj* NewStringObj(char* value) { return tcl::newText(value ? value : ""); }
void SetStringObj(Tcl_Obj* object, char* value) {
    const std::string copy = tcl::fromUtf8(value ? value : "");  // it may be the object's own text
    Tcl_SetStringObj(object, copy.c_str(), -1);
}
int GetStringFromObj(Tcl_Interp*, Tcl_Obj* object, char** value) {
    thread_local std::string converted;
    *value = const_cast<char*>(tcl::textOf(object, converted));
    return TCL_OK;
}

std::int64_t DefaultWideIntVal() { return 0; }
Tcl_Obj* NewWideIntObj(std::int64_t value) { return Tcl_NewWideIntObj(value); }
void SetWideIntObj(Tcl_Obj* object, std::int64_t value) { Tcl_SetWideIntObj(object, value); }
int GetWideIntFromObj(Tcl_Interp* interp, Tcl_Obj* object, std::int64_t* value) {
    Tcl_WideInt number = 0;
    const int code = Tcl_GetWideIntFromObj(interp, object, &number);
    if (code == TCL_OK) *value = number;
    return code;
}

TclObject DefaultFsPathVal() { return NewFsPathObj("."); }
Tcl_Obj* NewFsPathObj(const TclObject& value) {
    if (value) Tcl_FSConvertToPathType(nullptr, value);
    return value;
}
void SetFsPathObj(Tcl_Obj*, const TclObject& value) { NewFsPathObj(value); }
int GetFsPathFromObj(Tcl_Interp* interp, Tcl_Obj* object, TclObject* value) {
    const int code = Tcl_FSConvertToPathType(interp, object);
    if (code == TCL_OK) *value = object;
    return code;
}

TclObject DefaultListVal() { return TclObject(0, nullptr); }
Tcl_Obj* NewListObj(const TclObject& value) {
    unsigned length = 0;
    value.ListObjectLength(length);
    return value;
}
void SetListObj(Tcl_Obj*, const TclObject& value) { NewListObj(value); }
int GetListFromObj(Tcl_Interp* interp, Tcl_Obj* object, TclObject* value) {
    int length = 0;
    const int code = Tcl_ListObjLength(interp, object, &length);
    if (code == TCL_OK) *value = object;
    return code;
}

}  // namespace Script
