#include "tools/bitstream/detail/Texts.h"

#include "foundation/portability/process/UT_TIME.h"

namespace bitimage {

std::string inCapitals(std::string_view text) {
    std::string capitals(text);
    std::ranges::transform(capitals, capitals.begin(), platform::upper<char>);
    return capitals;
}

std::string_view trimmed(std::string_view text) {
    const std::size_t first = text.find_first_not_of(kBlanks);
    if (first == text.npos) return text.substr(text.size());
    return text.substr(first, text.find_last_not_of(kBlanks) + 1 - first);
}

std::string localTime(const char* format, std::int64_t seconds) {
    UT_TIME::Tm calendar{};
    Port::StringBase<char> text;
    if (UT_TIME::LocalTime_r(&seconds, &calendar)) UT_TIME::StrFTime(&text, format, &calendar);
    return text.c_str();
}

std::string dateTextOf(std::int64_t seconds) {
    Port::StringBase<char> text;
    UT_TIME::CTime(&seconds, &text);
    return text.c_str();
}

}  // namespace bitimage
