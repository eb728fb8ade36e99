#include "foundation/portability/files/Port_Env.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <thread>

#include "foundation/portability/detail/OverrideMessages.h"
#include "foundation/portability/text/UT_STR.h"
#include "tests/support/TestConsole.h"
#include "tests/support/TestFolder.h"

namespace {

TEST(Environment, SetsReadsAndRemovesVariables) {
    EXPECT_EQ(Port_Env::PutEnv("PORT_ENV_TEST=a=b"), 0);
    EXPECT_STREQ(Port_Env::GetEnv("PORT_ENV_TEST"), "a=b");
    char scrambled[] = "PORT_ENV_TEST";
    UT_STR::Encode(scrambled);
    EXPECT_STREQ(Port_Env::GetEnv(const_cast<const char*>(scrambled)), "a=b");
    EXPECT_STREQ(Port_Env::GetEnv(scrambled), "a=b");
    EXPECT_STREQ(scrambled, "PORT_ENV_TEST");
    EXPECT_EQ(Port_Env::UnsetEnv("PORT_ENV_TEST"), 0);
    EXPECT_EQ(Port_Env::GetEnv("PORT_ENV_TEST"), nullptr);
    EXPECT_EQ(Port_Env::PutEnv("no assignment"), -1);
}

TEST(Environment, KnowsThisPlatform) {
    EXPECT_TRUE(Port_Env::IsLinux());
    EXPECT_FALSE(Port_Env::IsNt() || Port_Env::IsSol());
}

// An installation of two folders, seen by a new process for each question: what the environment says
// is read only once.
struct Installed : testing::Test {
    Installed() {
        testing::FLAGS_gtest_death_test_style = "threadsafe";
        for (const char* variable : {"LANGUAGE", "LC_ALL", "LC_MESSAGES", "LANG"}) unsetenv(variable);
        static const platform::TestFolder folder;
        for (const char* file : {"first/bin/linux64/tool", "base/bin/linux64/tool", "first/data/name/file",
                                 "base/data/name", "base/doc/usenglish/help/map/map.map"}) {
            folder.write(file, "");
        }
        setenv("DORVEL", (folder / "first;" + folder / "base").c_str(), 1);
    }
    ~Installed() override {
        setenv("DORVEL", before_.c_str(), 1);
        unsetenv("LANGUAGE");
    }

    const std::string before_ = std::getenv("DORVEL");
};

[[noreturn]] void answer(const char* text) {
    std::fprintf(stderr, "answer: %s\n", text ? text : "none");
    std::exit(0);
}

TEST_F(Installed, FilesAreFoundAlongTheList) {
    const struct {
        const char* (*find)();
        const char* expected;
    } cases[] = {
        {[] { return Port_Env::GetExecFileName("tool", true); }, "/first/bin/linux64/tool"},
        {[] { return Port_Env::GetExecFileName("absent", false); }, "/base/bin/linux64/absent"},
        {[] { return Port_Env::GetExecFileName("absent", true); }, "none"},
        {[] { return Port_Env::GetDataFileName("name", true); }, "/base/data/name"},
        {[] { return Port_Env::GetDocFileName("guide", false); }, "/base/doc/usenglish/kemhelp/guide.pdf"},
    };
    for (const auto& [find, expected] : cases) {
        EXPECT_EXIT(answer(find()), testing::ExitedWithCode(0), std::string("answer: .*") + expected + "\n");
    }
    EXPECT_EXIT(answer(Port_Env::GetFileName("data/name").c_str()), testing::ExitedWithCode(0),
                "/first/data/name\n");
}

TEST_F(Installed, FilesThatHideOthersAreTold) {
    const auto shownFor = [](const char* (*find)()) {
        const TestConsole console;
        answer(TestConsole::shownBy(find).c_str());
    };
    EXPECT_EXIT(shownFor([] { return Port_Env::GetExecFileName("tool", true); }), testing::ExitedWithCode(0),
                "answer: Overriding Dorvel file <tool> with local file <.*/first/bin/linux64/tool>\n");
    EXPECT_EXIT(shownFor([] { return Port_Env::GetDataFileName("name", true); }), testing::ExitedWithCode(0),
                "answer: \n");
}

TEST_F(Installed, TheLanguageIsTheFirstOneKnown) {
    const struct {
        const char* wished;
        const char* expected;
    } cases[] = {
        {"", "answer: usenglish\n"},
        {"english:jp", "answer: usenglish\n"},
        {"fr::jp", "answer: japanese\n"},
        {"fr", "WARNING: fr is not supported as a language.  Using usenglish.\n(.|\n)*answer: usenglish\n"},
    };
    for (const auto& [wished, expected] : cases) {
        setenv("LANGUAGE", wished, 1);
        EXPECT_EXIT(answer(Port_Env::GetLang()), testing::ExitedWithCode(0), expected) << wished;
    }
    setenv("LANGUAGE", "japanese", 1);
    EXPECT_EXIT(answer(Port_Env::GetHelpFileName("map", true)), testing::ExitedWithCode(0),
                "/usenglish/help/map/map.map\n");
}

TEST(OverrideMessages, ComeAsOftenAsTheUserWishes) {
    const struct {
        const char* wish;
        const char* shown;
        bool isStrange;
    } cases[] = {{nullptr, "+--", false},
                 {"One", "+--", false},
                 {"none", "---", false},
                 {"ALL", "+++", false},
                 {"maybe", "+--", true}};
    for (const auto& [wish, shown, isStrange] : cases) {
        Port::OverrideMessages messages(wish);
        std::string next;
        for (int i = 0; i < 3; ++i) next += messages.takeNext() ? '+' : '-';
        EXPECT_EQ(next, shown) << wish;
        EXPECT_EQ(messages.takeComplaint(), isStrange) << wish;
        EXPECT_FALSE(messages.takeComplaint());
    }
}

TEST(KeptNames, BelongToTheirThread) {
    const char* mine = Port_Env::GetDataFileName("mine", false);
    std::thread([] {
        EXPECT_TRUE(std::string(Port_Env::GetDataFileName("other", false)).ends_with("/other"));
    }).join();
    EXPECT_TRUE(std::string(mine).ends_with("/mine"));
}

TEST(ProductFolder, BelongsToUserProductAndRelease) {
    const struct {
        const char* userData;
        const char* product;
        const char* version;
        const char* path;
        const char* error;
    } cases[] = {
        {"/home/u", nullptr, "9.2i", "/home/u/Dorvel/Kem/9.2", ""},
        {"/home/u", "Sotrak", "10.1.03", "/home/u/Dorvel/Sotrak/10.1", ""},
        {"/home/u", nullptr, nullptr, "/home/u/Dorvel/Kem/12.1", ""},
        {"/home/u", nullptr, "10", "",
         "Incorrect version specified 10.\nShould be one or two digits of major release, a dot then one "
         "digit of minor "
         "release.\n"},
        {nullptr, nullptr, "9.2", "",
         "Environment variable $APPDATA is not defined.\n Can't form Dorvel product path.\n"},
    };
    for (const auto& [userData, product, version, expected, message] : cases) {
        userData ? setenv("APPDATA", userData, 1) : unsetenv("APPDATA");
        Port::StringBase<char> path, error;
        EXPECT_EQ(Port_Env::GetDorvelProductPathName(path, error, product, version), *expected != 0);
        EXPECT_EQ(path, expected);
        EXPECT_EQ(error, message);
    }
}

}  // namespace
