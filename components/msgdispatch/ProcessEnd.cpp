#include "components/msgdispatch/ProcessEnd.h"

#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/messages/Port_MsgDispatcher.h"
#include "foundation/thread/Port_ThrGuard.h"

void ProcessEnd::endProcess() {
    const int status = Port_MsgDispatcher::exitStatus(Port_MsgDispatcher::getExitVal());
    if (status != 0 && Port_Env::GetEnv("DOR_DROPCORE")) ::_exit(status);
    std::exit(status);
}

void ProcessEnd::add(Function function) {
    const Port_ThrGuard guard(lock_);
    functions_.push_back(function);
}

void ProcessEnd::remove(Function function) {
    const Port_ThrGuard guard(lock_);
    for (auto* const functions : {&functions_, &toRun_}) {
        const auto found = std::ranges::find(*functions, function);
        if (found != functions->end()) functions->erase(found);
    }
}

void ProcessEnd::run() {
    const Port_ThrGuard guard(lock_);
    if (!std::exchange(isRunning_, true)) toRun_ = functions_;
    while (!toRun_.empty()) {
        const Function next = toRun_.back();
        toRun_.pop_back();
        try {
            next();
        } catch (...) {
            isRunning_ = false;  // the process goes on
            throw;
        }
    }
    isRunning_ = false;
}
