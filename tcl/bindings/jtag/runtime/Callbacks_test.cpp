#include "tcl/bindings/jtag/runtime/Callbacks.h"

#include <gtest/gtest.h>

#include <thread>

#include "tcl/bindings/jtag/runtime/PelTcl_Globals.h"
#include "tcl/bindings/jtag/testing/Interpreter.h"

namespace {

constexpr char kCatchPuts[] = "set lines {}; proc puts line {append ::lines <$line>}";

std::string printedBy(const std::function<void()>& action) {
    testing::internal::CaptureStdout();
    action();
    return testing::internal::GetCapturedStdout();
}

TEST(TclMessages, ReachTheProcedureOfTheirOwnSession) {
    const Interpreter tcl;
    tcl("proc keep {name session type text} {lappend ::$name [expr {$session eq [set ::s$name]}] $type "
        "$text}");
    tcl("set sA [peljtag_session create {keep A}]; set sB [peljtag_session create {keep B}]");
    tcl("set A {}; set B {}; peljtag_session send_message $sB 512 second; catch {peljtag_target close $sA}");
    EXPECT_EQ(tcl("set A"), "1 256 {This function requires that a target is opened first.\n}");
    EXPECT_EQ(tcl("set B"), "1 512 second");

    const std::size_t routers = PelTcl_Globals::messageRouterMap->size();
    tcl("peljtag_session destroy $sA; peljtag_session destroy $sB");
    EXPECT_EQ(PelTcl_Globals::messageRouterMap->size(), routers - 2);
}

TEST(TclMessages, ArePrintedWithThePrefixOfTheirType) {
    const Interpreter tcl;
    tcl("set s [peljtag_session create 0]");
    tcl(kCatchPuts);
    tcl("foreach type {256 512 768 1024 1280 32768 7} {peljtag_session send_message $s $type text}");
    EXPECT_EQ(tcl("set lines"), "<Error:text><Warning:text><Status:text><Info:text><text><><text>");

    tcl(kCatchPuts);
    messageRouter(0, PEL_MSG_INFO, "of no session");
    messageRouter(7, PEL_MSG_INFO, "of an unknown one");
    EXPECT_EQ(tcl("set lines"), "<Info:of no session><Error:messageRouterFn is not set correctly.\n>");
    tcl("peljtag_session destroy $s");
}

TEST(TclMessages, AreNeverEvaluated) {
    constexpr char kText[] = "} [set ran 1] $s \"\\\n; set ran 1 {";
    RecordedSession tcl;
    tcl(kCatchPuts);
    messageRouter(tcl.handle, PEL_MSG_NOISE, kText);
    default_messageRouter(tcl.handle, PEL_MSG_NOISE, kText);
    EXPECT_EQ(tcl("lindex $heard 2"), kText);
    EXPECT_EQ(tcl("set lines"), std::string("<") + kText + ">");
    EXPECT_EQ(tcl("info exists ran"), "0");
}

TEST(TclMessages, ArePrintedWhereTheirCommandFails) {
    const Interpreter tcl;
    tcl(kCatchPuts);
    tcl("set s [peljtag_session create {herr now}]");
    tcl("foreach text {first second} {peljtag_session send_message $s 512 $text}; peljtag_session destroy "
        "$s");
    EXPECT_EQ(tcl("set lines"),
              "<Error:The message command \"herr now\" failed: invalid command name \"herr\"\n>"
              "<Warning:first><Warning:second>");

    tcl("proc puts args {error broken}");
    EXPECT_EQ(printedBy([] { default_messageRouter(0, PEL_MSG_INFO, "kept"); }), "Info:kept\n");
}

// A cable library may tell all sessions of what one thread does.
TEST(TclMessages, OnAnotherThreadThanThatOfTheirCommandArePrintedThere) {
    RecordedSession tcl;
    std::thread([session = tcl("set s")] {
        const struct Thread {
            ~Thread() { Tcl_FinalizeThread(); }
        } thread;
        const Interpreter own;
        own(kCatchPuts);
        own("set mine [peljtag_session create hear]; peljtag_session send_message $mine 512 own");
        own("peljtag_session send_message " + session + " 512 other; peljtag_session destroy $mine");
        EXPECT_EQ(own("list [lrange $heard 1 end] $lines"), "{512 own} <Warning:other>");

        own(kCatchPuts);
        messageRouter(0x770000, PEL_MSG_INFO, "of one that another thread creates");
        EXPECT_EQ(own("set lines"), "<Info:of one that another thread creates>");
    }).join();
    tcl("peljtag_session send_message $s 512 again");
    EXPECT_EQ(tcl("lrange $heard 1 end"), "512 again");
}

TEST(TclCallbacks, LeaveNoTraceInTheCommandThatTheyInterrupt) {
    RecordedSession tcl;
    tcl("catch {error earlier {its trace} {ITS CODE}}");
    for (const char* const body : {"return result", "error mistake", "return -code break"}) {
        tcl(std::string("proc hear args {") + body + "}");
        EXPECT_EQ(tcl("peljtag_session send_message $s 256 text"), "") << body;
        EXPECT_EQ(tcl("list $errorInfo $errorCode"), "{its trace} {ITS CODE}") << body;
    }
}

TEST(TclCallbacks, MayDestroyTheirSessionOrCauseMessagesWithoutEnd) {
    RecordedSession tcl;
    tcl("proc hear {session args} {peljtag_session send_message $session 256 again}");
    EXPECT_EQ(tcl("interp recursionlimit {} 100; peljtag_session send_message $s 256 text"), "");
    tcl("proc hear {session args} {peljtag_session destroy $session}");
    EXPECT_EQ(tcl("peljtag_target send_command $s say hello 5 5 0"), "hello 5");
    EXPECT_FALSE(PelTcl_Globals::messageRouterMap->contains(tcl.handle));
}

TEST(TclCallbacks, MayDeleteTheirInterpreter) {
    for (const char* const command : {"peljtag_target open $s recorder end", "peljtag_target close $s"}) {
        const Interpreter parent;
        parent("interp create child; proc end args {interp delete child}; interp alias child end {} end");
        Peljtagtcl_Init(Tcl_GetSlave(parent, "child"));
        parent("set s [child eval {namespace path ::pelorin; set s [peljtag_session create end]}]");
        parent(std::string("child eval {") + command + "}");
        EXPECT_EQ(parent("interp exists child"), "0") << command;
        EXPECT_EQ(PelTcl_Globals::globalInterp, nullptr);

        // The session lives on, and commands of the first interpreter still fail with their code.
        EXPECT_EQ(printedBy([&] { parent("peljtag_session send_message $s 512 late"); }), "Warning:late\n");
        EXPECT_EQ(parent("peljtag_session destroy $s; catch {peljtag_target flush $s}; lindex $errorCode 1"),
                  "2");
    }
}

TEST(TclCallbacks, RunInTheInterpreterThatNamedThem) {
    RecordedSession tcl;
    tcl.cable.onShift = [&](const RecordedShift&) { progressCallBack(tcl.handle, 1, 1, 1); };
    tcl("proc report args {incr ::reports}");
    const auto use = [&] {
        tcl("peljtag_tap shift_chain_dr $s 3 1 report 8 0; peljtag_session send_message $s 512 heard");
    };
    {
        const Interpreter second;
        use();
    }
    use();
    EXPECT_EQ(tcl("list $reports $heard"),
              "2 {" + tcl("set s") + " 512 heard " + tcl("set s") + " 512 heard}");
}

TEST(TclProgress, AnswersWhatItsProcedureDoes) {
    const Interpreter tcl;
    EXPECT_EQ(progressCallBack(65536, 10, 5, 1), 1);
    std::string name = "report first";
    PelTcl_Globals::progressCallBackFunc = name.data();
    const struct {
        const char* body;
        int answer;
    } cases[] = {{"return 7", 7}, {"return 0", 0}, {"return yes", 0}, {"error 1", 0}, {"list", 0}};
    for (const auto& [body, answer] : cases) {
        tcl(std::string("proc report args {set ::words $args; ") + body + "}");
        EXPECT_EQ(progressCallBack(65536, 0xFFFFFFFF, 5, 1), answer) << body;
        EXPECT_EQ(tcl("set words"), "first PelHandle65536 -1 5 1");
    }
    PelTcl_Globals::progressCallBackFunc = nullptr;
}

TEST(TclProgress, TellsTheSessionOnceOfAMistakeInItsProcedure) {
    const struct {
        const char *body, *reason;
    } cases[] = {{"puts stdrr .; return 1", "can not find channel named \"stdrr\""},
                 {"incr ::reports", ""},
                 {"return 0", ""},
                 {"set done yes", "it returned \"yes\""}};
    RecordedSession tcl;
    tcl.cable.onShift = [&](const RecordedShift&) {
        for (unsigned step = 0; step < 3; ++step) progressCallBack(tcl.handle, 2, step, 1);
    };
    for (const auto& [body, reason] : cases) {
        tcl(std::string("set heard {}; proc report args {") + body + "}");
        tcl("peljtag_tap shift_chain_dr $s 3 1 {report x} 8 0");
        const std::string complaint =
            std::string("The progress command \"report x\" failed: ") + reason + ". It has to return 1.\n";
        EXPECT_EQ(tcl("lrange $heard 1 end"), *reason ? "512 {" + complaint + "}" : "") << body;
    }
}

TEST(TclProgress, TellsTheSessionWhyItStopsWithoutItsInterpreter) {
    RecordedSession tcl;
    tcl.cable.onShift = [&](const RecordedShift&) {
        EXPECT_EQ(progressCallBack(tcl.handle, 2, 1, 1), 1);
        EXPECT_EQ(progressCallBack(tcl.handle, 2, 2, 2), 0);
    };
    tcl("interp create child; proc end args {interp delete child; return 1}; interp alias child end {} end");
    Peljtagtcl_Init(Tcl_GetSlave(tcl, "child"));
    tcl("child eval [list ::pelorin::peljtag_tap shift_chain_dr $s 3 1 end 8 0]");
    EXPECT_EQ(tcl("lindex $heard 2"),
              "The progress command \"end\" failed: its interpreter was deleted. It has to return 1.\n");
}

TEST(TclProgress, GoesOnAfterACommandInsideItsProcedure) {
    RecordedSession tcl;
    tcl.cable.onShift = [&](const RecordedShift&) {
        progressCallBack(tcl.handle, 2, 1, 1);
        progressCallBack(tcl.handle, 2, 2, 2);
    };
    tcl("proc report {session total current phase} {"
        "    lappend ::reports $current; catch {peljtag_tap shift_chain_dr PelHandle0 3 1 inner 8 0}; return "
        "1}");
    tcl("peljtag_tap shift_chain_dr $s 3 1 report 8 0; peljtag_tap shift_chain_dr $s 3 1 0 8 0");
    EXPECT_EQ(tcl("set reports"), "1 2");
    tcl("peljtag_tap shift_chain_dr $s 3 1 report 8 nodigits");
    EXPECT_EQ(PelTcl_Globals::progressCallBackFunc, nullptr);
}

}  // namespace
