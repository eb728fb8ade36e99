#pragma once

#include <chrono>

namespace DorCommNS {

// Tells when a number of seconds has passed.
class JtpTimer {
public:
    void initTimer() { stopTimer(); }
    // Starts the timer anew; 0 seconds stop it.
    void startTimer(int seconds) {
        stopTimer();
        if (seconds == 0) return;
        timeout_ = std::chrono::seconds(seconds);
        restartTimer();
    }
    void stopTimer() { isRunning_ = false; }
    // Starts a stopped timer again with the time of the last startTimer().
    void restartTimer() {
        if (!isRunning_) start_ = Clock::now();
        isRunning_ = true;
    }
    // Whether the time is over; false while the timer is stopped.
    bool isTimeout() const { return isRunning_ && Clock::now() - start_ >= timeout_; }

private:
    using Clock = std::chrono::steady_clock;

    bool isRunning_ = false;
    Clock::time_point start_;
    std::chrono::seconds timeout_{};
};

}  // namespace DorCommNS
