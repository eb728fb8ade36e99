#pragma once

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <iterator>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "tests/board/design/DesignRegisters.h"
#include "tests/host/PrivateNetwork.h"
#include "tests/host/StandInHost.h"
#include "tests/support/cables/SimulatedCables.h"

// The process numbers of what this thread has started and not yet heard the end of.
inline std::vector<pid_t> childProcesses() {
    std::ifstream list("/proc/thread-self/children");
    return {std::istream_iterator<pid_t>(list), {}};
}

// Whoever started them can still ask how they ended.
inline void endChildProcesses() {
    for (const pid_t child : childProcesses()) {
        siginfo_t end;
        ::kill(child, SIGKILL);
        ::waitid(P_PID, static_cast<id_t>(child), &end, WEXITED | WNOWAIT);
    }
}

// A host, and on its USB cable a board with a 4tlx25 that has registers. No debug server runs; the one that
// register access starts ends with the object.
class HostBench {
public:
    static constexpr char kResource[] = "1619321:0:3c3";
    static const board::DeviceType& device() { return *board::findDeviceType("4tlx25"); }

    struct Options {
        std::vector<std::string> cables = {"usb"};
        std::vector<board::DeviceType> devices = {device()};
        bool isConfigured = true;  // with the sample design
        bool autoRuns = false;
        board::Faults faults = {};
    };

    explicit HostBench(const Options& options)
        : cables((enterPrivateNetwork(), options.cables),
                 {.devices = options.devices,
                  .areConfigured = options.isConfigured,
                  .registers = {.chain = 2, .autoRuns = options.autoRuns},
                  .faults = options.faults,
                  .steps = [this](std::string_view step) { note(step); }}) {}
    ~HostBench() { endChildProcesses(); }

    // What has happened to the design since the last call, such as "stopped configured stopped started".
    std::string events() {
        return cables.withBoard([this](board::Board&) { return std::exchange(events_, ""); });
    }

private:
    void note(std::string_view step) {
        for (const std::string_view event :
             {"design started", "design stopped", "design reset", ": configured"}) {
            if (step.find(event) == step.npos) continue;
            events_ += (events_.empty() ? "" : " ") + std::string(event.substr(event.find(' ') + 1));
        }
    }

    std::string events_;

public:
    StandInHost host;
    SimulatedCables cables;
};
