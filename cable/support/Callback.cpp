#include "cable/support/Callback.h"

#include <atomic>
#include <chrono>
#include <istream>
#include <ostream>

namespace DorCommNS {

void Callback::readStream(std::istream& in) { in >> total_ >> current_ >> status_; }

void Callback::writeStream(std::ostream& out) const {
    out << total_ << '\n' << current_ << '\n' << status_ << '\n' << text_ << '\n';
}

bool CallbackFunction::callFunction(Callback& record) {
    using namespace std::chrono;
    constexpr seconds kLongestSilence(10);
    const steady_clock::time_point now = steady_clock::now();
    static std::atomic lastCall = now;
    if (!function_) return false;
    if (record.getProgressStatus() != Callback::kStep) return function_(record);

    if (floor<seconds>(now - lastCall.load()) > kLongestSilence) {
        lastCall = now;
        return function_(record);
    }
    const int total = record.getTotalCount();
    const std::int64_t percentage = total == 0 ? 0 : std::int64_t{record.getCurrentCount()} * 100 / total;
    if (percentage == lastPercentage_) {
        lastCall = now;
        return false;
    }
    lastPercentage_ = percentage;
    return function_(record);
}

}  // namespace DorCommNS
