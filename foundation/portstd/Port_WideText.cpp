#include "foundation/portstd/Port_WideText.h"

#include <algorithm>
#include <cstring>
#include <cwchar>
#include <vector>

#include "foundation/portstd/detail/Utf8.h"

namespace Port {
namespace {

template <class Char>
Char* newText(std::basic_string_view<Char> text) {
    Char* copy = new Char[text.size() + 1];
    std::copy(text.begin(), text.end(), copy);
    copy[text.size()] = 0;
    return copy;
}

}  // namespace

std::wstring toWide(std::string_view text) {
    std::wstring wide;
    wide.reserve(text.size());
    const char* next = text.data();
    const char* end = next + text.size();
    while (next != end) wide += detail::takeCharacter(next, end);
    return wide;
}

std::string toUtf8(std::wstring_view text) {
    std::string bytes;
    bytes.reserve(text.size());
    for (const wchar_t character : text) {
        char encoded[4];
        bytes.append(encoded, detail::putCharacter(character, encoded));
    }
    return bytes;
}

wchar_t* mbstowcs(const char* text) { return text ? newText<wchar_t>(toWide(text)) : nullptr; }

char* wcstombs(const wchar_t* text) { return text ? newText<char>(toUtf8(text)) : nullptr; }

wchar_t* strtowcs(const char* text) {
    if (!text) return nullptr;
    const std::size_t size = std::strlen(text) + 1;
    wchar_t* wide = new wchar_t[size];
    std::transform(text, text + size, wide, [](char c) { return static_cast<unsigned char>(c); });
    return wide;
}

wchar_t* wcsdup(const wchar_t* text) { return text ? newText<wchar_t>(text) : nullptr; }

namespace {

std::vector<std::wstring> wrapped(std::wstring_view rest, std::size_t width) {
    std::vector<std::wstring> lines;
    do {
        const std::size_t feed = std::min(rest.find(L'\n'), rest.size());
        if (width == 0 || feed <= width) {
            lines.emplace_back(rest.substr(0, feed + 1));
            rest.remove_prefix(lines.back().size());
            continue;
        }
        const std::size_t blank = rest.rfind(L' ', width);
        const bool atBlank = blank != rest.npos && blank > 0;
        lines.emplace_back(rest.substr(0, atBlank ? blank : width)) += L'\n';
        rest.remove_prefix(atBlank ? blank + 1 : width);
    } while (!rest.empty());
    return lines;
}

}  // namespace

wchar_t** wcswrap(const wchar_t* text, int width, int* count) {
    const std::vector<std::wstring> lines = wrapped(text ? text : L"", std::max(width, 0));
    wchar_t** result = new wchar_t*[lines.size()];
    std::transform(lines.begin(), lines.end(), result,
                   [](const std::wstring& line) { return newText<wchar_t>(line); });
    *count = static_cast<int>(lines.size());
    return result;
}

void wcsdel(wchar_t** lines, int count) {
    if (!lines) return;
    for (int i = 0; i < count; ++i) delete[] lines[i];
    delete[] lines;
}

}  // namespace Port
