#pragma once

#include <cstdint>
#include <string>

#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

// The processor time that the program had used when the object was made, and since. Texts are minutes,
// seconds and hundredths: "2:05.67".
class DORVEL_API UT_CPUTIME {
public:
    struct TimeVal {
        std::int64_t seconds;
        std::int64_t microseconds;  // 0 to 999999 in a normalized time
        bool operator==(const TimeVal&) const = default;
    };

    // The bool arguments of this class have no meaning.
    explicit UT_CPUTIME(bool = false);

    // Puts the time since 1970 into `out` and answers 0. A clock that doesn't run ends the process with a
    // message and exit code 99.
    static int GetCurrTime(TimeVal* out);
    // Tells the processor time that the program itself and the system for it have used so far.
    static void getcurtime(TimeVal& user, TimeVal& system, bool = false);
    // Brings the microseconds into their range without changing the time.
    static void normalize(TimeVal& time);

    TimeVal getusertime() const { return user_; }
    TimeVal getsystime() const { return system_; }
    TimeVal* gettotaltime(TimeVal* out) const;  // user and system time together
    TimeVal* getdeltatime(TimeVal* out) const;  // used since the object was made

    // The total time, and the time since the object was made, as text: written into the caller's 64
    // characters, into a string, or into a text that stays valid until the same thread calls the same
    // function again.
    char* asciitime_r(char* buffer) const;
    void asciitime(Port::StringBase<char>* out) const;
    char* asciitime() const;
    char* asciideltatime_r(char* buffer) const;
    void asciideltatime(Port::StringBase<char>* out) const;
    char* asciideltatime() const;

private:
    TimeVal user_;
    TimeVal system_;
};

// A stopwatch for processor time and real time, in seconds.
class DORVEL_API UT_TIMER {
public:
    enum AsciiType {
        ASCII_WORDS,  // "1 hrs 5 secs "
        ASCII_CLOCK,  // "01:00:05"
    };

    UT_TIMER() { reset(); }

    void reset();
    void reset_cpu();
    void reset_real();
    double get_delta_cpu() const;
    double get_delta_real() const;

    // Whole seconds as text, valid until the next call.
    const char* asciitime(double seconds, AsciiType type);

private:
    double cpu_;
    double real_;
    std::string text_;
};
