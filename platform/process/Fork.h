#pragma once

#include <functional>

#include "platform/files/Descriptor.h"

// A forked child has a copy of everything in its parent's memory, and the same open files. These two tell
// what stays with the parent.
namespace platform {

// Remembers the process in which it was made.
class OwnerProcess {
public:
    OwnerProcess();
    // False in a child that was forked since. Asking costs no call of the system.
    bool isThisOne() const;

private:
    int forksBefore_;
};

// An open file that a forked child doesn't keep: its copy is closed before fork() returns there, and the
// child's object holds none. So a lock ends with the process that took it, and the other end of a connection
// notices when that process goes.
class UnsharedDescriptor {
public:
    UnsharedDescriptor() = default;
    // `open` answers a new descriptor, or -1. It has to be quick: no other thread can fork meanwhile.
    explicit UnsharedDescriptor(const std::function<int()>& open);
    UnsharedDescriptor(UnsharedDescriptor&&) = default;
    UnsharedDescriptor& operator=(UnsharedDescriptor other) noexcept;
    // Leaves errno alone.
    ~UnsharedDescriptor();

    int number() const { return owner_.isThisOne() ? file_.number() : -1; }
    explicit operator bool() const { return number() >= 0; }

private:
    OwnerProcess owner_;
    Descriptor file_;
};

}  // namespace platform
