#include "personality/PM_DEVKEY.h"

#include <gtest/gtest.h>

#include <thread>

#include "personality/PM_SPEC.h"
#include "personality/testing/TestInstallation.h"

namespace {

using TestInstallation::write;

struct DeviceData : testing::Test {
    static void SetUpTestSuite() {
        write("base/one/data/one.acd", "::ARCH_NAME=one;ARCH_FRIEND=two;;");
        write("base/two/data/two.acd", "::ARCH_NAME=two;ARCH_FRIEND=two;;");
        write("base/one/data/speeds.acd",
              "::K=one;N=12,x|4294967297;SPEED_one=fast;ARCH_NAME=one;;A::K=a;L=a;;");
        write("base/two/data/speeds.acd", "::K=two;M=two;;");
        write("base/data/speeds.acd", "::M=common;P=common;;");
    }
    const PM_SPEC module_{"one"};
};

TEST_F(DeviceData, IsThatOfTheModuleAndOnRequestOfItsFriends) {
    const PM_DEVKEY own("speeds", &module_, false, false, true);
    EXPECT_STREQ(own.getlocation(), TestInstallation::path("base/one/data/speeds.acd").c_str());
    EXPECT_EQ(own.GetStringByKey("K"), "one");
    EXPECT_EQ(own.getstringbykey("L"), nullptr);
    EXPECT_EQ(own.getstringbykey("M"), nullptr);
    const PM_DEVKEY merged("speeds.acd", &module_, false, true, true);
    EXPECT_EQ(merged.GetStringByKey("K"), "one");
    EXPECT_EQ(merged.GetStringByKey("M"), "two");
    EXPECT_EQ(merged.GetStringByKey("P"), "common");
}

TEST_F(DeviceData, IsReadOnce) {
    const auto value = [&](bool usecache) {
        return PM_DEVKEY("speeds", &module_, false, false, usecache).reader().getkeyeddata("K");
    };
    const char* const first = value(true);
    EXPECT_EQ(value(true), first);
    const PM_DEVKEY own("speeds", &module_, false, false, false);
    EXPECT_NE(own.reader().getkeyeddata("K"), first);
}

TEST_F(DeviceData, MayBeMissing) {
    EXPECT_FALSE(PM_DEVKEY("missing", &module_, true, false, true).get_validity());
    EXPECT_FALSE(PM_DEVKEY("missing", &module_, true, true, true).get_validity());
    EXPECT_FALSE(PM_DEVKEY("missing", &module_, false, true, true).get_validity());
    EXPECT_FALSE(PM_DEVKEY("missing", static_cast<PM_SPEC*>(nullptr), true, true, true).get_validity());
    EXPECT_EXIT(PM_DEVKEY("missing", &module_, false, false, true), testing::ExitedWithCode(19),
                "ACD file .*/one/data/missing.acd does not exists");
}

TEST_F(DeviceData, AnswersFieldsAndNumbers) {
    const PM_DEVKEY data("speeds", &module_, false, false, true);
    const char* const field = data.getstringbykey("N", ",", 1);
    EXPECT_STREQ(field, "x|4294967297");
    EXPECT_STREQ(data.getstringbystring(field, "|", 0, nullptr, 0), "x");
    EXPECT_STREQ(field, "x|4294967297");
    EXPECT_EQ(data.GetInt32ByKey("N", ",", 0), 12);
    EXPECT_EQ(data.GetInt32ByKey("N", ",", 1, "|", 1), 2147483647);
    EXPECT_EQ(data.GetInt32ByKey("missing"), 0);
    EXPECT_EXIT(data.GetInt32ByKeyFatal("missing"), testing::ExitedWithCode(1),
                "search for key missing in acd file .*speeds.acd encountered NULL ptr");
    EXPECT_EQ(data.GetArchStringByKey("SPEED", 0, 0, 0, 0), "fast");
    data.getmaxindex("N", ",", PM_DEVKEY::myret1, nullptr, PM_DEVKEY::myret2);
    EXPECT_EQ(PM_DEVKEY::myret1, 2);
}

TEST_F(DeviceData, KeepsTheTextsOfEachThread) {
    const PM_DEVKEY data("speeds", &module_, false, false, true);
    const char* const mine = data.getstringbykey("K");
    std::thread([&] {
        for (int i = 0; i < 8; ++i) EXPECT_STREQ(data.getstringbykey("ARCH_NAME"), "one");
    }).join();
    EXPECT_STREQ(mine, "one");
}

}  // namespace
