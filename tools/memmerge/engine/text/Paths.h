#pragma once

#include <optional>
#include <string>
#include <vector>

// File names in a text. Macros may supply their parts, and parts in double quotes may hold anything. The name
// stands behind the present token; afterwards the present token is the one behind the name.
namespace memmerge {

class TokenStream;

// Nothing when no name follows; what stands there instead is then the present token.
std::optional<std::string> tryPath(TokenStream& in);
std::string readPath(TokenStream& in);

// Folders between ';' or ':', each with a '/' at its end.
std::vector<std::string> readFolders(TokenStream& in);

// The name as it has to be written in order to be read back.
std::string writtenPath(const std::string& name);
// The same, always in quotes.
std::string quotedPath(const std::string& name);

}  // namespace memmerge
