/*
 * Joins the strings of a value into one text and remembers where each ends, so that a place in the
 * text leads back to its string.
 */
#include "engine/bsdl/detail/AttributeValue.h"

#include <algorithm>

#include "foundation/portability/messages/Port_MsgManData.h"

void AttributeValue::clear() {
    text_.clear();
    pieces_.clear();
    isCut_ = false;
}

void AttributeValue::add(std::string_view string) {
    if (pieces_.size() < kMostStrings) {
        text_ += string.substr(0, string.find("--"));
        pieces_.push_back({text_.size(), string});
    } else if (!isCut_) {
        isCut_ = true;
        PORT_MESSAGE("Pel").issueInfo(
            "The specified quoted string in the BSDL file exceeds the parser's maximum character limit of "
            "%d.\n",
            kMostStrings);
    }
}

std::string_view AttributeValue::stringAt(const char* place) const {
    const auto offset = static_cast<std::size_t>(place - text_.data());
    // The first piece that ends behind the offset: with "AB" and "CD" the ends are 2 and 4, so
    // offset 2 gives "CD".
    const auto piece = std::ranges::upper_bound(pieces_, offset, {}, &Piece::end);
    return piece == pieces_.end() ? pieces_.back().string : piece->string;
}
