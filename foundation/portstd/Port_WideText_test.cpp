#include "foundation/portstd/Port_WideText.h"

#include <gmock/gmock.h>

#include <memory>
#include <vector>

namespace Port {
namespace {

TEST(WideText, TakesUtf8AndEveryOtherByteAsItself) {
    const struct {
        std::string_view bytes;
        std::wstring_view wide;
    } cases[] = {
        {"a\u00E9\u20AC\U0001F600", L"a\u00E9\u20AC\U0001F600"},
        {"\uD7FF\uE000\U0010FFFF", L"\uD7FF\uE000\U0010FFFF"},
        {"\x80\xBFz", L"\x80\xBFz"},                                // nothing to continue
        {"\xE2\x82", L"\u00E2\x82"},                                // cut short
        {"\xE2(\xAC", L"\u00E2(\u00AC"},                            // broken by another character
        {"\xC0\xAF\xE0\x80\xAF", L"\u00C0\u00AF\u00E0\x80\u00AF"},  // longer than needed
        {"\xED\xA0\x80", L"\u00ED\u00A0\x80"},                      // half of a pair
        {"\xF4\x90\x80\x80\xFF", L"\u00F4\x90\x80\x80\u00FF"},      // beyond the last character
        {{"\0x", 2}, {L"\0x", 2}},
    };
    for (const auto& [bytes, wide] : cases) EXPECT_EQ(toWide(bytes), wide) << testing::PrintToString(bytes);
}

TEST(WideText, BecomesUtf8WithAQuestionMarkForWhatIsNoCharacter) {
    EXPECT_EQ(toUtf8(L"a\u00E9\u20AC\U0010FFFF"), "a\u00E9\u20AC\U0010FFFF");
    EXPECT_EQ(toUtf8(std::wstring{0xD800, 0x110000, -1, 'x'}), "???x");
}

TEST(WideText, IsHandedOutAsNewArrays) {
    const std::unique_ptr<wchar_t[]> wide(mbstowcs("\u20AC")), bytes(strtowcs("\u20AC")),
        copy(wcsdup(wide.get()));
    const std::unique_ptr<char[]> back(wcstombs(copy.get()));
    EXPECT_STREQ(wide.get(), L"\u20AC");
    EXPECT_STREQ(bytes.get(), L"\u00E2\x82\u00AC");
    EXPECT_STREQ(back.get(), "\u20AC");
    EXPECT_EQ(mbstowcs(nullptr), nullptr);
    EXPECT_EQ(wcstombs(nullptr), nullptr);
}

std::vector<std::wstring> wrap(const wchar_t* text, int width) {
    int count = 0;
    wchar_t** lines = wcswrap(text, width, &count);
    std::vector<std::wstring> result(lines, lines + count);
    wcsdel(lines, count);
    return result;
}

TEST(Wrapping, BreaksAtBlanksAndKeepsLineFeeds) {
    using testing::ElementsAre;
    EXPECT_THAT(wrap(L"one two three\nfour", 7), ElementsAre(L"one two\n", L"three\n", L"four"));
    EXPECT_THAT(wrap(L"unbreakable\n\n", 5), ElementsAre(L"unbre\n", L"akabl\n", L"e\n", L"\n"));
    EXPECT_THAT(wrap(L" leading", 4), ElementsAre(L" lea\n", L"ding"));
    EXPECT_THAT(wrap(L"as long as it is\n", 0), ElementsAre(L"as long as it is\n"));
    EXPECT_THAT(wrap(L"", 5), ElementsAre(L""));
}

}  // namespace
}  // namespace Port
