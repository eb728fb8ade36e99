#pragma once

#include <string>

#include "platform/Export.h"

namespace PelRT {

// Splits a copy of a text at delimiter characters.
//
// With CSV_DELIM itself as delimiters every comma ends a field, so fields may be empty. With any other set a
// run of delimiters separates two tokens; more than one delimiter at the end of the text gives a last empty
// token.
class DORVEL_API Pel_StrTok {
public:
    static const char* const CSV_DELIM;
    // Newline, tab, blank, vertical tab, carriage return, backspace and form feed.
    static const char* const WHITE_SPACE;

    // `delimiters` must outlive the tokenizer. With `quoted` a token that begins with a double quote runs to
    // the closing one, and comes with both of them when `keepQuotes` is set.
    Pel_StrTok(const char* text, const char* delimiters, bool quoted, bool toLower, bool keepQuotes);
    Pel_StrTok(const Pel_StrTok&) = delete;
    Pel_StrTok& operator=(const Pel_StrTok&) = delete;

    // The next token, or null at the end. Tokens stay valid as long as the tokenizer.
    const char* getNext();

private:
    void endToken(std::size_t end);

    std::string text_;
    const char* delimiters_;
    bool quoted_;
    bool keepQuotes_;
    std::size_t position_ = 0;
    bool pendingEmptyToken_ = false;  // the text ended with a comma
};

}  // namespace PelRT
