/*
 * Checks binding, friends, lists and file search of modules against a small installation that the
 * tests write themselves. Modules puts the definition files in place before its first test; Files
 * builds on it and adds a bound tornel4, from which each search starts. Names that must end the
 * process are tried in a child process, so the test itself goes on.
 */
#include "personality/PM_SPEC.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "personality/PM_DEVKEY.h"
#include "personality/testing/TestInstallation.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StrEq;
using TestInstallation::path;
using TestInstallation::write;

// A definition file with these entries besides the names.
void install(const std::string& module, const std::string& next, const std::string& entries,
             const std::string& folder = "base/") {
    write(folder + module + "/data/" + module + ".acd",
          "::ARCH_NAME=" + module + ";ARCH_FRIEND=" + next + ';' + entries + ";;");
}

// tornel4 leans on tornel and that on base, written "BASE" to show that case doesn't matter. this
// and that name each other, other lies in the unsupported area, and noise has no ARCH_NAME.
struct Modules : testing::Test {
    static void SetUpTestSuite() {
        install("base", "base", "BASE_MODE=TRUE;K1=base;K2=base;K3=base");
        install("tornel", "BASE",
                "BASE_MODE=FALSE;K1=tornel;K2=tornel;LIBRARY_ALIAS=t;ALIAS_tornel=Tornel-0");
        install("tornel4", "tornel", "BASE_MODE=false;K1=tornel4;PMPREFIX=t4;ALIAS_tornel4=Tornel-4");
        install("this", "that", "K1=this");
        install("that", "this", "K2=that");
        install("other", "other", "K1=other", "base/data/unsupported/");
        write("base/noise/data/noise.acd", "::K=1;;");
    }
};

TEST_F(Modules, TakeWhatTheyLackFromTheirFriends) {
    const PM_SPEC tornel4("Tornel4");
    EXPECT_STREQ(tornel4.get_pm(), "tornel4");
    EXPECT_EQ(tornel4.get_depth(), 1);
    EXPECT_STREQ(tornel4.get_pmprefix(), "t4");
    ASSERT_EQ(tornel4.get_num_friends(), 2);
    EXPECT_STREQ(tornel4.get_pm_friend(0), "tornel");
    EXPECT_STREQ(tornel4.get_pm_friend(1), "base");
    const PM_DEVKEY& data = *tornel4.get_defdata();
    // K1 is the module's own, K2 comes from the first friend and K3 from the second: the nearest
    // one that has a key wins.
    EXPECT_EQ(data.GetStringByKey("K1"), "tornel4");
    EXPECT_EQ(data.GetStringByKey("K2"), "tornel");
    EXPECT_EQ(data.GetStringByKey("K3"), "base");

    // The others don't see what one has taken.
    EXPECT_EQ(PM_DEVKEY("tornel4.acd", &tornel4, false, false, true).GetStringByKey("K3"), "");
    PM_SPEC copy(tornel4);
    EXPECT_EQ(copy.get_num_friends(), 2);
    EXPECT_EQ(copy.get_defdata()->GetStringByKey("K3"), "base");
    // The name lies in the friend list that this very call replaces, so it has to survive the
    // change.
    EXPECT_TRUE(copy.set_pm(copy.get_pm_friend(0)));
    EXPECT_STREQ(copy.get_pm(), "tornel");
}

// The chain from this goes to that and would return to this; it stops there, and the module isn't
// its own friend.
TEST_F(Modules, MayBeFriendsInACircle) {
    const PM_SPEC module("this");
    ASSERT_EQ(module.get_num_friends(), 1);
    EXPECT_EQ(module.get_defdata()->GetStringByKey("K2"), "that");
}

TEST_F(Modules, BaseHasFilesButNoDefinition) {
    PM_SPEC base("base");
    EXPECT_STREQ(base.get_pm(), "base");
    EXPECT_EQ(base.get_depth(), 0);
    EXPECT_EQ(base.get_defdata(), nullptr);
    EXPECT_FALSE(base.isvalid(true));
    EXPECT_STREQ(base.getdatafilename(1, "base.acd", true, -1), path("base/base/data/base.acd").c_str());
}

TEST_F(Modules, MustBeInstalled) {
    for (const char* name : {"missing", "..", "base/../tornel", ""}) {
        // An empty name is no null: it counts as a module that isn't installed.
        EXPECT_EXIT(PM_SPEC{name}, testing::ExitedWithCode(33), "Unable to open definition file") << name;
    }
    PM_SPEC module("tornel");
    // A failed set_pm unbinds the old module as well, hence the null name below, but the object
    // can be bound again.
    EXPECT_FALSE(module.set_pm("../tornel"));
    EXPECT_FALSE(module.set_pm(nullptr));
    EXPECT_EQ(module.get_pm(), nullptr);
    EXPECT_TRUE(module.set_pm("tornel4"));
    EXPECT_TRUE(module.isvalid(false));
    EXPECT_TRUE(module.isvalidpmname("SELF"));
    EXPECT_TRUE(module.isvalidpmname("Tornel"));
    EXPECT_FALSE(module.isvalidpmname("missing"));
    EXPECT_FALSE(module.isvalidpmname("../tornel"));
    // other is installed, but the object's binding leaves out unsupported modules.
    EXPECT_FALSE(module.isvalidpmname("other"));
}

TEST_F(Modules, AreUnsupportedUnlessAskedFor) {
    EXPECT_EXIT(PM_SPEC("other", PM_BINDING_SUPPORTED_ONLY), testing::ExitedWithCode(33), "");
    // Expects DOR_USE_UNSUPPORTED_PMS not to be YES in the environment of the test.
    EXPECT_EXIT(PM_SPEC("other"), testing::ExitedWithCode(33), "");
    const PM_SPEC module("other", PM_BINDING_WITH_UNSUPPORTED);
    EXPECT_TRUE(module.isunsupported());
    EXPECT_EQ(module.get_defdata()->GetStringByKey("K1"), "other");
    EXPECT_FALSE(PM_SPEC("tornel", PM_BINDING_WITH_UNSUPPORTED).isunsupported());
}

TEST_F(Modules, NameTheProblemOfADefinitionFile) {
    const std::string problem = "Corrupt definition file <noise.acd>, did not find architecture name";
    testing::internal::CaptureStderr();
    // The file is there, so binding doesn't end the process; the missing ARCH_NAME shows up as an
    // invalid module and a message.
    EXPECT_FALSE(PM_SPEC("noise").isvalid(false));
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr(problem));

    install("leaning", "noise", "K1=own");
    testing::internal::CaptureStderr();
    const PM_SPEC leaning("leaning");
    const std::string told = testing::internal::GetCapturedStderr();
    EXPECT_NE(told.find(problem), told.npos);
    // First and last find coincide, so the friend's problem is told once. The friend still counts,
    // though it contributes nothing.
    EXPECT_EQ(told.find(problem), told.rfind(problem)) << told;
    EXPECT_EQ(leaning.get_num_friends(), 1);
    EXPECT_EQ(leaning.get_defdata()->GetStringByKey("K1"), "own");
}

TEST_F(Modules, AreListedByWhatTheyDefine) {
    PM_SPEC none(nullptr);
    const auto list = [&](const char* key, const char* value, bool withBaseMode) {
        none.make_list(key, value, withBaseMode);
        return none.get_list(false);
    };
    // A key counts where the module's own file has it: this has K1 but no BASE_MODE and isn't
    // listed, and tornel4 is missing below for LIBRARY_ALIAS, which it merely takes from tornel.
    EXPECT_THAT(list("K1", nullptr, false), ElementsAre(StrEq("tornel"), StrEq("tornel4")));
    EXPECT_THAT(list("K1", nullptr, true), ElementsAre(StrEq("base"), StrEq("tornel"), StrEq("tornel4")));
    EXPECT_THAT(list("LIBRARY_ALIAS", nullptr, false), ElementsAre(StrEq("tornel")));
    EXPECT_THAT(none.get_list(true), ElementsAre(StrEq("Tornel-0")));
    EXPECT_THAT(list("K1", "TORNEL4", false), ElementsAre(StrEq("tornel4")));
    PM_SPEC bound("tornel");
    bound.make_list(nullptr, nullptr, false);
    EXPECT_THAT(bound.get_list(false), IsEmpty());
}

TEST_F(Modules, AreFoundByTheirDisplayNames) {
    EXPECT_STREQ(PM_SPEC("Tornel-4").get_pm(), "tornel4");
    EXPECT_EQ(PM_SPEC("tornel4").GetName(), "Tornel-4");
    const PM_SPEC none;
    EXPECT_EQ(none.GetProperName("Tornel-0", true), "tornel");
    // tornel is the module's name, not a display name, so nothing is found.
    EXPECT_EQ(none.GetProperName("tornel", true), "");
    EXPECT_EQ(none.GetName(), "");
}

struct Files : Modules {
    // Cuts off the folder of the installation, so expected paths can be short, and turns null into
    // an empty text.
    static std::string relative(const char* file) { return file ? file + path("").size() : ""; }
    // Built anew for each test, after SetUpTestSuite has installed tornel4; earlier the
    // constructor would end the process.
    const PM_SPEC module_{"tornel4"};
};

// A search goes from the module to its friends to the files of no module, and in each place local
// comes before base. Index -1 allows all of this, -2 stops at the module itself and 0 starts at
// the first friend. Without search the answer is the place in local, whether or not a file is
// there. Names with a path in them give nothing, even without search.
TEST_F(Files, AreLookedForNearToFar) {
    for (const char* file : {"base/tornel4/data/own", "local/tornel4/data/hides", "base/tornel4/data/hides",
                             "base/tornel/data/friends", "local/data/common", "base/data/common",
                             "base/tornel4/data/tornel4.bsd"}) {
        write(file, "");
    }
    const struct {
        int level;
        const char* name;
        bool search;
        int index;
        const char* found;
    } cases[] = {
        {1, "own", true, -1, "base/tornel4/data/own"},
        {1, "hides", true, -1, "local/tornel4/data/hides"},
        {1, "friends", true, -1, "base/tornel/data/friends"},
        {1, "friends", true, -2, ""},
        {1, "friends", true, 0, "base/tornel/data/friends"},
        {1, "common", true, -1, "local/data/common"},
        {0, "common", true, -1, "local/data/common"},
        {0, "own", true, -1, ""},
        {1, ".bsd", true, -1, "base/tornel4/data/tornel4.bsd"},
        {1, "missing", true, -1, ""},
        {1, "missing", false, -1, "local/tornel4/data/missing"},
        {1, "../data/own", true, -1, ""},
        {1, "..\\data\\own", false, -1, ""},
    };
    for (const auto& [level, name, search, index, found] : cases) {
        EXPECT_EQ(relative(module_.getdatafilename(level, name, search, index)), found) << name;
    }
    // Compares pointers, not texts: asking twice for the same path must not store it twice.
    EXPECT_EQ(module_.getdatafilename(1, "own", true, -1), module_.getdatafilename(1, "own", true, -1));
    EXPECT_EQ(PM_SPEC().GetDatafileName(1, "common", true, -1), path("local/data/common"));
    write("base/tornel/data/common", "");
    // Each place gives its nearest file, so local/data/common stands alone for both files of no
    // module, after that of the friend.
    EXPECT_THAT(*module_.getdatafiles("common"),
                ElementsAre(StrEq(path("base/tornel/data/common")), StrEq(path("local/data/common"))));
}

TEST_F(Files, OfHelpComeInTheUsersLanguageOrInEnglish) {
    write("base/tornel4/help/linux64/usenglish/a", "");
    write("base/help/b", "");
    EXPECT_EQ(relative(module_.gethelpfilename(1, "a", true, -1)), "base/tornel4/help/linux64/usenglish/a");
    EXPECT_EQ(relative(module_.gethelpfilename(1, "b", true, -1)), "base/help/b");
    EXPECT_EQ(module_.gethelpfilename(1, "c", true, -1), nullptr);
    // Nothing is found for c, so the path without search points into base and not into local,
    // unlike that of a data file.
    EXPECT_EQ(relative(module_.gethelpfilename(1, "c", false, -1)), "base/tornel4/help/linux64/usenglish/c");
}

TEST_F(Files, OfPrograms) {
    write("base/tornel/bin/linux64/tool", "");
    write("base/bin/linux64/common", "");
    EXPECT_EQ(relative(module_.getexecfilename(1, "tool", true)), "base/tornel/bin/linux64/tool");
    EXPECT_EQ(relative(module_.getexecfilename(1, "common", true)), "base/bin/linux64/common");
    // Here, too, the answer without search lies in the module's own folder below base, not in that
    // of the friend.
    EXPECT_EQ(relative(module_.getexecfilename(1, "missing", false)), "base/tornel4/bin/linux64/missing");
}

TEST_F(Files, OfLibrariesMayHaveAVersion) {
    for (const char* file : {"base/tornel4/lib/linux64/libown.so", "base/lib/linux64/libcommon.so",
                             "base/lib/linux64/libmany3.5.so", "base/lib/linux64/libmany12.so",
                             "base/lib/linux64/libmany2.7.so", "base/lib/linux64/libonlyone.so"}) {
        write(file, "");
    }
    EXPECT_EQ(relative(module_.getdllfilename("own")), "base/tornel4/lib/linux64/libown.so");
    EXPECT_EQ(relative(module_.getdllfilename("common")), "base/lib/linux64/libcommon.so");
    // Versions compare as numbers: 12 is above 3.5 and 2.7, though as text "3.5" would come last.
    EXPECT_EQ(relative(PM_SPEC("base").getdllfilename("many*")), "base/lib/linux64/libmany12.so");
    // libonlyone.so begins like the name, but "one" is no version, so the '*' doesn't match it.
    EXPECT_EQ(module_.getdllfilename("only*"), nullptr);
    EXPECT_EQ(module_.getdllfilename("../linux64/own"), nullptr);
}

}  // namespace
