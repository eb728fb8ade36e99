#pragma once

#include <chrono>

namespace hostaccess {

// A time limit that runs from the making of the object.
class Patience {
public:
    explicit Patience(std::chrono::milliseconds limit) : end_(Clock::now() + limit) {}

    bool isOver() const { return Clock::now() > end_; }

private:
    using Clock = std::chrono::steady_clock;
    Clock::time_point end_;
};

// Asks without a pause until the answer is yes. It asks once more when the time is over, so that a slow
// machine doesn't count against the design.
template <class Question>
bool comesTrueWithin(std::chrono::milliseconds limit, Question question) {
    const Patience patience(limit);
    do {
        if (question()) return true;
    } while (!patience.isOver());
    return question();
}

// How long a design may take to run.
inline constexpr std::chrono::milliseconds kTimeToStart{50};

}  // namespace hostaccess
