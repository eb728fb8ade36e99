#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/Export.h"

namespace PelRT {

// ASCII letters only, whatever the locale.
constexpr char lowerCase(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; }

class DORVEL_API Pel_Util {
public:
    Pel_Util() = delete;

    // Comparisons without regard to case: negative, 0 or positive.
    static std::int32_t stricmp(std::string_view a, std::string_view b);
    static std::int32_t strnicmp(std::string_view a, std::string_view b, std::size_t count);

    // Value of the first "key=value" entry with that key, in any case; empty when there is none.
    static std::string findKey(const std::vector<std::string>& entries, std::string_view key);
    static std::string findKey(std::uint32_t count, const char* const* entries, std::string_view key);

    // White space is Pel_StrTok::WHITE_SPACE.
    static std::string trimWhitespace(std::string_view text);
    static std::string& stripEndingCR(std::string& text);
    // Removes one pair of double quotes around a text.
    static std::string& unQuote(std::string& text);
    static void unQuote(std::vector<std::string>& texts);
};

}  // namespace PelRT
