#include "engine/jtag/IDCode.h"

#include <algorithm>

namespace PelRT {

IDCode::IDCode(std::uint32_t code) : text_(32, '0') {
    for (std::size_t bit = 0; bit < 32; ++bit) {
        if (code >> bit & 1) text_[31 - bit] = '1';
    }
}

std::uint32_t IDCode::getIDCode32() const {
    std::uint32_t code = 0;
    for (const char bit : text_) code = code << 1 | (bit == '1');
    return code;
}

std::uint8_t IDCode::operator[](std::size_t index) const {
    if (index >= text_.size() || text_[index] == 'X') return 0;
    return static_cast<std::uint8_t>(text_[index] - '0');
}

bool IDCode::isEqual(const IDCode& other) const {
    const auto bit = [](const std::string& text, std::size_t fromEnd) {
        return fromEnd < text.size() ? text[text.size() - 1 - fromEnd] : '0';
    };
    for (std::size_t i = std::max(length(), other.length()); i-- > 0;) {
        const char a = bit(text_, i);
        const char b = bit(other.text_, i);
        if (a != b && a != 'X' && b != 'X') return false;
    }
    return true;
}

}  // namespace PelRT
