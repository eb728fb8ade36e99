#pragma once

#include <gtest/gtest.h>
#include <tcl.h>

#include <string>

#include "tcl/script/DorvelPkg.h"
#include "tcl/script/handles/PtrHandleBase.h"

namespace Script {

// Base for tests with an interpreter that has the package.
class TclTest : public testing::Test {
protected:
    static Tcl_Interp* newInterp() {
        Tcl_FindExecutable(nullptr);
        Tcl_Interp* const interp = Tcl_CreateInterp();
        EXPECT_EQ(Dorvelpkg_Init(interp), TCL_OK);
        return interp;
    }
    ~TclTest() override { endInterp(); }

    void endInterp() {
        if (interp) Tcl_DeleteInterp(std::exchange(interp, nullptr));
    }
    // The result, behind "error: " after a failure.
    std::string eval(const std::string& script) {
        const int code = Tcl_EvalEx(interp, script.c_str(), -1, 0);
        const std::string result = Tcl_GetString(Tcl_GetObjResult(interp));
        Tcl_ResetResult(interp);
        return (code == TCL_ERROR ? "error: " : "") + result;
    }

    Tcl_Interp* interp = newInterp();
};

// Writes what happens to it into the text that it points to. As a command it answers its last word.
class LoggingHandle : public PtrHandleBase {
public:
    LoggingHandle(std::string* log, Tcl_Interp* interp) : PtrHandleBase(log, interp) {}

    void OnDuplicate() override { log() += "duplicate "; }
    void OnRelease() override { log() += "release "; }
    int Execute(int objc, Handle* const objv[], Tcl_Interp* interp) override {
        const std::string last = objv[objc - 1]->GetString();
        if (last == "throw") throw std::runtime_error("thrown");
        if (last == "forget") Tcl_UnsetVar(interp, "h", 0);
        if (last == "nest") Tcl_Eval(interp, "$h forget");
        log() += last + ' ';
        Tcl_SetObjResult(interp, TclObject(last == "elements" ? "a b c" : last.c_str()));
        return TCL_OK;
    }

private:
    Handle* CreateHandle(Tcl_Interp* interp) const override { return new LoggingHandle(nullptr, interp); }
    std::string& log() const {
        void* text = nullptr;
        GetValue(&text);
        return *static_cast<std::string*>(text);
    }
};

}  // namespace Script
