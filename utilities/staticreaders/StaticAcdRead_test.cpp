#include "utilities/staticreaders/StaticAcdRead.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <thread>
#include <vector>

#include "tests/support/TestFolder.h"

namespace {

using Keys = std::vector<const char*>;

struct KeyedFile : testing::Test {
    static void SetUpTestSuite() { testing::FLAGS_gtest_death_test_style = "fast"; }

    std::string write(const std::string& text) const { return folder_.write("file.acd", text); }
    StaticAcdRead read(const std::string& text, Keys keys = {}) const {
        keys.push_back(nullptr);
        return {write(text).c_str(), nullptr, keys.data(), false, false, false};
    }
    static std::string entriesOf(const StaticAcdRead& file) {
        std::string all;
        for (const auto& [key, value] : file) all += std::string(key) + '=' + value.c_str() + ' ';
        return all;
    }

    platform::TestFolder folder_;
};

TEST_F(KeyedFile, KeepsWhatCountsOfAnEntry) {
    const std::string longText(5000, 'x');
    const struct {
        std::string text;
        std::string entries;
    } cases[] = {
        {"", ""},
        {"\n# nothing\n", ""},
        {"::B=2;a=1;A=0;;", "A=0 B=2 a=1 "},
        {"::\n K = a , b | c ; ;;\n#" + longText + "\n::\n L = ;;", "K=a,b|c L= "},
        {"::K = \"a  b;\";;", "K=a  b "},
        {"::K = \"a\r\nb\" (c\r\nd) = e;;", "K=ab(c\nd)=e "},
        {"::K = 1 # one \"or\" two\n,2;;", "K=1,2 "},
        {"::K = a:\"b\":c;;", "K=a:b:c "},
        {"::K=1;K=2;;", "K=1 "},
        {"::K=" + longText + ";;", "K=" + longText + " "},
        {std::string("::K=1\0;L=\0002;\0;", 14), "K=1 L=2 "},
    };
    for (const auto& [text, entries] : cases) EXPECT_EQ(entriesOf(read(text)), entries) << text;
}

TEST_F(KeyedFile, TheLongestMatchingQualifierWins) {
    const std::string text = "A::K=1;L=1;;\n a : b\n::\nK=2;;\n::K=0;L=0;M=0;;\nC::K=3;;\nA::L=9;;";
    EXPECT_EQ(entriesOf(read(text)), "K=0 L=0 M=0 ");
    EXPECT_EQ(entriesOf(read(text, {"a"})), "K=1 L=1 M=0 ");
    EXPECT_EQ(entriesOf(read(text, {"a:b", "a"})), "K=2 L=1 M=0 ");
}

TEST_F(KeyedFile, NamesMistakesWithTheirLine) {
    const struct {
        const char* text;
        int code;
        const char* message;
    } cases[] = {
        {"::K=1;;\n\nA:B:C::;;", 22, "acd:3> has extraneous data <C:> after valid qualifier <A:B:>"},
        {"::K=1;;\nL=2;;", 22, "acd:2> has invalid qualifier <L=2;;>"},
        {"A;::K=1;;", 34, "';' found in qualifier <A;>: for acd file <.*acd:1>"},
        {"A B::K=1;;", 34, "acd:1> - bad qualifier <A B>: invalid delimiter < >"},
        {"::\nK=1;\nL=a\nb;;", 33, "<\nL=a\nb>line 4: invalid delimiter <\n>"},
        {"::\nK=a::b;;", 33, "double colon found in key/value <\nK=a::b>line 2: for acd file"},
        {"::\nK=a:b,c|d;;", 33, "illegal character '.' found in key/value <\nK=a:b,c.d>line 2"},
        {"::\nK=1;\n\nL=2\n", 35, "acd:4>: - Missing terminator"},
        {"::K=1;\n", 35, "acd:2>: - Missing terminator"},
        {"::\n\nword;;", 22, "acd:3> has bad key <word> without equal sign"},
        {"OTHER::\n K=a b;;", 33, "line 2: invalid delimiter"},
    };
    for (const auto& [text, code, message] : cases) {
        EXPECT_EXIT(read(text), testing::ExitedWithCode(code), message) << text;
    }
}

TEST_F(KeyedFile, AnOverrideIsReadFirst) {
    const std::string local = folder_.write("local.acd", "::K=local;;\n");
    ::setenv("DOR_FILE", local.c_str(), 1);
    EXPECT_EQ(entriesOf(read("::K=installed;L=installed;;")), "K=local L=installed ");
    EXPECT_EXIT(read("::\nK=a b;;"), testing::ExitedWithCode(33), "line 2: .*|/file.acd");
    const StaticAcdRead alone((folder_ / "missing/file.acd").c_str(), nullptr, nullptr, true, false, false);
    EXPECT_EQ(entriesOf(alone), "K=local ");
    ::setenv("DOR_FILE", "/missing", 1);
    EXPECT_EXIT(read("::K=1;;"), testing::ExitedWithCode(19), "ACD file override for file /missing failed");
    ::unsetenv("DOR_FILE");
}

TEST_F(KeyedFile, IsRequiredUnlessQuiet) {
    const std::string missing = folder_ / "missing.lst";
    EXPECT_EXIT(StaticAcdRead(missing.c_str(), nullptr, nullptr, false, false, false),
                testing::ExitedWithCode(19), "ACD file .*/missing.acd does not exists");
    const StaticAcdRead quiet(missing.c_str(), nullptr, nullptr, true, false, false);
    EXPECT_FALSE(quiet.IsValid());
    EXPECT_EQ(quiet.getkeyeddata("K"), nullptr);
    EXPECT_TRUE(quiet.GetStringByKey("K").empty());
    const StaticAcdRead unnamed("", nullptr, nullptr, true, false, true);
    EXPECT_FALSE(unnamed.IsValid());
}

TEST_F(KeyedFile, WaitsForMoreFilesWhenDeferred) {
    const std::string first = write("::K=1;;");
    StaticAcdRead file(first.c_str(), nullptr, nullptr, false, true, false);
    EXPECT_FALSE(file.IsValid());
    EXPECT_FALSE(file.ReadFile(first.c_str()));
    EXPECT_FALSE(file.ReadFile((folder_ / "missing").c_str()));
    EXPECT_TRUE(file.ReadFile(folder_.write("more.acd", "::K=2;L=2;;").c_str()));
    EXPECT_TRUE(file.Decode());
    EXPECT_EQ(entriesOf(file), "K=1 L=2 ");
    EXPECT_FALSE(file.ReadFile("/missing"));
    EXPECT_EXIT(file.Decode(), testing::ExitedWithCode(19), "No buffer to decode");
}

TEST_F(KeyedFile, TakesNewEntriesForNewKeys) {
    StaticAcdRead file = read("::B=1;;", {"a", "A", "b"});
    EXPECT_FALSE(file.insert({"B", "2"}).second);
    file.sortaddnewkey("A=x=y");
    EXPECT_EQ(entriesOf(file), "A=x=y B=1 ");
    EXPECT_EQ(file.size(), 3u);
    EXPECT_EQ(file.getnsearchkeys(), 3);
    EXPECT_EQ(file.getnumkeys(), 2);
    EXPECT_EXIT(file.sortaddnewkey("word"), testing::ExitedWithCode(22), "has bad key <word>");
}

TEST_F(KeyedFile, ShowsItsEntriesWhenAsked) {
    ::setenv("DOR_ACD_DUMP_FILE", "", 1);
    EXPECT_EXIT((read("::K=1;;", {"a"}), std::exit(0)), testing::ExitedWithCode(0), "");
    ::unsetenv("DOR_ACD_DUMP_FILE");
}

TEST(ShippedData, CanBeRead) {
    int files = 0;
    const std::string folder = std::getenv("DORVEL_SOURCE") + std::string("/data");
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
        if (file.path().extension() != ".acd") continue;
        EXPECT_GT(StaticAcdRead(file.path().c_str(), nullptr, nullptr, false, false, false).getnumkeys(), 0);
        ++files;
    }
    EXPECT_GT(files, 0);
}

TEST(Fields, AreSelectedOnTwoLevels) {
    const struct {
        const char* text;
        char sep1;
        short index1;
        char sep2;
        short index2;
        const char* field;
    } cases[] = {
        {" a b ", 0, 0, 0, 0, "a b"},   {"a, b ,c", ',', 1, 0, 0, "b"}, {"a,b,c", ',', 3, 0, 0, ""},
        {"a,b|c", ',', 1, '|', 1, "c"}, {"a,b|c", ',', 0, '|', 1, ""},  {"a|b", 0, 0, '|', 1, "b"},
        {"a,,c", ',', 1, 0, 0, ""},     {"a,b", ',', -1, 0, 0, ""},     {nullptr, ',', 0, 0, 0, ""},
    };
    for (const auto& [text, sep1, index1, sep2, index2, field] : cases) {
        EXPECT_EQ(StaticAcdRead::GetStringFromString(text, sep1, index1, sep2, index2), field);
    }
}

TEST(Fields, AreCountedOnTwoLevels) {
    using Pair = std::pair<short, short>;
    EXPECT_EQ(StaticAcdRead::GetMaxIndexFromString("a", ',', 0), Pair(0, 0));
    EXPECT_EQ(StaticAcdRead::GetMaxIndexFromString("a,b", ',', 0), Pair(2, 0));
    EXPECT_EQ(StaticAcdRead::GetMaxIndexFromString("a,,b|c", ',', '|'), Pair(2, 2));
    EXPECT_EQ(StaticAcdRead::GetMaxIndexFromString("a,b", 0, '|'), Pair(0, 0));

    const StaticAcdRead file(nullptr, nullptr, nullptr, true, false, false);
    short fields = 0, parts = -1;
    file.getmaxindexbystring("a,,b|c", ",", fields, nullptr, parts);
    EXPECT_EQ(Pair(fields, parts), Pair(3, -1));
    file.getmaxindexbystring("a,,b|c", ",", --fields, "|", parts);
    EXPECT_EQ(Pair(fields, parts), Pair(2, 2));
    file.getmaxindexbystring(" ", ",", fields, nullptr, parts);
    EXPECT_EQ(fields, 0);
}

struct SharedFile : KeyedFile {
    StaticAcdRead open(const char* key = nullptr) const {
        const char* keys[] = {key, nullptr};
        return {(folder_ / "file.acd").c_str(), nullptr, keys, true, false, true};
    }
};

TEST_F(SharedFile, IsParsedOnceForEachSetOfKeys) {
    EXPECT_FALSE(open().IsValid());
    write("::K=1;;A::K=2;;");
    const char* const value = open().getkeyeddata("K");
    write("");
    EXPECT_EQ(open().getkeyeddata("K"), value);
    EXPECT_EQ(open("a").getkeyeddata("K"), nullptr);
    write("::K=1;;A::K=2;;");
    EXPECT_STREQ(open("b").getkeyeddata("K"), "1");
    EXPECT_EQ(open("B").getkeyeddata("K"), open("b").getkeyeddata("K"));
}

TEST_F(SharedFile, IsOneForAllThreads) {
    write("::K=1;;");
    std::vector<const char*> values(4);
    std::vector<std::thread> threads;
    for (const char*& value : values) {
        threads.emplace_back([&] {
            StaticAcdRead file = open();
            file.insert({"L", "2"});
            value = file.getkeyeddata("K");
        });
    }
    for (std::thread& thread : threads) thread.join();
    EXPECT_THAT(values, testing::Each(open().getkeyeddata("K")));
}

}  // namespace
