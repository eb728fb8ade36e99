/*
 * Puts file names together from tokens, and writes names so that they can be read back. takePath()
 * sets the scanning modes for a path and joins tokens for as long as continuesPath() agrees; the
 * readers above it pass the blanks behind the name and decide whether a missing name is an error.
 * Separators come out as "/".
 */
#include "tools/memmerge/engine/text/Paths.h"

#include "tools/memmerge/engine/text/TokenStream.h"

namespace memmerge {
namespace {

bool isElement(const Token& token) {
    return token.isWord() || token.isNumber() || token.type == TokenType::String ||
           token.type == TokenType::Predefined || token.is("~");
}

bool isPart(const Token& token) { return isElement(token) || token.isOneOf({"/", "\\", ".", ".."}); }

bool continuesPath(const std::string& path, const Token& last, const Token& next) {
    // A blank ends a name only behind an element: "a b" stops after "a", but "a/ b" gives "a/b".
    if (next.followsHiddenBlank && isElement(last)) return false;
    // A colon belongs to the path only behind a single letter, as in "C:"; otherwise readFolders()
    // takes it as a separator.
    const bool isDrive = path.size() == 1 && isLetter(path.front()) && next.is(":");
    return isDrive || isPart(next);
}

// A backslash is a separator, but before a quote.
void append(std::string& path, std::string_view text) {
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text.substr(i).starts_with("\\\"")) continue;
        path += text[i] == '\\' ? '/' : text[i];
    }
}

std::optional<std::string> takePath(TokenStream& in) {
    const auto pathModes = in.withModes(kPathSymbols | kRawEscapes | kLiteralTruth, kBlanks);
    in.advance();
    if (!isPart(in.token()) && !in.token().is("*")) return std::nullopt;
    // Added once the first token is there: blanks before a path are skipped, but from now on
    // blanks and line ends show and end it.
    const auto endModes = in.withModes(kBlanks | kLineEnds | kNoDirectives);
    std::string path;
    Token last;
    do {
        append(path, in.token().text);
        last = in.take();
    } while (continuesPath(path, last, in.token()));
    // "name." is refused, while "." alone is accepted.
    if (last.is(".") && path.size() > 1)
        failAt(last.place, Result::FileError, Message::MissingExtension, path);
    return path;
}

}  // namespace

std::optional<std::string> tryPath(TokenStream& in) {
    std::optional<std::string> path = takePath(in);
    in.skipBlanks();
    return path;
}

std::string readPath(TokenStream& in) {
    std::optional<std::string> path = tryPath(in);
    if (!path) in.refuse(Result::FileError, Message::IllegalPathStart);
    return std::move(*path);
}

std::vector<std::string> readFolders(TokenStream& in) {
    std::vector<std::string> folders;
    do {
        std::string folder = readPath(in);
        if (!folder.empty()) folders.push_back(folder.ends_with('/') ? folder : folder + '/');
    } while (in.token().isOneOf({";", ":"}));
    return folders;
}

std::string quotedPath(const std::string& name) {
    std::string quoted = "\"";
    for (const char c : name) {
        // Undone by append(), which drops a backslash before a quote.
        if (c == '"') quoted += '\\';
        quoted += c == '\\' ? '/' : c;
    }
    return quoted += '"';
}

std::string writtenPath(const std::string& name) {
    const auto isPlain = [](char c) { return isWordCharacter(c) || c == '.' || c == '/'; };
    // Such a name might contain "__FILE__" or the like, which would be replaced when read without
    // quotes.
    const bool mayHoldMacro = name.find("__") != name.npos;
    const bool readsBack =
        !name.empty() && std::ranges::all_of(name, isPlain) && !name.ends_with('.') && !mayHoldMacro;
    return readsBack ? name : quotedPath(name);
}

}  // namespace memmerge
