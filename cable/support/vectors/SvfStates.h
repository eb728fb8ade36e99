#pragma once

#include <array>
#include <string_view>

#include "cable/support/TamborNS.h"

namespace DorCommNS {

// The states of the test access port as SVF and STAPL write them, by their numbers in DSVF and at the cables.
inline constexpr std::array<std::string_view, TamborNS::kTapStateCount> kSvfStateNames{
    "RESET",    "IDLE",     "DRSELECT",  "DRCAPTURE", "DRSHIFT", "DREXIT1", "DRPAUSE", "DREXIT2",
    "DRUPDATE", "IRSELECT", "IRCAPTURE", "IRSHIFT",   "IREXIT1", "IRPAUSE", "IREXIT2", "IRUPDATE"};

// Whether a statement may end in this state. The port can stay there while clocks come.
constexpr bool isStable(TamborNS::TAP_STATE state) {
    using enum TamborNS::TAP_STATE;
    return state == STATE_TEST_LOGIC_RESET || state == STATE_RUN_TEST_IDLE || state == STATE_PAUSE_DR ||
           state == STATE_PAUSE_IR;
}

// The state to which one clock leads (IEEE 1149.1).
constexpr TamborNS::TAP_STATE stateAfter(TamborNS::TAP_STATE state, bool tms) {
    using enum TamborNS::TAP_STATE;
    constexpr TamborNS::TAP_STATE kNext[][2] = {
        {STATE_RUN_TEST_IDLE, STATE_TEST_LOGIC_RESET},  // from RESET
        {STATE_RUN_TEST_IDLE, STATE_SELECT_DR_SCAN},    // from IDLE
        {STATE_CAPTURE_DR, STATE_SELECT_IR_SCAN},       // from DRSELECT
        {STATE_SHIFT_DR, STATE_EXIT1_DR},               // from DRCAPTURE
        {STATE_SHIFT_DR, STATE_EXIT1_DR},               // from DRSHIFT
        {STATE_PAUSE_DR, STATE_UPDATE_DR},              // from DREXIT1
        {STATE_PAUSE_DR, STATE_EXIT2_DR},               // from DRPAUSE
        {STATE_SHIFT_DR, STATE_UPDATE_DR},              // from DREXIT2
        {STATE_RUN_TEST_IDLE, STATE_SELECT_DR_SCAN},    // from DRUPDATE
        {STATE_CAPTURE_IR, STATE_TEST_LOGIC_RESET},     // from IRSELECT
        {STATE_SHIFT_IR, STATE_EXIT1_IR},               // from IRCAPTURE
        {STATE_SHIFT_IR, STATE_EXIT1_IR},               // from IRSHIFT
        {STATE_PAUSE_IR, STATE_UPDATE_IR},              // from IREXIT1
        {STATE_PAUSE_IR, STATE_EXIT2_IR},               // from IRPAUSE
        {STATE_SHIFT_IR, STATE_UPDATE_IR},              // from IREXIT2
        {STATE_RUN_TEST_IDLE, STATE_SELECT_DR_SCAN},    // from IRUPDATE
    };
    return kNext[state][tms];
}

// The level of TMS for the next clock on the way to another state. The way is the one that SVF lays down:
// it passes through no Shift or Pause state, nor through Run-Test/Idle, unless it has to.
constexpr bool tmsTowards(TamborNS::TAP_STATE target, TamborNS::TAP_STATE state) {
    using enum TamborNS::TAP_STATE;
    switch (state) {
        case STATE_TEST_LOGIC_RESET:
            return false;
        case STATE_SELECT_DR_SCAN:
            return target >= STATE_SELECT_IR_SCAN || target == STATE_TEST_LOGIC_RESET;
        case STATE_SELECT_IR_SCAN:
            return target == STATE_TEST_LOGIC_RESET;
        case STATE_CAPTURE_DR:
        case STATE_EXIT1_DR:
        case STATE_EXIT2_DR:
        case STATE_UPDATE_DR:
        case STATE_CAPTURE_IR:
        case STATE_EXIT1_IR:
        case STATE_EXIT2_IR:
        case STATE_UPDATE_IR:
            return stateAfter(state, false) != target;
        default:
            return true;
    }
}

}  // namespace DorCommNS
