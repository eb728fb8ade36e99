#include "foundation/portstd/Port_Text.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <memory>
#include <string>

namespace Port {
namespace {

TEST(Text, ComparesWithoutCase) {
    EXPECT_EQ(stricmp("Port_1", "pORT_1"), 0);
    EXPECT_EQ(stricmp("ab", "AC"), -1);
    EXPECT_GT(stricmp("abc", "AB"), 0);
    EXPECT_GT(stricmp("\xC4", "z"), 0) << "bytes count as positive";
}

TEST(Text, ChangesInPlace) {
    char text[] = "Ab\xC4z-Z";
    EXPECT_STREQ(strlwr(text), "ab\xC4z-z");
    strrepl(text, 'z', 'Q');
    EXPECT_STREQ(text, "ab\xC4Q-Q");
    char digits[11];
    uitoa(digits, 4294967295u);
    EXPECT_STREQ(digits, "4294967295");
    EXPECT_EQ(strlwr(nullptr), nullptr);
}

TEST(Tokens, AreTakenOffTheFront) {
    char text[] = " \tMon, 12:30\x7F next";
    char token[sizeof text];
    const struct {
        int end;
        const char* token;
        const char* rest;
    } expected[] = {
        {',', "Mon", " 12:30\x7F next"}, {':', "12", "30\x7F next"}, {1, "30\x7F next", ""}, {0, "", ""}};
    for (const auto& [end, part, rest] : expected) {
        EXPECT_EQ(strtok(text, token, ",:"), end);
        EXPECT_STREQ(token, part);
        EXPECT_STREQ(text, rest);
    }
    EXPECT_EQ(strtok(nullptr, token, ","), 0);
}

TEST(Wildcards, CoverTheWholeText) {
    const struct {
        const char* text;
        const char* pattern;
        bool any, exact, escaped;  // strimatch, strmatch, strsimplematch
    } cases[] = {
        {"Device.ACD", "*.acd", true, false, false},
        {"device.acd", "d?v*.acd", true, true, true},
        {"device.acd.old", "*.acd", false, false, false},
        {"aXbXc", "a*X?", true, true, true},
        {"", "", true, true, true},
        {"", "*", true, true, true},
        {"", "?", false, false, false},
        {"a*b", "a\\*b", false, false, true},
        {"a\\b", "a\\\\b", false, false, true},
        {"ab", "a\\b", false, false, false},
        {"abcdefghij", "*a*b*c*d*e*f*g*h*i*j", true, true, true},
        {"abcdefghij", "*a*b*c*d*e*f*g*h*i*j*", false, true, true},
    };
    for (const auto& [text, pattern, any, exact, escaped] : cases) {
        EXPECT_EQ(strimatch(text, pattern), any) << text << ' ' << pattern;
        EXPECT_EQ(strmatch(text, pattern), exact) << text << ' ' << pattern;
        EXPECT_EQ(strsimplematch(text, pattern), escaped) << text << ' ' << pattern;
    }
}

TEST(Crc32, IsTheOneOfZipFiles) {
    EXPECT_EQ(strcrc32("123456789", 9), 0xCBF43926u);
    EXPECT_EQ(strcrc32("", 0), 0u);
}

// Installed files hold hidden names, so the form may never change.
TEST(HiddenText, KeepsItsForm) {
    char text[] = "Key \xC3\xA4\xFF";
    EXPECT_STREQ(strenc(text), "\xB4\x9A\x86\xDF\x3C\x5B\xFF");
    EXPECT_STREQ(strenc(text), "\xB4\x9A\x86\xDF\x3C\x5B\xFF") << "hidden once";
    EXPECT_STREQ(strdec(text), "Key \xC3\xA4\xFF");
    EXPECT_STREQ(strdec(text), "Key \xC3\xA4\xFF");
}

TEST(Environment, SetsAndRemovesVariables) {
    char assignment[] = "PORT_TEXT_TEST=a=b";
    EXPECT_EQ(putenv(assignment), 0);
    assignment[0] = 'X';
    EXPECT_STREQ(std::getenv("PORT_TEXT_TEST"), "a=b");
    EXPECT_EQ(putenv("PORT_TEXT_TEST="), 0);
    EXPECT_EQ(std::getenv("PORT_TEXT_TEST"), nullptr);
    EXPECT_EQ(putenv("no assignment"), -1);
    EXPECT_EQ(putenv("=value"), -1);
}

}  // namespace
}  // namespace Port
