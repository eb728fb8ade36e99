#pragma once

#include <tcl.h>

namespace Script {

// The interpreter's object of this name: made when it is first asked for, destroyed with the interpreter.
template <class Data>
Data& attachedTo(Tcl_Interp* interp, const char* name) {
    void* data = Tcl_GetAssocData(interp, name, nullptr);
    if (!data) {
        data = new Data();
        Tcl_SetAssocData(
            interp, name, [](void* ended, Tcl_Interp*) { delete static_cast<Data*>(ended); }, data);
    }
    return *static_cast<Data*>(data);
}

}  // namespace Script
