#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace board {

// Takes one line of what the board sees, in words.
using Say = std::function<void(std::string_view line)>;

[[gnu::format(printf, 1, 2)]] std::string text(const char* format, ...);

}  // namespace board
