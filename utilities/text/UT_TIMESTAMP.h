#pragma once

#include <cstdint>

#include "foundation/portability/process/UT_TIME.h"
#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

// One moment, in seconds since 1970 and in the words of the local calendar.
//
// C texts stay valid until the same thread calls the same function again, for whatever stamp.
class DORVEL_API UT_TIMESTAMP {
public:
    UT_TIMESTAMP();  // now
    // A moment so many billion years away that it has no calendar day shows the day 0 of January 1900.
    explicit UT_TIMESTAMP(std::int64_t seconds);

    std::int64_t get_absolute_time() const { return seconds_; }
    // The seconds from the other moment to this one.
    std::int64_t compare_time(const UT_TIMESTAMP* other) const { return seconds_ - other->seconds_; }

    // "Tue Dec  1 08:03:07 2026\n", for Japanese users "TUE 1 DEC 8:3:7 2026\n".
    const char* get_timestamp_string() const;
    // Numbers without leading zeros. The first month is "1".
    const char* get_ts_hour() const;
    const char* get_ts_minute() const;
    const char* get_ts_second() const;
    const char* get_ts_mday() const;
    const char* get_ts_month() const;
    const char* get_ts_year() const;
    // "TUE" and "DEC", valid for good.
    const char* get_ts_wday() const;
    const char* get_ts_monthst() const;

    // "Tue Dec 01 08:03:07 2026", and its parts as they stand there. The month's number is "12".
    Port::StringBase<char> getTimeStampString() const;
    Port::StringBase<char> getTimeStampWeekDay() const;
    Port::StringBase<char> getTimeStampMonth() const;
    Port::StringBase<char> getTimeStampMonthDay() const;
    Port::StringBase<char> getTimeStampMonthNumber() const;
    Port::StringBase<char> getTimeStampHour() const;
    Port::StringBase<char> getTimeStampMinute() const;
    Port::StringBase<char> getTimeStampSecond() const;
    Port::StringBase<char> getTimeStampYear() const;

private:
    std::int64_t seconds_;
    UT_TIME::Tm local_{};
};

// A stamp is its own implementation.
using UT_TIMESTAMP_IMP = UT_TIMESTAMP;
