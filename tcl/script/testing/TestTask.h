#pragma once

#include "tcl/script/tasks/TclCmdArgs.h"
#include "tcl/script/testing/TclTest.h"

namespace Script {

// The arguments of a task:  add totalVariable ?-step n? ?-old variable?  A script knows `add` as `amount`.
struct TestTask {
    explicit TestTask(Tcl_Interp* interp, const char* defaultStep = "0")
        : step("step", &number, defaultStep, nullptr, nullptr),
          arguments(interp, types, kParameters, "int32", required, optional) {}

    void read(const std::string& words) {
        const TclObject command = ("task " + words).c_str();
        int objc = 0;
        Tcl_Obj** objv = nullptr;
        Tcl_ListObjGetElements(nullptr, command, &objc, &objv);
        arguments.SetTclArgs(objc, objv);
    }

    static constexpr const char* kParameters[] = {"add",   "amount", "total", nullptr, "step",
                                                  nullptr, "old",    nullptr, nullptr};
    TclTypeBuiltin number{"int32"};
    const TclType* const types[2] = {&number, nullptr};
    TclCmdArgFmtIn add{"add", &number, nullptr, nullptr, nullptr};
    TclCmdArgFmtInout total{"total", &number, nullptr};
    TclCmdArgFmtIn step;
    TclCmdArgFmtOut old{"old", &number, nullptr};
    TclCmdArgFmt* const required[3] = {&add, &total, nullptr};
    TclCmdArgFmt* const optional[3] = {&step, &old, nullptr};
    TclCmdArgs arguments;
};

}  // namespace Script
