/*
 * Offers sleeping and the C library's time functions with seconds as 64-bit numbers. The `_r`
 * functions write to the caller's memory; those that return a pointer without being given any use
 * memory of the calling thread, which the next call of the same function there overwrites. A
 * conversion to text that fails leaves an empty text in the `_r` form, which the other forms hand
 * on as null or as an empty string.
 */
#include "foundation/portability/process/UT_TIME.h"

#include <chrono>
#include <string>
#include <thread>

namespace {

// What asctime_r and ctime_r need: "Thu Jan  1 00:00:00 1970" with its line break is 25
// characters, and the closing zero makes 26.
constexpr std::size_t kTextSize = 26;

template <class Duration>
void sleepFor(int count) {
    std::this_thread::sleep_for(Duration(count));
}

}  // namespace

void UT_DELAY::Microdelay(int microseconds) { sleepFor<std::chrono::microseconds>(microseconds); }
void UT_DELAY::Millidelay(int milliseconds) { sleepFor<std::chrono::milliseconds>(milliseconds); }
void UT_DELAY::Secdelay(int seconds) { sleepFor<std::chrono::seconds>(seconds); }

// Processor time used by the process in milliseconds, not time of day. 32 bits hold about 24 days
// of it.
std::int32_t UT_TIME::Clock() { return static_cast<std::int32_t>(std::clock() / (CLOCKS_PER_SEC / 1000)); }

std::int64_t UT_TIME::Time(std::int64_t* out) {
    const std::int64_t now = std::time(nullptr);
    if (out) *out = now;
    return now;
}

// Reads the record as local time and also corrects it in place: 32 January comes back as 1
// February.
std::int64_t UT_TIME::MkTime(Tm* local) { return std::mktime(local); }

std::size_t UT_TIME::StrFTime(char* buffer, std::size_t size, const char* format, const Tm* time) {
    return std::strftime(buffer, size, format, time);
}

std::size_t UT_TIME::StrFTime(Port::StringBase<char>* out, const char* format, const Tm* time) {
    // An empty result can't be told from one that didn't fit.
    std::string text;
    // Tries 128, 1024, 8192 and 65536 bytes; a text of 200 characters fits at the second try. A
    // result that is really empty goes through all four sizes and ends as an empty string.
    for (std::size_t size = 128; size <= 1 << 16; size *= 8) {
        text.resize(size);
        text.resize(std::strftime(text.data(), size, format, time));
        if (!text.empty()) break;
    }
    *out = text;
    return out->size();
}

char* UT_TIME::AscTime_r(const Tm* time, char* buffer) {
    // Marks a failure by an empty text, which AscTime looks for. `buffer` may be null and is then
    // returned as it is.
    if (buffer && !asctime_r(time, buffer)) *buffer = 0;
    return buffer;
}

char* UT_TIME::CTime_r(const std::int64_t* time, char* buffer) {
    // Read before `buffer` is checked, so `time` must not be null even when `buffer` is.
    const std::time_t seconds = *time;
    if (buffer && !ctime_r(&seconds, buffer)) *buffer = 0;
    return buffer;
}

UT_TIME::Tm* UT_TIME::GMTime_r(const std::int64_t* time, Tm* out) {
    const std::time_t seconds = *time;
    if (out) gmtime_r(&seconds, out);
    return out;
}

UT_TIME::Tm* UT_TIME::LocalTime_r(const std::int64_t* time, Tm* out) {
    const std::time_t seconds = *time;
    if (out) localtime_r(&seconds, out);
    return out;
}

char* UT_TIME::AscTime(const Tm* time) {
    thread_local char text[kTextSize];
    // `text` is not null, so neither is the result. A successful text begins with the weekday, so
    // a zero at the start can only mean failure.
    return *AscTime_r(time, text) ? text : nullptr;
}

char* UT_TIME::CTime(const std::int64_t* time) {
    thread_local char text[kTextSize];
    return *CTime_r(time, text) ? text : nullptr;
}

UT_TIME::Tm* UT_TIME::GMTime(const std::int64_t* time) {
    thread_local Tm record;
    const std::time_t seconds = *time;
    // Null when the year doesn't fit the record, whereas GMTime_r returns `out` in any case.
    return gmtime_r(&seconds, &record);
}

UT_TIME::Tm* UT_TIME::LocalTime(const std::int64_t* time) {
    // A record apart from the one in GMTime, so a thread can hold a result of each at the same
    // time.
    thread_local Tm record;
    const std::time_t seconds = *time;
    return localtime_r(&seconds, &record);
}

void UT_TIME::AscTime(const Tm* time, Port::StringBase<char>* out) {
    char text[kTextSize];
    *out = AscTime_r(time, text);
}

void UT_TIME::CTime(const std::int64_t* time, Port::StringBase<char>* out) {
    char text[kTextSize];
    *out = CTime_r(time, text);
}
