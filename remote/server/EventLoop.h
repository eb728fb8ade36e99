#pragma once

#include <chrono>
#include <functional>

// Tcl's event loop, for functions of this program. What an action throws comes out of handleOneEvent().
namespace events {

// Handles the next event of any kind; waits when there is none.
void handleOneEvent();

// For functions that Tcl calls itself: no exception may pass through it.
void guarded(const std::function<void()>& action);

enum class Direction { In, Out };

// Calls `action` whenever the descriptor can be read, or written, for as long as the object lives. The action
// may destroy it.
class Watch {
public:
    Watch(int descriptor, Direction direction, std::function<void()> action);
    ~Watch();
    Watch(const Watch&) = delete;

private:
    int descriptor_;
    std::function<void()> action_;
};

// Calls `action` once, unless the object goes before. The action may destroy it.
class Timer {
public:
    Timer(std::chrono::milliseconds delay, std::function<void()> action);
    ~Timer();
    Timer(const Timer&) = delete;

private:
    void* token_;
    std::function<void()> action_;
};

}  // namespace events
