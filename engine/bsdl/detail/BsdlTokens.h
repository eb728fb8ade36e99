#pragma once

#include <concepts>
#include <limits>
#include <span>
#include <string>
#include <string_view>

#include "engine/bsdl/detail/BsdlScanner.h"

// Thrown when a text isn't what the grammar asks for.
struct UnexpectedToken {
    Token found;
    std::string expected;
};

// The tokens of a text, asked for by what has to come next. Everything but peek(), is() and accept() throws
// UnexpectedToken when something else comes; what it answers it has taken.
class BsdlTokens {
public:
    // A signal or TAP with a higher number is taken for an error.
    static constexpr int kHighestNumber = 1'000'000;

    explicit BsdlTokens(std::string_view text, BsdlSymbols symbols = BsdlSymbols::Plain)
        : scanner_(text, symbols), next_(scanner_.next()) {}

    const Token& peek() const { return next_; }
    bool is(TokenKind kind) const { return next_.kind == kind; }
    // For symbols and keywords.
    bool is(std::string_view text) const {
        return next_.text == text && !is(TokenKind::String) && !is(TokenKind::Illegal);
    }
    bool accept(std::string_view text) {
        const bool fits = is(text);
        if (fits) take();
        return fits;
    }
    // These texts, one after the other.
    void expect(std::convertible_to<std::string_view> auto... texts) {
        for (const std::string_view text : {std::string_view(texts)...}) {
            if (!accept(text)) fail('"' + std::string(text) + '"');
        }
    }
    void expectEnd() {
        if (!is(TokenKind::End)) fail("the end");
    }
    [[noreturn]] void fail(std::string expected) const { throw UnexpectedToken{next_, std::move(expected)}; }

    Token take();
    std::string takeText() { return std::string(take().text); }

    bool isName() const;
    std::string name();
    // "A", or "D(7)" for a signal of a vector.
    std::string portReference();

    // Bits count as the decimal number that they look like.
    int number(int most = std::numeric_limits<int>::max());
    std::string bits();
    std::string maskedBits();  // some of them may be "X"
    bool isReal() const;
    std::string real();

    // The place of the keyword in the list.
    int oneOf(std::span<const std::string_view> keywords, const char* expected);

    // Calls `item` once, and again after each comma.
    template <class Item>
    void list(Item item) {
        do {
            item();
        } while (accept(","));
    }

private:
    BsdlScanner scanner_;
    Token next_;
};
