#pragma once

#include <cstdint>
#include <vector>

#include "tools/memmerge/engine/text/Token.h"

namespace memmerge {

class TokenStream;

// The open conditionals and loops of one stream. A loop goes back in its text and reads it again.
class Conditionals {
public:
    explicit Conditionals(TokenStream& in) : in_(in) {}

    bool isActive() const { return open_.empty() || open_.back().isActive; }

    // Directives: each is the present token and reads its own arguments.
    void beginIf();
    void beginIfDefined();  // and #ifndef
    void beginElif();
    void beginElse();
    void endIf();
    void beginLoop();
    void endLoop();
    void breakLoop();
    void continueLoop();

    // Fails when the present input has left one open.
    void checkClosed() const;
    // Closes those of the present input.
    void abandon();

private:
    struct Element {
        Token directive;
        std::size_t depth = 0;  // of the input that opened it
        bool isActive = false;
        bool isTaken = false;    // this or an earlier branch
        Place head = {};         // where the condition of a loop begins
        bool continues = false;  // a loop whose present turn has been left

        bool isLoop() const { return directive.isDirective("for") || directive.isDirective("while"); }
    };

    Element opened() const;
    Element close();
    bool readCondition(std::initializer_list<std::string_view> terminators);
    void expectClauseEnd() const;
    bool testLoop(const Element& loop);
    bool turn(const Element& loop);
    std::size_t innermostLoop() const;

    TokenStream& in_;
    std::vector<Element> open_;
    std::uint64_t turns_ = 0;
    std::uint64_t repeatedBytes_ = 0;
};

}  // namespace memmerge
