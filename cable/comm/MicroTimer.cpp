#include "cable/comm/MicroTimer.h"

#include <chrono>
#include <thread>

namespace DorCommNS {

void MicroTimer::wait(std::uint32_t microseconds) {
    using Clock = std::chrono::steady_clock;
    const std::chrono::microseconds time(microseconds);
    if (time > std::chrono::seconds(1)) return sleep(microseconds);
    const Clock::time_point end = Clock::now() + time;
    while (Clock::now() < end) continue;
}

void MicroTimer::sleep(std::uint32_t microseconds) {
    std::this_thread::sleep_for(std::chrono::milliseconds(microseconds / 1000));
}

}  // namespace DorCommNS
