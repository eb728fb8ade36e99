#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace netlist {

// Where the reading of a filter file stands.
struct FilterProgress {
    int line = 1;
    int errors = 0;

    // Tells the user; too many end the process.
    void complain(const char* what);
};

struct FilterToken {
    enum Kind { End, Text, Equals, Comma, Open, Close, Include, Scale };
    Kind kind = End;
    std::string text = {};
};

// Cuts the text of a filter file into tokens.
class FilterScanner {
public:
    FilterScanner(std::string_view text, FilterProgress& progress) : rest_(text), progress_(progress) {}

    FilterToken next();

private:
    // Nothing for what is skipped.
    std::optional<FilterToken> scan();
    std::optional<FilterToken> scanQuoted();
    std::string_view take(std::size_t count);
    void refuseIfEndless(std::size_t length);
    FilterToken textToken(std::string_view text, std::size_t longest);
    std::nullopt_t echoCharacter();

    std::string_view rest_;
    FilterProgress& progress_;
    bool atLineStart_ = true;
};

}  // namespace netlist
