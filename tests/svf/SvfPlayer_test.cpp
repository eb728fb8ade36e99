#include "tests/svf/SvfPlayer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace svf {
namespace {

// One device with a 10-bit instruction register and the identification code 0x21619321.
board::Board oneDevice() {
    return board::Board({.devices = {*board::findDeviceType("4tlx25")}, .records = true});
}

TEST(SvfPlayer, PlaysEveryKindOfCommand) {
    board::Board board = oneDevice();
    const Played played = play(
        "! a comment; with a semicolon\n"
        "TRST OFF; FREQUENCY 1.0E6 HZ; ENDIR IRPAUSE; enddr idle; // in any case\n"
        "STATE RESET IDLE; HIR 0; TIR 0; HDR 0; TDR 0;\n"
        "SIR 10 TDI (3\n C9) TDO (001) MASK (003);\n"
        "SDR 32 TDI (0) TDO (21619321);\n"
        "RUNTEST IDLE 12 TCK 1E-3 SEC MAXIMUM 2 SEC ENDSTATE DRPAUSE; RUNTEST 0.5 SEC;\n",
        board);
    EXPECT_EQ(played.commands, 13u);
    EXPECT_EQ(played.waitedMicroseconds, 501000u);
    EXPECT_EQ(board.state(), board::TapState::PauseDr);
    EXPECT_EQ(board.recording().tms,
              "0"
              "1100"
              "0000000001"
              "0"
              "11"
              "100" +
                  std::string(31, '0') +
                  "1"
                  "10" +
                  std::string(12, '0') +
                  "1010"
                  "110"
                  "1010");
}

TEST(SvfPlayer, RefusesWhatTheFormatDoesNotAllow) {
    struct Case {
        std::string text;
        const char* complaint;
    };
    for (const Case& one : {
             Case{"ENDDR IDLE", "in place of ';'"},
             {"STATE IDLE SHIFT;", "no state 'SHIFT'"},
             {"STATE DRSHIFT;", "no stable state"},
             {"ENDDR DREXIT1;", "no stable state 'DREXIT1'"},
             {"GO;", "no command 'GO'"},
             {"SIR 10 TDI (ffc5);", "more bits than the length"},
             {"SIR 10 TDI ffc5;", "parentheses"},
             {"SIR 10 TDI (3fg);", "not hexadecimal"},
             {"SIR 10 TDI (3ff;", "')' is missing"},
             {"SIR 10;", "without TDI"},
             {"SDR 8 TDI (00);\nSDR 9;", "line 2: a new length without TDI"},
             {"SDR 8 TDI (00) TDI (00);", "twice"},
             {"RUNTEST 5;", "in place of 'SEC'"},
             {"RUNTEST 1.5 TCK;", "part of a clock"},
             {"SIR 10 TDI (009); SDR 32 TDI (0) TDO (12345678);", "TDO differs"},
             {"!" + std::string(300, ' '), "too long"},
         }) {
        board::Board board = oneDevice();
        try {
            play(one.text, board);
            ADD_FAILURE() << one.text;
        } catch (const std::runtime_error& problem) {
            EXPECT_THAT(problem.what(), ::testing::HasSubstr(one.complaint)) << one.text;
        }
    }
}

}  // namespace
}  // namespace svf
