#include "tcl/script/host/Interp.h"

#include <gmock/gmock.h>

#include "foundation/portability/messages/Port_Exception.h"
#include "tcl/script/handles/ValueHandles.h"
#include "tcl/script/testing/OtherInstallation.h"
#include "tcl/script/testing/TclTest.h"
#include "tests/support/TestMessages.h"

namespace Script {
namespace {

std::string resultOf(Interp& tcl, const char* script) {
    EXPECT_EQ(tcl.EvalCmd(script), TCL_OK);
    return Tcl_GetStringResult(tcl.GetInterp());
}

TEST(Interpreter, IsMadeAtItsFirstUseAndEndsWithItsLastCopy) {
    auto first = std::make_unique<Interp>();
    Interp second = *first;
    EXPECT_EQ(resultOf(*first, "set year [clock format 0 -gmt 1 -format %Y]"), "1970");
    EXPECT_EQ(*second.GetThreadID(), *Port_ThrThreadID::getID());
    Interp borrowed(second.GetInterp());
    EXPECT_EQ(borrowed.GetThreadID(), nullptr);
    first.reset();
    const platform::TestFolder folder;
    EXPECT_EQ(borrowed.Eval(folder.write("script", "incr year")), TCL_OK);
    EXPECT_EQ(resultOf(second, "set year"), "1971");
    second = Interp();
    EXPECT_EQ(borrowed.EvalCmd("set year"), TCL_ERROR);
    EXPECT_THROW(borrowed.GetInterp(), Port::Exception);
}

TEST(Interpreter, LosesNothingThatItsScriptsPrint) {
    testing::internal::CaptureStdout();
    Interp().EvalCmd("fconfigure stdout -buffering full; puts -nonewline last");
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "last");
}

TEST(Interpreter, KeepsHandlesInVariables) {
    std::string log;
    Interp tcl;
    tcl.EvalCmd("array set table {}");
    EXPECT_EQ(tcl.SetVar2Handle("table", std::make_unique<LoggingHandle>(&log, tcl.GetInterp())), TCL_ERROR);
    EXPECT_EQ(std::exchange(log, ""), "release ");
    EXPECT_EQ(tcl.SetVar2Handle("h", std::make_unique<LoggingHandle>(&log, tcl.GetInterp())), TCL_OK);
    EXPECT_EQ(tcl.SetVar2Handle("n", std::make_unique<TclIntHandle>(5, nullptr)), TCL_OK);
    EXPECT_EQ(resultOf(tcl, "package require dorvel; $h $n"), "5");
    tcl = Interp();
    EXPECT_EQ(log, "5 release ");
}

TEST(Interpreter, HandsOverTheObjectThatAScriptAnswers) {
    std::string log;
    Interp tcl;
    tcl.SetVar2Handle("h", std::make_unique<LoggingHandle>(&log, tcl.GetInterp()));
    EXPECT_EQ(tcl.EvalCmd("package require dorvel; try {set h} finally {unset h}"), TCL_OK);
    EXPECT_NE(dynamic_cast<LoggingHandle*>(Handle::GetResult(tcl.GetInterp())), nullptr);
    EXPECT_EQ(log, "");
    EXPECT_EQ(tcl.EvalCmd("expr {1 + 2}"), TCL_OK);
    EXPECT_EQ(log, "release ");
    const std::unique_ptr<Handle> number(Handle::GetResult(tcl.GetInterp()));
    EXPECT_NE(dynamic_cast<TclIntHandle*>(number.get()), nullptr);
}

TEST(Interpreter, OfTheProcessIsTheFirstWithThePackage) {
    EXPECT_EQ(InterpSingleton::Get(), nullptr);
    for (int round = 0; round < 2; ++round) {
        Interp first, second;
        for (Interp* const each : {&first, &second})
            EXPECT_EQ(resultOf(*each, "package require dorvel"), "1.1");
        EXPECT_EQ(InterpSingleton::Get()->GetInterp(), first.GetInterp());
        EXPECT_EQ(InterpSingleton::Get(), InterpSingleton::Get());
    }
}

TEST(Interpreter, SaysWhatTheInstallationLacks) {
    const OtherInstallation installation(true);
    if (!installation.enter()) return;
    const Port::TestMessages messages;
    Interp tcl;
    EXPECT_EQ(tcl.EvalCmd("list"), TCL_ERROR);
    EXPECT_THAT(messages.text(), testing::HasSubstr("Couldn't run Dorvel Tcl initialization script"));
    EXPECT_EQ(tcl.EvalCmd("list"), TCL_OK) << "with what there is";
}

}  // namespace
}  // namespace Script
