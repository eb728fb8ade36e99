#pragma once

#include <cstdint>
#include <memory>

#include "foundation/portability/text/Port_Range.h"
#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

// A regular expression in Perl's syntax. One object may serve several threads.
class DORVEL_API Port_Regexp {
public:
    explicit Port_Regexp(const Port::StringBase<char>& expression);
    ~Port_Regexp();
    Port_Regexp(Port_Regexp&&) noexcept;
    Port_Regexp& operator=(Port_Regexp&&) noexcept;

    // The answer is 0 when the expression is valid. One that isn't matches nothing.
    int GetStatus() const;

    // The first match that begins at or after `start`. The answer is an empty range when there is none, when
    // the match has no characters, or when the expression is of the kind that takes for ever on this text.
    Port_Range GetRangeOfMatch(Port::StringArgument<char> text, std::uint32_t start = 0) const;
    // Whether the expression matches the text as a whole.
    bool Covers(Port::StringArgument<char> text) const;

private:
    struct Compiled;
    std::unique_ptr<const Compiled> compiled_;
};
