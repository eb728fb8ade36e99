#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "personality/PM_PIC.h"
#include "personality/testing/TestFamily.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using TestInstallation::write;
using TestInstallation::writeNames;

// A family that takes nothing from others unless `entries` say so.
void install(const std::string& module, const std::string& entries) {
    write("base/" + module + "/data/" + module + ".acd",
          "::ARCH_NAME=" + module + ';' + entries + "ARCH_FRIEND=" + module +
              ";BASE_MODE=FALSE;SUPPORT_MODE=PHYSICAL;VENDOR=Acme;FAMILY=" + module + ";;");
}

std::string toldBy(auto action) {
    testing::internal::CaptureStderr();
    action();
    return testing::internal::GetCapturedStderr();
}

std::vector<std::string> nextOf(PM_PIC part) {
    part.make_list(nullptr, nullptr, false);
    return {part.begin(false), part.end(false)};
}

TEST(Devices, AreThoseWhoseFilesAreInstalled) {
    const struct {
        const char* module;
        const char* entries;
        std::vector<const char*> files;
        std::vector<std::string> devices;
    } cases[] = {
        {"unlisted", "", {"b9.nph", "a10.nph"}, {"b9", "a10"}},
        {"listed", "DEVICE_INTERNAL=dev1,int1:dev2,int2;", {"int2.nph"}, {"dev2"}},
        {"heir", "ARCH_FRIEND=listed;DEVICE_INTERNAL=dev3,int3:dev4,int2;", {}, {"dev4"}},
        {"cpld", "ARCH_TYPE=cpld;DEVICE_INTERNAL=dev5,int5:dev6;", {}, {"dev5", "dev6"}},
        {"none", "DEVICE_INTERNAL=dev7;", {}, {}},
    };
    for (const auto& [module, entries, files, devices] : cases) {
        install(module, entries);
        for (const char* file : files) write(std::string("base/") + module + "/data/" + file, "");
        EXPECT_EQ(nextOf(PM_PIC(module)), devices) << module;
    }
}

TEST(Devices, MustBeListedIfAnyIs) {
    install("strange", "DEVICE_INTERNAL=dev1,int1;");
    write("base/strange/data/other.nph", "");
    EXPECT_THAT(toldBy([] { EXPECT_THAT(nextOf(PM_PIC("strange")), IsEmpty()); }),
                HasSubstr("nph data files found with no internal name.  Please check the PM level acd file "
                          "strange.acd."));
}

TEST(Devices, MayHavePackagesButNoSpeedsFromAFriend) {
    install("giver", "");
    install("taker", "ARCH_FRIEND=giver;DEVICE_INTERNAL=taken,inttaken;");
    writeNames("base/giver/data/inttaken.pkg", {"pk1"});
    writeNames("base/giver/data/inttaken.spd", {"-1"});
    PM_PIC part("taker");
    EXPECT_TRUE(part.set_device("taken"));
    EXPECT_THAT(nextOf(part), ElementsAre("pk1"));
    EXPECT_TRUE(part.isvalidpackagename("PK1", true));
    EXPECT_TRUE(part.set_package("pk1"));
    EXPECT_THAT(nextOf(part), IsEmpty());
}

TEST(Devices, WithoutInternalNameHaveFilesUnderTheirOwn) {
    install("own", "DEVICE_INTERNAL=ownname,NO_INTERNAL_DEVICE_NAME;");
    writeNames("base/own/data/ownname.pkg", {"pk1"});
    PM_PIC part("own");
    part.set_device("ownname");
    EXPECT_THAT(toldBy([&] { EXPECT_THAT(nextOf(part), ElementsAre("pk1")); }),
                HasSubstr("No internal device name, using external device to build package list."));
}

TEST(Families, AreLeftOutWithoutDevices) {
    install("one", "ARCH_FRIEND=other;DEVICE_INTERNAL=dev,missing;");
    install("other", "ARCH_FRIEND=one;DEVICE_INTERNAL=dev,missing;");
    EXPECT_THAT(nextOf(PM_PIC()), testing::Not(testing::Contains("Acme:one")));
}

TEST(Families, AreOfAKnownType) {
    install("typed", "ARCH_TYPE=other;");
    EXPECT_EXIT(PM_PIC("typed"), testing::ExitedWithCode(101), "Error in setting up validator");
}

}  // namespace
