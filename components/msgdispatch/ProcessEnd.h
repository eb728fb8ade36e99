#pragma once

#include <atomic>
#include <vector>

#include "foundation/thread/Port_ThrRecursiveLock.h"

// How the process ends after a fatal message: with which value, and what runs before. For use from any
// thread.
class ProcessEnd {
public:
    using Function = void (*)();

    void setExitValue(int value) { exitValue_ = value; }
    int exitValue() const { return exitValue_; }

    // Ends the process with the exit value of the installed dispatcher. If DOR_DROPCORE is set a failure
    // ends it at once, so that nothing tidies up what one wants to look at.
    [[noreturn]] static void endProcess();

    void add(Function function);
    void remove(Function function);  // the one of several that was added first; it doesn't run any more
    // Runs the functions, the last one added first; endProcess is there from the start. One that calls this
    // again, by a fatal message of its own, lets the others follow at once. What one throws comes out of
    // here, and the process goes on. A second thread waits here until the process has gone.
    void run();

private:
    std::atomic<int> exitValue_ = 0;
    Port_ThrRecursiveLock lock_;
    std::vector<Function> functions_{&endProcess};
    bool isRunning_ = false;
    std::vector<Function> toRun_;  // those that are still to come
};
