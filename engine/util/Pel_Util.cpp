#include "engine/util/Pel_Util.h"

#include <algorithm>

#include "engine/util/Pel_StrTok.h"
#include "foundation/portstd/Letters.h"
#include "foundation/portstd/Port_WideText.h"

namespace PelRT {

std::int32_t Pel_Util::stricmp(std::string_view a, std::string_view b) {
    const auto [inA, inB] = std::mismatch(a.begin(), a.end(), b.begin(), b.end(),
                                          [](char x, char y) { return Port::lower(x) == Port::lower(y); });
    const auto code = [](auto at, auto end) {
        return at == end ? -1 : static_cast<unsigned char>(Port::lower(*at));
    };
    return code(inA, a.end()) - code(inB, b.end());
}

std::int32_t Pel_Util::strnicmp(std::string_view a, std::string_view b, std::size_t count) {
    return stricmp(a.substr(0, count), b.substr(0, count));
}

std::string Pel_Util::findKey(const std::vector<std::string>& entries, std::string_view key) {
    for (const std::string& entry : entries) {
        const std::size_t equals = entry.find('=');
        if (equals != std::string::npos && stricmp(std::string_view(entry).substr(0, equals), key) == 0) {
            return entry.substr(equals + 1);
        }
    }
    return {};
}

std::string Pel_Util::findKey(std::uint32_t count, const char* const* entries, std::string_view key) {
    return findKey(std::vector<std::string>(entries, entries + count), key);
}

std::string Pel_Util::trimWhitespace(std::string_view text) {
    const std::size_t first = text.find_first_not_of(Pel_StrTok::WHITE_SPACE);
    if (first == std::string_view::npos) return {};
    return std::string(text.substr(first, text.find_last_not_of(Pel_StrTok::WHITE_SPACE) - first + 1));
}

std::string& Pel_Util::stripEndingCR(std::string& text) {
    if (text.ends_with('\r')) text.pop_back();
    return text;
}

std::string& Pel_Util::unQuote(std::string& text) {
    if (text.size() >= 2 && text.front() == '"' && text.back() == '"') text = text.substr(1, text.size() - 2);
    return text;
}

std::string Pel_Util::getLocalizedPortMsg(const wchar_t* text) {
    return text ? Port::toUtf8(text) : std::string();
}

void Pel_Util::unQuote(std::vector<std::string>& texts) {
    for (std::string& text : texts) unQuote(text);
}

}  // namespace PelRT
