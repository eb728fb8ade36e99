/*
 * Tests PortDynamicLib with a library whose two entries set the variable TEST_SWITCH, which shows
 * from outside which of them ran. The failing loads end the process, so they run in death tests.
 */
#include "foundation/portability/components/PortDynamicLib.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>

namespace {

constexpr char kSwitch[] = TEST_INSTALLATION "/lib/linux64/libSwitch.so";

TEST(PortDynamicLib, RunsItsEntriesAroundItsUse) {
    {
        PortDynamicLib library(kSwitch, "switchOn", "switchOff");
        EXPECT_STREQ(getenv("TEST_SWITCH"), "on");
        EXPECT_NE(library.getEntryPoint("switchOff"), nullptr);
        EXPECT_EQ(library.getEntryPoint("absent"), nullptr);
        // switchOn has run in the constructor, so this call must not reach switchOff; otherwise
        // the variable would be off already.
        library.initialize("switchOff");
        EXPECT_STREQ(getenv("TEST_SWITCH"), "on") << "only one entry is run at the start";
    }
    EXPECT_STREQ(getenv("TEST_SWITCH"), "off");
}

TEST(PortDynamicLib, LoadsAndUnloadsOnDemand) {
    PortDynamicLib library;
    EXPECT_FALSE(library.isLoaded());
    library.load(kSwitch);
    EXPECT_TRUE(library.isLoaded());
    // An entry that isn't exported is passed over, and the library is unloaded all the same.
    library.unload("absent");
    EXPECT_FALSE(library.isLoaded());
    EXPECT_EQ(library.getEntryPoint("switchOn"), nullptr);
}

TEST(PortDynamicLibDeathTest, EndsTheProcessWithoutItsLibrary) {
    EXPECT_EXIT(PortDynamicLib("/nowhere/libAbsent.so"), testing::ExitedWithCode(92),
                "dll library </nowhere/libAbsent.so> does not exist");
    const std::string damaged = testing::TempDir() + "libDamagedToo.so";
    std::ofstream(damaged) << "nothing";
    EXPECT_EXIT(PortDynamicLib(damaged.c_str()), testing::ExitedWithCode(91),
                "dll open of library <.*> failed due to .*file too short");
}

}  // namespace
