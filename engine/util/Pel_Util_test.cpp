#include "engine/util/Pel_Util.h"

#include <gmock/gmock.h>

#include "engine/util/Pel_StrTok.h"

namespace PelRT {
namespace {

TEST(Tokenizer, SplitsTexts) {
    enum Options { kPlain = 0, kQuoted = 1, kLower = 2, kKeepQuotes = 4 };
    struct Case {
        const char* text;
        const char* delimiters;
        int options;
        std::vector<std::string> tokens;
    };
    const char* const csv = Pel_StrTok::CSV_DELIM;
    const char* const blank = Pel_StrTok::WHITE_SPACE;
    const Case cases[] = {
        {"a,b,", csv, kPlain, {"a", "b", ""}},
        {"a,,b", csv, kPlain, {"a", "", "b"}},
        {"", csv, kPlain, {}},
        {nullptr, csv, kPlain, {}},
        {",", csv, kPlain, {"", ""}},
        {R"("a,b",c)", csv, kQuoted, {"a,b", "c"}},
        {R"("a",)", csv, kQuoted, {"a", ""}},
        {R"("a,)", csv, kQuoted, {"a,"}},
        {R"(x,"a,b",c)", csv, kQuoted | kKeepQuotes, {"x", R"("a,b")", "c"}},
        {"  a  b", blank, kPlain, {"a", "b"}},
        {"a ", blank, kPlain, {"a"}},
        {"a  ", blank, kPlain, {"a", ""}},
        {R"("x y" z)", blank, kQuoted, {"x y", "z"}},
        {R"("x y" z)", blank, kQuoted | kKeepQuotes, {R"("x y")", "z"}},
        {R"("x y)", blank, kQuoted | kKeepQuotes, {R"("x y)"}},
        {"ABC;Def", ";", kLower, {"abc", "def"}},
    };
    for (const Case& c : cases) {
        Pel_StrTok tokenizer(c.text, c.delimiters, c.options & kQuoted, c.options & kLower,
                             c.options & kKeepQuotes);
        std::vector<std::string> tokens;
        while (const char* token = tokenizer.getNext()) tokens.emplace_back(token);
        EXPECT_EQ(tokens, c.tokens) << (c.text ? c.text : "null");
    }
}

TEST(TextFunctions, CompareWithoutCase) {
    EXPECT_EQ(Pel_Util::stricmp("PelJtag", "pELjTAG"), 0);
    EXPECT_LT(Pel_Util::stricmp("a", "AB"), 0);
    EXPECT_LT(Pel_Util::stricmp("_", "A"), 0) << "letters compare as lower case";
    EXPECT_GT(Pel_Util::stricmp("\xFF", "z"), 0);
    EXPECT_EQ(Pel_Util::strnicmp("PASSWORD=x", "password=", 9), 0);
    EXPECT_NE(Pel_Util::strnicmp("PASS", "password=", 9), 0);
}

TEST(TextFunctions, FindKeys) {
    const std::vector<std::string> entries = {"datadir", "Port=2", "port=3", "datadir=", "a=b=c"};
    EXPECT_EQ(Pel_Util::findKey(entries, "PORT"), "2");
    EXPECT_EQ(Pel_Util::findKey(entries, "datadir"), "");
    EXPECT_EQ(Pel_Util::findKey(entries, "a"), "b=c");
    const char* const vector[] = {"x=1", "y=2"};
    EXPECT_EQ(Pel_Util::findKey(2, vector, "Y"), "2");
    EXPECT_EQ(Pel_Util::findKey(0, nullptr, "y"), "");
}

TEST(TextFunctions, StripWhatSurroundsAText) {
    EXPECT_EQ(Pel_Util::trimWhitespace("\t x y \r\n"), "x y");
    EXPECT_EQ(Pel_Util::trimWhitespace(" \b\f"), "");
    std::vector<std::string> texts = {"\"", "\"\"", "\"a b\"", "\"a"};
    Pel_Util::unQuote(texts);
    EXPECT_THAT(texts, testing::ElementsAre("\"", "", "a b", "\"a"));
    std::string line = "x\r\r";
    EXPECT_EQ(Pel_Util::stripEndingCR(line), "x\r");
}

}  // namespace
}  // namespace PelRT
