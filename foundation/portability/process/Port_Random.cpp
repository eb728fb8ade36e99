/*
 * Makes pseudo-random numbers with two multiply-and-add generators: a 32-bit one behind Rand_r,
 * Rand and Srand, and one that mixes in the clock behind NoRepeatRand. Rand_r works on the
 * caller's seed and takes no lock. The others share one State and hold its mutex while they use
 * it.
 */
#include "foundation/portability/process/Port_Random.h"

#include <chrono>
#include <cstdint>
#include <cstring>

#include "foundation/portstd/Port_Text.h"
#include "foundation/thread/Port_ThrGuard.h"
#include "foundation/thread/Port_ThrMutex.h"

namespace {

struct State {
    Port_ThrMutex lock;
    std::uint32_t classic = 1;
    std::uint64_t noRepeat = 101;
};

State& state() {
    // Never destroyed, so numbers can still be drawn while static objects are torn down at exit.
    static auto& state = *new State;
    return state;
}

// Unsigned overflow wraps, which is the modulus of 2^32. From 1 it gives 1103527590, whose bits 16
// to 30 are 16838.
constexpr std::uint32_t next(std::uint32_t state) { return state * 1103515245 + 12345; }

}  // namespace

int Port_Random::Rand_r(unsigned* seed) {
    *seed = next(*seed ? *seed : 1);
    return static_cast<int>(*seed >> 16 & 0x7FFF);
}

int Port_Random::Rand() {
    State& shared = state();
    const Port_ThrGuard guard(shared.lock);
    shared.classic = next(shared.classic);
    // Rounds toward zero where Rand_r rounds down: the two rows differ by one at times.
    return static_cast<std::int32_t>(shared.classic) / 65536 & 0x7FFF;
}

void Port_Random::Srand(unsigned seed) {
    State& shared = state();
    const Port_ThrGuard guard(shared.lock);
    shared.classic = seed;
}

unsigned Port_Random::NoRepeatRand() {
    State& shared = state();
    const Port_ThrGuard guard(shared.lock);
    const auto clock =
        static_cast<std::uint64_t>(std::chrono::steady_clock::now().time_since_epoch().count());
    // The old value is below 2038074743, so the product stays under 4.2e18 and fits 64 bits. The
    // result has at most ten digits, which with the closing zero fill the 11 characters of `text`.
    shared.noRepeat = (shared.noRepeat * 2038074742 + clock) % 2038074743;
    char text[11];
    Port::uitoa(text, static_cast<unsigned>(shared.noRepeat));
    return Port::strcrc32(text, std::strlen(text));
}
