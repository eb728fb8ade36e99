#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace Port {

// A piece of a usage template: one of the characters ()<>[]|:{},& or one of these kinds.
struct UsageToken {
    static constexpr char End = 0;
    static constexpr char Word = 'w';
    static constexpr char Number = 'n';
    static constexpr char Switch = '-';        // "-" or "+"; the switch's name, with its sign, comes next
    static constexpr char HiddenSwitch = '=';  // the same with two signs

    char kind = End;
    std::string text = {};  // of a word or number
    std::int32_t value = 0;

    bool isSwitch() const { return kind == Switch || kind == HiddenSwitch; }
    bool isWord() const { return kind == Word || kind == Number; }
};

class UsageScanner {
public:
    explicit UsageScanner(std::string_view text) : text_(text) {}

    UsageToken next();

    // Where the last character stands that was read.
    std::size_t position() const { return at_ == 0 ? 0 : at_ - 1; }

private:
    UsageToken readSign();
    std::string_view wordAt(std::size_t start) const;

    std::string_view text_;
    std::size_t at_ = 0;
    std::string sign_;  // of the switch whose name comes next
};

}  // namespace Port
