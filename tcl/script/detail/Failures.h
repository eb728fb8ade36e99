#pragma once

#include <tcl.h>

#include <exception>
#include <string>

#include "foundation/portability/messages/Port_Exception.h"
#include "foundation/portstd/Port_WideText.h"
#include "tcl/script/values/TclObject.h"

namespace Script {

inline constexpr char kUnknownException[] = "Unexpected exception encountered.";

inline std::string textOfException(const Port::Exception& exception) {
    return exception.getLocalized() ? Port::toUtf8(exception.getLocalized()) : "";
}

// For the body of a command: no exception may pass through Tcl.
template <class Body>
int withFailuresAsErrors(Tcl_Interp* interp, Body body) {
    try {
        return body();
    } catch (const Port::Exception& exception) {
        Tcl_SetObjResult(interp, TclObject(textOfException(exception).c_str()));
    } catch (const std::exception& exception) {
        Tcl_SetObjResult(interp, TclObject(exception.what()));
    } catch (...) {
        Tcl_SetObjResult(interp, TclObject(kUnknownException));
    }
    return TCL_ERROR;
}

}  // namespace Script
