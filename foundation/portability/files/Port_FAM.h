#pragma once

#include <memory>
#include <thread>

#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

namespace Port {

// Receives what a monitor tells about a changed file; derive from it.
class DORVEL_API FileCallback {
public:
    virtual ~FileCallback();
    // Runs on the monitor's thread, with the name as it was given to MonitorFile. The answer has no
    // meaning.
    virtual bool operator()(const StringBase<char>& fileName);
};

// Watches files and calls back when their size or their write protection changed; a file that another
// one replaces counts as changed, too. Changes that follow each other closely are told once.
//
// First name the files and the callback, then start. All functions but MonitorFile answer true.
class DORVEL_API FAM {
public:
    enum Changes { Size = 2, Attributes = 4 };

    FAM();
    // Waits until a callback that is running has returned, unless it is the callback that calls.
    virtual ~FAM();
    FAM(const FAM&) = delete;
    FAM& operator=(const FAM&) = delete;

    // `changes` is one of Changes, or both added up. The answer is false for a name that is watched already.
    // Throws FAMException when there is no such file.
    bool MonitorFile(const StringBase<char>& fileName, unsigned changes);
    bool SetFileCallback(std::shared_ptr<FileCallback> callback);
    // Nothing is polled: changes are told as soon as they happen.
    void SetPollingInterval(unsigned) {}

    bool StartMonitor();
    // Holds the calls back: what changes until ResumeMonitor() is told then.
    bool SuspendMonitor();
    // After ExitMonitor() this must be called before the next StartMonitor().
    bool ResumeMonitor();
    bool ExitMonitor();

private:
    struct Watch;
    void leaveThread();

    // Shared with the thread, which may outlive this object when the callback destroys it.
    std::shared_ptr<Watch> watch_;
    std::thread thread_;
};

}  // namespace Port
