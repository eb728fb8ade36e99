#include "personality/DevKey.h"

#include <gtest/gtest.h>

#include <new>

#include "foundation/portability/text/UT_STR.h"
#include "personality/PM_PIC.h"
#include "personality/testing/TestFamily.h"

namespace {

using DeviceTraits::DevKey;

struct KeysOfAProgram : testing::Test {
    static void SetUpTestSuite() {
        TestInstallation::write("base/keys/data/keys.acd",
                                "::ARCH_NAME=keys;ARCH_FRIEND=keys;CLOCK=1,2;FAST_CLOCK=3;LOW_CLOCK=4;"
                                "FAST_LOW_CLOCK=5;FAST_MODE=6;;");
    }
    const PM_SPEC module{"keys"};
    DevKey data{"keys", &module, 2, false, false, true};
};

TEST_F(KeysOfAProgram, HideThoseOfTheFile) {
    data.addlocalkey("CLOCK", "7, 8");
    data.addlocalkey("FAST_MODE", "");
    EXPECT_EQ(data.GetStringByKey("CLOCK", ',', 1), "8");
    EXPECT_EQ(data.GetInt32ByKey("CLOCK", ",", 1), 8);
    EXPECT_EQ(data.GetStringByKey("FAST_MODE"), "");
    EXPECT_EQ(data.PM_DEVKEY::GetStringByKey("CLOCK", ',', 1), "2");
    data.dellocalkey("CLOCK");
    EXPECT_EQ(data.GetStringByKey("CLOCK", ',', 1), "2");
    EXPECT_EQ(data.GetInt32ByKey("MISSING"), 0);
}

TEST_F(KeysOfAProgram, TakePrefixes) {
    data.setkeyprefix(1, "LOW");
    EXPECT_EQ(data.GetStringByKey("CLOCK"), "4");
    data.setkeyprefix(0, "FAST");
    EXPECT_EQ(data.GetStringByKey("CLOCK"), "5");
    EXPECT_EQ(data.GetStringByKey("MODE"), "6");
    EXPECT_EQ(data.GetStringByKey("ARCH_NAME"), "keys");
    EXPECT_THROW(data.setkeyprefix(2, "SLOW"), std::out_of_range);
    EXPECT_THROW(DevKey("keys", &module, -1, false, false, true), std::bad_alloc);
}

TEST_F(KeysOfAProgram, MayBeScrambled) {
    std::string key = "FAST_MODE";
    UT_STR::Encode(key.data());
    EXPECT_EQ(data.GetStringByKey(key.c_str()), "6");
    data.addlocalkey("\xC3\xA9", "a letter that looks scrambled");
    EXPECT_EQ(data.GetStringByKey("\xC3\xA9"), "a letter that looks scrambled");
}

TEST_F(KeysOfAProgram, WorkWithoutAModule) {
    DevKey own("keys", nullptr, 0, false, false, true);
    EXPECT_EQ(own.GetStringByKey("CLOCK"), "");
    own.addlocalkey("CLOCK", "9");
    EXPECT_EQ(own.GetInt32ByKey("CLOCK"), 9);
}

TEST_F(KeysOfAProgram, AreThoseOfTheFamilyForAPart) {
    TestInstallation::writeFamily("brisca");
    const PM_PIC part("3b500epk100", true, PM_BINDING_SUPPORTED_ONLY);
    EXPECT_EQ(DevKey("brisca", &part, 0, false, false, true).GetStringByKey("LEVEL"), "module");
}

}  // namespace
