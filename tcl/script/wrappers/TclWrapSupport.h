#pragma once

#include <cstdint>

#include "foundation/portability/components/CitI_IInterface.h"
#include "tcl/script/handles/Handle.h"

namespace Script {

enum TclWrapParamType : std::int32_t {
    TclWrapParamIn,      // the handle is the value
    TclWrapParamOut,     // it names a variable that receives the value
    TclWrapParamInout,   // it names a variable that has the value and receives it back
    TclWrapParamResult,  // there is no handle: the value is the command's result
};

// These are the rows of tables for CreateVariables. The first row without a function ends its table.
struct TclWrapIdEntry {
    String nameSpace, name;
    const Port::DUID& (*id)();
};
struct TclWrapIDEntry {
    String nameSpace, name;
    Port::DUID (*id)();
};

// What the commands of wrappers (TclWrapFactory.h) call. All functions answer TCL_OK or TCL_ERROR. A failure
// adds its reason to the interpreter's result.
class DORVEL_API TclWrapSupport {
public:
    // These read an input into `out`. Numbers that are too large for their type keep their low bits.
    static int FetchBool(bool& out, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction);
    static int FetchInt8(char& out, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction);
    static int FetchInt16(short& out, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction);
    static int FetchInt32(int& out, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction);
    static int FetchInt64(long long& out, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction);
    static int FetchUInt8(unsigned char& out, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction);
    static int FetchUInt16(unsigned short& out, Tcl_Interp* interp, Handle* handle,
                           TclWrapParamType direction);
    static int FetchUInt32(unsigned int& out, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction);
    static int FetchUInt64(unsigned long long& out, Tcl_Interp* interp, Handle* handle,
                           TclWrapParamType direction);
    static int FetchDouble(double& out, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction);
    static int FetchString(String& out, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction);
    static int FetchGuid(Port::DUID& out, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction);

    // These write an output or the result. Unsigned numbers of 32 and 64 bits reach Tcl as signed ones.
    static int StoreBool(bool& value, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction);
    static int StoreInt8(char& value, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction);
    static int StoreInt16(short& value, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction);
    static int StoreInt32(int& value, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction);
    static int StoreInt64(long long& value, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction);
    static int StoreUInt8(unsigned char& value, Tcl_Interp* interp, Handle* handle,
                          TclWrapParamType direction);
    static int StoreUInt16(unsigned short& value, Tcl_Interp* interp, Handle* handle,
                           TclWrapParamType direction);
    static int StoreUInt32(unsigned int& value, Tcl_Interp* interp, Handle* handle,
                           TclWrapParamType direction);
    static int StoreUInt64(unsigned long long& value, Tcl_Interp* interp, Handle* handle,
                           TclWrapParamType direction);
    static int StoreDouble(double& value, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction);
    static int StoreString(String& value, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction);
    static int StoreGuid(Port::DUID& value, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction);

    // Makes `target`, in its wrapper, the interpreter's result, which is 0 for a null target.
    static int TclWrapResolver(Port::DUID classId, CitI::IInterface* target, Tcl_Interp* interp);

    // Sets the variable nameSpace::name to the text of each id. Always 0.
    static int CreateVariables(Tcl_Interp* interp, TclWrapIdEntry* table);
    static int CreateVariables(Tcl_Interp* interp, TclWrapIDEntry* table);
};

}  // namespace Script
