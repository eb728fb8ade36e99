#pragma once

#include <array>
#include <string>
#include <string_view>

namespace netlist {

// Names that the database puts together are cut to this.
constexpr std::size_t kLongestText = 2047;

// Keeps the text that a function answers until that function is called again.
class TextBuffer {
public:
    const char* hold(const std::string& text) {
        characters_[text.copy(characters_.data(), kLongestText)] = '\0';
        return characters_.data();
    }

private:
    std::array<char, kLongestText + 1> characters_{};
};

// "outer/inner", cut at the front.
inline std::string joinedNames(std::string_view outer, std::string_view inner) {
    std::string joined = std::string(outer).append(1, '/').append(inner);
    if (joined.size() > kLongestText) joined.erase(0, joined.size() - kLongestText);
    return joined;
}

}  // namespace netlist
