#pragma once

#include "platform/Export.h"

// Pseudo-random numbers. Nobody should find them hard to guess: for names and keys that must be, use
// platform/files/RandomName.h or a cipher library.
class DORVEL_API Port_Random {
public:
    // 0 to 32767, from the caller's own state; a seed of 0 counts as 1.
    static int Rand_r(unsigned* seed);
    // The same from one state for the whole process, which starts as after Srand(1).
    static int Rand();
    static void Srand(unsigned seed);
    // Any number. The clock takes part, so rows of numbers don't repeat, not even in another process.
    static unsigned NoRepeatRand();
};
