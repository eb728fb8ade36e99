/*
 * Checks how a part's name is split into module, device, package and speed, and what the resulting
 * object then answers about files, definition data, lists and validity. The tests of Parts share
 * one installation on disk, written before the first of them, and several add families or files
 * that stay for those that follow. Most compare the four levels as one text made by levelsOf. The
 * tests at the end call the helpers for device order and name patterns directly and need no
 * installation.
 */
#include "personality/PM_PIC.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/inotify.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <thread>
#include <vector>

#include "personality/PM_DEVKEY.h"
#include "personality/PM_SPECMGR.h"
#include "personality/PicConfig.h"
#include "personality/detail/DeviceNames.h"
#include "personality/detail/PartPattern.h"
#include "personality/testing/TestFamily.h"
#include "tests/support/TestConsole.h"

namespace {

using DeviceTraits::PicConfig;
using testing::ElementsAre;
using testing::StrEq;

// Puts a space after each level and treats null as empty, so a gap stays visible: a device with a
// speed but no package gives "brisca dq3b500e  -4 ", with two spaces where the package is missing.
std::string levelsOf(const PM_PIC& part) {
    std::string levels;
    for (const char* level : {part.get_pm(), part.get_device(), part.get_package(), part.get_speed()}) {
        levels += std::string(level ? level : "") + ' ';
    }
    return levels;
}

// Two families with different kinds of DEVICE_FORMAT: brisca as writeFamily sets it up, and prom,
// whose format begins with '#' and is a regular expression. p16fxy therefore splits into the
// device p16f and the package xy.
struct Parts : testing::Test {
    static void SetUpTestSuite() {
        TestInstallation::writeFamily("brisca");
        TestInstallation::write("base/prom/data/prom.acd",
                                "::ARCH_NAME=prom;ARCH_FRIEND=prom;ARCH_TYPE=config;BASE_MODE=FALSE;"
                                "SUPPORT_MODE=PHYSICAL;VENDOR=Acme;FAMILY=prom;DEVICE_FORMAT=\"#^p[0-9]+f\";"
                                "DEVICE_INTERNAL=p16f;;");
    }
};

TEST_F(Parts, AreUnderstoodByTheirNames) {
    const struct {
        const char* name;
        const char* levels;
        int status;
        const char* text;
    } cases[] = {
        {"DQ3B500E-4PK100", "brisca dq3b500e pk100 -4 ", 0, ""},
        {"3b500epk100-5i", "brisca dq3b500e pk100 -5i ", 0, ""},
        {"3b500e-4-pk200", "brisca dq3b500e pk200 -4 ", 0, ""},
        {"3b500e", "brisca dq3b500e   ", 0, ""},
        {"3b500e-4-", "brisca dq3b500e  -4 ", 0, ""},
        {"brisca", "brisca    ", 0, ""},
        {"3b500epk300", "brisca dq3b500e   ", 3, "pk300"},
        {"3b500epk100-6", "brisca dq3b500e pk100  ", 4, "-6"},
        {"3b900e", "brisca    ", 2, "3b900e"},
        {"p16fxy", "prom p16f xy  ", 0, ""},
        {"9z500", "    ", 1, "9z500"},
        {"base", "    ", 1, "base"},
        {"", "    ", 1, ""},
        {"../brisca", "    ", 1, "../brisca"},
    };
    // Both rounds must agree, so a remembered answer has to carry the same levels, status and
    // leftover text as the search did.
    for (int round = 0; round < 2; ++round) {  // by search, then by what that has learnt
        for (const auto& [name, levels, status, text] : cases) {
            const PM_PIC part(name, true, PM_BINDING_SUPPORTED_ONLY);
            // Starts empty, so that a call that leaves it alone still matches the empty text of
            // the good cases.
            const char* reason = "";
            EXPECT_EQ(levelsOf(part), levels) << name;
            // The empty name has status 1 in the table but no text to complain about, so 0 is
            // expected here, while the 1 still makes IsValid false below.
            EXPECT_EQ(part.geterrorstatus(reason), *text ? status : 0) << name;
            EXPECT_STREQ(reason, text);
            EXPECT_EQ(part.getpicstatus(reason), *text ? status : 0) << name;
            // A wrong speed, status 4, leaves the part valid; a wrong module, device or package, 1
            // to 3, doesn't.
            EXPECT_EQ(part.IsValid(), status == 0 || status == 4) << name;
        }
    }
}

TEST_F(Parts, AreUnderstoodAgainWithoutReadingFiles) {
    const auto understand = [] {
        EXPECT_TRUE(PM_PIC("3b500epk100-4", true, PM_BINDING_SUPPORTED_ONLY).IsValid());
    };
    // Lets the process learn the part before any file is watched.
    understand();
    // Without IN_NONBLOCK the first read below would wait forever, since no event is expected
    // there.
    const int opened = ::inotify_init1(IN_NONBLOCK);
    using Files = std::filesystem::recursive_directory_iterator;
    // Takes in folders as well as files; a watch on a folder also reports the opening of what lies
    // in it.
    const std::vector<std::filesystem::path> files(Files(TestInstallation::path("base")), Files());
    for (const auto& file : files) ASSERT_GE(::inotify_add_watch(opened, file.c_str(), IN_OPEN), 0);
    understand();
    char event[4096];
    EXPECT_EQ(::read(opened, event, sizeof event), -1);
    // Counter-check: one deliberate opening must produce an event, otherwise the -1 above would
    // prove nothing.
    std::ifstream(TestInstallation::path("base/brisca/data/brisca.acd"));
    EXPECT_GT(::read(opened, event, sizeof event), 0) << "would have been noticed";
    ::close(opened);
}

// The pattern file leads from a device to its module where the name alone doesn't: rare1 doesn't
// fit the format "other_". A line without '=' is passed over, and the module may be written in
// capitals.
TEST_F(Parts, MayHaveNamesThatOnlyTheInstallationKnows) {
    TestInstallation::write("base/data/patternfile",
                            "neither pattern nor module\nk3b500e=BRISCA\nrare1=rare\n");
    TestInstallation::writeFamily("rare", "DEVICE_FORMAT=other_;DEVICE_INTERNAL=rare1;",
                                  "base/data/unsupported/");
    EXPECT_EQ(levelsOf(PM_PIC("rare1", true, PM_BINDING_WITH_UNSUPPORTED)), "rare rare1   ");
    // Holds because the search for rare1 has made pm_specmgr look through the unsupported modules.
    EXPECT_TRUE(pm_specmgr.isunsupported_pm("rare"));
    EXPECT_EQ(levelsOf(PM_PIC("k3b500epk100-4", true, PM_BINDING_SUPPORTED_ONLY)),
              "brisca dq3b500e pk100 -4 ");
}

// Follows one part through changes of its levels. A level depends on those before it, so a change
// to one drops what comes after it, and a refused value leaves its own level empty too.
TEST_F(Parts, KeepTheirLevelsConsistent) {
    PM_PIC part("acme:brisca", "3b500epk100-4");
    EXPECT_EQ(levelsOf(part), "brisca dq3b500e pk100 -4 ");
    EXPECT_EQ(part.get_depth(), 4);
    // The databook name has the prefix and puts the speed before the package; the part name below
    // has neither the prefix nor that order.
    EXPECT_EQ(part.getDatabookName(), "dq3b500e-4pk100");
    EXPECT_EQ(part.get_partname(), "3b500epk100-4");
    EXPECT_EQ(part.get_part(), "3b500epk100");
    const PM_PIC copy(part);
    EXPECT_TRUE(copy == part);
    // The same package in capitals is no change, so the speed stays; pk200 is one and clears it,
    // which takes the depth from 4 to 3.
    EXPECT_TRUE(part.set_package("PK100"));
    EXPECT_STREQ(part.get_speed(), "-4");
    EXPECT_TRUE(part.set_package("pk200"));
    EXPECT_EQ(part.get_speed(), nullptr);
    EXPECT_EQ(part.get_depth(), 3);
    EXPECT_FALSE(copy == part);
    // The refused device takes the old one and its package along. Only the module is left, and
    // without a device neither a package nor a speed can be set.
    EXPECT_FALSE(part.set_device("unknown"));
    EXPECT_EQ(part.get_depth(), 1);
    EXPECT_FALSE(part.set_package("pk100"));
    EXPECT_FALSE(part.set_speed("-4"));
    EXPECT_TRUE(part.set_device("K3B500E"));
    EXPECT_STREQ(part.get_device(), "dq3b500e");
    EXPECT_FALSE(part.set_package("../pk100"));
    // Passes the part's own text back to it; set_pm must not lose the name while it binds the
    // module anew.
    EXPECT_TRUE(part.set_pm(part.get_pm(), true));
    // What is left over is "xx" in both, but the speeds in the names differ, so the parts must not
    // count as equal.
    EXPECT_FALSE(PM_PIC("3b500e-4xx", true, PM_BINDING_SUPPORTED_ONLY) ==
                 PM_PIC("3b500e-5i-xx", true, PM_BINDING_SUPPORTED_ONLY));
}

// A device has several names, here dq3b500e, 3b500e and k3b500e, and its files may carry any of
// them: the .bsd file is found by the second, the .nph file by the third.
TEST_F(Parts, FindDataUnderAllNamesOfTheirDevice) {
    TestInstallation::write("base/brisca/data/3b500e.bsd", "");
    const PM_PIC part("3b500epk100", true, PM_BINDING_SUPPORTED_ONLY);
    EXPECT_THAT(part.getdatafilename(2, ".bsd", true, -1), testing::EndsWith("/brisca/data/3b500e.bsd"));
    EXPECT_THAT(part.getdatafilename(2, ".nph", true, -1), testing::EndsWith("/brisca/data/k3b500e.nph"));
    EXPECT_TRUE(part.matches_device("3b500e"));
    EXPECT_FALSE(part.matches_device("3b700e"));
    EXPECT_EQ(part.find_external_device("K3B700E"), "dq3b700e");
    EXPECT_EQ(part.find_internal_device("3b700e"), "k3b700e");
    // An unknown device yields this fixed text, not an empty one, so a caller has to compare with
    // it.
    EXPECT_EQ(part.find_internal_device("3b900e"), "NO_INTERNAL_DEVICE_NAME");
}

// The most specific block that fits decides. pk200 has none of its own and gets the value of the
// device; a bare module gets that of the module.
TEST_F(Parts, ReadTheBlocksMeantForThem) {
    const auto level = [](const char* name) {
        const PM_PIC part(name, true, PM_BINDING_SUPPORTED_ONLY);
        return std::string(PM_DEVKEY("", &part, false, false, true).GetStringByKey("LEVEL"));
    };
    EXPECT_EQ(level("3b500epk100"), "package");
    EXPECT_EQ(level("3b500epk200"), "device");
    EXPECT_EQ(level("brisca"), "module");
}

// A pointer from get_defdata must outlive changes of package and device: part reads new data for
// pk200, while first still shows that of pk100.
TEST_F(Parts, KeepTheDataThatTheyHaveGivenAway) {
    PM_PIC part("3b500epk100-4", true, PM_BINDING_SUPPORTED_ONLY);
    const PM_DEVKEY* const first = part.get_defdata();
    EXPECT_EQ(first->GetStringByKey("LEVEL"), "package");
    part.set_package("pk200");
    part.make_list(nullptr, nullptr, false);  // needs the data of the new package
    EXPECT_EQ(part.get_defdata()->GetStringByKey("LEVEL"), "device");
    EXPECT_EQ(first->GetStringByKey("LEVEL"), "package");
    part.set_device("");
    EXPECT_EQ(first->GetStringByKey("LEVEL"), "package");
}

// PM_PIC stops at the module for 3b700e, whereas PicConfig accepts the device and its package. A
// PM_PIC made from a PicConfig keeps these levels.
TEST_F(Parts, NeedNoDesignDataToBeConfigured) {
    TestInstallation::writeNames("base/brisca/data/k3b700e.pkg", {"pk1"});
    EXPECT_EQ(levelsOf(PM_PIC("3b700e", false, PM_BINDING_SUPPORTED_ONLY)), "brisca    ");
    const PicConfig part("3b700epk1", false, PM_BINDING_SUPPORTED_ONLY);
    EXPECT_EQ(levelsOf(part), "brisca dq3b700e pk1  ");
    EXPECT_EQ(levelsOf(PM_PIC(part)), "brisca dq3b700e pk1  ");
}

TEST_F(Parts, MayBeOfAnUnsupportedFamily) {
    TestInstallation::writeFamily("odd", "DEVICE_FORMAT=odd_;DEVICE_INTERNAL=odd1,k3b500e;",
                                  "base/data/unsupported/");
    const PM_PIC part("odd1pk100-4", true, PM_BINDING_WITH_UNSUPPORTED);
    EXPECT_EQ(levelsOf(part), "odd odd1 pk100 -4 ");
    EXPECT_TRUE(part.isunsupported());
    // The process has just met odd1, yet what it learnt with the wider binding must not show
    // through here.
    EXPECT_EQ(levelsOf(PM_PIC("odd1pk100-4", true, PM_BINDING_SUPPORTED_ONLY)), "    ");
}

TEST_F(Parts, ListWhatCanBeSetNext) {
    PM_PIC part;
    // Lists the level after the deepest one set: modules, then devices, packages and speeds. The
    // lambda returns a copy of the vector, but its texts still belong to part and last until the
    // next make_list.
    const auto next = [&] {
        part.make_list(nullptr, nullptr, false);
        return part.get_list(false);
    };
    EXPECT_THAT(next(), ElementsAre(StrEq("Acme:Brisca-III")));
    part.set_pm("brisca");
    EXPECT_THAT(next(), ElementsAre(StrEq("dq3b500e")));
    part.set_device("3b500e");
    // The packages aren't sorted by name. Their order matters, because fill_defaults takes the
    // first, pk200, and likewise the speed -4.
    EXPECT_THAT(next(), ElementsAre(StrEq("pk200"), StrEq("pk100")));
    part.set_package("pk100");
    EXPECT_THAT(next(), ElementsAre(StrEq("-4"), StrEq("-5i")));
    EXPECT_TRUE(PM_PIC(part).get_minspd());
    EXPECT_FALSE(part.get_411spd());
    part.set_pm("brisca");
    EXPECT_TRUE(part.fill_defaults());
    EXPECT_EQ(levelsOf(part), "brisca dq3b500e pk200 -4 ");
    PM_PIC withSpeed("3b500e-5i", true, PM_BINDING_SUPPORTED_ONLY);
    // Only gaps are filled: the package becomes pk200, the given speed -5i stays.
    EXPECT_TRUE(withSpeed.fill_defaults());
    EXPECT_EQ(levelsOf(withSpeed), "brisca dq3b500e pk200 -5i ");
}

// The checks take the bound module as their frame: the name p16fxy is good in itself but belongs
// to prom, so the first form refuses it for a part of brisca. The form with a single Text result
// looks beyond and returns the module.
TEST_F(Parts, KnowWhatIsValid) {
    PM_PIC part("3b500epk100-4", false, PM_BINDING_SUPPORTED_ONLY);
    EXPECT_TRUE(part.isvalid(true, true));
    EXPECT_TRUE(part.isvaliddevicename("K3B500E", true));
    EXPECT_FALSE(part.isvaliddevicename("dq3b700e", true));
    EXPECT_FALSE(part.isvalidspeedname("-6", true));
    PM_PIC::Text device, package, module;
    EXPECT_TRUE(part.isvalidpartname("3b500epk200", device, package, true));
    EXPECT_EQ(package, "pk200");
    EXPECT_FALSE(part.isvalidpartname("p16fxy", true));
    EXPECT_TRUE(part.isvalidpartname(PM_PIC::Text("p16fxy"), module, true));
    EXPECT_EQ(module, "prom");
    // Leaves the part with a speed that its package lacks, so that isvalid, not told to be quiet,
    // has something to report.
    part.set_speed("-6");
    testing::internal::CaptureStderr();
    EXPECT_FALSE(part.isvalid(true, false));
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                testing::ContainsRegex(
                    "Cannot find speed -6 in personality module brisca(.|\n)*speed \"-6\" is not valid"));
}

// Each thread has its own objects, as one object is for one thread at a time; what they share is
// the knowledge that the process gathers.
TEST_F(Parts, AreUnderstoodByManyThreadsAtOnce) {
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([] {
            PicConfig part("3b500epk100-4", true, PM_BINDING_SUPPORTED_ONLY);
            EXPECT_TRUE(part.isvalid(true, true));
            PM_PIC().make_list(nullptr, nullptr, true);
        });
    }
    for (std::thread& thread : threads) thread.join();
}

TEST_F(Parts, BelongToAGroupAndARange) {
    const PM_PIC part("3b500epk100-5i", false, PM_BINDING_SUPPORTED_ONLY);
    EXPECT_EQ(part.GetSubFamily(), "economy");
    EXPECT_EQ(part.get_range(), "I");
    EXPECT_EQ(PM_PIC("3b500epk100-4", false, PM_BINDING_SUPPORTED_ONLY).get_range(), "C");

    // The usual group may be the one without a letter.
    TestInstallation::writeFamily(
        "lettered", "SUBFAM_FORMAT=\"dq3b500([al]?)e\";SUBFAM_SPECS=,a;SUBFAM_NAMES=usual,analog;");
    // The bracket in the format captures nothing in dq3b500e. SUBFAM_SPECS ",a" splits into an
    // empty entry and "a", so the empty capture is entry 0 and selects "usual"; dropping empty
    // entries would shift the names.
    EXPECT_EQ(PM_PIC("lettered", "3b500e").GetSubFamily(), "usual");
}

TEST_F(Parts, ShowWhatTheyAre) {
    const std::string shown = TestConsole::shownBy(
        [] { PM_PIC("3b500epk100-4", false, PM_BINDING_SUPPORTED_ONLY).printme(nullptr); });
    // The list has 0 entries because make_list hasn't been called, and without a label the title
    // is PM_PIC.
    EXPECT_EQ(shown,
              "PM_PIC :brisca\n   0 pm_friends\n   list has 0 entries: \n"
              "   pic is officially Supported, and valid\n"
              "   vendor:family:device:package:speed = <Acme:Brisca-III:dq3b500e:pk100:-4>\n"
              "   Databook spec = [dq3b500e-4pk100]\n   Has no minimum speed\n"
              "   Power Temperature Range = [C]\n   The Supported Power Temperature Ranges are: C I\n");
}

TEST_F(Parts, OfAFamilyMayUseItsMacros) {
    // The extension counts in any case and is cut off, while the names keep theirs; c.txt is no
    // macro.
    for (const char* file : {"b.nmc", "A.NMC", "c.txt"}) {
        TestInstallation::write(std::string("base/brisca/") + file, "");
    }
    PM_PIC part("brisca");
    part.make_macrolist();
    EXPECT_THAT(part.get_list(false), ElementsAre(StrEq("A"), StrEq("b")));
}

// Numbers compare by value, so 3b1200e comes after 3b500e although '1' sorts before '5'. Case and
// a leading "dq" make no difference, and a name comes before a longer one that begins with it.
TEST(DeviceNames, ComeInTheOrderOfTheirNumbers) {
    const struct {
        const char* a;
        const char* b;
        int order;
    } cases[] = {{"dq3b500e", "3b500e", 0},     {"dq3b400e", "dq3b500e", -1}, {"da3b500e", "dq3b500e", 1},
                 {"dq3b500e", "DQ3B500E", 0},   {"abc", "abd", -1},           {"3b1200e", "3b500e", 1},
                 {"dq3b500e", "dq3b500e-4", -1}};
    for (const auto& [a, b, order] : cases) {
        // compare promises a sign, not a size, so results are reduced to -1, 0 or 1. Swapped
        // arguments must give the opposite sign, as sorting needs.
        const auto sign = [](int value) { return (value > 0) - (value < 0); };
        EXPECT_EQ(sign(DeviceNames::compare(a, b)), order) << a << ' ' << b;
        EXPECT_EQ(sign(DeviceNames::compare(b, a)), -order) << a << ' ' << b;
    }
}

// The letters d and q at the front become optional, a run of '_' becomes one number, and a d is
// allowed even where the format has none. After '#' the rest is taken as it stands.
TEST(PartPattern, StandsForNamesWithAndWithoutPrefix) {
    EXPECT_EQ(PartPattern::expressionOf("dq3b__e"), "^d?q?3b[0-9]+e");
    EXPECT_EQ(PartPattern::expressionOf("x_y"), "^d?x[0-9]+y");
    EXPECT_EQ(PartPattern::expressionOf("#^p[0-9]f"), "^p[0-9]f");
}

// Positions include both ends. In "pk-1-4" the last dash counts, giving 4 to 5, and "-1" stays
// with the package; in "-4-pk100" the second dash starts no speed, so it is 0 to 1.
TEST(PartPattern, FindsTheSpeedGrade) {
    EXPECT_EQ(PartPattern::speedIn("pk-1-4", ""), (Port_Range{4, 5}));
    EXPECT_EQ(PartPattern::speedIn("-4-pk100", ""), (Port_Range{0, 1}));
    EXPECT_EQ(PartPattern::speedIn("-4pk100", ""), (Port_Range{0, 1}));
    EXPECT_TRUE(PartPattern::speedIn("pk100", "").IsEmpty());
}

// '_' fits digits of any count, so the length alone decides: 255 characters are accepted, 256 are
// not.
TEST(PartPattern, FitsNoEndlessName) {
    EXPECT_FALSE(PartPattern::deviceIn(std::string(255, '1'), "_").IsEmpty());
    EXPECT_TRUE(PartPattern::deviceIn(std::string(256, '1'), "_").IsEmpty());
}

}  // namespace
