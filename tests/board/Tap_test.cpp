/*
 * Checks next() and name() together by walking the whole state diagram and comparing the name of
 * each state reached with the expected one.
 */
#include "tests/board/Tap.h"

#include <gtest/gtest.h>

#include <set>

namespace board {
namespace {

// The walk of the standard's diagram that takes every one of its 32 arrows, TMS and the state it leads to.
TEST(Tap, FollowsEveryArrowOfTheStandard) {
    struct Step {
        bool tms;
        const char* state;
    };
    constexpr Step kWalk[] = {
        {1, "Test-Logic-Reset"}, {0, "Run-Test/Idle"},  {0, "Run-Test/Idle"},  {1, "Select-DR-Scan"},
        {0, "Capture-DR"},       {0, "Shift-DR"},       {0, "Shift-DR"},       {1, "Exit1-DR"},
        {0, "Pause-DR"},         {0, "Pause-DR"},       {1, "Exit2-DR"},       {0, "Shift-DR"},
        {1, "Exit1-DR"},         {0, "Pause-DR"},       {1, "Exit2-DR"},       {1, "Update-DR"},
        {0, "Run-Test/Idle"},    {1, "Select-DR-Scan"}, {0, "Capture-DR"},     {1, "Exit1-DR"},
        {1, "Update-DR"},        {1, "Select-DR-Scan"}, {1, "Select-IR-Scan"}, {0, "Capture-IR"},
        {0, "Shift-IR"},         {0, "Shift-IR"},       {1, "Exit1-IR"},       {0, "Pause-IR"},
        {0, "Pause-IR"},         {1, "Exit2-IR"},       {0, "Shift-IR"},       {1, "Exit1-IR"},
        {0, "Pause-IR"},         {1, "Exit2-IR"},       {1, "Update-IR"},      {0, "Run-Test/Idle"},
        {1, "Select-DR-Scan"},   {1, "Select-IR-Scan"}, {0, "Capture-IR"},     {1, "Exit1-IR"},
        {1, "Update-IR"},        {1, "Select-DR-Scan"}, {1, "Select-IR-Scan"}, {1, "Test-Logic-Reset"},
    };
    // The walk is one unbroken path, so each step depends on the one before it, and the first on
    // this starting state.
    TapState state = TapState::TestLogicReset;
    std::set<std::pair<TapState, bool>> arrows;
    for (const Step& step : kWalk) {
        // An arrow is the state it leaves and the TMS level, so it has to be recorded before the
        // state moves on.
        arrows.insert({state, step.tms});
        state = next(state, step.tms);
        EXPECT_EQ(name(state), step.state);
    }
    // Sixteen states with two levels each make 32 arrows. The walk has more steps than that, but
    // the set drops repeats such as Exit1-DR to Pause-DR, so a missing arrow would show here.
    EXPECT_EQ(arrows.size(), 32u);
}

}  // namespace
}  // namespace board
