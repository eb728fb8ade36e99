#include "personality/detail/PartPattern.h"

#include <string_view>

#include "foundation/portability/text/Port_Regexp.h"

std::string PartPattern::expressionOf(const std::string& pattern) {
    std::string_view rest = pattern;
    if (rest.starts_with('#')) return pattern.substr(1);
    std::string expression = "^d?";
    if (rest.starts_with('d')) rest.remove_prefix(1);
    if (rest.starts_with('q')) {
        expression += "q?";
        rest.remove_prefix(1);
    }
    for (std::size_t i = 0; i < rest.size(); ++i) {
        if (rest[i] != '_') {
            expression += rest[i];
        } else if (!rest.substr(i + 1).starts_with('_')) {
            expression += "[0-9]+";
        }
    }
    return expression;
}

Port_Range PartPattern::deviceIn(const std::string& name, const std::string& pattern) {
    if (pattern.empty() || name.size() > kLongestName) return {};
    return Port_Regexp(expressionOf(pattern)).GetRangeOfMatch(name);
}

Port_Range PartPattern::speedIn(const std::string& rest, const std::string& format) {
    const std::string speed = '-' + (format.empty() ? "[0-9]+[iq]?" : format);
    const auto find = [&](const std::string& expression) {
        return Port_Regexp(expression).GetRangeOfMatch(rest);
    };
    Port_Range range = find(speed + '$');
    if (!range.IsEmpty()) return range;
    range = find(speed + '-');
    if (range.IsEmpty()) return find(speed);
    --range.end;
    return range;
}
