/*
 * Steps the controller through its sixteen states with a table that gives each state its name and
 * its successors for low and high TMS.
 */
#include "tests/board/Tap.h"

#include <cstddef>

namespace board {
namespace {

struct Row {
    std::string_view name;
    TapState low;
    TapState high;
};

using enum TapState;

// row() uses the enumerator as the index, so the rows must stand in the order of TapState.
constexpr Row kStates[] = {
    {"Test-Logic-Reset", RunTestIdle, TestLogicReset},
    {"Run-Test/Idle", RunTestIdle, SelectDrScan},
    {"Select-DR-Scan", CaptureDr, SelectIrScan},
    {"Capture-DR", ShiftDr, Exit1Dr},
    {"Shift-DR", ShiftDr, Exit1Dr},
    {"Exit1-DR", PauseDr, UpdateDr},
    {"Pause-DR", PauseDr, Exit2Dr},
    {"Exit2-DR", ShiftDr, UpdateDr},
    {"Update-DR", RunTestIdle, SelectDrScan},
    {"Select-IR-Scan", CaptureIr, TestLogicReset},
    {"Capture-IR", ShiftIr, Exit1Ir},
    {"Shift-IR", ShiftIr, Exit1Ir},
    {"Exit1-IR", PauseIr, UpdateIr},
    {"Pause-IR", PauseIr, Exit2Ir},
    {"Exit2-IR", ShiftIr, UpdateIr},
    {"Update-IR", RunTestIdle, SelectDrScan},
};

const Row& row(TapState state) { return kStates[static_cast<std::size_t>(state)]; }

}  // namespace

// Five clocks with TMS high reach Test-Logic-Reset from everywhere. Shift-DR, for one, goes
// through Exit1-DR, Update-DR, Select-DR-Scan and Select-IR-Scan.
TapState next(TapState state, bool tms) { return tms ? row(state).high : row(state).low; }

std::string_view name(TapState state) { return row(state).name; }

}  // namespace board
