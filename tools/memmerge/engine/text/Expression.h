#pragma once

#include <initializer_list>
#include <optional>
#include <string_view>

namespace memmerge {

class TokenStream;

// Evaluates the tokens behind the present one up to one of the terminators, which is then the present token.
// The operators are those of C, on doubles; the bitwise ones work on 64 bits. "!" and "~" take only a number,
// and a minus sign is part of its number.
//
// Nothing when it is no expression: the present token is the offending one, and the caller has to say what
// he expected.
std::optional<double> evaluateExpression(TokenStream& in,
                                         std::initializer_list<std::string_view> terminators);

}  // namespace memmerge
