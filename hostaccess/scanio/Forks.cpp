#include "platform/forks/Forks.h"

#include <unistd.h>

// This library can lie anywhere by itself, and be unloaded while another thread forks. So it does without the
// one that the system calls at forks, and asks for the process's number instead. Forked children keep copies
// of its descriptors.
namespace platform::forks {

int count() { return ::getpid(); }

Pause::Pause() : hasLock_(false) {}
Pause::~Pause() = default;

void setUnshared(int, bool) {}

}  // namespace platform::forks
