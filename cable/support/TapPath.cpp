/*
 * Works out at compile time the shortest TMS sequence between any two TAP states, so that a query
 * is one table lookup. A search from each state follows both values of TMS and fills one row of
 * the table.
 */
#include "cable/support/TapPath.h"

#include <array>

#include "cable/support/vectors/SvfStates.h"

namespace DorCommNS {
namespace {

using namespace TamborNS;

using Paths = std::array<TapMove, kTapStateCount>;

// Breadth first. Of two loops of the same length the one that begins with TMS 1 is found first.
constexpr Paths pathsFrom(int start) {
    struct Reached {
        int state;
        TapMove move;
    };
    Paths paths{};
    // Room for the start and for each of the 16 states once, as the start is queued again when a
    // loop comes back to it.
    std::array<Reached, kTapStateCount + 1> queue{{{start, {}}}};
    for (std::size_t taken = 0, count = 1; taken < count; ++taken) {
        const auto [state, move] = queue[taken];
        for (const int tms : {1, 0}) {
            const int next = stateAfter(static_cast<TAP_STATE>(state), tms != 0);
            // Zero clocks mark a state not reached yet. The start is unmarked too, which is how
            // its loop is found.
            if (paths[next].clocks != 0) continue;
            // The new clock goes in above the earlier ones: from Run-Test/Idle to Shift-DR the
            // values 1, 0, 0 give 3 clocks and tms 1.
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

// The indexes aren't checked here.
TapMove tapPath(int from, int to) { return kPaths[from][to]; }

}  // namespace DorCommNS
