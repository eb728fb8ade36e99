#pragma once

#include <tcl.h>

#include <cstdint>
#include <vector>

#include "tcl/script/handles/PtrHandleBase.h"

namespace Script {

// What an interpreter needs so that its scripts can use pointer handles.
class InterpHandles {
public:
    // Makes handles work as commands. Nothing without an interpreter.
    static void attach(Tcl_Interp* interp);

    // Lets the values that Tcl has used as something else be values again, and ends those that nobody holds.
    static void giveTypesBack(Tcl_Interp* interp);
    // The living handle that the object is a value of, whatever Tcl has used it as.
    static PtrHandleBase* find(Tcl_Interp* interp, Tcl_Obj* obj);
    // The same, or the one that the object's text names.
    static PtrHandleBase* findByText(Tcl_Interp* interp, Tcl_Obj* obj);

    // For the type of handles, when Tcl gives a value of this handle another inner type. False when nothing
    // leads from there to the handle any more.
    static bool keepConverted(Tcl_Interp* interp, Tcl_Obj* obj, std::uint64_t identity);

    InterpHandles() = default;
    InterpHandles(const InterpHandles&) = delete;
    ~InterpHandles();

private:
    struct Converted {
        TclObject value;
        std::uint64_t identity;
    };

    static InterpHandles* of(Tcl_Interp* interp);
    void install(Tcl_Interp* interp);
    std::vector<TclObject> giveTypesBack();
    static void releaseAtExit(void* interp);

    static int noticeCommand(Tcl_Interp* interp, const char* name, Tcl_Namespace*, int, Tcl_Command*);
    static int runUnknown(void*, Tcl_Interp* interp, int objc, Tcl_Obj* const objv[]);
    PtrHandleBase* findCalled(Tcl_Interp* interp, Tcl_Obj* word);

    Tcl_Interp* interp_ = nullptr;
    std::vector<Converted> converted_;
    std::vector<TclObject> noticed_;
    std::vector<std::uint64_t> lost_;  // a handle for each value that it may have only as a text
    TclObject formerUnknown_;
};

}  // namespace Script
