#include "engine/core/detail/CommandText.h"

#include <algorithm>
#include <charconv>
#include <system_error>

namespace PelRT {
namespace {

constexpr std::string_view kWhiteSpace = " \t\r\n\v\f";

void skipWhiteSpace(std::string_view& text) {
    text.remove_prefix(std::min(text.find_first_not_of(kWhiteSpace), text.size()));
}

std::string_view takeWord(std::string_view& text) {
    skipWhiteSpace(text);
    const std::string_view word = text.substr(0, text.find_first_of(kWhiteSpace));
    text.remove_prefix(word.size());
    return word;
}

// Hexadecimal, with a sign and 0x if the writer likes. Numbers end at those of 32 bits.
std::optional<std::uint32_t> numberIn(std::string_view word) {
    const bool isNegative = word.starts_with('-');
    if (isNegative || word.starts_with('+')) word.remove_prefix(1);
    if (word.starts_with("0x") || word.starts_with("0X")) word.remove_prefix(2);
    std::uint32_t number = 0;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number, 16);
    if (word.empty() || end != word.data() + word.size()) return {};
    if (error == std::errc::result_out_of_range) number = UINT32_MAX;
    return isNegative ? 0 - number : number;
}

}  // namespace

std::optional<CommandText> CommandText::take(std::string_view& text) {
    std::uint32_t numbers[6];
    for (std::uint32_t& number : numbers) {
        const std::optional<std::uint32_t> value = numberIn(takeWord(text));
        if (!value) return {};
        number = *value;
    }
    const auto [device, chain, core, command, isRead, bitCount] = numbers;
    const std::string_view data = takeWord(text);
    if (data.empty()) return {};
    skipWhiteSpace(text);
    return CommandText{{device, chain, core}, command, isRead != 0, bitCount, data};
}

}  // namespace PelRT
