#pragma once

#include <cstddef>
#include <string_view>

enum class TokenKind {
    End,
    Identifier,   // keywords are identifiers, too: the grammar knows where it expects one
    Hexadecimal,  // also names such as "A1"
    Bits,         // "0110", which may mean the number 110
    MaskedBits,   // "01XX", or a name such as "X"
    Decimal,
    Real,          // "1.5"
    ExponentReal,  // "1.5E3"
    Variable,      // "$ADDR"
    String,        // its text is what stands between the quotes
    Symbol,
    Illegal,
};

struct Token {
    TokenKind kind = TokenKind::End;
    std::string_view text;  // a piece of the scanned text; at the end an empty one
};

// Which texts are scanned: the attributes of in-system configuration have operators and variables.
enum class BsdlSymbols { Plain, Isc };

// Splits BSDL text in upper case into tokens, which are as long as possible. The word ATTRIBUTE is no token:
// each attribute begins with its name.
class BsdlScanner {
public:
    explicit BsdlScanner(std::string_view text, BsdlSymbols symbols = BsdlSymbols::Plain)
        : rest_(text), symbols_(symbols) {}

    Token next();

private:
    // Nothing but blanks, line ends and comments up to the next token.
    void skipBlanks();
    Token word();
    Token number();
    Token string();
    Token symbol();
    // Takes the next characters as a token.
    Token token(TokenKind kind, std::size_t length);

    std::string_view rest_;
    BsdlSymbols symbols_;
};
