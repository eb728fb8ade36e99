#include <gmock/gmock.h>

#include "tcl/bindings/jtag/runtime/PelTcl_Globals.h"
#include "tcl/bindings/jtag/testing/Interpreter.h"

namespace {

TEST(JtagCommands, BringTheirWordsToTheCable) {
    const struct {
        const char *script, *result, *call;
    } cases[] = {
        {"peljtag_target flush $s", "", "flush()"},
        {"peljtag_target set_pin $s 2 1", "", "setPin(2, 1)"},
        {"peljtag_target get_pin $s 1", "101", "getPin(1)"},
        {"peljtag_target pulse_pin $s 3 4294967295", "", "pulsePin(3, 4294967295)"},
        {"peljtag_target wait_time $s 20", "", "waitTime(20)"},
        {"peljtag_target set_wait_time_and_retries $s 20 3", "", "setWaitTimeAndRetries(20, 3)"},
        {"peljtag_target set_option $s speed 0123456789", "", "setOption(speed, 0123456789)"},
        {"peljtag_target get_option $s speed 4", "012 10", "getOption(speed)"},
        {"peljtag_target get_option $s speed 0", "{} 10", "getOption(speed)"},
        {"peljtag_target send_command $s echo hello 99 3 0 -other", "hel 3", "sendCommand(echo, hello)"},
        {"peljtag_target send_command $s echo hello 5 9 0 -textinput", "{} 0", "sendCommand(echo, )"},
        // The bytes of an "ä" in UTF-8.
        {"peljtag_target send_command $s echo \\xC3\\xA4 2 9 0", "Ã¤ 2", "sendCommand(echo, ä)"},
        {"peljtag_target send_command $s echo \\xC3\\xA4 2 9 0 -textoutput", "ä 2", "sendCommand(echo, ä)"},
        {"peljtag_target get_info $s", "recorder {} {} {} {} {} {} {} {} {} {} 0", "getTargetInfo()"},
        {"peljtag_file write_comment $s {a b}", "", "writeComment(a b)"},
        {"peljtag_file write_header $s top", "", "writeHeader(top)"},
        {"peljtag_file scan_end_state $s 1 6", "", "scanEndState(1, 6)"},
        {"peljtag_file start_operation $s 3", "", "startOperation(3)"},
        {"peljtag_tap navigate $s 6 5 10", "", "navigateTAP(6, 5, 10)"},
        {"peljtag_tap shift_chain_dr $s 3 1 0 8 1", "01", "shiftChainDR(0, 8 bits, tdi 01, exit 1)"},
        {"peljtag_tap shift_chain_dr $s 3 6 0 8 12345", "45", "shiftChainDR(0, 8 bits, tdi 45, exit 6)"},
        {"peljtag_tap shift_chain_ir $s 3 1 0 9 a", "1FA", "shiftChainIR(0, 9 bits, tdi fffa, exit 1)"},
        {"peljtag_tap shift_device_ir $s 1 3 1 0 10 3C2", "3C2",
         "shiftDeviceIR(1, 10 bits, tdi 03c2, exit 1)"},
        {"peljtag_tap shift_device_dr $s 1 2 1 0 8 7 -hextdobuf 1 -verbose -hextdobuf 8", "F8",
         "writeDeviceDR(1, 8 bits, tdi 07, exit 1)"},
        {"peljtag_tap shift_chain_dr $s 3 6 0 0 unread", "", "navigateTAP(6, 0, 0)"},
        {"peljtag_target close $s; llength [peljtag_target open $s recorder 0 a=1 {} [list b=2 $cable]]",
         "12", "openTarget(type=recorder)"},
    };
    RecordedSession tcl;
    tcl("set cable " + tcl.cable.argument());
    for (const auto& [script, result, call] : cases) {
        tcl.cable.calls.clear();
        EXPECT_EQ(tcl(script), result) << script;
        EXPECT_THAT(tcl.cable.calls, testing::Contains(call)) << script;
    }
}

TEST(JtagCommands, BringTheMasksOfAShift) {
    RecordedSession tcl;
    std::vector<int> seen;
    tcl.cable.onShift = [&](const RecordedShift& shift) {
        seen = {shift.tdiMask ? *shift.tdiMask : -1, shift.tdoMask ? *shift.tdoMask : -1, *shift.tdo};
    };
    tcl("peljtag_tap shift_chain_dr $s 3 1 0 8 12 -hextdomask 34 -hextdobuf 56 -hextdimask 78");
    EXPECT_THAT(seen, testing::ElementsAre(0x78, 0x34, 0x56));
    tcl("peljtag_tap shift_chain_dr $s 3 1 0 8 12");
    EXPECT_THAT(seen, testing::ElementsAre(-1, -1, 0));
}

TEST(JtagCommands, RefuseBadWordsBeforeTheyTouchTheCable) {
    const struct {
        const char *script, *error;
    } cases[] = {
        {"peljtag_tap", "wrong # args: should be \"::pelorin::peljtag_tap subcommand args...\""},
        {"peljtag_tap create", "Invalid subcommand to ::pelorin::peljtag_tap, create\n"},
        {"peljtag_target OPEN", "Invalid subcommand to ::pelorin::peljtag_target, OPEN\n"},
        {"peljtag_target flush $s 1", "wrong # args: should be \"::pelorin::peljtag_target flush handle\""},
        {"peljtag_tap interrogate_chain $s",
         "wrong # args: should be \"::pelorin::peljtag_tap interrogate handle algorithm\""},
        {"peljtag_tap shift_chain_dr $s 3 1 0 8 0 1 2 3 4 5 6 7", "wrong # args"},
        {"peljtag_target flush 65536", "Usage: ::pelorin::peljtag_target flush handle"},
        {"peljtag_target set_pin $s 2 -1", "Usage: ::pelorin::peljtag_target set_pin handle pin value"},
        {"peljtag_target send_command $s echo hello five 9 0", "Usage: "},
        {"peljtag_target send_command $s echo hello 5 4294967295 0", "Usage: "},
        {"peljtag_target open $s recorder 0 \\{unclosed", "Usage: "},
        {"peljtag_tap shift_chain_dr $s 3 1 0 4294967295 0", "Usage: "},
        {"peljtag_tap shift_chain_dr $s 3 1 0 8 0 -hextdomask x", "Usage: "},
        {"peljtag_tap shift_chain_dr $s 3 1 0 8 0 -hextdobuf", "-hextdobuf requires argument"},
        {"peljtag_tap shift_device_ir $s 0 3 1 0 8 0 -hextdimask", "-hextdimask requires argument"},
    };
    RecordedSession tcl;
    for (const auto& [script, error] : cases) {
        EXPECT_THAT(tcl(script), testing::StartsWith(std::string("! ") + error)) << script;
    }
    EXPECT_THAT(tcl.cable.calls, testing::IsEmpty());
}

TEST(JtagCommands, TellTheSessionOfAWrongLength) {
    RecordedSession tcl;
    EXPECT_EQ(tcl("peljtag_db add_device_data $s list [string repeat # 100] 101"), "");
    EXPECT_EQ(tcl("peljtag_db add_device_data $s list [string repeat # 100] 102"), "! ");
    EXPECT_EQ(tcl("lrange $heard 1 end"),
              "256 {Error: Real devicedata is different than specified.\n"
              "Real length:100  -  specified length:102\n}");
    EXPECT_EQ(tcl("peljtag_db parse_bsdl $s empty {} 4294967295"), "! ");
}

TEST(JtagCommands, FailWithTheCodeOfTheEngine) {
    const struct {
        std::uint32_t status;
        const char* code;
    } cases[] = {
        {0x80000000, "PEL_FAILURE 0 PEL_RESULT_CODE_UNKNOWN_ERROR"},
        {0x80010009, "PEL_FAILURE 9 PEL_RESULT_CODE_NO_TARGET_POWER"},
        {0x80000011, "PEL_FAILURE 17 PEL_RESULT_CODE_INVALID_TARGET_SPEED"},
        {0x80000012, "PEL_FAILURE 18 PEL_RESULT_CODE_UNKNOWN_ERROR"},
    };
    RecordedSession tcl;
    for (const auto& [status, code] : cases) {
        tcl.cable.statuses["getPin"] = status;
        EXPECT_EQ(tcl("peljtag_target get_pin $s 1"), "! Status returned PEL_FAILURE");
        EXPECT_EQ(tcl("set errorCode"), code);
    }
    tcl.cable.statuses["getPin"] = 9;  // without the bit of failure
    EXPECT_EQ(tcl("peljtag_target get_pin $s 1"), "101");
}

TEST(JtagPackage, CanBeLoadedAgain) {
    const Interpreter tcl;
    EXPECT_EQ(Peljtagtcl_Init(tcl), TCL_OK);
    EXPECT_STREQ(Tcl_GetStringResult(tcl), "");
    EXPECT_THAT(tcl("set peltcl_version"), testing::MatchesRegex("Pel Tcl 12.1 - [A-Z].. .. .... ..:..:.."));
    EXPECT_EQ(tcl("package provide peljtagtcl"), tcl("set peltcl_version"));
}

// The test of all commands takes its list from the manual.
TEST(JtagPackage, HasAllItsSubcommandsInTheManual) {
    const Interpreter tcl;
    std::ifstream file(std::string(std::getenv("DORVEL_SOURCE")) + "/docs/tcl.md");
    const std::string manual(std::istreambuf_iterator<char>(file), {});
    ASSERT_FALSE(PelTcl_Globals::subcommands->empty());
    for (const auto& [key, procedure] : *PelTcl_Globals::subcommands) {
        std::string words = key;
        words[key.find('_')] = ' ';
        EXPECT_NE(manual.find("\n    ::pelorin::peljtag_" + words), manual.npos) << key;
    }
}

}  // namespace
