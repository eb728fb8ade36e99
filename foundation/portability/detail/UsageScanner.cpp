#include "foundation/portability/detail/UsageScanner.h"

#include <algorithm>
#include <utility>

#include "foundation/portability/detail/CommandLineWord.h"

namespace Port {
namespace {

constexpr std::string_view kPunctuation = "()<>[]|:{},&";
constexpr std::string_view kWordEnds = "{}()<>[],:-|";

bool isOneOf(std::string_view characters, char c) { return characters.find(c) != characters.npos; }

UsageToken wordToken(std::string text) {
    if (isNumber(text)) return {UsageToken::Number, text, numberOf(text)};
    return {UsageToken::Word, std::move(text)};
}

}  // namespace

UsageToken UsageScanner::next() {
    while (at_ < text_.size() && (text_[at_] <= ' ' || text_[at_] > '~')) ++at_;
    if (at_ == text_.size()) return {};
    const char first = text_[at_];
    if (isOneOf(kPunctuation, first)) {
        ++at_;
        sign_.clear();
        return {first};
    }
    if (beginsWithSign(text_.substr(at_))) return readSign();
    const std::string_view word = wordAt(at_);
    at_ += word.size();
    return wordToken(std::exchange(sign_, "").append(word));
}

UsageToken UsageScanner::readSign() {
    const bool twice = beginsWithSign(text_.substr(at_ + 1));
    at_ += twice ? 2 : 1;
    sign_ = text_[at_ - 1];
    if (isNumber(sign_ + std::string(wordAt(at_)))) return next();
    return {twice ? UsageToken::HiddenSwitch : UsageToken::Switch};
}

std::string_view UsageScanner::wordAt(std::size_t start) const {
    const auto ends = [](char c) { return (c >= 0 && c <= ' ') || isOneOf(kWordEnds, c); };
    const std::string_view rest = text_.substr(start);
    return rest.substr(0, static_cast<std::size_t>(std::ranges::find_if(rest, ends) - rest.begin()));
}

}  // namespace Port
