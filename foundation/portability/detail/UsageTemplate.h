#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

// A usage template, taken apart: what the command line of a program may hold.
namespace Port {

struct UsagePart;
using UsageParts = std::vector<UsagePart>;

// "a|b|c"
std::string joined(const std::vector<std::string>& words);

// <name>: a word that the user chooses.
struct UsageVariable {
    struct Range {
        std::int32_t minimum;
        std::int32_t maximum;
    };

    std::string name;
    bool hidden = false;                       // accepted, but not shown to the user
    std::optional<Range> range = {};           // the word is a number, from the minimum to the maximum
    std::vector<std::string> extensions = {};  // a file with one of these; a name without any gets the first
    std::string defaultExtension = {};         // for a name that doesn't hold its first character
};

// a|b|c: one of these words.
struct UsageKeywords {
    struct Word {
        std::string text;
        bool hidden;
    };
    std::vector<Word> words;

    std::string joined(bool withHidden) const;
};

// [...]
struct UsageOption {
    UsageParts parts;
};

// {...}
struct UsageRepeat {
    UsageParts parts;
};

// [-name ...] or {-name ...}: a switch and what follows it.
struct UsageSwitch {
    std::vector<std::string> names;  // with their sign
    bool hidden = false;
    bool repeatable = false;
    bool nested = false;  // belongs to another switch, or stands in a further bracket
    UsageParts arguments;
};

struct UsagePart : std::variant<UsageVariable, UsageKeywords, UsageOption, UsageRepeat, UsageSwitch> {
    using variant::variant;

    template <class Type>
    const Type* as() const {
        return std::get_if<Type>(this);
    }
    auto visit(auto&& visitor) const { return std::visit(visitor, static_cast<const variant&>(*this)); }
};

// One form of the whole command line. Its switches may stand anywhere between the other words.
struct UsageForm {
    std::vector<UsageSwitch> switches;
    UsageParts arguments;
};

struct UsageFault {
    std::string message;
    std::size_t position;  // up to where the template was read
};

}  // namespace Port

struct UT_OPCODEINFO {
    std::string command = "cmd";
    std::vector<Port::UsageForm> forms;  // none when the template has faults
};

namespace Port {

UT_OPCODEINFO parseUsageTemplate(std::string_view text, std::vector<UsageFault>& faults);

}  // namespace Port
