#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "tools/memmerge/engine/text/Token.h"

namespace memmerge {

// Takes one character or escape sequence off the front of the text. Nothing for a backslash before a line
// end, which only continues the line.
std::optional<char> decodeEscape(std::string_view& text);

// Cuts one text into raw tokens. Lines end with LF, CR or both in either order.
class Scanner {
public:
    struct Rules {
        std::uint32_t modes = 0;
        unsigned radix = 0;  // of numbers without a prefix; 0 is decimal
        std::span<const KeywordTable* const> keywords = {};
        std::span<const std::string> parameters = {};  // names even where they could be numbers
    };

    explicit Scanner(std::shared_ptr<const Source> source);

    // Behind the text every token is End. A comment that doesn't end is a failure.
    void scan(Token& token, const Rules& rules);
    // What a backslash that has just been scanned escapes. Nothing for a line end.
    std::optional<char> takeEscaped();
    // The digits of the next token, if it is a number of this radix without sign, prefix or fraction, has at
    // most `longest` of them, and blanks stand round it. Otherwise nothing, and only blanks are passed.
    std::string_view takePlainNumber(unsigned radix, std::size_t longest);

    std::string_view rest() const { return text_.substr(place_.offset); }
    // Whether a directive begins here.
    bool isAtDirective() const;
    void skipBlanks();  // and line ends
    void skipRest() { take(rest().size()); }

    const Place& place() const { return place_; }
    void moveTo(const Place& place) { place_ = place; }

private:
    std::string_view take(std::size_t count);
    void passLineEnd();
    void make(Token& token, TokenType type, std::size_t length);
    bool scanNumber(Token& token, unsigned radix);
    void scanName(Token& token, const Rules& rules);
    bool scanMark(Token& token, const Rules& rules);
    void scanString(Token& token, const Rules& rules);
    bool scanComment(Token& token, const Rules& rules);
    void scanSign(Token& token, const Rules& rules);

    Place place_;
    std::string_view text_;
};

}  // namespace memmerge
