#include "cable/comm/MicroTimer.h"

#include <chrono>
#include <thread>

namespace DorCommNS {

using Clock = std::chrono::steady_clock;

bool MicroTimer::wait(std::uint32_t microseconds) {
    const std::chrono::microseconds time(microseconds);
    if (time > std::chrono::seconds(1)) return sleep(microseconds);
    const Clock::time_point end = Clock::now() + time;
    while (Clock::now() < end) continue;
    return true;
}

bool MicroTimer::sleep(std::uint32_t microseconds, bool (*mayGoOn)()) {
    constexpr std::chrono::milliseconds kSlice(50);
    const Clock::time_point end = Clock::now() + std::chrono::milliseconds(microseconds / 1000);
    for (; end - Clock::now() > kSlice; std::this_thread::sleep_for(kSlice)) {
        if (!mayGoOn()) return false;
    }
    std::this_thread::sleep_until(end);
    return true;
}

}  // namespace DorCommNS
