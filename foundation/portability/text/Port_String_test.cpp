#include "foundation/portability/text/Port_String.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <string>
#include <thread>
#include <unordered_set>
#include <vector>

#include "foundation/portability/streams/Port_Stream.h"

namespace {

using String = Port::StringBase<char>;
using namespace std::literals;

TEST(PortString, IsMadeFromAnyText) {
    const char* none = nullptr;
    EXPECT_EQ(String(none), "");
    EXPECT_STREQ(String().c_str(), "");
    EXPECT_EQ(String("abcd", 2), "ab");
    EXPECT_EQ(String("abcd", -1), "abcd");
    EXPECT_EQ(String("a\0b"s).size(), 3u);
    EXPECT_EQ(String("abcd", Port_Range{1, 2}), "bc");
    EXPECT_EQ(String("a", none, "b", none, none, none, none, none, "c"), "abc");
    EXPECT_EQ(Port::StringBase<wchar_t>(L"wide"), L"wide"sv);
}

TEST(PortString, CopiesShareTheTextUntilOneChanges) {
    const String original = "shared text";
    const std::vector<void (*)(String&)> changes = {
        [](String& s) { s += '!'; },         [](String& s) { s = "other"; },
        [](String& s) { s.MakeUpper(); },    [](String& s) { s.Remove(0); },
        [](String& s) { s.Truncate(3); },    [](String& s) { s.ReplaceChars('t', 'T'); },
        [](String& s) { s.Insert(2, 'x'); }, [](String& s) { *s.LockBuffer(1) = 'S'; },
    };
    for (const auto& change : changes) {
        String copy = original;
        EXPECT_EQ(copy.c_str(), original.c_str());
        change(copy);
        EXPECT_NE(copy, "shared text") << "change " << &change - changes.data();
        EXPECT_EQ(original, "shared text") << "change " << &change - changes.data();
    }
}

TEST(PortString, StaysSharedWhenNothingChanges) {
    const String original = "text";
    String copy = original;
    copy.Trim(" ").Replace("x y", "").Append("").Remove(9);
    copy.Truncate(4);
    copy.ReplaceChars('-', '+');
    EXPECT_EQ(copy.c_str(), original.c_str());
}

TEST(PortString, IsEditedInPlace) {
    static constexpr Port_Range kMiddle{3, 6}, kEnd{7, 99};
    const String text = "one two one";
    const auto edited = [&](auto edit) {
        String copy = text;
        edit(copy);
        return copy;
    };
    const struct {
        String result;
        const char* expected;
    } cases[] = {
        {edited([](String& s) { s.Append("xyz", 2).Append('-', 3); }), "one two onexy---"},
        {edited([](String& s) { s.Insert(3, String(" and")).Insert(0, '>', 2); }), ">>one and two one"},
        {edited([](String& s) { s.Insert(99, "!"); }), "one two one!"},
        {edited([](String& s) { s.Remove(kMiddle); }), "one one"},
        {edited([](String& s) { s.Remove(kEnd).Remove(99); }), "one two"},
        {edited([](String& s) { s.Remove(Port_Range()); }), "one two one"},
        {edited([](String& s) { s.Replace("one", "three"); }), "three two three"},
        {edited([](String& s) { s.Replace("one", "", 1); }), "one two "},
        {edited([](String& s) { s.Replace("ONE", "1", String::IgnoreCase); }), "1 two 1"},
        {edited([](String& s) { s.Replace("", "x"); }), "one two one"},
        {edited([](String& s) { s = 'c'; }), "c"},
        {edited([](String& s) { (s = "").MakeUpper(); }), ""},
    };
    for (const auto& [result, expected] : cases) EXPECT_EQ(result, expected);
}

TEST(PortString, TakesPiecesOfItself) {
    String text = "abc";
    text.Append(text).Insert(1, text.c_str() + 4);
    EXPECT_EQ(text, "abcbcabc");
    text.Replace("a", text.c_str() + 6);
    EXPECT_EQ(text, "bcbcbcbcbc");
    text = text.c_str() + 7;
    text.Format("%s%s", text.c_str(), text.c_str());
    EXPECT_EQ(text, "cbccbc");
}

TEST(PortString, IsTrimmed) {
    const struct {
        const char* text;
        String::TrimType type;
        const char* expected;
    } cases[] = {
        {" \ta b ", String::Leading, "a b "},
        {" \ta b ", String::Trailing, " \ta b"},
        {" \ta b ", String::Both, "a b"},
        {" \t ", String::Leading, ""},
        {" \t ", String::Trailing, " \t "},
        {" \t ", String::Both, ""},
        {"", String::Both, ""},
    };
    for (const auto& [text, type, expected] : cases) EXPECT_EQ(String(text).Trim(" \t", type), expected);
}

TEST(PortString, FindsCharactersAndTexts) {
    const String text = "a.b.C.b";
    EXPECT_EQ(text.GetIndexOfFirstChar('.'), 1u);
    EXPECT_EQ(text.GetIndexOfFirstChar('.', 2), 3u);
    EXPECT_EQ(text.GetIndexOfFirstChar(Port_Range{2, 4}, '.'), 3u);
    EXPECT_EQ(text.GetIndexOfFirstChar(Port_Range{2, 4}, 'a'), String::npos);
    EXPECT_EQ(text.GetIndexOfFirstChar(Port_Range{2, 4}, 'b', 3), String::npos);
    EXPECT_EQ(text.GetIndexOfLastChar('b'), 6u);
    EXPECT_EQ(text.GetIndexOfLastChar('x'), String::npos);
    EXPECT_EQ(text.GetIndexOfString("c."), String::npos);
    EXPECT_EQ(text.GetIndexOfString("c.", String::IgnoreCase), 4u);
    EXPECT_EQ(text.GetIndexOfString(Port_Range{3, 6}, ".b"), 5u);
    EXPECT_EQ(text.GetIndexOfString(Port_Range{3, 5}, ".b"), String::npos);
    EXPECT_EQ(text.GetCharCount('.'), 3u);
}

TEST(PortString, WalksOverTokens) {
    const String text = ";;first;second;;;";
    std::vector<String> tokens;
    Port_Range range;
    while (text.NextTokenRange(range, ";")) tokens.push_back(text.Extract(range));
    EXPECT_EQ(tokens, (std::vector<String>{"first", "second"}));
    EXPECT_EQ(range, Port_Range());
    EXPECT_EQ(text.Extract({0, String::npos}), text);
}

TEST(PortString, SortsAsAsked) {
    // Each list is in order for its kind of comparison.
    const struct {
        String::CompareType type;
        std::vector<String> inOrder;
    } cases[] = {
        {String::Exact, {"", "B", "a", "a10", "a9", "ab", "\xE4"}},
        {String::IgnoreCase, {"a", "A10", "a9", "AB", "b"}},
        {String::Natural,
         {"", "B2", "a", "a7", "a07", "a9", "a10", "a10b", "a99999999999999999999",
          "a100000000000000000000"}},
        {String::NaturalIgnoreCase, {"a2b", "A2C", "a10"}},
    };
    for (const auto& [type, texts] : cases) {
        for (std::size_t i = 0; i < texts.size(); ++i) {
            for (std::size_t k = 0; k < texts.size(); ++k) {
                EXPECT_EQ(texts[i].Compare(texts[k], type), (i > k) - (i < k))
                    << texts[i] << " and " << texts[k];
            }
        }
    }
    EXPECT_EQ(String("Case").Compare("cASE", String::IgnoreCase), 0);
}

TEST(PortString, IsAKeyLikeStringView) {
    const std::map<String, int, std::less<>> ordered = {{"b", 2}, {"ab", 1}, {"a", 0}};
    EXPECT_EQ(ordered.begin()->first, "a");
    EXPECT_EQ(ordered.find("ab"sv)->second, 1);
    const std::unordered_set<String> hashed = {"x", "a\0b"s};
    EXPECT_TRUE(hashed.contains("a\0b"s));
    EXPECT_FALSE(hashed.contains("a"));
    EXPECT_TRUE("a"s < String("b") && String("b") > "a" && "b" == String("b"));
}

TEST(PortString, FormatsTextsOfAnyLength) {
    const std::string longText(100'000, 'x');
    EXPECT_EQ(String::doFormat("%s%lU", longText.c_str(), ~std::uint64_t{0}),
              longText + "18446744073709551615");
    EXPECT_EQ(String::doFormat("%s has no %s", String("a")), "a has no %s");
}

TEST(PortString, LendsItsBuffer) {
    String text = "ab";
    char* buffer = text.LockBuffer(1000);
    EXPECT_STREQ(buffer, "ab");
    std::fill_n(buffer, 1000, 'z');
    text.UnlockBuffer(1000);
    EXPECT_EQ(text, std::string(1000, 'z'));
    text.LockBuffer(3);
    text.UnlockBuffer();
    EXPECT_EQ(text.size(), 1000u);
}

TEST(PortString, ReadsLinesToTheEndOfAStream) {
    const std::string path = testing::TempDir() + "lines." + std::to_string(getpid());
    std::ofstream(path) << "first\n\nlast";
    std::vector<String> lines;
    String line;
    for (Port::Stream file(path.c_str(), Port::Stream::Read); line.ReadLine(file);) lines.push_back(line);
    EXPECT_EQ(lines, (std::vector<String>{"first", "", "last"}));
    std::filesystem::remove(path);
}

TEST(PortString, ChecksumCoversZeros) {
    EXPECT_EQ(String("123456789").CRC32(), 0xCBF43926u);
    EXPECT_NE(String("a\0b"s).CRC32(), String("a\0c"s).CRC32());
}

TEST(PortString, CopiesAreIndependentAcrossThreads) {
    const String original = "used by all threads";
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([&original] {
            for (int round = 0; round < 10'000; ++round) {
                String copy = original;
                const String second = copy;
                copy += 'x';
                ASSERT_EQ(second, original);
            }
        });
    }
    for (auto& thread : threads) thread.join();
    EXPECT_EQ(original, "used by all threads");
}

}  // namespace
