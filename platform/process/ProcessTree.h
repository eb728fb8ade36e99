#pragma once

namespace platform {

// Ends a process with all that it has started, and they in turn. `group` tells that the process leads a
// group of its own; then those are found, too, whose parent has gone. False when there is no such process.
bool endProcessTree(int id, bool group);

// Whether the process has yet to end. Its id alone doesn't tell: that stays taken until the parent has asked
// for the outcome, which in many containers nobody does.
bool isRunning(int id);

}  // namespace platform
