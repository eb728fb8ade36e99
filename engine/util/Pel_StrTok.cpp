#include "engine/util/Pel_StrTok.h"

#include <algorithm>
#include <utility>

#include "foundation/portstd/Letters.h"

namespace PelRT {

const char* const Pel_StrTok::CSV_DELIM = ",";
const char* const Pel_StrTok::WHITE_SPACE = "\n\t \v\r\b\f";

Pel_StrTok::Pel_StrTok(const char* text, const char* delimiters, bool quoted, bool toLower, bool keepQuotes)
    : text_(text ? text : ""), delimiters_(delimiters), quoted_(quoted), keepQuotes_(keepQuotes) {
    if (toLower) std::transform(text_.begin(), text_.end(), text_.begin(), Port::lower<char>);
}

const char* Pel_StrTok::getNext() {
    if (position_ >= text_.size()) return std::exchange(pendingEmptyToken_, false) ? "" : nullptr;

    if (delimiters_ != CSV_DELIM)
        position_ = std::min(text_.find_first_not_of(delimiters_, position_), text_.size());
    std::size_t begin = position_;
    if (!quoted_ || text_[begin] != '"') {
        endToken(text_.find_first_of(delimiters_, begin));
        return text_.data() + begin;
    }

    const std::size_t closing = text_.find('"', begin + 1);
    if (!keepQuotes_) ++begin;
    if (closing == std::string::npos) {
        position_ = text_.size();
    } else if (keepQuotes_) {
        endToken(closing + 1);
    } else {
        text_[closing] = '\0';
        position_ = closing + 1;
        if (delimiters_ == CSV_DELIM && text_[position_] == ',') endToken(position_);
    }
    return text_.data() + begin;
}

// Cuts the text at `end` and goes on behind it.
void Pel_StrTok::endToken(std::size_t end) {
    if (end >= text_.size()) {
        position_ = text_.size();
        return;
    }
    position_ = end + 1;
    pendingEmptyToken_ = delimiters_ == CSV_DELIM && text_[end] == ',' && position_ == text_.size();
    text_[end] = '\0';
}

}  // namespace PelRT
