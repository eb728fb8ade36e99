#include "foundation/portability/process/UT_TIMER.h"

#include <sys/resource.h>

#include <algorithm>
#include <chrono>
#include <cstdio>

#include "foundation/portability/messages/Port_MsgManData.h"

namespace {

using TimeVal = UT_CPUTIME::TimeVal;

constexpr std::int64_t kSecond = 1000000;
constexpr std::size_t kTextSize = 64;

TimeVal sum(const TimeVal& a, const TimeVal& b) {
    TimeVal total{a.seconds + b.seconds, a.microseconds + b.microseconds};
    UT_CPUTIME::normalize(total);
    return total;
}

char* write(const TimeVal& time, char* buffer) {
    if (buffer) {
        std::snprintf(buffer, kTextSize, "%jd:%02d.%02d", static_cast<std::intmax_t>(time.seconds / 60),
                      static_cast<int>(time.seconds % 60), static_cast<int>(time.microseconds / 10000));
    }
    return buffer;
}

double usedSeconds() {
    TimeVal user, system;
    UT_CPUTIME::getcurtime(user, system);
    const TimeVal total = sum(user, system);
    return static_cast<double>(total.seconds) + static_cast<double>(total.microseconds) / kSecond;
}

// A clock that nobody sets.
double steadySeconds() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

constexpr struct {
    std::int64_t seconds;
    const char* formats[2];  // by UT_TIMER::AsciiType
} kUnits[] = {
    {86400, {"%jd days ", "%jd:"}},
    {3600, {"%jd hrs ", "%02jd:"}},
    {60, {"%jd mins ", "%02jd:"}},
    {1, {"%jd secs ", "%02jd"}},
};

void append(std::string& text, const char* format, std::intmax_t count) {
    char buffer[kTextSize];
    std::snprintf(buffer, sizeof buffer, format, count);
    text += buffer;
}

}  // namespace

UT_CPUTIME::UT_CPUTIME(bool) { getcurtime(user_, system_); }

int UT_CPUTIME::GetCurrTime(TimeVal* out) {
    using namespace std::chrono;
    const auto now = duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
    *out = {now / 1000, now % 1000 * 1000};
    if (out->seconds == 0) PORT_MESSAGE("Portability").issueFatal(99, "time failure\n");
    return 0;
}

void UT_CPUTIME::getcurtime(TimeVal& user, TimeVal& system, bool) {
    rusage used{};
    getrusage(RUSAGE_SELF, &used);
    user = {used.ru_utime.tv_sec, used.ru_utime.tv_usec};
    system = {used.ru_stime.tv_sec, used.ru_stime.tv_usec};
}

void UT_CPUTIME::normalize(TimeVal& time) {
    time.seconds += time.microseconds / kSecond;
    time.microseconds %= kSecond;
    if (time.microseconds < 0) {
        time.microseconds += kSecond;
        --time.seconds;
    }
}

TimeVal* UT_CPUTIME::gettotaltime(TimeVal* out) const {
    *out = sum(user_, system_);
    return out;
}

TimeVal* UT_CPUTIME::getdeltatime(TimeVal* out) const {
    TimeVal user, system, before;
    getcurtime(user, system);
    gettotaltime(&before);
    *out = sum(sum(user, system), {-before.seconds, -before.microseconds});
    return out;
}

char* UT_CPUTIME::asciitime_r(char* buffer) const {
    TimeVal total;
    return write(*gettotaltime(&total), buffer);
}

char* UT_CPUTIME::asciideltatime_r(char* buffer) const {
    TimeVal delta;
    return write(*getdeltatime(&delta), buffer);
}

void UT_CPUTIME::asciitime(Port::StringBase<char>* out) const {
    char text[kTextSize];
    *out = asciitime_r(text);
}

void UT_CPUTIME::asciideltatime(Port::StringBase<char>* out) const {
    char text[kTextSize];
    *out = asciideltatime_r(text);
}

char* UT_CPUTIME::asciitime() const {
    thread_local char text[kTextSize];
    return asciitime_r(text);
}

char* UT_CPUTIME::asciideltatime() const {
    thread_local char text[kTextSize];
    return asciideltatime_r(text);
}

void UT_TIMER::reset() {
    reset_cpu();
    reset_real();
}

void UT_TIMER::reset_cpu() { cpu_ = usedSeconds(); }
void UT_TIMER::reset_real() { real_ = steadySeconds(); }
double UT_TIMER::get_delta_cpu() const { return usedSeconds() - cpu_; }
double UT_TIMER::get_delta_real() const { return steadySeconds() - real_; }

const char* UT_TIMER::asciitime(double seconds, AsciiType type) {
    text_.clear();
    constexpr double most = 1e15;
    std::int64_t remaining = seconds > 1.0 ? static_cast<std::int64_t>(std::min(seconds, most)) : 0;
    for (const auto& unit : kUnits) {
        const std::int64_t count = remaining / unit.seconds;
        const bool inside = type == ASCII_CLOCK && !text_.empty();
        if (count != 0 || inside || (unit.seconds == 1 && text_.empty()))
            append(text_, unit.formats[type], count);
        remaining %= unit.seconds;
    }
    return text_.c_str();
}
