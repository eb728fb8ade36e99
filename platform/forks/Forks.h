#pragma once

// What a process knows of its forks. The system calls this library whenever a thread forks, so it is never
// unloaded; those that use it may be.
namespace platform::forks {

// How many forks lie between the process that loaded the library and this one. Asking costs no call of the
// system.
int count();

// While it lives no thread can fork, for up to a second.
class Pause {
public:
    Pause();
    ~Pause();
    Pause(const Pause&) = delete;
    Pause& operator=(const Pause&) = delete;

private:
    bool hasLock_;
};

// Whether forked children close their copy of this descriptor before fork() returns there. Changed during a
// Pause, together with the descriptor itself.
void setUnshared(int descriptor, bool isUnshared);

}  // namespace platform::forks
