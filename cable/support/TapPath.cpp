#include "cable/support/TapPath.h"

#include <array>

#include "cable/support/TamborNS.h"

namespace DorCommNS {
namespace {

using namespace TamborNS;

// With TMS 0 and with TMS 1.
constexpr TAP_STATE kNext[kTapStateCount][2] = {
    {STATE_RUN_TEST_IDLE, STATE_TEST_LOGIC_RESET},
    {STATE_RUN_TEST_IDLE, STATE_SELECT_DR_SCAN},
    {STATE_CAPTURE_DR, STATE_SELECT_IR_SCAN},
    {STATE_SHIFT_DR, STATE_EXIT1_DR},
    {STATE_SHIFT_DR, STATE_EXIT1_DR},
    {STATE_PAUSE_DR, STATE_UPDATE_DR},
    {STATE_PAUSE_DR, STATE_EXIT2_DR},
    {STATE_SHIFT_DR, STATE_UPDATE_DR},
    {STATE_RUN_TEST_IDLE, STATE_SELECT_DR_SCAN},
    {STATE_CAPTURE_IR, STATE_TEST_LOGIC_RESET},
    {STATE_SHIFT_IR, STATE_EXIT1_IR},
    {STATE_SHIFT_IR, STATE_EXIT1_IR},
    {STATE_PAUSE_IR, STATE_UPDATE_IR},
    {STATE_PAUSE_IR, STATE_EXIT2_IR},
    {STATE_SHIFT_IR, STATE_UPDATE_IR},
    {STATE_RUN_TEST_IDLE, STATE_SELECT_DR_SCAN},
};

using Paths = std::array<TapMove, kTapStateCount>;

// Breadth first. Of two loops of the same length the one that begins with TMS 1 is found first.
constexpr Paths pathsFrom(int start) {
    struct Reached {
        int state;
        TapMove move;
    };
    Paths paths{};
    std::array<Reached, kTapStateCount + 1> queue{{{start, {}}}};
    for (std::size_t taken = 0, count = 1; taken < count; ++taken) {
        const auto [state, move] = queue[taken];
        for (const int tms : {1, 0}) {
            const int next = kNext[state][tms];
            if (paths[next].clocks != 0) continue;
            paths[next] = {static_cast<std::uint8_t>(move.clocks + 1),
                           static_cast<std::uint8_t>(move.tms | tms << move.clocks)};
            queue[count++] = {next, paths[next]};
        }
    }
    return paths;
}

constexpr auto kPaths = [] {
    std::array<Paths, kTapStateCount> paths{};
    for (int from = 0; from < kTapStateCount; ++from) paths[from] = pathsFrom(from);
    return paths;
}();

}  // namespace

TapMove tapPath(int from, int to) { return kPaths[from][to]; }

}  // namespace DorCommNS
