/*
 * Reads catalogues from strings, first one that uses the liberties of the format, then several
 * short, damaged or unfinished ones. Checks which messages can be found afterwards and which line
 * is named.
 */
#include "components/msgdispatch/catalogue/Port_SsInfo.h"

#include <gtest/gtest.h>

#include <string>

namespace {

TEST(Port_SsInfo, FindsMessagesByNumberAndByTheFormatThatIsIssued) {
    int badLine = 0;
    Port_SsInfo catalogue;
    ASSERT_TRUE(
        catalogue.read("# Test\n"
                       "\n"
                       "MSG_BY_NUM and more\r\n"
                       "# one\n"
                       "5 apples\r\n"
                       "%s\\tis\\\\n\r\n"
                       "!%1! ist \xC3\xA4 \xE4\\n\r\n"
                       "HTML=\\n\n"
                       "XML=old\n"
                       "XML=new\n"
                       ";; the end\n"
                       "\r\n"
                       "5\nsecond\nzwei\n;;\n"
                       "6\nsecond\ndrei\n;;\n"
                       " what follows is ignored\n"
                       "7\nno\nnein\n;;\n",
                       badLine));
    // The file has %s\tis\\n here: \t becomes a tab, the first of the two backslashes stays, and
    // the second makes the line feed.
    const Port_Message* const first = catalogue.findByAlias("%s\tis\\\n");
    ASSERT_TRUE(first);
    EXPECT_EQ(first->getMsgNum(), 5);
    EXPECT_STREQ(first->getMsgText(), L"!%1! ist \xE4 \xE4\n")
        << "a byte that is no UTF-8 means the character";
    // The backslash and the n are still two characters, as forms keep their escapes.
    EXPECT_STREQ(first->getMsgSubClass("HTML"), L"HTML=\\n");
    EXPECT_STREQ(first->getMsgSubClass("XML"), L"XML=new");
    EXPECT_EQ(first->getMsgSubClass("PDF"), nullptr);

    // Both records with number 5 are stored. The later one takes over the number, while the
    // earlier one can still be found by its format.
    EXPECT_STREQ(catalogue.findByNumber(5)->getMsgText(), L"zwei") << "the last one of a number";
    EXPECT_STREQ(catalogue.findByAlias("second")->getMsgText(), L"drei") << "the last one of a format";
    EXPECT_EQ(catalogue.findByAlias("Second"), nullptr);
    // The line that begins with a space ends the messages, so 7 isn't reached although read()
    // succeeds.
    EXPECT_EQ(catalogue.findByNumber(7), nullptr);
}

TEST(Port_SsInfo, KeepsWhatStandsBeforeADamagedPlaceAndNamesItsLine) {
    const std::string good = "1\none\neins\n;;\n";
    const struct {
        std::string text;
        // A wrong line is named itself, such as PDF=x at 8. Where the text breaks off it is the
        // last line, 7 or 5.
        int badLine;  // 0 when the text is good
    } cases[] = {
        {"", 0},
        {"# only a comment", 0},
        {good, 0},
        {"MSG_BY_NAME\n" + good, 1},
        {good + "2\ntwo\nzwei\nPDF=x\n;;\n", 8},
        {good + "2\ntwo\nzwei\n;\n", 8},
        {good + "2\ntwo\nzwei\n", 7},
        {good + "2", 5},
    };
    for (const auto& [text, badLine] : cases) {
        Port_SsInfo catalogue;
        int found = 0;
        EXPECT_EQ(catalogue.read(text, found), badLine == 0) << text;
        EXPECT_EQ(found, badLine) << text;
        // The wrong header fails before the first record, so there even the good message is
        // missing.
        EXPECT_EQ(catalogue.findByNumber(1) != nullptr, text.starts_with(good)) << text;
        EXPECT_EQ(catalogue.findByNumber(2), nullptr) << text;
    }
}

}  // namespace
