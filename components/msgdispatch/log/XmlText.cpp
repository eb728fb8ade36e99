#include "components/msgdispatch/log/XmlText.h"

#include <algorithm>

namespace {

bool isForbidden(wchar_t c) {
    const bool isAllowed = (c >= 0x20 && c < 0xD800) || (c >= 0xE000 && c < 0xFFFE) ||
                           (c >= 0x10000 && c < 0x110000) || c == L'\t' || c == L'\n' || c == L'\r';
    return !isAllowed;
}

// Null for a character that stands for itself. A reader takes white space in an attribute for blanks, and
// a carriage return everywhere for a line feed, unless they are written as numbers.
const wchar_t* escapeFor(wchar_t c, bool inAttribute) {
    switch (c) {
        case L'<':
            return L"&lt;";
        case L'>':
            return L"&gt;";
        case L'&':
            return L"&amp;";
        case L'"':
            return L"&quot;";
        case L'\'':
            return L"&apos;";
        case L'\r':
            return L"&#13;";
        case L'\n':
            return inAttribute ? L"&#10;" : nullptr;
        case L'\t':
            return inAttribute ? L"&#9;" : nullptr;
        default:
            return nullptr;
    }
}

std::wstring escaped(const std::wstring& text, bool inAttribute) {
    std::wstring result;
    result.reserve(text.size());
    for (const wchar_t c : text) {
        const wchar_t* const escape = escapeFor(c, inAttribute);
        escape ? result += escape : result += c;
    }
    return result;
}

}  // namespace

std::wstring xmlText(std::wstring_view text) {
    std::wstring result(text);
    std::ranges::replace_if(result, isForbidden, L'\xFFFD');
    return result;
}

std::wstring xmlEscaped(std::wstring_view text) { return escaped(xmlText(text), false); }
std::wstring xmlAttribute(std::wstring_view text) { return escaped(xmlText(text), true); }
