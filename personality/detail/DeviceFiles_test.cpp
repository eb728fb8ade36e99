#include "personality/detail/DeviceFiles.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "personality/testing/TestFamily.h"
#include "utilities/staticreaders/Switches.h"

namespace {

using DeviceTraits::GetPkgInfo;
using DeviceTraits::GetSpdInfo;
using testing::ElementsAre;
using testing::IsEmpty;
using TestInstallation::path;
using TestInstallation::write;
using TestInstallation::writeNames;

TEST(SpeedFile, HoldsGradesAndMarks) {
    writeNames("marked.spd", {"-2", "-411", "-0P", "-0p", "-1"});
    const auto marked = GetSpdInfo(path("marked.spd"));
    EXPECT_TRUE(marked->loaded);
    EXPECT_TRUE(marked->is411);
    EXPECT_FALSE(marked->minimum);
    EXPECT_THAT(marked->names, ElementsAre("-2", "-0p", "-1"));
    writeNames("minimum.spd", {"-0"});
    EXPECT_TRUE(GetSpdInfo(path("minimum.spd"))->minimum);
    EXPECT_FALSE(GetSpdInfo(path("missing.spd"))->loaded);
}

TEST(PackageFile, IsLookedForUntilItIsThere) {
    EXPECT_FALSE(GetPkgInfo(path("late.pkg"))->loaded);
    writeNames("late.pkg", {"PK2", "pk1"});
    EXPECT_THAT(GetPkgInfo(path("late.pkg"))->names, ElementsAre("PK2", "pk1"));
    std::filesystem::remove(path("late.pkg"));
    EXPECT_TRUE(GetPkgInfo(path("late.pkg"))->loaded) << "read once";
}

TEST(PackageFile, HidesRestrictedPackages) {
    for (const char* file : {"hidden.pkg", "shown.pkg"}) {
        UT_IFILE packages;
        packages.create(write(file, "").c_str());
        packages.putdataseg("restricted", 1, 0);
        packages.unload();
    }
    EXPECT_THAT(GetPkgInfo(path("hidden.pkg"))->names, IsEmpty());
    ::setenv(DataSwitches::kRestrictedPackages, "", 1);
    EXPECT_THAT(GetPkgInfo(path("shown.pkg"))->names, ElementsAre("restricted"));
    ::unsetenv(DataSwitches::kRestrictedPackages);
}

TEST(PackageFile, MustBeWhole) {
    writeNames("damaged.pkg", {"pk1"});
    std::filesystem::resize_file(path("damaged.pkg"), 130);
    EXPECT_EXIT(GetPkgInfo(path("damaged.pkg")), testing::ExitedWithCode(30),
                "Can't read package file .*/damaged.pkg");
}

}  // namespace
