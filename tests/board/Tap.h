#pragma once

#include <cstdint>
#include <string_view>

namespace board {

// The states of the controller behind the test access port (IEEE 1149.1).
enum class TapState : std::uint8_t {
    TestLogicReset,
    RunTestIdle,
    SelectDrScan,
    CaptureDr,
    ShiftDr,
    Exit1Dr,
    PauseDr,
    Exit2Dr,
    UpdateDr,
    SelectIrScan,
    CaptureIr,
    ShiftIr,
    Exit1Ir,
    PauseIr,
    Exit2Ir,
    UpdateIr,
};

// The state after one clock with this TMS level.
TapState next(TapState state, bool tms);

// As the standard writes it: "Shift-DR".
std::string_view name(TapState state);

}  // namespace board
