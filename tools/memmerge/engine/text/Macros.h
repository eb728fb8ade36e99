#pragma once

#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "tools/memmerge/engine/text/Token.h"

namespace memmerge {

class TokenStream;

struct Macro {
    enum Kind { Simple, WithParameters, Function };

    Kind kind = Simple;
    std::vector<std::string> parameters = {};  // that its body may name
    std::shared_ptr<const std::string> body = {};
    bool isInUse = false;  // its name stands for itself meanwhile
};

// The macros of one stream. The arguments of a call are macros too, of a scope that lasts as long as the
// call; definitions go into the innermost scope.
class Macros {
public:
    explicit Macros(TokenStream& in) : in_(in) {}

    // Directives: each reads its own arguments.
    void define();
    void defineFunction();
    // Up to one of these signs, which is then the present token.
    void assign(std::initializer_list<std::string_view> terminators);
    void undefine();
    void exportToCaller() { moveTo(scopes_.size() > 1 ? scopes_.size() - 2 : 0); }
    void exportToAll() { moveTo(0); }
    void expandInline();
    // Reads a name, which may stand in parentheses, and tells whether the innermost scope has it. Nothing
    // at the end of the line.
    std::optional<bool> readIsDefined();

    // True when a text was pushed that stands for the present token.
    bool expand();
    // The body of this macro has been read.
    void leave(Macro& macro);

private:
    using Scope = std::unordered_map<std::string, std::shared_ptr<Macro>>;

    struct Heading {
        Token name;
        bool hasParameters;
    };

    Heading readHeading();
    std::vector<std::string> readParameters();
    void store(const Token& name, Macro macro, std::string body);
    void moveTo(std::size_t scope);
    void expectName() const;
    std::shared_ptr<Macro> find(const std::string& name) const;
    bool call(bool isQuoted);
    Scope readArguments(const Macro& macro);
    bool replacePredefined();
    bool stringize();
    void paste();
    void trace(const Macro& macro);

    TokenStream& in_;
    std::vector<Scope> scopes_{1};
};

}  // namespace memmerge
