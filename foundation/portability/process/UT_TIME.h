#pragma once

#include <cstddef>
#include <cstdint>
#include <ctime>

#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

// Lets the calling thread sleep; 0 or less returns at once.
class DORVEL_API UT_DELAY {
public:
    static void Microdelay(int microseconds);
    static void Millidelay(int milliseconds);
    static void Secdelay(int seconds);
};

// Calendar times: seconds since 1970, UTC, and their calendar records. Texts are those of the C library,
// "Thu Jan  1 00:00:00 1970\n". A time that has no such text or record gives null, or an empty text.
class DORVEL_API UT_TIME {
public:
    using Tm = std::tm;

    // The processor time that the program has used, in milliseconds.
    static std::int32_t Clock();
    static std::int64_t Time(std::int64_t* out = nullptr);
    static double DiffTime(std::int64_t later, std::int64_t earlier) {
        return static_cast<double>(later - earlier);
    }
    // Reads the record as local time and puts its fields into their ranges. The answer is -1 when there is no
    // such time.
    static std::int64_t MkTime(Tm* local);

    // These work as std::strftime does; the second one has room for any text.
    static std::size_t StrFTime(char* buffer, std::size_t size, const char* format, const Tm* time);
    static std::size_t StrFTime(Port::StringBase<char>* out, const char* format, const Tm* time);

    // The results stay valid until the same thread calls the same function again.
    static char* AscTime(const Tm* time);
    static char* CTime(const std::int64_t* time);
    static Tm* GMTime(const std::int64_t* time);
    static Tm* LocalTime(const std::int64_t* time);

    // These write into the caller's memory, which must have 26 characters for a text. Those with an answer
    // give that memory back.
    static char* AscTime_r(const Tm* time, char* buffer);
    static char* CTime_r(const std::int64_t* time, char* buffer);
    static Tm* GMTime_r(const std::int64_t* time, Tm* out);
    static Tm* LocalTime_r(const std::int64_t* time, Tm* out);
    static void AscTime(const Tm* time, Port::StringBase<char>* out);
    static void CTime(const std::int64_t* time, Port::StringBase<char>* out);
};

// Called by programs at their start; there is nothing to prepare.
inline void ut_init(int, const char* const*) {}
