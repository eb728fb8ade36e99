/*
 * Holds one catalogue entry and sorts its additional lines by their prefix into two forms.
 */
#include "foundation/portability/messages/Port_Message.h"

#include <string_view>

Port_Message::Port_Message(int number, const char* alias, const wchar_t* text)
    : number_(number), alias_(alias), text_(text) {}

void Port_Message::addMsgSubClass(const wchar_t* line) {
    const std::wstring_view text(line);
    // Just the first letters count, and they stay in the stored line: "HTML x" is kept as "HTML
    // x".
    if (text.starts_with(L"HTML")) html_ = text;
    if (text.starts_with(L"XML")) xml_ = text;
}

const wchar_t* Port_Message::getMsgSubClass(const char* name) const {
    const std::string_view wanted(name);
    const std::wstring* const line = wanted == "HTML" ? &html_ : wanted == "XML" ? &xml_ : nullptr;
    return line && !line->empty() ? line->c_str() : nullptr;
}
