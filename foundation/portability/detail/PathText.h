#pragma once

#include <algorithm>
#include <string>

namespace Port {

// "a/b" of "a//b".
inline std::string withoutRepeatedSlashes(std::string text) {
    const auto end =
        std::unique(text.begin(), text.end(), [](char a, char b) { return a == '/' && b == '/'; });
    text.erase(end, text.end());
    return text;
}

}  // namespace Port
