#pragma once

#include <sys/single_threaded.h>

namespace Port {

// Count up and down from any thread; both answer the new count. A process with a single thread is
// spared the price of a locked instruction.
inline int SafeIncr(int& count) noexcept {
    return __libc_single_threaded ? ++count : __atomic_add_fetch(&count, 1, __ATOMIC_ACQ_REL);
}
inline int SafeDecr(int& count) noexcept {
    return __libc_single_threaded ? --count : __atomic_sub_fetch(&count, 1, __ATOMIC_ACQ_REL);
}

}  // namespace Port
