#include "utilities/staticreaders/detail/AcdFields.h"

#include <algorithm>
#include <limits>

namespace {

short toShort(std::ptrdiff_t count) {
    return static_cast<short>(std::min<std::ptrdiff_t>(count, std::numeric_limits<short>::max()));
}

std::string_view withoutSpaces(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    return text.substr(0, text.find_last_not_of(' ') + 1);
}

// The part of the text with this index; nothing when there are fewer.
std::string_view part(std::string_view text, char separator, short index) {
    if (separator == 0) return text;
    for (; index > 0; --index) {
        const std::size_t end = text.find(separator);
        if (end == text.npos) return {};
        text.remove_prefix(end + 1);
    }
    return text.substr(0, text.find(separator));
}

}  // namespace

std::string_view AcdFields::select(std::string_view text, char sep1, short index1, char sep2, short index2) {
    if (index1 < 0 || index2 < 0) return {};
    return withoutSpaces(part(part(text, sep1, index1), sep2, index2));
}

short AcdFields::count(std::string_view text, char separator) {
    text = withoutSpaces(text);
    return text.empty() ? short{0} : toShort(std::ranges::count(text, separator) + 1);
}

std::pair<short, short> AcdFields::maxIndex(std::string_view text, char sep1, char sep2) {
    if (text.empty() || sep1 == 0) return {0, 0};
    if (sep2 == 0) {
        const std::ptrdiff_t separators = std::ranges::count(text, sep1);
        return {separators == 0 ? short{0} : toShort(separators + 1), 0};
    }
    std::ptrdiff_t fields = 0;
    std::ptrdiff_t parts = 1;
    while (!text.empty()) {
        const std::string_view field = text.substr(0, text.find(sep1));
        if (!field.empty()) ++fields;
        parts = std::max(parts, std::ranges::count(field, sep2) + 1);
        text.remove_prefix(std::min(field.size() + 1, text.size()));
    }
    return {toShort(fields), toShort(parts)};
}
