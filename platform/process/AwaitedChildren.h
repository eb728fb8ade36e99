#pragma once

#include <chrono>

// A program may ignore the signal of ended children, as the one that started it may have told it to. Then the
// system forgets how they ended. So the program doesn't ignore the signal while somebody wants to hear of a
// child, and whoever waits for one forgets the program's others in the system's place. For any thread.
namespace platform {

// From now on `child` stands for one whose result is wanted. Its id is 0 as long as it is being started.
void awaitChild(const void* child, int id);

// The result was taken, or nobody wants it any more. Leaves errno alone.
void awaitNoLonger(const void* child);

// Forgets the program's children that have ended, unless the program has itself set something else for the
// signal since. The answer tells when others are to be forgotten.
std::chrono::milliseconds forgetOtherChildren();

}  // namespace platform
