/*
 * Cuts a text into plain pieces and the markers between them, as views into the caller's text
 * without copying. A call of next() moves behind one marker; the helpers above it turn the
 * marker's first character into a kind and its digits into a number.
 */
#include "components/msgdispatch/catalogue/MessageMarkers.h"

#include <algorithm>
#include <iterator>

#include "platform/bytes/Letters.h"

namespace {

constexpr std::wstring_view kOpening = L"!%";

struct Letter {
    wchar_t letter;
    MessageMarker::Kind kind;
};
constexpr Letter kLetters[] = {
    {L'%', MessageMarker::Percent}, {L'N', MessageMarker::Number},      {L'T', MessageMarker::Header},
    {L'M', MessageMarker::Text},    {L'Q', MessageMarker::EscapedText},
};

MessageMarker::Kind kindOf(wchar_t letter) {
    if (platform::isDigit(letter)) return MessageMarker::Argument;
    const auto row = std::ranges::find(kLetters, letter, &Letter::letter);
    return row == std::end(kLetters) ? MessageMarker::Unknown : row->kind;
}

// Beyond any message's arguments it only matters that the number stays there.
std::size_t readNumber(std::wstring_view digits) {
    // The cap keeps the multiplication from overflowing, however many digits follow. "12!" gives
    // 1, then 12, and stops at the '!'.
    constexpr std::size_t kMost = 1'000'000;
    std::size_t number = 0;
    for (const wchar_t c : digits) {
        if (!platform::isDigit(c)) break;
        number = std::min(number * 10 + static_cast<std::size_t>(c - L'0'), kMost);
    }
    return number;
}

}  // namespace

bool MessageMarkers::next() {
    const auto begin = rest_.find(kOpening);
    text_ = rest_.substr(0, begin);
    marker_ = {};
    if (begin == rest_.npos) return false;
    rest_.remove_prefix(begin);

    const std::wstring_view meaning = rest_.substr(kOpening.size());
    // The search starts at 1 because index 0 holds the character for the kind. For "!%%!" the
    // meaning is "%!" and end is 1.
    const auto end = meaning.find(L'!', 1);
    if (end != meaning.npos) marker_.kind = kindOf(meaning.front());
    if (marker_.kind == MessageMarker::Argument) marker_.argument = readNumber(meaning);
    // This relies on Unknown being 0. An unknown marker uses up just its two characters, so in
    // "5!% of !%1!" the later marker is still found.
    marker_.written = rest_.substr(0, kOpening.size() + (marker_.kind ? end + 1 : 0));
    rest_.remove_prefix(marker_.written.size());
    return true;
}
