#include "foundation/portability/process/UT_TIME.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <cstdlib>
#include <limits>
#include <thread>

#include "foundation/portability/process/UT_TIMER.h"

namespace {

using Port::StringBase;

TEST(CalendarTime, BecomesARecordAndBack) {
    setenv("TZ", "EST5", 1);
    tzset();
    const std::int64_t time = 86400;
    UT_TIME::Tm* record = UT_TIME::GMTime(&time);
    std::thread([] {
        const std::int64_t other = 0;
        EXPECT_EQ(UT_TIME::GMTime(&other)->tm_mday, 1);
    }).join();
    EXPECT_EQ(record->tm_mday, 2);
    EXPECT_STREQ(UT_TIME::CTime(&time), "Thu Jan  1 19:00:00 1970\n");
    EXPECT_EQ(UT_TIME::MkTime(UT_TIME::LocalTime(&time)), time);
}

TEST(CalendarTime, WithoutATextGivesNone) {
    const std::int64_t beyond = std::numeric_limits<std::int64_t>::max();
    EXPECT_EQ(UT_TIME::CTime(&beyond), nullptr);
    EXPECT_EQ(UT_TIME::GMTime(&beyond), nullptr);
    StringBase<char> text = "old";
    UT_TIME::CTime(&beyond, &text);
    EXPECT_EQ(text, "");
    EXPECT_EQ(UT_TIME::CTime_r(&beyond, nullptr), nullptr);
}

TEST(CalendarTime, IsFormattedInAnyLength) {
    const std::int64_t time = 0;
    StringBase<char> text;
    EXPECT_EQ(UT_TIME::StrFTime(&text, "%Y-%m-%d", UT_TIME::GMTime(&time)), 10U);
    EXPECT_EQ(text, "1970-01-01");
    EXPECT_EQ(UT_TIME::StrFTime(&text, std::string(5000, '-').c_str(), UT_TIME::GMTime(&time)), 5000U);
    EXPECT_EQ(UT_TIME::StrFTime(&text, "", UT_TIME::GMTime(&time)), 0U);
    EXPECT_EQ(text, "");
}

TEST(Delay, SleepsUnlessThereIsNothingToWaitFor) {
    UT_TIMER timer;
    UT_DELAY::Secdelay(-3);
    EXPECT_LT(timer.get_delta_real(), 0.02);
    UT_DELAY::Millidelay(20);
    EXPECT_GE(timer.get_delta_real(), 0.02);
    EXPECT_LT(timer.get_delta_cpu(), 0.02);
}

TEST(ProcessorTime, StaysNormalized) {
    const struct {
        UT_CPUTIME::TimeVal time, expected;
    } cases[] = {{{2, -1}, {1, 999999}}, {{0, 2500000}, {2, 500000}}, {{1, 0}, {1, 0}}};
    for (auto [time, expected] : cases) {
        UT_CPUTIME::normalize(time);
        EXPECT_EQ(time, expected);
    }
}

TEST(ProcessorTime, CountsWhatTheProgramUses) {
    const UT_CPUTIME start;
    UT_CPUTIME::TimeVal used{};
    while (start.getdeltatime(&used)->microseconds < 20000 && used.seconds == 0) {
    }
    EXPECT_EQ(StringBase<char>(start.asciideltatime()).Extract({0, 5}), "0:00.0");
}

TEST(Stopwatch, WritesDurations) {
    const struct {
        double seconds;
        const char* words;
        const char* clock;
    } cases[] = {
        {0.5, "0 secs ", "00"},
        {1.0, "0 secs ", "00"},
        {3605, "1 hrs 5 secs ", "01:00:05"},
        {86405, "1 days 5 secs ", "1:00:00:05"},
        {90061.5, "1 days 1 hrs 1 mins 1 secs ", "1:01:01:01"},
        {60, "1 mins ", "01:00"},
    };
    UT_TIMER timer;
    for (const auto& [seconds, words, clock] : cases) {
        EXPECT_STREQ(timer.asciitime(seconds, UT_TIMER::ASCII_WORDS), words);
        EXPECT_STREQ(timer.asciitime(seconds, UT_TIMER::ASCII_CLOCK), clock);
    }
}

}  // namespace
