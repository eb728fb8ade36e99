#pragma once

#include <cerrno>

namespace Port {

// What File::geterror() answers on this thread.
extern thread_local constinit int lastFileError;

// Both answer false, so that a function can end with them.
inline bool fail(int error) {
    lastFileError = error;
    return false;
}
inline bool failedCall() { return fail(errno); }

// `done` is the answer of a system call that gives 0 on success.
inline bool succeeded(int answer) { return answer == 0 || failedCall(); }

}  // namespace Port
