#include "tcl/script/DorvelPkg.h"

#include <gmock/gmock.h>

#include "tcl/script/testing/TclTest.h"

namespace Script {
namespace {

using Package = TclTest;

TEST_F(Package, IsThereOnceInEachInterpreter) {
    eval("proc ::dorvel::collection args {return mine}");
    EXPECT_EQ(Dorvelpkg_Init(interp), TCL_OK);
    EXPECT_EQ(eval("list [package present dorvel] $Dorvel::platform [dorvel::collection]"),
              "1.1 linux64 mine");

    Tcl_Interp* const second = newInterp();
    EXPECT_EQ(GetInterp(), interp);
    Tcl_DeleteInterp(second);
    EXPECT_EQ(eval("foreach x {1 2} {lappend all $x}; set all"), "1 2");
    endInterp();
    EXPECT_EQ(GetInterp(), nullptr);
}

TEST_F(Package, LeavesLoopsAndOutputAsTheyAreInTcl) {
    const std::unique_ptr<Tcl_Interp, void (*)(Tcl_Interp*)> plain(Tcl_CreateInterp(), Tcl_DeleteInterp);
    for (const char* const script : {
             "foreach {a b} {1 2 3} c {x} {lappend all $a$b$c}; set all",
             "proc find {} {foreach x {1 2 3} {if {$x == 1} continue; return $x}}; find",
             "proc each {} {foreach x {1 2} {yield $x}}; list [coroutine next each] [next]",
             "catch {foreach x} message; set message",
             "catch {foreach x {1} {error failed}} message; set message",
             "catch {puts nowhere text} message; set message",
             "catch {puts} message; set message",
             "list [catch {nosuch a} message options] $message [dict get $options -errorcode] $errorInfo",
             "proc unknown args {set args}; nosuch a",
         }) {
        ASSERT_EQ(Tcl_Eval(plain.get(), script), TCL_OK) << script;
        EXPECT_EQ(eval(script), Tcl_GetStringResult(plain.get()));
    }
}

TEST_F(Package, PrintsHandlesAsTheyAreNowAndWordsWithoutBlanks) {
    struct Named : LoggingHandle {
        using LoggingHandle::LoggingHandle;
        const char* GetString() const override { return name; }
        const char* name = "old";
    };
    std::string log;
    auto* const handle = new Named(&log, interp);
    handle->SetVariable(interp, "h");
    testing::internal::CaptureStdout();
    eval("puts $h");
    handle->name = "new";
    eval("puts $h; flush stdout; Dorvel::Puts a b; unset h");
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "old\nnew\nab");
    EXPECT_EQ(eval("Dorvel::Puts"),
              "error: wrong # args: should be \"Dorvel::Puts ?string? ?string? ?string? ...\"");
    EXPECT_EQ(eval("dorvel::load_task Absent"), "error: Unable to find stub library for task Absent");
}

}  // namespace
}  // namespace Script
