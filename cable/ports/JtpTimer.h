#pragma once

#include <chrono>

namespace DorCommNS {

// Tells when a number of seconds has passed.
class JtpTimer {
public:
    void initTimer() { stopTimer(); }
    // 0 stops it.
    void startTimer(int seconds) {
        stopTimer();
        if (seconds == 0) return;
        timeout_ = std::chrono::seconds(seconds);
        restartTimer();
    }
    void stopTimer() { isRunning_ = false; }
    // With the last time-out, unless it still runs.
    void restartTimer() {
        if (!isRunning_) start_ = Clock::now();
        isRunning_ = true;
    }
    // False while it is stopped.
    bool isTimeout() const { return isRunning_ && Clock::now() - start_ >= timeout_; }

private:
    using Clock = std::chrono::steady_clock;

    bool isRunning_ = false;
    Clock::time_point start_;
    std::chrono::seconds timeout_{};
};

}  // namespace DorCommNS
