/*
 * Runs tables of formats, catalogue texts and arguments through messageText() and subClassText()
 * and compares the whole results. The messages are made by hand, so no catalogue file is needed.
 */
#include "components/msgdispatch/catalogue/MessageText.h"

#include <gtest/gtest.h>

namespace {

using Values = std::initializer_list<Port::FormatArgument>;

TEST(MessageText, PutsTheArgumentsIntoTheWordsOfTheCatalogue) {
    // A result cut off at a smaller buffer size would differ from this.
    const std::string longText(5000, 'x');
    const struct {
        const char* format;
        const wchar_t* translation;
        // In "%5.*f%d" the 1 goes to the star and gets no place of its own, so 2.5 is !%1! and 7
        // is !%2!.
        Values values;
        std::wstring text;
    } cases[] = {
        {"%s:%d", L"Zeile !%2! von !%1!.", {"a.txt", 12}, L"Zeile 12 von a.txt."},
        {"%5.*f%d", L"!%2!", {1, 2.5, 7}, L"7"},
        {"%C%d", L"!%2!!%1!", {'a', 7}, L"7a"},
        {"%z", L"!%1!", {L"\x20AC"}, L"\x20AC"},
        {"%s", L"!%1!", {longText}, std::wstring(5000, L'x')},
        {"%d%d%d%d%d%d%d%d%d%d%d%d", L"!%12!", {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12}, L"12"},
        {"", L"100!%%! done", {}, L"100% done"},
        {"%d", L"no markers", {7}, L"no markers"},
        {"%d", L"!%0! !%2!", {7}, L"Invalid message argument Invalid message argument"},
        // What is no marker, or has nothing to stand for, stays.
        {"%d", L"!%N! 5!% of !%1!", {7}, L"!%N! 5!% of 7"},
        {"%d", L"!%1!!%1", {7}, L"7!%1"},
        {"%d", L"!%", {7}, L"!%"},
    };
    for (const auto& [format, translation, values, text] : cases) {
        const Port_Message message(1, format, translation);
        EXPECT_EQ(messageText(format, &message, values), text);
    }
    // Without a message the format itself is printed; %q and the lone % at the end stay as they
    // are.
    EXPECT_EQ(messageText("%s %z %q 5%", nullptr, Values{"\xE4", L"\x20AC"}), L"\xE4 \x20AC %q 5%");
}

TEST(MessageText, HasFormsForOtherUses) {
    const struct {
        const wchar_t* text;
        const wchar_t* line;
        // An empty form isn't the same as none. The unclosed quote in the fifth row uses up the
        // line and leaves an empty text, while "XML" without '=' or '(' gives nothing.
        std::optional<std::wstring> form;
    } cases[] = {
        {L"a<b !%1!", L"XML=<m n=\"!%N!\">!%Q!</m>", L"<m n=\"42\">a&lt;b x&amp;</m>"},
        {L"a<b !%1!", L"XML=!%M!", L"a<b x&amp;"},
        {L"", L"XML(,\"[!%T!]\")=!%2! !%1!", L"[WARNING] x&amp;"},
        {L"!%1! !%2!", L"XML(\"\\\"\\t\",)!%M!", L"\"\t y"},
        {L"", L"XML(\"open", L""},
        {L"", L"XML", {}},
        {L"", L"HTML=x", {}},
    };
    for (const auto& [text, line, form] : cases) {
        Port_Message message(42, "%s%s", text);
        message.addMsgSubClass(line);
        // XML is asked for, so the row that has only an HTML line yields nothing.
        EXPECT_EQ(subClassText("XML", Port::MsgType::Warning, message, Values{"x&", "y"}), form);
    }
}

}  // namespace
