#include "foundation/portability/text/Port_Regexp.h"

// What a search may remember: 256 MB in place of 4, which a repeated group uses up within 100 KB of text. The
// compiled templates of the system's library have the 4 MB built in.
#define BOOST_REGEX_MAX_BLOCKS 65536
#define BOOST_REGEX_NO_EXTERNAL_TEMPLATES
#include <boost/regex.hpp>
#include <stdexcept>

struct Port_Regexp::Compiled {
    boost::regex expression;
};

Port_Regexp::Port_Regexp(const Port::StringBase<char>& expression)
    : compiled_(new Compiled{boost::regex(expression.begin(), expression.end(),
                                          boost::regex::perl | boost::regex::no_except)}) {}
Port_Regexp::~Port_Regexp() = default;
Port_Regexp::Port_Regexp(Port_Regexp&&) noexcept = default;
Port_Regexp& Port_Regexp::operator=(Port_Regexp&&) noexcept = default;

int Port_Regexp::GetStatus() const { return compiled_->expression.status(); }

Port_Range Port_Regexp::GetRangeOfMatch(Port::StringArgument<char> text, std::uint32_t start) const {
    if (GetStatus() != 0 || start > text.size()) return {};
    const char* end = text.data() + text.size();
    const auto flags = start == 0 ? boost::match_default : boost::match_prev_avail;
    boost::cmatch match;
    try {
        if (!boost::regex_search(text.data() + start, end, match, compiled_->expression, flags)) return {};
    } catch (const std::runtime_error&) {  // the search would take for ever
        return {};
    }
    const auto first = static_cast<std::uint32_t>(match[0].first - text.data());
    const auto length = static_cast<std::uint32_t>(match.length(0));
    return length == 0 ? Port_Range{} : Port_Range{first, first + length - 1};
}

bool Port_Regexp::Covers(Port::StringArgument<char> text) const {
    try {
        return GetStatus() == 0 && boost::regex_match(text.begin(), text.end(), compiled_->expression);
    } catch (const std::runtime_error&) {  // as above
        return false;
    }
}
