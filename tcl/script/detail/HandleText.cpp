#include "tcl/script/detail/HandleText.h"

#include <charconv>

namespace Script {
namespace {

constexpr std::string_view kBeginning = "PtrHandleBase@";

// Takes `before` and a decimal number from the front of the text.
bool take(std::string_view& text, std::string_view before, std::uint64_t& number) {
    if (!text.starts_with(before)) return false;
    const auto [end, error] = std::from_chars(text.data() + before.size(), text.data() + text.size(), number);
    text.remove_prefix(static_cast<std::size_t>(end - text.data()));
    return error == std::errc();
}

}  // namespace

std::string HandleText::shortFor(std::uint64_t identity) {
    return std::string(kBeginning) + std::to_string(identity);
}

std::optional<HandleText> HandleText::read(std::string_view text) {
    HandleText read;
    if (!take(text, kBeginning, read.identity)) return std::nullopt;
    read.isLong = !text.empty();
    const bool isWhole =
        !read.isLong || (take(text, ":", read.pointer) && take(text, ":", read.interpreter) && text.empty());
    return isWhole ? std::optional(read) : std::nullopt;
}

const char* HandleText::complaintAbout(std::string_view text) {
    const std::size_t sign = text.find('@');
    if (sign == 0 || sign == text.npos) return nullptr;
    text.remove_prefix(sign);
    std::uint64_t identity = 0;
    if (!take(text, "@", identity) || identity == 0 || text.starts_with(':')) return nullptr;
    return text.empty() ? "Somehow, a pointer object wasn't flipped to string representation"
                        : "Don't know how to convert this object to a LitObjP";
}

}  // namespace Script
