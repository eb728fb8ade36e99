/*
 * Checks stamps of fixed moments, with the time zone and the language set through the environment.
 * setTimeZone() has to come before a stamp is made, since the constructor is what reads the local
 * calendar. The fixture removes both variables after each test, so that no test passes its
 * settings on to the next.
 */
#include "utilities/text/UT_TIMESTAMP.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <string>
#include <thread>

namespace {

struct TimeStamp : testing::Test {
    ~TimeStamp() override {
        unsetenv("TZ");
        unsetenv("LANGUAGE");
    }
    static void setTimeZone(const char* zone) {
        setenv("TZ", zone, 1);
        // Has the C library take up the changed TZ.
        tzset();
    }
};

TEST_F(TimeStamp, ReadsAsTheLocalCalendarHasIt) {
    const struct {
        const char* zone;
        std::int64_t seconds;
        const char* text;
    } cases[] = {
        {"UTC0", 0, "Thu Jan  1 00:00:00 1970\n"},
        {"UTC0", -1, "Wed Dec 31 23:59:59 1969\n"},
        {"UTC0", 951782400, "Tue Feb 29 00:00:00 2000\n"},
        {"UTC0", 253402300800, "Sat Jan  1 00:00:00 10000\n"},
        {"UTC0", INT64_MAX, "Sun Jan  0 00:00:00 1900\n"},
        {"JST-9", 1796112187, "Tue Dec  1 17:03:07 2026\n"},
        // The hour that comes twice.
        {"CET-1CEST,M3.5.0,M10.5.0/3", 1792888387, "Sun Oct 25 02:33:07 2026\n"},
        {"CET-1CEST,M3.5.0,M10.5.0/3", 1792891987, "Sun Oct 25 02:33:07 2026\n"},
    };
    // The two autumn moments are 3600 seconds apart and read the same, because the clock goes back
    // from 3 to 2 that night; only get_absolute_time() tells them apart. JST-9 is nine hours ahead
    // of UTC, so 08:03:07 reads 17:03:07.
    for (const auto& [zone, seconds, text] : cases) {
        setTimeZone(zone);
        const UT_TIMESTAMP stamp(seconds);
        EXPECT_STREQ(stamp.get_timestamp_string(), text);
        EXPECT_EQ(stamp.get_absolute_time(), seconds);
    }
}

TEST_F(TimeStamp, GivesItsPartsPlainAndPadded) {
    setTimeZone("UTC0");
    const UT_TIMESTAMP stamp(1796112187);
    const struct {
        const char* plain;
        const char* expectedPlain;
        // A copy, because the strings from the getTimeStamp functions are temporaries that do not
        // outlive the table's initialization.
        std::string padded;
        const char* expectedPadded;
    } cases[] = {
        {stamp.get_ts_wday(), "TUE", stamp.getTimeStampWeekDay().c_str(), "Tue"},
        {stamp.get_ts_monthst(), "DEC", stamp.getTimeStampMonth().c_str(), "Dec"},
        {stamp.get_ts_month(), "12", stamp.getTimeStampMonthNumber().c_str(), "12"},
        {stamp.get_ts_mday(), "1", stamp.getTimeStampMonthDay().c_str(), "01"},
        {stamp.get_ts_hour(), "8", stamp.getTimeStampHour().c_str(), "08"},
        {stamp.get_ts_minute(), "3", stamp.getTimeStampMinute().c_str(), "03"},
        {stamp.get_ts_second(), "7", stamp.getTimeStampSecond().c_str(), "07"},
        {stamp.get_ts_year(), "2026", stamp.getTimeStampYear().c_str(), "2026"},
    };
    for (const auto& [plain, expectedPlain, padded, expectedPadded] : cases) {
        EXPECT_STREQ(plain, expectedPlain);
        EXPECT_EQ(padded, expectedPadded);
    }
    EXPECT_EQ(stamp.getTimeStampString(), "Tue Dec 01 08:03:07 2026");
}

TEST_F(TimeStamp, SpeaksJapaneseWithoutPadding) {
    // This style starts the test program anew for the child, which then sets zone and language
    // itself before it makes the text.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    setTimeZone("UTC0");
    setenv("LANGUAGE", "japanese", 1);
    EXPECT_EXIT((std::fputs(UT_TIMESTAMP(1796112187).get_timestamp_string(), stderr), std::exit(0)),
                testing::ExitedWithCode(0), "TUE 1 DEC 8:3:7 2026\n$");
}

TEST_F(TimeStamp, TellsHowFarMomentsAreApart) {
    const UT_TIMESTAMP now, before(now.get_absolute_time() - 3600);
    EXPECT_EQ(now.compare_time(&before), 3600);
    EXPECT_EQ(before.compare_time(&now), -3600);
    // The clock is read twice, so a little time may pass in between.
    EXPECT_NEAR(static_cast<double>(now.get_absolute_time()), static_cast<double>(std::time(nullptr)), 5);
}

TEST_F(TimeStamp, KeepsTheTextsOfEachThread) {
    // The stamp is gone after this line, but its text lies in this thread's buffer. The other
    // thread writes "2026" into its own.
    const char* const text = UT_TIMESTAMP(0).get_ts_year();
    std::thread([] { UT_TIMESTAMP(1796112187).get_ts_year(); }).join();
    EXPECT_STREQ(text, "1970");
}

}  // namespace
