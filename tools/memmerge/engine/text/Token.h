#pragma once

#include <algorithm>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "platform/bytes/Letters.h"
#include "tools/memmerge/engine/messages/Place.h"

namespace memmerge {

constexpr bool isLetter(char c) { return platform::lower(c) >= 'a' && platform::lower(c) <= 'z'; }
constexpr bool isWordCharacter(char c) { return isLetter(c) || platform::isDigit(c) || c == '_'; }

enum class TokenType : std::uint8_t {
    End,
    LineEnd,
    Whitespace,
    Comment,
    Integer,
    Real,
    Identifier,
    Keyword,     // of the language that is being read
    Predefined,  // defined, true, false, __FILE__ and its kin
    Directive,
    Sign,  // operators and punctuation
    String,
    CharacterConstant,
    OpenString,  // a quote that isn't closed on its line
    Character,   // any other, or an escaped one
};

struct Token {
    TokenType type = TokenType::End;
    std::string text;                 // of a string without its quotes
    std::string_view directive;       // its word without the mark: "define"
    double value = 0;                 // of a number
    bool followsHiddenBlank = false;  // macro bodies deliver no blanks, but their words stay apart
    Place place;

    // The sign or keyword with this text. "\n" stands for the end of the line, and of the text too.
    bool is(std::string_view word) const {
        if (endsLine()) return word == "\n";
        return (type == TokenType::Sign || type == TokenType::Keyword) && text == word;
    }
    bool isOneOf(std::initializer_list<std::string_view> words) const {
        return std::ranges::any_of(words, [this](std::string_view word) { return is(word); });
    }
    bool isDirective(std::string_view word) const {
        return type == TokenType::Directive && directive == word;
    }
    bool isEnd() const { return type == TokenType::End; }
    bool endsLine() const { return type == TokenType::LineEnd || isEnd(); }
    bool isBlank() const { return type == TokenType::Whitespace || type == TokenType::LineEnd; }
    bool isNumber() const { return type == TokenType::Integer || type == TokenType::Real; }
    bool isOption() const { return type == TokenType::Keyword && text.starts_with('-'); }
    // An identifier, or a keyword that is spelled like one.
    bool isWord() const {
        return type == TokenType::Identifier || (type == TokenType::Keyword && !isOption());
    }

    // How messages name it.
    const char* shown() const { return isEnd() ? "EOF" : text.c_str(); }
};

// The words of a language, in exactly their case.
struct KeywordTable {
    std::unordered_set<std::string> names;
    // These begin with a sign and needn't end where a name would: the first one that the text begins with
    // counts.
    std::vector<std::string_view> options = {};
};

// How text is read; bits.
enum Mode : std::uint32_t {
    kRawQuotes = 1 << 0,   // quotes are signs
    kRawEscapes = 1 << 1,  // backslashes stay as they are written
    kBlanks = 1 << 2,      // whitespace is delivered
    kLineEnds = 1 << 3,    // line ends are
    kCondition = 1 << 4,   // "defined" is evaluated
    kNoMacros = 1 << 5,    // but in inline text they are expanded
    kNoDirectives = 1 << 6,
    kNoJoining = 1 << 7,      // strings that follow each other stay apart
    kPathSymbols = 1 << 8,    // slashes and stars stand for themselves and begin no comment
    kRootMark = 1 << 9,       // "*/" is a sign
    kDefinition = 1 << 10,    // "##" is the pasting mark and begins no comment
    kLiteralTruth = 1 << 11,  // true and false are not replaced by numbers
    kPlainNames = 1 << 12,    // none at all: "defined #{ A }" asks for A itself
};

// The number without its fraction; the most negative one when it has no such value.
inline std::int64_t truncated(double value) {
    constexpr double kBeyond = 0x1p63;
    return value >= -kBeyond && value < kBeyond ? static_cast<std::int64_t>(value) : INT64_MIN;
}

}  // namespace memmerge
