#pragma once

#include "platform/Export.h"

// Pseudo-random numbers. Nobody should find them hard to guess: for names and keys that must be, use
// platform/files/RandomName.h or a cipher library.
class DORVEL_API Port_Random {
public:
    // A number from 0 to 32767. `seed` is the caller's own state, which each call moves on; a seed of 0
    // counts as 1.
    static int Rand_r(unsigned* seed);
    // These do the same with one state for the whole process, which is at first as after Srand(1).
    static int Rand();
    static void Srand(unsigned seed);
    // A number from the whole range of the type. The clock takes part, so rows of numbers don't repeat, not
    // even in another process.
    static unsigned NoRepeatRand();
};
