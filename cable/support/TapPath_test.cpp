/*
 * Replays each path on the state model of the test board and then tries every shorter TMS
 * sequence, so it proves both that a path arrives and that it is the shortest.
 */
#include "cable/support/TapPath.h"

#include <gtest/gtest.h>

#include "tests/board/Tap.h"

namespace DorCommNS {
namespace {

int after(int state, unsigned tms, int clocks) {
    auto reached = static_cast<board::TapState>(state);
    for (int clock = 0; clock < clocks; ++clock) reached = board::next(reached, tms >> clock & 1);
    return static_cast<int>(reached);
}

TEST(ShortestTapPath, ReachesEveryStateAndNoShorterOneDoes) {
    for (int pair = 0; pair < 256; ++pair) {
        const int from = pair / 16, to = pair % 16;
        const TapMove move = tapPath(from, to);
        // Without this a path of no clocks from a state to itself would pass the checks below.
        ASSERT_GT(move.clocks, 0);
        EXPECT_EQ(after(from, move.tms, move.clocks), to);
        for (int clocks = 1; clocks < move.clocks; ++clocks) {
            for (unsigned tms = 0; tms < 1u << clocks; ++tms) ASSERT_NE(after(from, tms, clocks), to) << pair;
        }
    }
    // These loops have a rival of the same length.
    EXPECT_EQ(tapPath(2, 2).tms, 0x0B);
    // From Exit1-DR, 0x0B goes through Update-DR, Select-DR-Scan and Capture-DR; the rival 0x0A
    // goes through Pause-DR, Exit2-DR and Shift-DR.
    EXPECT_EQ(tapPath(5, 5).tms, 0x0B);
}

}  // namespace
}  // namespace DorCommNS
