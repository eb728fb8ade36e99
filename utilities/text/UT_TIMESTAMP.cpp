/*
 * Turns a count of seconds into a calendar record once, in the constructor, and makes every text
 * from that record afterwards. The functions with C texts answer from thread-local buffers or from
 * the constant name tables, while the getTimeStamp ones answer strings that the caller owns. The
 * record counts years from 1900 and months from 0, so both are shifted wherever they become
 * numbers, but weekday and month index the tables as they are.
 */
#include "utilities/text/UT_TIMESTAMP.h"

#include <string>

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/text/UT_STR.h"

namespace {

using Text = Port::StringBase<char>;
using Record = UT_TIME::Tm;

struct Name {
    const char* mixed;
    const char* upper;
};
constexpr Name kWeekdays[] = {{"Sun", "SUN"}, {"Mon", "MON"}, {"Tue", "TUE"}, {"Wed", "WED"},
                              {"Thu", "THU"}, {"Fri", "FRI"}, {"Sat", "SAT"}};
constexpr Name kMonths[] = {{"Jan", "JAN"}, {"Feb", "FEB"}, {"Mar", "MAR"}, {"Apr", "APR"},
                            {"May", "MAY"}, {"Jun", "JUN"}, {"Jul", "JUL"}, {"Aug", "AUG"},
                            {"Sep", "SEP"}, {"Oct", "OCT"}, {"Nov", "NOV"}, {"Dec", "DEC"}};
constexpr int kFirstYear = 1900;

std::int64_t now() {
    const std::int64_t seconds = UT_TIME::Time();
    // A -1 is taken as failure, so it must not go on to pass for the last second of 1969.
    if (seconds == -1) PORT_MESSAGE("Utilities").issueFatal(3, "Cannot get system time.\n");
    return seconds;
}

// A text of the calling thread's own for each field.
template <int Record::*kField>
const char* plain(const Record& record, int offset = 0) {
    // Each field instantiates a function of its own and so has its own buffer in each thread. An
    // hour and a minute can be held side by side, but asking a second stamp for its hour
    // overwrites the first one's.
    thread_local std::string text;
    text = std::to_string(record.*kField + offset);
    return text.c_str();
}

Text twoDigits(int number) { return Text::doFormat("%02d", number); }

}  // namespace

UT_TIMESTAMP::UT_TIMESTAMP() : UT_TIMESTAMP(now()) {}

UT_TIMESTAMP::UT_TIMESTAMP(std::int64_t seconds) : seconds_(seconds) {
    // A null answer leaves the record all zero, which picks Sun and Jan from the tables and gives
    // day 0 of 1900.
    if (const Record* const record = UT_TIME::LocalTime(&seconds)) local_ = *record;
}

const char* UT_TIMESTAMP::get_timestamp_string() const {
    thread_local Text text;
    const int year = local_.tm_year + kFirstYear;
    if (UT_STR::Compare(Port_Env::GetLang(), "japanese") == 0) {
        text.Format("%s %d %s %d:%d:%d %d\n", get_ts_wday(), local_.tm_mday, get_ts_monthst(), local_.tm_hour,
                    local_.tm_min, local_.tm_sec, year);
    } else {
        text.Format("%s %s %2d %02d:%02d:%02d %d\n", kWeekdays[local_.tm_wday].mixed,
                    kMonths[local_.tm_mon].mixed, local_.tm_mday, local_.tm_hour, local_.tm_min,
                    local_.tm_sec, year);
    }
    return text.c_str();
}

const char* UT_TIMESTAMP::get_ts_hour() const { return plain<&Record::tm_hour>(local_); }
const char* UT_TIMESTAMP::get_ts_minute() const { return plain<&Record::tm_min>(local_); }
const char* UT_TIMESTAMP::get_ts_second() const { return plain<&Record::tm_sec>(local_); }
const char* UT_TIMESTAMP::get_ts_mday() const { return plain<&Record::tm_mday>(local_); }
// December is 11 in the record and 11 + 1 = 12 in the text.
const char* UT_TIMESTAMP::get_ts_month() const { return plain<&Record::tm_mon>(local_, 1); }
const char* UT_TIMESTAMP::get_ts_year() const { return plain<&Record::tm_year>(local_, kFirstYear); }
const char* UT_TIMESTAMP::get_ts_wday() const { return kWeekdays[local_.tm_wday].upper; }
const char* UT_TIMESTAMP::get_ts_monthst() const { return kMonths[local_.tm_mon].upper; }

// Differs from get_timestamp_string() in the zero before a one-digit day, in having no line end
// and in not asking for the language.
Text UT_TIMESTAMP::getTimeStampString() const {
    return Text::doFormat("%s %s %02d %02d:%02d:%02d %04d", kWeekdays[local_.tm_wday].mixed,
                          kMonths[local_.tm_mon].mixed, local_.tm_mday, local_.tm_hour, local_.tm_min,
                          local_.tm_sec, local_.tm_year + kFirstYear);
}

Text UT_TIMESTAMP::getTimeStampWeekDay() const { return kWeekdays[local_.tm_wday].mixed; }
Text UT_TIMESTAMP::getTimeStampMonth() const { return kMonths[local_.tm_mon].mixed; }
Text UT_TIMESTAMP::getTimeStampMonthDay() const { return twoDigits(local_.tm_mday); }
Text UT_TIMESTAMP::getTimeStampMonthNumber() const { return twoDigits(local_.tm_mon + 1); }
Text UT_TIMESTAMP::getTimeStampHour() const { return twoDigits(local_.tm_hour); }
Text UT_TIMESTAMP::getTimeStampMinute() const { return twoDigits(local_.tm_min); }
Text UT_TIMESTAMP::getTimeStampSecond() const { return twoDigits(local_.tm_sec); }
Text UT_TIMESTAMP::getTimeStampYear() const { return Text::doFormat("%04d", local_.tm_year + kFirstYear); }
